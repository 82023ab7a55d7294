import Swiper from 'swiper'
import 'swiper/css'
import type { SwiperOptions } from 'swiper/types'

export const prefersReducedMotion = () => matchMedia('(prefers-reduced-motion: reduce)').matches

export const createSwiper = (element: HTMLElement, options: SwiperOptions) =>
  new Swiper(element, { threshold: 5, ...options, speed: prefersReducedMotion() ? 0 : (options.speed ?? 300) })
