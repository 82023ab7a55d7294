/*
 * Checks the points rules on fixed data: amounts, the expiry notice, record windows and rows,
 * offer marks, quantities and paging. Dates hang on one constant moment, so the results don't
 * shift with the day of the run. Only the ticket endpoints are mocked, and only the last test
 * gives that mock an implementation.
 */
import { expect, it, vi } from 'vitest'
import type { BonusRecord, CoinRecord } from '@/backend/endpoints/bonus'
import { ticketBonusBuyableTicket, type OfferDetail } from '@/backend/endpoints/tickets'
import { responseWith } from '@/backend/fakeBackEnd'
import { countOf, hasDiscount, isEnding, isNew, isSoldOut } from './offerRules'
import { expiringBatch, formatPoint } from './pointRules'
import { coinRow, gainedRow, getBonusRecordWindow, usedRow } from './records/recordRules'
import { canAddQuantity, isLastOne, isLimitReached } from './redeem/quantityRules'
import { searchExchangeTickets } from './useCouponOffers'

// Vitest hoists this above the imports, so the function that useCouponOffers imports is the mocked
// one too.
vi.mock('@/backend/endpoints/tickets')
const requestOffers = vi.mocked(ticketBonusBuyableTicket)

const now = new Date(2024, 5, 30, 18, 0).getTime()
/**
 * The day may overflow, and Date carries it over: 30 June plus 90 days gives 28 September.
 */
const textIn = (days: number) => {
  const date = new Date(2024, 5, 30 + days, 23, 59)
  return `${date.getFullYear()}-${String(date.getMonth() + 1).padStart(2, '0')}-${String(date.getDate()).padStart(2, '0')} 23:59:00`
}

it('writes points with separators and decimals', () => {
  expect([1200 + 34.5, 0.1 + 0.2, 1234, null].map(formatPoint)).toEqual(['1,234.5', '0.3', '1,234', '0'])
})

// Day 90 is still inside the notice and day 91 outside. In [30, -1] the batch that ended yesterday
// sorts first and silences the later one.
it.each([
  [[0], 0],
  [[90], 90],
  [[91], undefined],
  [[30, 10], 10],
  [[30, -1], undefined],
  [[], undefined],
])('of batches that end in %j days, announces the one in %s', (days, expected) => {
  const batches = days.map((Value) => ({ ValidDate: textIn(Value), Value }))
  expect(expiringBatch(batches, now)?.Value).toBe(expected)
})

// The newest record is from 10 May, so the first window ends a second before 11 May and starts on
// 11 February. The next would start on 11 November, but the oldest record, from 1 December, cuts
// it short.
it('walks back through the records in windows that meet, to the oldest one', () => {
  const times = { LatestBonusTime: '2024-05-10 14:03:00', OldestBonusTime: '2023-12-01 09:00:00' }
  const first = getBonusRecordWindow(times, undefined, now)
  expect(first).toEqual({ StartTime: '2024/02/11 00:00:00', EndTime: '2024/05/10 23:59:59', isLast: false })
  expect(getBonusRecordWindow(times, first, now)).toEqual({
    StartTime: '2023/12/01 09:00:00',
    EndTime: '2024/02/10 23:59:59',
    isLast: true,
  })
})

// Counting 30 days on from 1 February lands on 2 March in a leap year and on 3 March otherwise.
it.each([
  ['2024-05-30 10:00:00', '2024/03/02 00:00:00'],
  ['2023-05-30 10:00:00', '2023/03/03 00:00:00'],
])('three months before the day after %s begin on %s', (LatestBonusTime, start) => {
  const times = { LatestBonusTime, OldestBonusTime: '2020-01-01 00:00:00' }
  expect(getBonusRecordWindow(times, undefined, now).StartTime).toBe(start)
})

const cancelled = { ContractGroupClosed: { ContractGroupClosedTypeId: 2 } }
const finished = { ContractGroupClosed: { ContractGroupClosedTypeId: 1 } }

