/*
 * Pins down the rules of the order cards: which tabs an order is in, when it is marked, and which
 * time, address, amount and shipping facts it shows. The cases start from one paid order in stage
 * 1 and override just the fields that they are about.
 */
import { expect, it } from 'vitest'
import type { OrderSummary } from '@/backend/records/orders'
import { factsOf, groupByTab, needsAttention, serviceTime, withConfirmedData } from './orderCards'

/**
 * The given fields are spread last, so they win over the defaults. The cast allows orders that
 * lack fields or hold values that the type rules out.
 */
const order = (fields: Partial<OrderSummary>) =>
  ({
    order_sn: 'S26030147001',
    process_id: 1,
    PaymentStatus: { Id: 2, Name: '', CanPay: false, HasFullPayment: true },
    reservation: 0,
    reservation_datetime: '2026-03-05 13:40:00',
    order_reservation: null,
    cost: 1680,
    post_id: '220',
    city: '新北市',
    area: '板橋區',
    address: '文化路二段 88 號',
    ...fields,
  }) as OrderSummary

const unpaid = { PaymentStatus: { Id: 1, Name: '', CanPay: true, HasFullPayment: false } }

it('lists an unpaid order also in the tab of its stage, and an ended one only as ended', () => {
  const orders = [
    order({ ...unpaid, process_id: 10 }),
    order({ ...unpaid, process_id: 8 }),
    order({ ...unpaid, process_id: 3 }),
  ]
  // Stages 10, 8 and 3. The last is unpaid too, but as it has ended, it is missing from the first
  // tab.
  const [inService, quoted, cancelled] = orders
  expect(groupByTab(orders)).toEqual([[inService, quoted], [quoted], [inService], [cancelled]])
})

// In the third row the order has ended and been read, so its quotation no longer counts. In the
// fourth, stage 3 is ended but not done, so being unread doesn't matter.
it.each([
  [{ process_id: 8, IsQuotedPrice: true }, true],
  [{ process_id: 9, completed_order_is_read: false }, true],
  [{ process_id: 9, completed_order_is_read: true, IsQuotedPrice: true }, false],
  [{ process_id: 3, completed_order_is_read: false }, false],
])('marks an order that waits for the member: %j', (fields, isMarked) =>
  expect(needsAttention(order(fields))).toBe(isMarked),
)

/**
 * Its fields are empty because serviceTime looks only at whether the check exists.
 */
const check = { address: '', reservation_datetime: '' } as OrderSummary['CustomerOrderCheck']
const booked = { start_time: '2026-03-05 09:00:00', due_time: '2026-03-05 12:00:00' }

// The dispatch case adds half an hour to 13:40. A booking without an end gives no trailing hyphen,
// and the last row has neither slot nor booking, so the date stands alone.
it.each([
  [{ process_id: 10 }, '13:40'],
  [{ process_id: 10, OrderServiceTime: { IsDispatchTechnicianMode: true } }, '14:10'],
  [{ process_id: 9, CustomerOrderCheck: check }, '13:40'],
  [{ process_id: 9, order_reservation: booked }, '09:00-12:00'],
  [{ process_id: 9, order_reservation: { start_time: booked.start_time } }, '09:00'],
  [{ process_id: 9, reservation: 2, order_reservation: booked }, '下午'],
  [{ process_id: 9 }, ''],
])('tells the time of a service: %j', (fields, time) =>
  expect(serviceTime(order(fields))).toBe(`2026/03/05 週四 ${time}`.trim()),
)

const shipment = { EstimatedShippingDate: '2026-03-09 00:00:00' } as OrderSummary['OrderShipment']
const parcel = { ServiceProcessMode: { Mode: 'KTJLogistic' }, order_contacts: [{ name: '歐陽佩珊' }] }
const parcels = (MultiContact: boolean) => ({ MultiContact }) as OrderSummary['OrderSend']

// An expected undefined means that the card has no fact with that label, whereas an empty string
// is a fact without a value. A quotation of 0 is shown as such, while one of null falls back to
// the cost of 1680.
it.each([
  ['報價金額', { process_id: 8, QuotationAmount: 0 }, '$0'],
  ['訂單金額', { process_id: 8, QuotationAmount: null }, '$1,680'],
  ['訂單金額', { cost: null as unknown as number }, undefined],
  ['預計出貨日', { process_id: 8, OrderShipment: shipment }, '2026/03/09 週一'],
  ['預計出貨日', { OrderShipment: { ...shipment, EstimatedShippingDate: '' } as typeof shipment }, '等待服務人員確認'],
  ['出貨日', { process_id: 10, OrderShipment: shipment, OrderStatus: [] }, ''],
  ['收件地址', { IsProductModeOrder: true }, '220 新北市板橋區文化路二段 88 號'],
  ['收件人', { ...parcel, OrderSend: parcels(false) }, '歐＊佩＊'],
  ['收件人', { ...parcel, OrderSend: parcels(true) }, undefined],
  ['訂單編號', parcel, undefined],
  ['服務時間', { process_id: 10, IsProductModeOrder: true }, undefined],
])('shows %s: %j', (label, fields, value) =>
  expect(factsOf(order(fields)).find((fact) => fact.label === label)?.value).toBe(value),
)

it('shows the address that was agreed after ordering', () => {
  const agreed = { ...check, post_id: '', city: '臺北市', address: '新路 1 號' } as OrderSummary['CustomerOrderCheck']
  // The empty post code of the check keeps the order's own 220, while the city and address are
  // replaced.
  expect(withConfirmedData(order({ CustomerOrderCheck: agreed }))).toMatchObject({
    post_id: '220',
    city: '臺北市',
    address: '新路 1 號',
  })
})
