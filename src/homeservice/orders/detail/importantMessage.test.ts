/*
 * Checks which message an order gets at each stage. `messageOf` builds the records from a sample,
 * derives the flags from those same records and asks for the message at a fixed time. A row names
 * only what sets its case apart; the rest comes from the fixtures.
 */
import { expect, it } from 'vitest'
import { orderRecords, paid, paymentWay, unpaid } from './orderFixtures'
import { importantInfoMsg } from './importantMessage'
import { orderFlags } from './orderFlags'

type Sample = Parameters<typeof orderRecords>[0]

/**
 * At noon on 10 March, the 8th in `dates` is past, and the 12th and 20th are still to come.
 */
const now = new Date('2026-03-10T12:00:00').getTime()
const codes = { NeedSerialNumberArea: true, HasDispatched: false, OrderDetails: [] }
const messageOf = (sample: Sample) => {
  // The sample is spread last, so its own `codes` replace the ones that are still to be sent.
  const records = orderRecords({ codes, ...sample })
  return importantInfoMsg(records, orderFlags(records), now)
}

const slowest = (days: number) => [{ Type: 'SlowestResponse', Seconds: days * 86_400 }]
const service = (Mode: string, days = 0) => ({ ServiceProcessMode: { Mode }, ProcessTimes: slowest(days) })
const inService = (ScheduleDateList: string[], ServiceTask: object | null = {}) => ({
  order: { process_id: 10, ScheduleDateList },
  detail: { ServiceTask },
})
const noticed = {
  ServiceProcessMode: { Mode: 'Laundry' },
  Laundry: { HadNoticedSupplier: true, ReceiveStartDateTime: '' },
}
/**
 * Out of order on purpose: the first future date in the list is the 20th, but the nearest is the
 * 12th. The 12th is also the last entry, which is what an order without a task shows.
 */
const dates = ['2026-03-08 09:00', '2026-03-20 09:00', '2026-03-12 09:00']

// The response time of 1 + 1/24 days is 90,000 seconds, or 25 hours, and has to be rounded up to 2
// working days. The two messages about the 12th differ in their comma, which tells whether the
// text for the next visit or the one for the last date was used.
it.each<[string, Sample, string | RegExp]>([
  ['unpaid', { order: { PaymentStatus: unpaid } }, /^訂單請於72小時內/],
  ['unpaid, an appliance', { order: { PaymentStatus: unpaid, ServiceTypeId: 227 } }, ''],
  ['unpaid, in cash', { order: { PaymentStatus: unpaid, PaymentSetting: paymentWay(4) } }, ''],
  [
    'unpaid, without a way to pay',
    { order: { PaymentStatus: unpaid, PaymentSetting: { OrderPaymentOptions: [] } } },
    /^訂單請於/,
  ],
  ['a parcel', { service: service('KTJLogistic'), pickUpStatus: 'notyet' }, /通知物流取件/],
  ['a parcel, once the carrier knows', { service: service('KTJLogistic'), pickUpStatus: 'complete' }, ''],
  ['laundry', { service: service('Laundry') }, /通知廠商取件/],
  ['laundry, once the supplier knows', { service: service('Laundry'), order: noticed }, ''],
  ['codes on their way', { service: service('SerialNumberProduct', 3) }, /^序號發送中/],
  ['a call to come', { service: { ...service('Household', 1 + 1 / 24), is_callback: 1 } }, /^專人將於2個工作天內/],
  ['a partner store', { service: { ...service('AppointedStore', 1), is_callback: 1 } }, ''],
  ['goods to be sent', { order: { process_id: 8, IsProductModeOrder: true } }, /^訂單將依付款時間/],
  ['goods on their way', { order: { process_id: 10, IsProductModeOrder: true } }, ''],
  ['the next visit', inService(dates), '服務將於2026/03/12 週四進行服務，如需調整請聯絡客服。'],
  ['no further visit', inService(dates.slice(0, 1)), /^服務將於2026\/03\/08/],
  ['no date yet', inService([]), ''],
  ['no date yet, and no task', inService([], null), ''],
  ['without a task, the last date', inService(dates, null), '服務將於2026/03/12 週四進行服務,如需調整請聯絡客服。'],
])('says what is next: %s', (_, sample, message) => {
  const text = messageOf(sample)
  // The empty message needs an exact comparison, since an empty pattern would match any text.
  if (typeof message === 'string') expect(text).toBe(message)
  else expect(text).toMatch(message)
})

it('says when codes come by text message, once they have been sent', () => {
  // Once the codes are dispatched, the message that they are being sent gives way to the one that
  // names the 3 days.
  const sent = { ...codes, HasDispatched: true }
  const order = { PaymentStatus: paid }
  expect(messageOf({ order, service: service('SerialNumberProduct', 3), codes: sent })).toMatch(/^序號將於3個工作天內/)
})
