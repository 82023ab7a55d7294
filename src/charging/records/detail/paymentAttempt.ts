import type { Id } from '@/backend/http'

/** A payment that has ended, as far as the app could see. The bill itself may know better. */
export interface PaymentAttempt {
  orderId: Id
  orderAmount: number
  payMethod: number
  isPaid: boolean
}
