import { listOf } from '@/base/data'
import type { OrderCheck, OrderDetail } from '@/backend/records/orders'
import { servicedStages } from '../stages'

/** Whom the vendor calls, where and when: as last agreed, or else as ordered. */
export function orderContact({ CustomerOrders: order, CustomerOrderChecks }: OrderDetail): OrderCheck {
  const agreed = listOf(CustomerOrderChecks).at(-1)
  if (!agreed) return order
  const isServiced = servicedStages.includes(order.process_id)
  return {
    ...agreed,
    post_id: agreed.post_id || order.post_id,
    city: agreed.city || order.city,
    area: agreed.area || order.area,
    reservation_datetime: (isServiced && agreed.reservation_datetime) || order.reservation_datetime,
  }
}
