import { computed, nextTick, watch, type Ref, type ShallowRef } from 'vue'
import type Swiper from 'swiper'
import { afterNextPaint } from '../afterNextPaint'
import { prefersReducedMotion } from '../reducedMotion'

interface Settings {
  items: readonly unknown[]
  perView: number
  gap: number
  loop: boolean
  autoplay?: number
}

/** False when the element is scrolled out of view, or its page is covered by another page, a popup or a dialog. */
function isOnScreen(element: HTMLElement) {
  const { left, top, width, height } = element.getBoundingClientRect()
  const topmost = document.elementFromPoint(left + width / 2, top + height / 2)
  return !document.hidden && width > 0 && (element.closest('.page') ?? element).contains(topmost)
}

function startAutoplay(swiper: Swiper, interval: number) {
  let isTouched = false
  let touchedAt = 0
  swiper.on('touchStart', () => (isTouched = true))
  swiper.on('touchEnd', () => {
    isTouched = false
    touchedAt = Date.now()
  })
  const timer = setInterval(() => {
    const isInUse = isTouched || Date.now() - touchedAt < interval || swiper.el.querySelector(':focus-visible')
    if (isInUse || prefersReducedMotion() || !isOnScreen(swiper.el)) return
    if (swiper.isEnd && !swiper.params.loop) swiper.slideTo(0)
    else swiper.slideNext()
  }, interval)
  swiper.on('destroy', () => clearInterval(timer))
}

let isLoaded = false

/** The slides stand without Swiper, so their first paint doesn't wait for it. */
async function loadSwiper() {
  if (!isLoaded) await afterNextPaint()
  const library = await import('./swiper').catch(() => undefined)
  isLoaded = Boolean(library)
  return library
}

/** Loads Swiper when there is something to swipe, and keeps it in sync with `index`. */
export function useCarousel(track: Readonly<ShallowRef<HTMLElement | null>>, settings: Settings, index: Ref<number>) {
  let swiper: Swiper | undefined

  const count = computed(() => settings.items.length)
  const loops = computed(() => settings.loop && count.value > Math.ceil(settings.perView))
  /** The number of snap positions. Without a loop, the last slides come into view together. */
  const stops = computed(() => (loops.value ? count.value : Math.ceil(count.value - settings.perView) + 1))
  const stopOf = ({ realIndex, snapIndex }: Swiper) => (loops.value ? realIndex : snapIndex)

  // `track` goes through a getter: with a shallow ref as a source, every new `items` array would rebuild Swiper.
  watch(
    [() => track.value, count, () => settings.perView, () => settings.gap, loops, () => settings.autoplay],
    async ([element, count, perView, gap, loop, autoplay], _, onCleanup) => {
      const current = new AbortController()
      onCleanup(() => {
        current.abort()
        swiper?.destroy()
        swiper = undefined
      })
      if (count > 0 && index.value >= count) index.value = count - 1
      if (!element || count <= perView) return
      const [library] = await Promise.all([loadSwiper(), nextTick()])
      if (!library || current.signal.aborted) return

      swiper = library.createSwiper(element, {
        slidesPerView: perView,
        spaceBetween: gap,
        initialSlide: index.value,
        loop,
        loopPreventsSliding: false, // a transition that was cut off by hiding the page would block it permanently
        speed: 500,
        nested: true,
        focusableElements: 'input, select, textarea',
      })
      swiper.on('snapIndexChange', (moved) => (index.value = stopOf(moved)))
      if (autoplay) startAutoplay(swiper, autoplay)
    },
  )

  watch(index, (wanted) => {
    if (swiper && wanted !== stopOf(swiper)) swiper.slideToLoop(wanted)
  })

  /** Shows the slide that has the focus. The slides keep their places, or the Tab key would lead round in a loop. */
  function showFocused(slide: Element, position: number) {
    if (swiper) swiper.slideTo(swiper.slides.findIndex((each) => each === slide))
    else index.value = position
  }

  return { stops, showFocused }
}
