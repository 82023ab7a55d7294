/*
 * Checks the discount lines of sample orders as plain strings, with '× ' in front of those that no
 * longer apply. The builders below each make the data of one kind of discount, and the table
 * combines them with an order.
 */
import { expect, it } from 'vitest'
import { discountLines } from './discountLines'
import { orderRecords } from './fixtures'

type Sample = Parameters<typeof orderRecords>[0]

/**
 * A remark has no amount and an unknown code has no text, so the result is trimmed.
 */
const linesOf = (sample: Sample) =>
  discountLines(orderRecords(sample).orderDetailData).map(({ text, amount, isVoid }) =>
    `${isVoid ? '× ' : ''}${text} ${amount ?? ''}`.trim(),
  )
const tier = (quantity: number, total_discount: number, is_delete = false) => ({
  quantity,
  discount_amount: 200,
  total_discount,
  is_delete,
})
/**
 * The rule id selects the text. Amount and percentage are both filled in for each rule, so a wrong
 * choice of text would show.
 */
const code = (DiscountRuleId: number, IsValid = true) => ({
  RecommendOfferOrCodeDiscountDetail: {
    DetailData: {
      OrderDiscountAmount: 1500,
      IsValid,
      DiscountRuleId,
      MinAmount: 500,
      DiscountAmount: 1500,
      DiscountPercent: 85,
    },
  },
})
const ticket = (Name: string, IsDisable = false) => ({ Name, Discount: 50, IsDisable })
/**
 * The spent 100 and the returned 60 differ, so the lines show which of them was used.
 */
const points = (Disable: boolean) => ({
  UsedPoint: 100,
  DiscountAmount: 100,
  BonusHistory: [{ BonusPoint: 60, BonusAmount: 60, Disable }],
})

// Points and coins are added up: 100 and 30 spent make 130. In the cancelled orders, those with
// process_id 3 and 4, the returned 60 counts instead, and 50 remaining coins make it 110. The last
// case is void because of the coins alone, as its history isn't disabled.
it.each<[string, Sample, string[]]>([
  ['none', {}, []],
  [
    'the last of two tiers for a quantity',
    { detail: { PromotionData: { detail_list: [tier(2, 400), tier(4, 800, true), tier(2, 600)] } } },
    ['× 滿 4 件以上每件折扣 $200 -$ 800', '滿 2 件以上每件折扣 $200 -$ 600'],
  ],
  ['a code for an amount', { detail: code(1) }, ['滿 500 折扣 $1,500 -$ 1,500']],
  ['a code for a share that has ended', { detail: code(2, false) }, ['× 滿 500 打 85 折 -$ 1,500']],
  ['a code of a new kind', { detail: code(3) }, ['-$ 1,500']],
  ['the last ticket', { order: { TicketInfo: [ticket('一'), ticket('二', true)] } }, ['× 二 -$ 50']],
  [
    'points and coins',
    { order: { BonusInfo: points(true), EnterpriseCoinInfo: { Amount: 30, LeftAmount: 0 } } },
    ['使用 130 點折抵$ 130 -$ 130', '(內含企業夥伴點數30點)'],
  ],
  ['points given back', { order: { process_id: 3, BonusInfo: points(true) } }, ['× 使用 60 點折抵$ -60 -$ 60']],
  [
    'coins given back',
    { order: { process_id: 4, BonusInfo: points(false), EnterpriseCoinInfo: { Amount: 50, LeftAmount: 50 } } },
    ['× 使用 110 點折抵$ -110 -$ 110', '× (內含企業夥伴點數50點)'],
  ],
])('lists discounts: %s', (_, sample, lines) => expect(linesOf(sample)).toEqual(lines))
