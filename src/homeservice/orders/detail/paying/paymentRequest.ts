import { orderGetOrderPaySend, orderPaySend } from '@/backend/endpoints/orderPayments'
import { listFrom, type Id } from '@/backend/http'

/** The payment request of an order, if it has one. */
export const findPaymentRequest = async (OrderId: Id) => listFrom(await orderGetOrderPaySend({ OrderId }))[0]

export async function createPaymentRequest(OrderId: Id) {
  await orderPaySend({ OrderId })
  const created = await findPaymentRequest(OrderId)
  if (!created) throw new Error('The order has no payment request')
  return created
}
