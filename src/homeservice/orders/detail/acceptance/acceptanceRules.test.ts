/*
 * Checks how acceptance forms become the cards shown for the time before and after a service.
 * Small builders make an item, a detail and a form, and sides wraps the forms in a full record
 * with a fixed type order. The examples cover sorting and numbering, the result of a card, and
 * which checks are listed on it.
 */
import { describe, expect, it } from 'vitest'
import type { Acceptance } from '@/backend/records/orders'
import { acceptanceSides } from './acceptanceRules'

type Form = Acceptance['AcceptanceFormList'][number]

const item = (ItemType: string, more: object = {}) => ({
  ItemType,
  ItemName: '',
  AbnormalReason: '',
  DetailList: [],
  ...more,
})
const detail = (...ItemList: object[]) => ({ UpdateName: '游振宇', Note: '', ItemList }) as Form['BeforeServiceDetail']
/**
 * Leaving out the second argument gives a form whose part after the service is still unfinished.
 */
const form = (before: Form['BeforeServiceDetail'], after: Form['AfterServiceDetail'] = null) => ({
  BeforeServiceDetail: before,
  AfterServiceDetail: after,
  VendorSignImageUrl: '',
})
/**
 * The washing machine type sorts before the air conditioner type, the reverse of their order in
 * the list, so sorting by position would fail.
 */
const sides = (...AcceptanceFormList: Form[]) =>
  acceptanceSides({
    ServiceAt: '2026-03-01T09:00:00',
    OrderAcceptanceItemTypeSort: {
      OrderAcceptanceItemTypeSorts: [
        { OrderAcceptanceItemType: '冷氣', OrderAcceptanceFormItemTypeSort: 2 },
        { OrderAcceptanceItemType: '洗衣機', OrderAcceptanceFormItemTypeSort: 1 },
      ],
    },
    AcceptanceFormList,
    BeforeServiceSignImageUrl: '',
    AfterServiceSignImageUrl: '',
    BeforeServiceNotices: null,
  })

it('sorts items by type, the unknown ones first, and numbers those without a name', () => {
  // The last type isn't in the sort list and moves to the front. Numbers start again at 1 within
  // each type, and an item with its own name gets none.
  const { before } = sides(form(detail(item('冷氣'), item('洗衣機'), item('冷氣'), item('其他', { ItemName: '陽台' }))))
  expect(before.cards.map(({ itemType, itemName }) => itemType + itemName)).toEqual([
    '其他陽台',
    '洗衣機1',
    '冷氣1',
    '冷氣2',
  ])
  expect(before.orderItems).toContainEqual({ itemType: '冷氣', count: 2 })
})

describe('after the service', () => {
  const checked = { DetailList: [{ Question: '外觀', CheckboxAnswer: '正常', InputAnswer: '', AbnormalReason: '' }] }

  it('shows the items of an unfinished form as pending', () => {
    // The check made before the service must not appear on the card for afterwards.
    const { after } = sides(form(detail(item('冷氣', checked))))
    expect(after.cards[0]).toMatchObject({ result: 'none', checks: [] })
  })

  it('takes the reason for an item that could not be serviced from the check before', () => {
    const before = detail(
      item('冷氣', { CanService: false, AbnormalReason: '鏽死' }),
      item('冷氣', { CanService: true }),
    )
    // Both items carry a check here, so the empty list expected for the first shows that it is
    // hidden for an item without service.
    const after = detail(
      item('冷氣', { AcceptancePass: null, ...checked }),
      item('冷氣', { AcceptancePass: false, ...checked }),
    )
    // The second item fails although its check reads normal: the result follows AcceptancePass and
    // not the answers.
    const shown = sides(form(before, after))
    expect(shown.before.cards.map(({ result }) => result)).toEqual(['failed', 'passed'])
    expect(shown.after.cards).toMatchObject([
      { result: 'noService', abnormalReason: '鏽死', checks: [] },
      { result: 'failed', checks: [{ content: '外觀' }] },
    ])
  })
})

it('leaves out checks that do not apply, and passes a problem that was explained', () => {
  const check = (CheckboxAnswer: string, InputAnswer = '') => ({
    Question: '排水',
    CheckboxAnswer,
    InputAnswer,
    AbnormalReason: '',
  })
  // The first check is marked as not inspected and drops out. The second is abnormal but has an
  // explanation, so it passes and shows the text; the third has none and fails.
  const DetailList = [check('不檢查此項目'), check('異常', '已更換水管'), check('異常')]
  const { before } = sides(form(detail(item('冷氣', { DetailList }))))
  expect(before.cards[0]?.checks.map(({ isPassed, content }) => [isPassed, content])).toEqual([
    [true, '排水：已更換水管'],
    [false, '排水'],
  ])
})
