/*
 * Compares the barcode's path with bars worked out from written-out modules, and checks which
 * texts are refused.
 */
import { expect, it } from 'vitest'
import { code39Shape } from './shapes'

it('draws a CODE39 barcode between quiet zones, with a start and a stop', () => {
  // `*AB-7%*`, one string each: 7 × 15 modules, 6 gaps and 2 × 10 of quiet zone make a width of
  // 131.
  const characters = [
    '100010111011101',
    '111010100010111',
    '101110100010111',
    '100010101110111',
    '101000101110111',
    '101000100010001',
    '100010111011101',
  ]
  const quietZone = '0'.repeat(10)
  const row = quietZone + characters.join('0') + quietZone
  const bars = [...row.matchAll(/1+/g)].map(({ index, 0: bar }) => `M${index} 0h${bar.length}v1H${index}z`)
  expect(code39Shape('Ab-7%')).toEqual({ width: row.length, height: 1, path: bars.join('') })
})

it.each(['', 'A*B', '載具'])('refuses "%s", which CODE39 lacks', (text) => {
  expect(() => code39Shape(text)).toThrow()
})
