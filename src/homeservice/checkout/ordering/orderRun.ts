import type { Discounts } from '../../discounts/useDiscounts'
import type { Checkout } from '../checkoutState'
import type { CardChoice } from './useCardChoice'

/** What the steps of placing an order work on. */
export interface OrderRun {
  checkout: Checkout
  discounts: Discounts
  cardChoice: CardChoice
  /** False once the checkout has been left. Nothing is asked, shown or opened after that. */
  isHere: () => boolean
}
