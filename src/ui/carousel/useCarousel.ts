import { nextTick, watch, type Ref, type ShallowRef } from 'vue'
import type Swiper from 'swiper'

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

/** Loads Swiper when there is something to swipe, and keeps it and `index` in step. */
export function useCarousel(root: Readonly<ShallowRef<HTMLElement | null>>, settings: Settings, index: Ref<number>) {
  let swiper: Swiper | undefined

  // A looping Swiper reorders the slides, so it is destroyed before Vue adds or removes any.
  watch(
    [root, () => settings.items.length, () => settings.perView, () => settings.gap, () => settings.loop],
    async ([element, count, perView, gap, wantsLoop], _, onCleanup) => {
      const current = new AbortController()
      onCleanup(() => {
        current.abort()
        swiper?.destroy()
        swiper = undefined
      })
      if (count > 0 && index.value >= count) index.value = count - 1
      const track = element?.querySelector<HTMLElement>('.swiper')
      if (!element || !track || count <= perView) return
      const [library] = await Promise.all([import('./swiper').catch(() => undefined), nextTick()])
      if (!library || current.signal.aborted) return

      const loop = wantsLoop && count > Math.ceil(perView)
      const created = library.createSwiper(track, {
        slidesPerView: perView,
        spaceBetween: gap,
        initialSlide: index.value,
        loop,
        rewind: wantsLoop && !loop,
        speed: 500,
        nested: true,
        focusableElements: 'input, select, textarea',
      })
      swiper = created
      let isTouched = false
      let movedAt = Date.now()
      created.on('slideChange', () => (index.value = created.realIndex))
      created.on('slideChange', () => (movedAt = Date.now()))
      created.on('touchStart', () => (isTouched = true))
      created.on('touchEnd', () => (isTouched = false))

      const { autoplay } = settings
      if (!autoplay) return
      const timer = setInterval(() => {
        const isInUse = isTouched || element.querySelector(':focus-visible') || Date.now() - movedAt < autoplay / 2
        if (isInUse || library.prefersReducedMotion() || !isOnScreen(element)) return
        if (created.isEnd && !loop) created.slideTo(0)
        else created.slideNext()
      }, autoplay)
      current.signal.addEventListener('abort', () => clearInterval(timer))
    },
  )

  watch(index, (wanted) => {
    if (swiper && wanted !== swiper.realIndex) swiper.slideToLoop(wanted)
  })
}
