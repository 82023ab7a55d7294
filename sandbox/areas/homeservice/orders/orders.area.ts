/*
 * Connects the routes for placing an order, asking for a payment and adding photos, and offers
 * actions that make orders fail or change the offers during a checkout. Placing the order itself
 * is left to the functions of createOrder.ts. The steps after it build on each other: PaySend
 * stores a payment request on the order before GetOrderPaySend can return its hash, and photos
 * must be uploaded before UpdateOrderImg attaches them. The actions work by changing shared state
 * in the world, namely the planned failure and the offer changes.
 */
import { randomUUID } from 'node:crypto'
import type { Area } from '../../../area.ts'
import { Refusal, type Request } from '../../../endpoint.ts'
import { invoiceSamples } from '../../../hosts/core/invoices.ts'
import { requirePositive } from '../../../inputs.ts'
import { amountToPay, findOwnOrder, ordersIn, requireUnpaid } from '../../../world/orders.ts'
import { findService, services } from '../../../world/services.ts'
import { offerChangesIn, priceRise } from '../offers.ts'
import {
  guestOrderFields,
  orderFields,
  plannedFailureIn,
  setGuestOrder,
  setOrder,
  setTCatOrder,
  tCatOrderFields,
} from './createOrder.ts'
import { paymentOutageIn } from './payments.ts'

/**
 * A description with the codes it stands for. Several codes can share one description, and the
 * action below lists each code as its own choice.
 */
const failures: [string, number[]][] = [
  ['其他錯誤', [400000]],
  ['系統故障，訂單可能已經成立', [500000]],
  ['無效的手機條碼', [401003]],
  ['無效的優惠券', [404009]],
  ['Mobbo幣不足', [404011]],
  ['優惠活動已結束', [404012, 404034]],
  ['商品規格已異動', [500200]],
  ['財政部系統異常', [500004]],
  ['派工失敗', [500030]],
  ['平台諮詢單無效', [501001, 501002, 501003]],
  ['不符合代碼的使用條件', [411066, 411067, 400002, 404015, 404016, 404021, 404022, 404030, 404031, 404032, 404033]],
]

/**
 * Stores the request on the order and answers with no data; the hash is fetched through
 * listPaymentRequests. The checks run before anything is stored, so a refusal leaves an earlier
 * request in place.
 */
function createPaymentRequest({ world, device, number }: Request) {
  const order = findOwnOrder(world, device, number('OrderId'))
  requireUnpaid(order)
  if (paymentOutageIn(world).isOn) throw new Refusal(500000, '金流系統暫停服務')
  const amount = amountToPay(order)
  if (amount <= 0) throw new Refusal(400000, '這筆訂單不需要付款')
  // Asking again for the same amount keeps the hash, so a cashier page that is already open stays
  // valid. If 1000 was requested and 300 is due now, a new hash replaces the old one. The dashes
  // are removed from the UUID because cashierKey in payments.area.ts joins its parts with dashes.
  if (order.paymentRequest?.amount !== amount)
    order.paymentRequest = { hashCode: randomUUID().replaceAll('-', ''), amount }
}

/**
 * Returns a list with one entry, or an empty one if no payment has been requested. It only reads
 * and never creates a request.
 */
function listPaymentRequests({ world, device, number }: Request) {
  const { id, sn, paymentRequest } = findOwnOrder(world, device, number('OrderId'))
  return paymentRequest ? [{ OrderId: id, OrderSn: sn, HashCode: paymentRequest.hashCode }] : []
}

function attachPhotos({ world, device, number, value }: Request) {
  const order = findOwnOrder(world, device, number('Order_id'))
  const photos = (value('Uris') as unknown[]).map(String)
  // Uploads are kept by their path on the file host, so everything up to and including
  // /hosts/files is cut off before the lookup. An address ending in /hosts/files/a.jpg is looked
  // up as /a.jpg; one without that part is looked up unchanged.
  const isUploaded = (url: string) => world.uploads.has(url.replace(/^.*\/hosts\/files/, ''))
  // One unknown photo refuses the whole list, and the order keeps the photos it had. An empty list
  // passes this check.
  if (!photos.every(isUploaded)) throw new Refusal(400000, '照片必須先上傳')
  // Replaces the former photos and doesn't add to them, so the caller has to send the complete
  // list.
  order.photos = photos
}

const scheme = 'DeviceToken'

