import { listOf } from '@/base/data'
import type { OrderDetail } from '@/backend/records/orders'
import { canBeMatched } from '../../matching'
import { carrierOf } from '../../parts/orderSteps'
import { cancelledStages, doneStages, inServiceStage, newStages, waitingStages } from '../stages'
import type { LoadedOrder, OrderHead } from './records'

/** Whether nothing stands above the order's title: no staff to choose, quotation, serial numbers, photos or rating. */
export function beginsWithTitle(head: OrderHead) {
  const { process_id, ServiceProcessMode } = head.orderDetailData.CustomerOrders
  const { orderCancel, canShowMatchStatus, isMultiplePackageOrder } = orderFacts(head)
  const isNew = newStages.includes(process_id) && ServiceProcessMode?.Mode !== 'SerialNumberProduct'
  return orderCancel || (isNew && !canShowMatchStatus && !isMultiplePackageOrder)
}

/** More is due, because the order has changed after it was paid. */
export const isPendingPayment = ({ CustomerOrders, Payment }: OrderDetail) =>
  CustomerOrders.PaymentStatus.Name === '待補款' && (Payment?.AmountToPay ?? 0) > 0

/** The state of an order, as far as it follows from the order and its service alone. Only the service tells its mode. */
export function orderFacts({ orderDetailData, introData }: OrderHead & Partial<LoadedOrder>) {
  const { CustomerOrders: order, ServiceTask } = orderDetailData
  const stage = order.process_id
  const serviceMode = introData?.ServiceProcessMode?.Mode
  const carrier = carrierOf(order) ?? carrierOf(introData ?? null)
  const isKTJLogistic = carrier === 'KTJLogistic'
  const isTCatLogistic = carrier === 'TCatLogistic'
  const hasVendors = listOf(order.AuthorizationSupplierIds).length > 0

  return {
    orderCancel: cancelledStages.includes(stage),
    orderIsDone: doneStages.includes(stage),
    hasPaid: order.PaymentStatus.HasFullPayment,
    isPendingPayment: isPendingPayment(orderDetailData),
    isKTJLogistic,
    isTCatLogistic,
    isLogisticService: isKTJLogistic || isTCatLogistic,
    isLaundryService: serviceMode === 'Laundry',
    isSerialNumberProduct: serviceMode === 'SerialNumberProduct',
    /** It is sent to several recipients. */
    isMultiplePackageOrder: Boolean(order.OrderSend?.MultiContact),
    isQuotationMode: order.NegotiateMode?.Id === 2,
    canShowMatchStatus: canBeMatched(order) && waitingStages.includes(stage) && !hasVendors,
    canShowVendorCard:
      Boolean(ServiceTask) && stage === inServiceStage && order.ServiceProcessMode?.Mode === 'Household' && hasVendors,
  }
}
