import { listOf, sum } from '@/base/data'
import type { Id } from '@/backend/http'
import type { Promotion } from '@/backend/records/services'
import { cartLines, pricedItems, type Category, type Item } from './selection'

// Amounts are dollars as the server gives them. Nothing is rounded.

/** What a promotion takes off. Without a tier reached, everything but `totalNum` is 0. */
export interface Discount {
  singleDiscount: number
  totalDiscount: number
  totalNum: number
  ruleQuantity: number
  ruleDiscountAmount: number
}

/** A number of pieces that count for a promotion. */
export interface Pieces {
  promotionId: Id | undefined
  count: number
}

/** The price of everything in the cart, before promotions. */
export const itemsTotal = (categories: Category[]) =>
  sum(cartLines(categories).map(({ price, count }) => price * count))

/** An item counts only for the first promotion that it lists. */
export const piecesOf = (item: Item, count = item.num): Pieces => ({ promotionId: item.promotion_list[0], count })

export const cartPieces = (categories: Category[]) => pricedItems(categories).map((item) => piecesOf(item))

type Tiered = Pick<Promotion, 'PromotionId' | 'DetailList'>

const countsFor = ({ PromotionId }: Tiered, { promotionId }: Pieces) => String(promotionId) === String(PromotionId)

/** Each promotion with its discount. The last listed tier that is reached applies, and to every piece. */
export const promotionDiscounts = <P extends Tiered>(promotions: P[], pieces: Pieces[]): (P & Discount)[] =>
  promotions.map((promotion) => {
    const totalNum = sum(pieces.filter((each) => countsFor(promotion, each)).map(({ count }) => count))
    const reached = listOf(promotion.DetailList).filter(({ Quantity }) => Quantity <= totalNum)
    const { Quantity = 0, DiscountAmount = 0 } = reached.at(-1) ?? {}
    return {
      ...promotion,
      singleDiscount: DiscountAmount,
      totalDiscount: DiscountAmount * totalNum,
      totalNum,
      ruleQuantity: Quantity,
      ruleDiscountAmount: DiscountAmount,
    }
  })

export const discountPerPiece = (item: Item, discounts: (Tiered & Discount)[]) =>
  discounts.find((discount) => countsFor(discount, piecesOf(item)))?.singleDiscount ?? 0

/** The three sums of an order, surcharge categories included: `subtotal` − `totalDiscount` = `priceTotal`. */
export function orderTotals(categories: Category[], discounts: Discount[]) {
  const subtotal = itemsTotal(categories)
  const totalDiscount = sum(discounts.map((discount) => discount.totalDiscount))
  return { subtotal, totalDiscount, priceTotal: subtotal - totalDiscount }
}
