import { paymentStatuses } from '../../../payment/payment'
import type { PayResultData } from '../../../payment/results/payResult'
import type { OrderPage } from '../useOrderDetail'

/** What the popups after a payment show of the order. */
export const payResultOf = (
  { order: { value: order }, service }: Pick<OrderPage, 'order' | 'service'>,
  paymentStatus: number = paymentStatuses.paid,
): PayResultData => ({
  orderId: order.order_id,
  orderSn: order.order_sn,
  name: order.name,
  phone: order.phone,
  company: order.SupplierCompanyName,
  isProductModeOrder: order.IsProductModeOrder,
  contactFlag: order.OrderSend?.ContactFlag ?? null,
  introData: service.value,
  orderAmount: paymentStatus === paymentStatuses.paid ? order.cost : null,
  paymentStatus,
})
