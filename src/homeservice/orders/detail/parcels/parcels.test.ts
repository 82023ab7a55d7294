/*
 * Checks the rules that turn an order and its carrier records into what the member reads: the
 * pick-up state, the progress lines, the counts by state, the tracking number and the look of each
 * step. Small builders make a plain record, and each case overrides only the fields it is about.
 * The rules are called directly, without mocks or shared state, so the cases don't depend on their
 * order.
 */
import { describe, expect, it } from 'vitest'
import type { OrderDetail } from '@/backend/records/orders'
import { getProgressList, type PackageProgressData } from './packageProgress'
import { getPickUpStatusRepresent, packageStates, progressOverview, withTrackingNumber } from './courierRules'

/**
 * Both overrides are shallow. A `PaymentStatus` in `head` replaces the default one whole, and a
 * `LogisticOrderServiceInfo` in `detail` drops the tracking number 9042 unless it brings its own.
 */
const order = (head: object = {}, detail: object = {}) =>
  ({
    CustomerOrders: { process_id: 10, PaymentStatus: { HasFullPayment: true }, ...head },
    LogisticOrderServiceInfo: { TrackingNumber: '9042', ProgressDetailList: null },
    ...detail,
  }) as unknown as OrderDetail

const record = {
  ServiceLogisticStatusName: '配送中',
  TrackingNumber: null,
  PICKUP_NO: '',
  ProcessStatus: null,
  Status: '',
}
/**
 * By default the pick-up succeeded and nothing is cancelled, so the given name decides the state
 * until a flag is overridden.
 */
const parcel = (name: string, more: object = {}) => ({
  ServiceLogisticStatusName: name,
  TrackingNumber: null,
  KTJPickUpSuccess: true,
  KTJPickUpCancel: false,
  KTJProcessEnd: false,
  KTJPickUpFailMessage: null,
  Details: [],
  ...more,
})

// The last two rows differ only in `PickUpSuccess`: null gives 'error', but a missing field gives
// ''. A rule that treats null and undefined alike would break one of them.
it.each([
  [{ PickUpRequested: false }, 'notyet'],
  [{ PickUpRequested: true, PickUpResponse: false }, 'inLine'],
  [{ PickUpRequested: true, PickUpResponse: true, PickUpSuccess: true }, 'complete'],
  [{ PickUpRequested: true, PickUpResponse: true, PickUpSuccess: false }, 'finish'],
  [{ PickUpRequested: true, PickUpResponse: true, PickUpSuccess: null, PickUpHasFail: true }, 'finish'],
  [{ PickUpRequested: true, PickUpResponse: true, PickUpSuccess: null }, 'error'],
  [{ PickUpRequested: true, PickUpResponse: true }, ''],
])('reads the state of a pick-up: %o', (status, state) => {
  expect(getPickUpStatusRepresent(status)).toBe(state)
})

describe('the progress of a parcel order', () => {
  const unsent = { carrier: 'KTJLogistic' as const, pickUpStatus: 'notyet' as const, logistics: null, packages: [] }
  const overview = (head: object, parcels: object, detail = {}) =>
    progressOverview(order(head, detail), { ...unsent, ...parcels })

  // The default order is paid and not yet sent, so a row names just what departs from that. Under
  // 'complete' the carrier's record gives the text; without one it is 無資料, or a dash if the order
  // has `MultiContact`.
  it.each([
    [{ PaymentStatus: { CanPay: true, HasFullPayment: false } }, {}, '訂單尚未付款'],
    [{ process_id: 3 }, {}, '已取消'],
    [{}, { pickUpStatus: 'error' }, '尚未通知物流取件'],
    [{}, { pickUpStatus: 'inLine' }, '正在通知物流'],
    [{}, { pickUpStatus: 'complete', logistics: record }, '配送中'],
    [{}, { pickUpStatus: 'complete' }, '無資料'],
    [{ OrderSend: { MultiContact: true } }, { pickUpStatus: 'complete' }, '－'],
  ])('%o, %o: %s', (head, parcels, text) => {
    expect(overview(head, parcels)).toEqual([{ ServiceProgress: text, Quantity: null }])
  })

  it('shows why the second carrier refused a parcel, and copes when it gives no reason', () => {
    const refused = { carrier: 'TCatLogistic', pickUpStatus: 'finish' }
    const packages = [parcel('', { KTJPickUpSuccess: false, KTJPickUpFailMessage: '地址不完整' })]
    expect(overview({}, { ...refused, packages })[0]).toMatchObject({
      ServiceProgress: '寄件失敗',
      failMessage: '地址不完整',
    })
    // Here `packages` is the empty list from `unsent`, so there is no first parcel to take a
    // reason from.
    expect(overview({}, refused)[0]).toMatchObject({ ServiceProgress: '寄件失敗', failMessage: undefined })
  })

  it('prefers what the back end has prepared', () => {
    const LogisticOrderServiceInfo = { ProgressDetailList: [{ ServiceProgress: '已送達', Quantity: 1 }] }
    // `process_id` 3 alone would give 已取消, as in the table above, so this proves that the prepared
    // list goes first.
    expect(overview({ process_id: 3 }, {}, { LogisticOrderServiceInfo })[0]?.ServiceProgress).toBe('已送達')
  })
})