// A negative value swaps the look between the two lists, and a closed group counts as cancelled
// unless its type is 1.
it.each([
  [usedRow, { Value: 50 }, '-50 used'],
  [usedRow, { Value: 0 }, '0 used'],
  [usedRow, { Value: -20 }, '+20 gained'],
  [usedRow, { Value: 50, ...cancelled }, '交易取消 cancelled'],
  [usedRow, { Value: 50, ...finished }, '-50 used'],
  [gainedRow, { Value: 1200 }, '+1,200 gained'],
  [gainedRow, { Value: -20 }, '20 used'],
])('%o shows %o as %s', (toRow, record, expected) => {
  const { amount, look } = toRow({ CreateDate: '', ...record } satisfies BonusRecord)
  expect(`${amount} ${look}`).toBe(expected)
})

it.each([
  [34.5, false, '+34.5'],
  [-34.5, false, '-34.5'],
  [80, true, '交易取消'],
])('shows a change by %s coins (cancelled: %s) as %s', (AmountChanges, IsCancel, expected) => {
  const record: CoinRecord = { Title: '', Summary: null, CreateAt: '', AmountChanges, IsCancel }
  expect(coinRow(record).amount).toBe(expected)
})

/**
 * By default neither new nor ending: it began over 7 days ago and is due in more than 14. The
 * remaining 0 doesn't matter without an issuance limit.
 */
const offer = (particulars: Partial<OfferDetail['Exchange']>): OfferDetail['Exchange'] => ({
  Id: 1,
  Name: '',
  TicketType: 'Service',
  TicketCount: 1,
  Point: 100,
  GetLimit: 0,
  HasIssuanceLimit: false,
  RemainingCount: 0,
  ExchangedQuantity: 0,
  Start: textIn(-8),
  Due: textIn(20),
  ...particulars,
})

it('marks offers as new, ending and sold out', () => {
  expect([isNew(offer({ Start: textIn(-6) }), now), isNew(offer({}), now)]).toEqual([true, false])
  expect([isEnding(offer({ Due: textIn(13) }), now), isEnding(offer({}), now)]).toEqual([true, false])
  expect([isSoldOut(offer({ HasIssuanceLimit: true })), isSoldOut(offer({}))]).toEqual([true, false])
  expect([countOf(2, offer({ TicketCount: 3 })), countOf(1, offer({}))]).toEqual(['2份', '1張'])
})

it.each([
  [1480, true],
  ['980', true],
  [1680, false],
  [null, false],
  ['', false],
])('a service for 1,680 that costs %j with points is discounted: %s', (DiscountedPrice, expected) =>
  expect(hasDiscount({ OriginalPrice: 1680, DiscountedPrice })).toBe(expected),
)

it.each([
  ['the balance, by one set', {}, 3],
  ['the member’s limit', { GetLimit: 3, ExchangedQuantity: 1 }, 2],
  ['the stock', { HasIssuanceLimit: true, RemainingCount: 1 }, 1],
])('a quantity ends at %s', (_, particulars, expected) => {
  const limited = offer(particulars)
  let quantity = 1
  // At 100 points a set, 250 covers two. The step from 2 to 3 still passes, and the one from 3 to
  // 4 doesn't.
  while (canAddQuantity(limited, quantity, 250)) quantity++
  expect(quantity).toBe(expected)
  expect(isLastOne(limited, quantity)).toBe(limited.HasIssuanceLimit)
  expect(isLimitReached(limited)).toBe(false)
})

it('collects a page of offers for home services from several requests', async () => {
  // Of these 23 offers, the first request yields 2 services and the second 10, so the page holds
  // 12 and ends at offset 20. The third gets 3 offers, fewer than asked for, which ends the list.
  const types = [...Array<string>(8).fill('Market'), ...Array<string>(15).fill('Service')]
  const offers = types.map((TicketType, Id) => offer({ TicketType, Id }))
  requestOffers.mockImplementation((offset, count) => {
    return Promise.resolve(responseWith({ Exchanges: offers.slice(offset, offset + count) }))
  })
  const first = await searchExchangeTickets()
  expect([first.items.length, first.next]).toEqual([12, 20])
  const last = await searchExchangeTickets(20)
  expect([last.items.length, last.next]).toEqual([3, null])
  expect(requestOffers.mock.calls).toEqual([
    [0, 10],
    [10, 10],
    [20, 10],
  ])
})
