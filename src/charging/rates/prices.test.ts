/*
 * Pins down how a price record becomes the short text and the popup's data, mainly where fields
 * are zero, null, missing or swapped.
 */
import { describe, expect, it } from 'vitest'
import type { ChargingPrice } from '@/backend/endpoints/charging'
import { chargingPriceText, seasonRate } from './prices'

const byTime = (High?: number, Low?: number) => ({ TimeOfUsePrice: { Summary: { High, Low } } })

// A fixed price other than 0 wins over the prices by time. The range is sorted, and a 0 in it
// counts as a price, but one missing end gives "---".
it.each<[ChargingPrice | null | undefined, string]>([
  [{ FixedPrice: 5.5, ...byTime(9, 1) }, '5.5'],
  [{ FixedPrice: 0, ...byTime(10.5, 7.2) }, '7.2~10.5'],
  [byTime(7.2, 10.5), '7.2~10.5'],
  [byTime(0, 3), '0~3'],
  [byTime(8), '---'],
  [{ FixedPrice: 0 }, '---'],
  [null, '---'],
  [undefined, '---'],
])('writes %j as "%s"', (price, text) => {
  expect(chargingPriceText(price)).toBe(text)
})

describe('the rate of a season', () => {
  it('lists the peak hours by weekday, from Monday on', () => {
    // Only periods at the high price of 8 count, so 22:00 to 24:00 at 3 drops out. Day names match
    // in any case, `holiday` matches no weekday, and a null hour reads as 00:00 while the other
    // end is a number.
    const Details = {
      SUNDAY: [{ BeginHour: 0, EndHour: 24, Price: 8 }],
      Monday: [
        { BeginHour: 7, EndHour: 22, Price: 8 },
        { BeginHour: 22, EndHour: 24, Price: 3 },
        { BeginHour: null as never, EndHour: 6, Price: 8 },
      ],
      tuesday: null as never,
      holiday: [{ BeginHour: 1, EndHour: 2, Price: 8 }],
    }
    expect(seasonRate({ TimeOfUsePrice: { Summary: { High: 8, Low: 3 }, Details } })).toEqual({
      fixed: 0,
      high: 8,
      low: 3,
      peaks: [
        { weekday: 0, periods: ['07:00 - 22:00', '00:00 - 06:00'] },
        { weekday: 6, periods: ['00:00 - 24:00'] },
      ],
    })
  })

  it('is unknown for an empty record, and nothing but its price for a fixed one', () => {
    expect(seasonRate({})).toBeUndefined()
    expect(seasonRate({ FixedPrice: null as never, TimeOfUsePrice: null as never })).toBeUndefined()
    expect(seasonRate({ FixedPrice: 4.8, ...byTime(9, 1) })).toMatchObject({ fixed: 4.8, peaks: [] })
    expect(seasonRate({ FixedPrice: 0 })).toMatchObject({ fixed: 0, high: 0, low: 0 })
  })
})
