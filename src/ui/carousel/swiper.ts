import Swiper from 'swiper'
import 'swiper/css'
import type { SwiperOptions } from 'swiper/types'
import { prefersReducedMotion } from '../reducedMotion'

export function createSwiper(element: HTMLElement, options: SwiperOptions) {
  const swiper = new Swiper(element, { ...options, ...(prefersReducedMotion() && { speed: 0 }) })
  // Swiper stops the click that ends a mouse drag only while it animates, so not under reduced motion.
  const stopClickAfterDrag = (event: Event) => 'allowClick' in swiper && !swiper.allowClick && event.stopPropagation()
  element.addEventListener('click', stopClickAfterDrag, true)
  swiper.on('destroy', () => element.removeEventListener('click', stopClickAfterDrag, true))
  return swiper
}
