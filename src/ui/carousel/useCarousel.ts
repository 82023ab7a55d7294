import { nextTick, watch, type Ref, type ShallowRef } from 'vue'
import type Swiper from 'swiper'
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

/** Loads Swiper when there is something to swipe, and keeps it and `index` in step. */
export function useCarousel(track: Readonly<ShallowRef<HTMLElement | null>>, settings: Settings, index: Ref<number>) {
  let swiper: Swiper | undefined

  watch(
    [track, () => settings.items.length, () => settings.perView, () => settings.gap, () => settings.loop],
    async ([element, count, perView, gap, loop], _, onCleanup) => {
      const current = new AbortController()
      onCleanup(() => {
        current.abort()
        swiper?.destroy()
        swiper = undefined
      })
      if (count > 0 && index.value >= count) index.value = count - 1
      if (!element || count <= perView) return
      const [library] = await Promise.all([import('./swiper').catch(() => undefined), nextTick()])
      if (!library || current.signal.aborted) return

      swiper = library.createSwiper(element, {
        slidesPerView: perView,
        spaceBetween: gap,
        initialSlide: index.value,
        loop: loop && count > Math.ceil(perView),
        loopPreventsSliding: false, // a transition that was cut off by hiding the page would block it for good
        speed: 500,
        nested: true,
        focusableElements: 'input, select, textarea',
      })
      swiper.on('slideChange', ({ realIndex }) => (index.value = realIndex))
      if (settings.autoplay) startAutoplay(swiper, settings.autoplay)
    },
  )

  watch(index, (wanted) => {
    if (swiper && wanted !== swiper.realIndex) swiper.slideToLoop(wanted)
  })
}
