import { ecRequest } from '../hosts'
import { url, type Id } from '../http'
import type { MemberTokens } from '../session/membership'
import type { GuestOrderRequest, OrderRequest, TCatOrderRequest } from '../records/orderRequest'
import type { CreatedOrder, OrderDetail, OrderStage, OrderSummary } from '../records/orders'

const { device, open } = ecRequest

// Ordering

/** How buyers hear of a service, to choose from. */
export const orderGetChannelTypes = () =>
  device.get<{ channel_type_id: number; name: string }[]>('/Order/GetChannelTypes')

/** Refused while the member has an unfinished consultation about the service. */
export const orderCanMakeAnAppointment = ({ serviceId }: { serviceId: Id }) =>
  device.get(url`/v2/Order/CanMakeAnAppointment/${serviceId}`)

export const orderSetOrder = (order: OrderRequest) => device.post<CreatedOrder>('/v2/Order/SetOrder', order)

export const orderSetTCatSendOrder = (order: TCatOrderRequest) =>
  device.post<CreatedOrder>('/v2/Order/SetTCatSendOrder', order)

/** Creates an order together with an account for its buyer. */
export const orderSetOrderByGuestForApp = (order: GuestOrderRequest) =>
  open.post<{ OrderCreation: CreatedOrder; LoginAppInfo: MemberTokens }>('/v2/Order/SetOrderByGuestForApp', order)

// Reading orders

export const orderGetOrderInfo = (query: { page: number; rows: number }) =>
  device.get<{ Orders: OrderSummary[] }>('/v2/Order/GetOrderInfo', query)

export const orderGetOrderDetailsInfo = (query: { orderId: Id }) =>
  device.get<OrderDetail>('/v2/Order/GetOrderDetailsInfo', query)

export const orderGetOrderStatus = (query: { order_id: Id }) => device.get<OrderStage[]>('/Order/GetOrderStatus', query)

export const orderUpdateOrderCompletedOrderIsRead = (body: { OrderId: Id }) =>
  device.post('/Order/UpdateOrderCompletedOrderIsRead', body, { resends: true })

/** Lets the back end book a payment that has arrived. The response says nothing. */
export const orderCheckHasWriteOffData = (query: { OrderId: Id }) => open.get('/v2/Order/CheckHasWriteOffData', query)

/** The refunds of an order. The request also lets the back end book them. */
export const orderGetIntegrationOrderWriteoff = (query: { OrderId: Id }) =>
  device.get<{ RefundAmount: number }[]>('/Order/GetIntegrationOrderWriteoff', query, { timeout: 60_000 })

/** The partner store plan that this order activated; empty if the activation failed. */
export const orderGetAppointedStoreData = (query: { orderId: Id }) =>
  device.get<{ Start: string; Due: string } | null>('/Order/GetAppointedStoreData', query)

// Changing orders

export const orderIntegrationCancelOrder = (body: { OrderId: Id; Note: string }) =>
  device.put<{ ResultStatus: number; TCatCancelResultList: { StatusCode: number; CancelSuccess: boolean }[] }>(
    '/v2/Order/IntegrationCancelOrder',
    body,
  )

interface OrderAddress {
  OrderId: Id
  Name: string
  Phone: string
  City: string
  Area: string
  Address: string
}
export const orderUpdateOrderAddressByConsumer = (body: OrderAddress) =>
  device.post('/Order/UpdateOrderAddressByConsumer', body)

interface OrderInvoice {
  order_id: Id
  invoice_mark_id: number
  carrier_type_id: number
  carrier_id: string
  city?: string
  area?: string
  id_number?: string
  npoban?: string
}
export const orderUpdateOrderInvoiceByConsumer = (body: OrderInvoice) =>
  device.post('/Order/UpdateOrderInvoiceByConsumer', body, { resends: true })

// Photos that the buyer adds

/** Uploads a photo (form field `file0`) and returns its URL. */
export const orderUpdateOrderImgWarterMark = (photo: FormData) =>
  device.post<{ FileUrl: string }[]>('/Order/UpdateOrderImgWarterMark', photo, { retryable: true })

interface OrderPhotos {
  Order_id: Id
  Uris: string[]
}
/** Adds photos to an order that was just placed. */
export const orderUpdateOrderImg = (body: OrderPhotos) => device.post('/Order/UpdateOrderImg', body)

/** Adds photos later, on the order's page. */
export const orderUpdateOrderImgByConsumer = (body: OrderPhotos) => device.post('/Order/UpdateOrderImgByConsumer', body)

export const orderDeleteOrderImgByConsumer = (body: { OrderId: Id; Ids: Id[] }) =>
  device.post('/Order/DeleteOrderImgByConsumer', body)

// Products that come as serial numbers

interface SerialNumbers {
  HasDispatched: boolean
  NeedSerialNumberArea: boolean
  OrderDetails: {
    OrderDetailPriceName: string
    SerialNumbers: { SerialNumberId: number; MaskedSerialNumber: string }[]
  }[]
}
export const orderSerialNumbers = (query: { orderSn: string }) =>
  device.get<SerialNumbers>(url`/v1/Order/${query.orderSn}/SerialNumbers`, query)

export const orderSerialNumber = (query: { orderSn: string; serialNumberId: Id }) =>
  device.post<{ SerialNumber: string }>(
    url`/v1/Order/${query.orderSn}/SerialNumber/${query.serialNumberId}`,
    undefined,
    { query, retryable: true },
  )
