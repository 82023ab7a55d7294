import { onScopeDispose, ref } from 'vue'
import { prefersReducedMotion } from '../reducedMotion'

interface Options {
  /** In the order of their tabs. */
  sections: () => HTMLElement[]
  /** Pixels at the top of the scroller that bars cover. */
  offset?: () => number
  /** Replaces the rule for the current section. Returning undefined keeps the current one. */
  pick?: (scroller: HTMLElement, sections: HTMLElement[]) => number | undefined
}

/** A smooth scroll has ended when no scroll event comes for this long, in milliseconds. */
const quietTime = 200

export const isScrolledToEnd = ({ scrollTop, scrollHeight, clientHeight }: HTMLElement) =>
  scrollTop > 0 && scrollHeight - clientHeight - scrollTop <= 1

/** The index of the last section that has come within `offset` pixels of the scroller's top, or -1. */
export function lastReached(scroller: HTMLElement, sections: HTMLElement[], offset: number) {
  const line = scroller.getBoundingClientRect().top + offset + 1
  return sections.filter((section) => section.getBoundingClientRect().top <= line).length - 1
}

/**
 * Connects a tab strip to the sections of a `.page-content`. Call `follow` on its scroll events and `scrollTo` on a tap.
 * A tapped tab stays selected while the content scrolls to it. `current` is -1 above the first section.
 */
export function useScrollFollow({ sections, offset = () => 0, pick }: Options) {
  const current = ref(-1)
  let pause: ReturnType<typeof setTimeout> | undefined
  onScopeDispose(() => clearTimeout(pause), true)

  const scrollerOf = (section?: HTMLElement) => section?.closest<HTMLElement>('.page-content')

  function pauseFollowing() {
    clearTimeout(pause)
    pause = setTimeout(() => (pause = undefined), quietTime)
  }

  function follow() {
    if (pause) return pauseFollowing()
    const all = sections()
    const scroller = scrollerOf(all[0])
    if (scroller) current.value = pick ? (pick(scroller, all) ?? current.value) : lastReached(scroller, all, offset())
  }

  function scrollTo(index: number) {
    const section = sections()[index]
    const scroller = scrollerOf(section)
    if (!section || !scroller) return
    current.value = index
    pauseFollowing()
    const top = section.getBoundingClientRect().top - scroller.getBoundingClientRect().top - offset()
    scroller.scrollBy({ top, behavior: prefersReducedMotion() ? 'instant' : 'smooth' })
  }

  return { current, follow, scrollTo }
}
