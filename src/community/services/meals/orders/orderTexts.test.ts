/*
 * Pins the exact texts of meal orders: the shortened number, times at Taiwan's offset and the
 * joined dish list, including null input.
 */
import { expect, it } from 'vitest'
import { formatDateTime, formatDining, formatItems, formatOrderId } from './orderTexts'

// '2026030100001234' gives its 5th to 8th characters, '0301', plus its last four, '1234'.
it('shortens long order numbers only', () =>
  expect(['2026030100001234', '123456', null].map(formatOrderId)).toEqual(['03011234', '123456', '']))

it("shows times with and without a zone in Taiwan's time", () => {
  expect(formatDateTime('2026-02-28T16:30:00')).toBe('2026/03/01 00:30')
  expect(formatDining({ DiningOption: 3, TableNo: null, ReservationAtUtc: '2026-03-01T12:30:00+08:00' })).toBe(
    '預約自取 2026/03/01 12:30',
  )
})

it('lists the dishes, also those without a name', () => {
  const noodles = { GroupName: '麵食', ItemName: '牛肉麵', Quantity: 2 }
  expect(formatItems([noodles, { ...noodles, GroupName: null }, { ...noodles, ItemName: null }])).toBe(
    '【麵食】牛肉麵：2、牛肉麵：2、【麵食】2',
  )
})
