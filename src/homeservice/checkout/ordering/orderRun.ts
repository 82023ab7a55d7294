import type { SavedCards } from '../../payment/useSavedCards'
import type { Checkout } from '../checkoutState'

/** What the steps of placing an order work on. */
export interface OrderRun {
  checkout: Checkout
  cards: SavedCards
  /** False once the checkout has been left. Nothing is asked, shown or opened after that. */
  isHere: () => boolean
}
