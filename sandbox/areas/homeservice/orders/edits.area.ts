/*
 * Lets a member change the invoice and photos of an order of their own. Each handler fetches the
 * order through the same stage check, validates the whole request and only then writes to the
 * order object in place. That order matters: a refusal leaves the order as it was.
 */
import type { Area } from '../../../area.ts'
import { Refusal, type Request } from '../../../endpoint.ts'
import { findOwnOrder } from '../../../world/orders.ts'
import { checkInvoice } from './createOrder.ts'
import { editableOrder } from './moreSamples.ts'
import { orderPhotos } from './orderPhotos.ts'

/** An order can be changed until somebody sets out for it. */
function findEditableOrder({ world, device }: Request, id: number) {
  const order = findOwnOrder(world, device, id)
  if (![1, 6, 7, 8].includes(order.stage)) throw new Refusal(409000, '這筆訂單已經不能更改')
  return order
}

function changeInvoice(request: Request) {
  const { number, text } = request
  const order = findEditableOrder(request, number('order_id'))
  const [mark, carrierType] = [number('invoice_mark_id'), number('carrier_type_id')]
  // With mark 1 and a carrier type below 3, the request's `carrier_id` holds an e-mail address. It
  // is then stored as `mail` and the carrier is left empty, so `checkInvoice` never sees the
  // address as a carrier.
  const isByMail = mark === 1 && carrierType < 3
  const carrier_id = isByMail ? '' : text('carrier_id')
  checkInvoice({ carrier_id, npoban: text('npoban') })
  if (isByMail && !text('carrier_id')) throw new Refusal(400000, '缺少 E-mail')
  Object.assign(order.request, {
    InvoiceMark: mark,
    InvoiceCarrierType: carrierType,
    mail: isByMail ? text('carrier_id') : '',
    carrier_id,
    npoban: text('npoban'),
    OrderTax: { id_number: text('id_number'), title: '', post_id: '', city: '', area: '' },
  })
}

function addPhotos(request: Request) {
  const order = findEditableOrder(request, request.number('Order_id'))
  const uris = (request.value('Uris') as unknown[]).map(String)
  // Counts what `orderPhotos` lists plus the new ones: 10 and 2 pass, 10 and 3 are refused as a
  // whole.
  if (orderPhotos(order, request.fileUrl).length + uris.length > 12) throw new Refusal(400000, '照片太多')
  order.photos = [...order.photos, ...uris] // a sample order's own list outlives a reset
}

function deletePhotos(request: Request) {
  const order = findEditableOrder(request, request.number('OrderId'))
  const ids = (request.value('Ids') as unknown[]).map(Number)
  const photos = orderPhotos(order, request.fileUrl)
  // One unknown id refuses the whole request, so no photo is deleted halfway.
  if (!ids.every((id) => photos.some(({ Id }) => Id === id))) throw new Refusal(404000, '找不到這張照片')
  // Stored photos carry no id, so each is matched by position with the list from `orderPhotos`.
  // This works only while that list keeps the order of `order.photos`.
  order.photos = order.photos.filter((_, index) => !ids.includes(photos[index]?.Id ?? 0))
}

const scheme = 'DeviceToken'

export default {
  title: '到府服務：更改訂單',
  routes: {
    ecommerce: [
      {
        method: 'POST',
        path: '/Order/UpdateOrderInvoiceByConsumer',
        scheme,
        body: {
          order_id: 'id',
          invoice_mark_id: 'number',
          carrier_type_id: 'number',
          carrier_id: 'text?',
          city: 'text?',
          area: 'text?',
          id_number: 'text?',
          npoban: 'text?',
        },
        answer: changeInvoice,
      },
      {
        method: 'POST',
        path: '/Order/UpdateOrderImgByConsumer',
        scheme,
        body: { Order_id: 'id', Uris: 'list' },
        answer: addPhotos,
      },
      {
        method: 'POST',
        path: '/Order/DeleteOrderImgByConsumer',
        scheme,
        body: { OrderId: 'id', Ids: 'list' },
        answer: deletePhotos,
      },
    ],
  },
  samples: [
    {
      title: `訂單詳情：${editableOrder.title}`,
      address: `/service/serviceOrderDetail/${editableOrder.id}`,
      as: 'yijun',
    },
  ],
} satisfies Area