export default {
  title: '到府服務：成立訂單',
  routes: {
    ecommerce: [
      { method: 'POST', path: '/v2/Order/SetOrder', scheme, body: orderFields, answer: setOrder },
      { method: 'POST', path: '/v2/Order/SetTCatSendOrder', scheme, body: tCatOrderFields, answer: setTCatOrder },
      { method: 'POST', path: '/v2/Order/SetOrderByGuestForApp', body: guestOrderFields, answer: setGuestOrder },
      { method: 'POST', path: '/Order/PaySend', scheme, body: { OrderId: 'id' }, answer: createPaymentRequest },
      { method: 'GET', path: '/Order/GetOrderPaySend', scheme, query: { OrderId: 'id' }, answer: listPaymentRequests },
      {
        method: 'POST',
        path: '/Order/UpdateOrderImgWarterMark',
        scheme,
        body: { file0: 'file' },
        // Only stores the file and returns its address; the order isn't touched until that address
        // is sent to UpdateOrderImg. One upload still gives a list, with one entry.
        answer: ({ saveFile }) => [{ FileUrl: saveFile('file0') }],
      },
      {
        method: 'POST',
        path: '/Order/UpdateOrderImg',
        scheme,
        body: { Order_id: 'id', Uris: 'list' },
        answer: attachPhotos,
      },
    ],
  },
  codes: () => [
    { code: invoiceSamples.unknownBarcode, about: '結帳的手機條碼：無效' },
    { code: invoiceSamples.uncheckedBarcode, about: '結帳的手機條碼：財政部系統異常' },
  ],
  actions: {
    failNextOrder: {
      title: '讓接下來的訂單失敗（會員或訪客）',
      inputs: {
        code: {
          label: '錯誤',
          initial: '400000',
          // Makes one choice per code: the entry with 404012 and 404034 gives two choices with the
          // same description. The initial value above must be one of these codes.
          options: () =>
            failures.flatMap(([about, codes]) =>
              codes.map((code) => ({ value: `${code}`, label: `${code} ${about}` })),
            ),
        },
        times: { label: '次數', initial: '1' },
      },
      // Object.assign changes the shared plan in place, so whoever reads it from the world sees
      // the new values, and an earlier plan is overwritten. The count is checked before the
      // assignment: if that throws, the earlier plan stays.
      run({ world, number }) {
        Object.assign(plannedFailureIn(world), { code: number('code'), times: requirePositive(number('times')) })
        return `接下來 ${number('times')} 筆訂單會以 ${number('code')} 失敗。`
      },
    },
    togglePromotions: {
      title: '結束或恢復一項服務的多件優惠',
      inputs: {
        service: {
          label: '服務',
          initial: '201',
          // Offers just the services that have a promotion to end. The initial value is one of
          // these ids as a string.
          options: () =>
            services
              .filter(({ hasPromotion }) => hasPromotion)
              .map(({ id, title }) => ({ value: `${id}`, label: title })),
        },
      },
      run({ world, number }) {
        const { id, title } = findService(number('service'))
        const { endedPromotions } = offerChangesIn(world)
        // delete returns true only if the id was in the set, so this one call both restores an
        // ended promotion and tells whether there was one. Otherwise the id is added and the
        // promotion ends.
        if (endedPromotions.delete(id)) return `${title}的優惠恢復了。`
        endedPromotions.add(id)
        return `${title}的優惠結束了，已經在結帳的人會收到提醒。`
      },
    },
    reviseProducts: {
      title: '修改所有品項的規格與價格',
      run({ world }) {
        // A counter and not a flag: each run is a further revision, and no action here takes one
        // back.
        offerChangesIn(world).revisions++
        return `品項都漲價 ${priceRise} 元，商品也換了版本，已經在結帳的人會收到提醒。`
      },
    },
    listOrders: {
      title: '列出新成立的訂單',
      // Leaves out the seeded samples. Without new orders the joined text is empty, which is
      // falsy, so the fallback sentence is returned.
      run: ({ world }) =>
        ordersIn(world)
          .filter(({ isSample }) => !isSample)
          .map(({ sn, serviceId, cost, paidAt, photos }) =>
            [
              sn,
              findService(serviceId).title,
              `$${cost}`,
              paidAt ? '已付款' : '未付款',
              `${photos.length} 張照片`,
            ].join(' '),
          )
          .join('；') || '還沒有新訂單。',
    },
  },
} satisfies Area
