/*
 * Checks the slide count and the content height against a faked screen and element.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { getDomHeight, getSwiperParamsSlidesPerView } from './measures'

afterEach(() => vi.unstubAllGlobals())

// 767 px still counts as a phone: (767 − 16) / (237 + 12) = 3.0161. From 768 px it is (768 − 32) /
// (272 + 12) = 2.5915.
it.each([
  [375, 1.4418],
  [767, 3.0161],
  [768, 2.5915],
])('a screen of %i px shows %f slides', (width, slides) => {
  vi.stubGlobal('screen', { width })
  expect(getSwiperParamsSlidesPerView(272, 237, 12)).toBeCloseTo(slides, 3)
})

// Only top and bottom count: 100 − 10.5 − 4 = 85.5.
it.each([
  ['', 100],
  ['10.5px 30px 4px', 85.5],
])('with the padding "%s", 100 px leave %f for the content', (padding, height) => {
  const box = document.body.appendChild(document.createElement('div'))
  box.style.padding = padding
  vi.spyOn(box, 'clientHeight', 'get').mockReturnValue(100)
  expect(getDomHeight(box)).toBe(height)
})
