import { orderGetOrderPaySend, orderPaySend } from '@/backend/endpoints/orderPayments'
import { listFrom } from '@/backend/http'

const readFirst = async (OrderId: string) => listFrom(await orderGetOrderPaySend({ OrderId }))[0]

/** The payment request of an order; creates one if there is none. */
export async function getPaymentRequest(OrderId: string) {
  const existing = await readFirst(OrderId)
  if (existing) return existing
  await orderPaySend({ OrderId })
  const created = await readFirst(OrderId)
  if (!created) throw new Error('The order has no payment request')
  return created
}
