/*
 * Tests the flags of an order through `orderFlags` alone. The samples name what matters to a case
 * and the fixtures fill in the rest, so a case without an order of its own is a paid one in stage
 * 1. Small helpers build the service mode, the carrier's answer and the quotation, and most tests
 * compare a row of results with a row of expectations.
 */
import { describe, expect, it } from 'vitest'
import type { LogisticsRecord, Parcel } from '@/backend/endpoints/logistics'
import type { Quotation } from '@/backend/records/orders'
import { orderRecords, paid, paymentWay, unpaid } from './orderFixtures'
import { orderFlags } from './orderFlags'

type Sample = Parameters<typeof orderRecords>[0]

const flagsOf = (sample: Sample) => orderFlags(orderRecords(sample))
/**
 * Sets the mode on the service, not on the order. The carrier is then found through the fallback
 * in `orderFacts`.
 */
const service = (Mode: string) => ({ service: { ServiceProcessMode: { Mode } } })
/**
 * Repeats the text of `numberAfterPickUp`, so the T-Cat cases fail if that constant changes.
 */
const numberComesLater = '取件後提供'
/**
 * With 0 the name doesn't matter; with 1 the name decides whether the order can still be
 * cancelled.
 */
const sent = (IsSuccess: number, Name: string) => ({
  logistics: { ProcessStatus: { IsSuccess, Name } } as LogisticsRecord,
})

describe('an order can be cancelled', () => {
  // Stage 10 refuses by itself, as the third case shows, so a true in that stage proves one of the
  // carrier's exceptions. The cases in stages 3 and 2 carry a pick-up state or name that would
  // allow cancelling, and prove that the check for cancelled and finished orders comes first.
  it.each<[string, boolean, Sample]>([
    ['before the service', true, { order: { process_id: 7 } }],
    ['once it is quoted', false, { order: { process_id: 8 } }],
    ['once somebody is at work', false, { order: { process_id: 10 } }],
    ['after it was cancelled', false, { order: { process_id: 3 }, pickUpStatus: 'notyet' }],
    ['until the parcel is collected', true, { order: { process_id: 10 }, pickUpStatus: 'error' }],
    [
      'while KTJ only has its data',
      true,
      { order: { process_id: 10 }, ...service('KTJLogistic'), ...sent(1, '已收到資料') },
    ],
    ['after KTJ has failed', true, { order: { process_id: 10 }, ...service('KTJLogistic'), ...sent(0, '') }],
    ['while KTJ delivers', false, { order: { process_id: 10 }, ...service('KTJLogistic'), ...sent(1, '配送中') }],
    [
      'after KTJ has delivered',
      false,
      { order: { process_id: 2 }, ...service('KTJLogistic'), ...sent(1, '已收到資料') },
    ],
    [
      'while a T-Cat parcel has no number',
      true,
      { order: { process_id: 10 }, ...service('TCatLogistic'), logistics: { TrackingNumber: numberComesLater } },
    ],
    [
      'while one of several T-Cat parcels has no number',
      true,
      {
        order: { process_id: 10 },
        ...service('TCatLogistic'),
        pickUpStatus: 'complete',
        multiplePackageList: [{ TrackingNumber: '9042' }, { TrackingNumber: numberComesLater }] as Parcel[],
      },
    ],
    ['before the laundry is asked to collect', true, { ...service('Laundry'), order: laundry(false) }],
    ['after the laundry was asked to collect', false, { ...service('Laundry'), order: laundry(true) }],
  ])('%s: %s', (_, expected, sample) => expect(flagsOf(sample).canCancel).toBe(expected))
})

/**
 * The laundry flags read the mode from the order, but `isLaundryService` reads it from the
 * service, so the laundry cases set both.
 */
function laundry(HadNoticedSupplier: boolean) {
  return { ServiceProcessMode: { Mode: 'Laundry' }, Laundry: { HadNoticedSupplier, ReceiveStartDateTime: '' } }
}

it('is paid in the app only by a way that is due once it is placed', () => {
  // The order is unpaid and may be paid in both calls; the timing of its one option makes the
  // difference.
  const canPay = (timing: string) =>
    flagsOf({ order: { PaymentStatus: unpaid, PaymentSetting: paymentWay(1, timing) } }).canPay
  expect([canPay('AfterOrderEstablished'), canPay('AfterServiceCompleted')]).toEqual([true, false])
})

