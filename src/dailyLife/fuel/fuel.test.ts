/*
 * Checks the fuel texts and the forecast animation as plain functions of their input. Time is
 * passed in as a number, so no frames or timers are needed.
 */
import { expect, it } from 'vitest'
import { channelsAt, channelsOf, colourVariables, waveAt } from './forecastLook'
import { distanceString, figureText, oilString, serviceString, shareText } from './fuelRules'

// A zero for either fuel gives the neutral text, even when the other one falls. Otherwise one fall
// is enough to outweigh a rise.
it.each([
  [0.2, 0, '加入快捷'],
  [0, -0.2, '加入快捷'],
  [-0.3, 0.1, '要跌了'],
  [0.3, -0.1, '要跌了'],
  [0.3, 0.1, '要漲囉'],
])('shares a forecast of %d and %d as "%s"', (Oil, Diesel, words) => {
  expect(shareText({ Oil, Diesel })).toContain(words)
})

it('writes figures and distances without trailing zeros or a sign', () => {
  expect([30, 29.95, 29.5, -0.04, -0.001].map(figureText)).toEqual(['30', '29.95', '29.5', '0.04', '0'])
  // 9.996 is below 10, so it is rounded to two decimals, "10.00", and written as 10. 12.36 gets
  // one decimal.
  expect([9.996, 10.04, 2.5, 0.456, 12.36].map((km) => distanceString(km))).toEqual(['10', '10', '2.5', '0.46', '12.4'])
  expect([distanceString(null), distanceString()]).toEqual(['', ''])
})

it("lists a station's fuels and services", () => {
  expect(oilString({ Diesel: true, Oil95: true })).toBe('超級柴油、95')
  expect([serviceString({}), serviceString({ CreditDiy: true, Etag: true })]).toEqual(['', '自助加油．eTag儲值'])
})

it("swings the wave to the contrasting shape and back, and ends in the trend's colours", () => {
  // The swing is 0 at the start, 1 at 1500 and 0 again at 3000, so the height goes from 97 to the
  // contrasting 93 and back.
  expect([0, 1500, 3000].map((elapsed) => waveAt(elapsed, 'reduction').height)).toEqual([97, 93, 97])
  expect(waveAt(1500, 'notAdjusted').height).toBe(85)
  expect(waveAt(3000, 'increase').path).toMatch(/^M0 85C23.5 65 .* 375 0L375 85 0.1 85 0 85Z$/)
  const colours = colourVariables(channelsAt(1500, channelsOf('reduction'), 'increase'))
  expect(colours).toMatchObject({ '--svg1': 'rgb(255,119,61)', '--bgTop2': 'rgb(182,97,61)' })
})
