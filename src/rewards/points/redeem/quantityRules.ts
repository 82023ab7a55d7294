import type { OfferDetail } from '@/backend/endpoints/tickets'

export type RedeemableOffer = OfferDetail['Exchange']

/** How many more sets the member may buy; Infinity without a limit. */
const allowance = ({ GetLimit, ExchangedQuantity }: RedeemableOffer) =>
  GetLimit > 0 ? Math.max(GetLimit - ExchangedQuantity, 0) : Infinity

const stock = ({ HasIssuanceLimit, RemainingCount }: RedeemableOffer) => (HasIssuanceLimit ? RemainingCount : Infinity)

/** How many sets the member can buy, whatever they cost. */
export const availableSets = (offer: RedeemableOffer) => Math.min(allowance(offer), stock(offer))

export const isLimitReached = (offer: RedeemableOffer) => allowance(offer) === 0

export const isPointEnough = ({ Point }: RedeemableOffer, quantity: number, balance: number) =>
  Point * quantity <= balance

/** One set more than the balance covers can be chosen, so that the button can say what is missing. */
export const canAddQuantity = (offer: RedeemableOffer, quantity: number, balance: number) =>
  quantity < availableSets(offer) && isPointEnough(offer, quantity, balance)

/** The stock is what keeps the member from choosing more. */
export const isLastOne = (offer: RedeemableOffer, quantity: number) => quantity > 0 && quantity >= stock(offer)