it('counts the packages by state, in order of appearance', () => {
  // 尚未取得託運單號 is counted as 待取件, which makes two of them. The flags outweigh the name: the
  // cancelled parcel counts as 已取消 although its name says 配送中.
  const packages = [
    parcel('尚未取得託運單號'),
    parcel('', { KTJPickUpSuccess: false }),
    parcel('待取件'),
    parcel('配送中', { KTJPickUpCancel: true }),
  ]
  expect(packageStates(packages)).toEqual([
    { ServiceProgress: '待取件', Quantity: 2 },
    { ServiceProgress: '寄件失敗', Quantity: 1 },
    { ServiceProgress: '已取消', Quantity: 1 },
  ])
})

// `record` has no number of its own, so the one shown comes from the order. Before the collection
// it is withheld even though the order already has 9042, and an empty number becomes a dash.
it.each([
  [{ ServiceLogisticStatusName: '待取件' }, '9042', '取件後提供'],
  [{ ServiceLogisticStatusName: '配送中' }, '9042', '9042'],
  [{ ServiceLogisticStatusName: '配送中' }, '', '-'],
])('gives the tracking number of %o', (change, TrackingNumber, shown) => {
  const { CustomerOrders } = order()
  const sent = order(CustomerOrders, { LogisticOrderServiceInfo: { TrackingNumber } })
  expect(withTrackingNumber({ ...record, ...change }, sent).TrackingNumber).toBe(shown)
})

describe('the steps of a package', () => {
  const step = (ServiceLogisticStatusIsAbnormal: boolean, IsNowProgress = false) => ({
    ServiceLogisticStatusName: '集貨',
    ServiceLogisticStatusIsAbnormal,
    LogisticUpdateStatusName: '',
    LogisticUpdateStation: '板橋所',
    LogisticUpdateStatusDateTime: '',
    IsNowProgress,
  })
  // Puts the look of the whole package first and those of its steps after it, so an expected list
  // is one longer than its steps.
  const looks = (ProgressRateList: ReturnType<typeof step>[] | null, LastProgressRate = '') => {
    const data = { ProgressRateList, LastProgressRate } as PackageProgressData
    const { look, list } = getProgressList(data, { status: '', station: '處理站所：' })
    return [look, ...list.map((each) => each.look)]
  }

  // In the first row the abnormal step lies before the current one, so it is a 'pastError' and the
  // package still counts as 'success'. In the second the current step itself is abnormal, which
  // makes the package an 'error'. In the third no step is current, so the only one is still
  // 'next'.
  it.each([
    [
      [step(true), step(false, true), step(false)],
      ['success', 'pastError', 'success', 'next'],
    ],
    [
      [step(false), step(true, true)],
      ['error', 'past', 'error'],
    ],
    [[step(false)], ['success', 'next']],
  ])('%#', (steps, expected) => {
    expect(looks(steps)).toEqual(expected)
  })

  it('judges by the latest state when there are no steps', () => {
    expect([looks(null, '已退回'), looks(null, '配送中')]).toEqual([['error'], ['success']])
  })
})
