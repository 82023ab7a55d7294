/*
 * Checks the rules for a laundry order: the counts in its overview, the look of each washing step,
 * the days still open for collection and the day suggested among them. The rules get their records
 * and times as arguments, so no back end or clock has to be faked. Samples carry just the fields
 * that the rules read, which is why some are cast.
 */
import { describe, expect, it } from 'vitest'
import type { LaundryProgress } from '@/backend/endpoints/logistics'
import type { OrderDetail } from '@/backend/records/orders'
import { collectionDays, laundryOverview, preferredDay, sameDayLimit, washSteps } from './laundryRules'

describe('the overview', () => {
  const paid = { HasFullPayment: true, CanPay: false, Name: '' }
  const asked = { HadNoticedSupplier: true }
  const [requested, awaiting, washing] = [
    { LaundryStatusId: 10, LaundryStatusName: '已通知', Count: 2 },
    { LaundryStatusId: 2, LaundryStatusName: '待取件', Count: 1 },
    { LaundryStatusId: 5, LaundryStatusName: '清洗中', Count: 1 },
  ]

  // An order with a balance due keeps the laundry's counts, even without a notice to the supplier.
  // An unpaid order, or a paid one not yet announced, gets a single entry with the count 0. The 2
  // requested and 1 awaiting become 3 under the awaiting name, which a lone requested entry takes
  // on as well.
  it.each([
    [{ PaymentStatus: { ...paid, Name: '待補款' }, Laundry: null }, [washing], ['清洗中 1']],
    [{ PaymentStatus: { CanPay: true, HasFullPayment: false }, Laundry: null }, [washing], ['訂單尚未付款 0']],
    [{ PaymentStatus: paid, Laundry: { HadNoticedSupplier: false } }, [washing], ['尚未通知廠商取件 0']],
    [{ PaymentStatus: paid, Laundry: asked }, [requested, awaiting, washing], ['待取件 3', '清洗中 1']],
    [{ PaymentStatus: paid, Laundry: asked }, [requested], ['待取件 2']],
    [{ PaymentStatus: paid, Laundry: asked }, null, []],
  ])('%#', (CustomerOrders, ProgressOverviews, expected) => {
    const order = { CustomerOrders, Payment: { AmountToPay: 100 } } as unknown as OrderDetail
    const shown = laundryOverview(order, { ProgressOverviews } as unknown as LaundryProgress)
    expect(shown.map(({ LaundryStatusName, Count }) => `${LaundryStatusName} ${Count}`)).toEqual(expected)
  })
})

describe('the steps of a washed item', () => {
  type Status = LaundryProgress['ProgressBars'][number]['Statuses'][number]
  // A step with a time counts as reached. Its node type decides the look while it is the current
  // one: 1 is a success, 2 an error and 3 a warning.
  const step = (StautsName: string, DateTime: string, NodeType: Status['NodeType'] = 1): Status => ({
    StautsName,
    DateTime,
    Active: Boolean(DateTime),
    NodeType,
  })

  // In the third sample both steps have the same name, so the earlier one would keep its warning
  // if a repeated step weren't recognised as past. The last sample has no time at all and
  // therefore no current step.
  it.each([
    [[step('取件', '9:00'), step('清洗', '10:00'), step('送回', '')], ['past', 'success', 'next'], false],
    [[step('取件', '9:00'), step('清洗', '10:00', 3), step('送回', '')], ['past', 'warning', 'next'], true],
    [[step('清洗', '9:00', 3), step('清洗', '10:00', 2)], ['past', 'error'], false],
    [[step('取件', '')], ['next'], false],
  ])('%#', (Statuses, looks, showsChange) => {
    const steps = washSteps({ Statuses })
    expect(steps.list.map(({ look }) => look)).toEqual(looks)
    expect(steps.showsChange).toBe(showsChange)
  })
})

it('closes today an hour before the courier starts', () => {
  // The offset fixes the instant at UTC+8, whatever the zone of the machine.
  const at = (time: string) => Date.parse(`2026-03-02T${time}+08:00`)
  const days = ['2026/03/02', '2026/03/03'].map((FeatureDate) => ({ FeatureDate, IsWork: true }))
  // A start at 09:00 puts the limit at 08:00. That whole minute still counts, so today closes at
  // 08:01 and tomorrow stays open.
  const open = (time: string) => collectionDays(days, '09:00', at(time)).map(({ IsWork }) => IsWork)
  expect([open('08:00'), open('08:01')]).toEqual([
    [true, true],
    [false, true],
  ])
  // Without a start time the limit is NaN, and as comparisons with NaN are false, today isn't
  // closed by it.
  expect([sameDayLimit('09:00', at('12:00')), sameDayLimit('', at('12:00'))]).toEqual([at('08:00'), NaN])
})

// The 4th is open and stays. The 3rd is closed, so the first working day is suggested, although it
// lies before the ordered one. 28 February isn't offered at all and leads to the same day.
it.each([
  ['2026-03-04T00:00:00', '2026/03/04'],
  ['2026-03-03T00:00:00', '2026/03/02'],
  ['2026-02-28T00:00:00', '2026/03/02'],
])('for an order for %s, suggests %s', (ordered, suggested) => {
  const days = ['2026/03/01', '2026/03/02', '2026/03/03', '2026/03/04']
  const closed = ['2026/03/01', '2026/03/03']
  const offered = days.map((FeatureDate) => ({ FeatureDate, IsWork: !closed.includes(FeatureDate) }))
  expect(preferredDay(offered, ordered)).toBe(suggested)
})
