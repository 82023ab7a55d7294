import { nextTick, onBeforeUnmount, onMounted, ref, watch, type ShallowRef } from 'vue'
import { scrollerOf } from '@/ui/layout/useScrollerDrag'
import { prefersReducedMotion } from '@/ui/reducedMotion'

/** Closer to the end than this, new messages scroll into view by themselves. */
const nearEnd = 100
const userScrolls = ['touchstart', 'wheel']

/**
 * Scrolling of a list that is anchored to its end by `flex-direction: column-reverse`: `scrollTop` is 0 at the newest
 * message and negative above it, so older messages appear above without moving the others.
 */
export function useMessageScroll(
  /** Holds groups of messages. */
  list: Readonly<ShallowRef<HTMLElement | null>>,
  content: () => unknown,
  onScrolled: () => void,
) {
  let scroller: HTMLElement | null | undefined
  const scrollShow = ref(false)
  /** The messages are higher than the screen. */
  const isFilled = ref(false)

  const distance = () => -(scroller?.scrollTop ?? 0)

  /** Scrolling to the end by itself, until it arrives or the user scrolls. */
  let isReturning = false
  const interrupt = () => (isReturning = false)

  function follow() {
    if (distance() < 1) isReturning = false
    scrollShow.value = distance() > nearEnd
    onScrolled()
  }

  async function scrollToBottom() {
    isReturning = distance() > 0
    await nextTick() // after the new message has been drawn
    scroller?.scrollTo({ top: 0, behavior: prefersReducedMotion() ? 'instant' : 'smooth' })
  }

  /** Keeps what the user reads in place while messages are added below it. */
  let anchor: { element: Element; top: number } | undefined
  let isAtEnd = true

  const lastAbove = (parent: Element | null | undefined, bottom: number) =>
    [...(parent?.children ?? [])].findLast((child) => child.getBoundingClientRect().top < bottom)

  function hold() {
    anchor = undefined
    isAtEnd = distance() <= 0
    if (!scroller || isReturning || distance() <= nearEnd) return
    const { bottom } = scroller.getBoundingClientRect()
    const element = lastAbove(lastAbove(list.value, bottom), bottom)
    if (element) anchor = { element, top: element.getBoundingClientRect().top }
  }

  /** Measures as little as possible: each time, the browser has to lay out the page at once. */
  function restore() {
    if (!scroller) return
    if (!isFilled.value && scroller.scrollHeight > scroller.clientHeight) isFilled.value = true
    const moved = anchor && anchor.element.getBoundingClientRect().top - anchor.top
    if (moved)
      scroller.scrollTop += moved // not by 0, which would stop a running scroll
    else if (!anchor && !isAtEnd) void scrollToBottom()
  }

  watch(content, hold, { flush: 'pre' })
  watch(content, restore, { flush: 'post' })

  onMounted(() => {
    scroller = scrollerOf(list.value)
    scroller?.addEventListener('scroll', follow, { passive: true })
    for (const type of userScrolls) scroller?.addEventListener(type, interrupt, { passive: true })
    restore()
  })
  onBeforeUnmount(() => {
    scroller?.removeEventListener('scroll', follow)
    for (const type of userScrolls) scroller?.removeEventListener(type, interrupt)
  })

  return { scrollShow, isFilled, scrollToBottom }
}
