import { t } from './texts'

/** Also a kind's position, from 1, in the community's list of point types. */
export const PointType = { general: 1, cash: 2 } as const

export const pointsText = (points: number) => t('OrderFood.Points', { points })

export const pointTypeName = (type: number) =>
  t(type === PointType.general ? 'OrderFood.GeneralPoint' : 'OrderFood.CashPoint')

export const otherPointType = (type: number) => (type === PointType.general ? PointType.cash : PointType.general)

interface Funds {
  cartTotal: number
  /** The balance in the order's kind of points, and in the other kind. */
  currentPoint: number
  oppositePoint: number
  /** The community lets the other kind top up this one. */
  isSupplementAllowed: boolean
  isSupplementChecked: boolean
}

/** How an order would be paid. A top-up covers the whole gap or isn't used. */
export function paymentOf({ cartTotal, currentPoint, oppositePoint, isSupplementAllowed, isSupplementChecked }: Funds) {
  const gap = Math.max(0, cartTotal - currentPoint)
  const showSupplementSection = gap > 0 && oppositePoint > 0 && isSupplementAllowed
  const canFullySupplement = oppositePoint >= gap
  const supplementAmount = showSupplementSection && canFullySupplement && isSupplementChecked ? gap : 0
  return {
    cartTotal,
    currentPoint,
    oppositePoint,
    gap,
    showSupplementSection,
    canFullySupplement,
    /** 0 unless the top-up is in use. */
    supplementAmount,
    isShort: supplementAmount < gap,
    afterDeduct: currentPoint - cartTotal + supplementAmount,
  }
}

export type Payment = ReturnType<typeof paymentOf>