it('offers to call the carrier until it has been called, for one paid parcel', () => {
  const parcel: Sample = { ...service('TCatLogistic'), pickUpStatus: 'notyet' }
  const several = { MultiContact: true, ContactFlag: false, SendDays: 1 }
  const shows = (sample: Sample) => flagsOf({ ...parcel, ...sample }).showLogisticsNotificationBtn
  // The first sample meets every condition, and the others break one each: the pick-up is
  // complete, the order is unpaid, or it has several recipients.
  expect([
    shows({}),
    shows({ pickUpStatus: 'complete' }),
    shows({ order: { PaymentStatus: unpaid } }),
    shows({ order: { OrderSend: several } }),
  ]).toEqual([true, false, false, false])
})

it('looks for vendors only until one is assigned', () => {
  // Stage 7 with this pair of type and supplier can be matched. The overrides then break one
  // condition each: a vendor is listed, or the supplier is another one.
  const match = (order: object) => flagsOf({ order: { process_id: 7, ServiceTypeId: 158, supplier_id: 49, ...order } })
  expect([
    match({}).canShowMatchStatus,
    match({ AuthorizationSupplierIds: [7] }).canShowMatchStatus,
    match({ supplier_id: 12 }).canShowMatchStatus,
  ]).toEqual([true, false, false])
})

describe('a quotation', () => {
  // Mode 2 makes the order a quotation order; without it the flags ignore the quotation. Stage 8
  // is the one in which an answer is still expected.
  const quoted = (status: number, more: Partial<Quotation> = {}, process_id = 8) => {
    const Items = [{ Price: 1200, PriceCount: 2 }] as Quotation['Items']
    const orderQuotation = { Status: { Id: status }, HasAcceptedQuotation: false, Items, ...more } as Quotation
    return flagsOf({ order: { process_id, NegotiateMode: { Id: 2 } }, orderQuotation })
  }

  // The columns are the name, the flags, whether an answer is asked for, and whether the price
  // shows. A missing state counts as open. A rejected quotation asks nothing but keeps its price.
  // The flags are computed while the table is built, so an exception there stops the file from
  // being collected instead of failing one case.
  it.each([
    ['open', quoted(1), true, true],
    ['without a state', quoted(1, { Status: null }), true, true],
    ['accepted', quoted(2), false, false],
    ['rejected', quoted(3), false, true],
    ['of a cancelled order', quoted(1, {}, 3), false, true],
    ['accepted, of a finished order', quoted(2, { HasAcceptedQuotation: true }, 2), false, false],
    ['none', flagsOf({ order: { process_id: 8, NegotiateMode: { Id: 2 } } }), false, false],
  ])('%s', (_, flags, asks, showsPrice) => {
    expect([flags.showGoQuotationInfoBtn, flags.showOrderQuotationPrice]).toEqual([asks, showsPrice])
  })

  // One item at 1200, counted twice, makes 2400.
  it('adds up its items', () => expect(quoted(1).totalQuotationAmount).toBe(2400))
})

it('lists acceptances that are complete', () => {
  // The id equals the number of forms, which tells the two acceptances apart in the result.
  const acceptance = (...stages: number[]) => ({
    OrderAcceptanceId: stages.length,
    OrderAcceptanceName: '',
    ServiceAt: '',
    AcceptanceFormList: stages.map((AfterServiceStatusId) => ({ AfterServiceStatusId })),
  })
  // The second acceptance has one form in state 3 and one in state 1; that single open form keeps
  // it out.
  const { doneAcceptanceFormList } = flagsOf({ acceptanceFormList: [acceptance(3), acceptance(3, 1)] })
  expect(doneAcceptanceFormList.map(({ OrderAcceptanceId }) => OrderAcceptanceId)).toEqual([1])
})

it('tells the time of a visit, but not of goods or before somebody comes', () => {
  // Stage 10 shows the time. The other samples change the stage, the product mode or the service
  // type, and each of these is enough to hide it.
  const shows = (order: object) => flagsOf({ order: { process_id: 10, PaymentStatus: paid, ...order } }).showServiceTime
  expect([
    shows({}),
    shows({ process_id: 7 }),
    shows({ IsProductModeOrder: true }),
    shows({ ServiceTypeId: 192 }),
  ]).toEqual([true, false, false, false])
})
