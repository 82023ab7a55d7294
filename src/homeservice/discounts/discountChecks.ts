import type { TicketRow } from '@/backend/endpoints/discounts'
import { $showToast } from '@/shell/dialogs/dialogs'
import { chosenCoupon, type ServiceCouponData } from './couponData'
import type { UsablePoints } from './discountCalls'
import { nullUnlessAbandoned, type DiscountContext } from './discountContext'
import { t } from './texts'

// Fits the coupon and the points to the amount that is left.

export const couponChoice = (list: TicketRow[], row: TicketRow) => ({ state: row.TicketInstanceId, list, detail: row })

/** Null if the request fails. */
export const loadCoupons = async ({ host, wanted, afterCode, allowsCoupons }: DiscountContext) =>
  allowsCoupons() ? wanted(host.calls.coupons(afterCode())).catch(nullUnlessAbandoned) : []

export const affordable = (list: TicketRow[], amount: number) =>
  list.filter(({ OrderDiscount }) => OrderDiscount <= amount)

/**
 * Of the usable coupons that the amount covers, keeps the chosen one or else chooses the first. Resolves to whether the
 * chosen one had to go.
 */
export async function checkCoupon(context: DiscountContext) {
  const { data, afterCode, isMember } = context
  const { state } = data().ticket
  const list = isMember() && (await loadCoupons(context))
  const isRemovedMeanwhile = state && !data().ticket.state
  if (!list || isRemovedMeanwhile) return false
  const choices = affordable(list, afterCode())
  const kept = chosenCoupon({ state: data().ticket.state, list: choices })
  const row = kept ?? choices[0]
  data().ticket = row ? couponChoice(list, row) : { state: 0, list: null, detail: null }
  return Boolean(state && !kept)
}

type Points = ServiceCouponData['bonus']

function pointsState(current: Points['state'], usable: UsablePoints): Points['state'] {
  if (!usable.hasPoints) return 'empty'
  if (usable.CanUseBonusAmount <= 0 && usable.CanUseEnterpriseAmount <= 0) return 'disable'
  return current === 'used' ? 'used' : 'notuse'
}

/** Lowers the points to what is left to pay. Enterprise coins are spent first. */
function capPoints({ point }: Points, amount: number) {
  point.CanUseEnterpriseAmount = Math.min(point.OriginEnterpriseCoinResult ?? point.CanUseEnterpriseAmount, amount)
  point.CanUseBonusAmount = Math.min(point.CanUseBonusAmount, amount - point.CanUseEnterpriseAmount)
}

/** Reloads a member's usable points, and never switches them on. A guest's coins are only capped anew. */
export async function checkPoints(context: DiscountContext) {
  const { host, data, wanted, afterCoupon, isMember } = context
  const { bonus } = data()
  context.pointsFor = afterCoupon()
  if (!isMember()) return capPoints(bonus, afterCoupon())

  bonus.isLoading = true
  try {
    const usable = await wanted(host.calls.points(afterCoupon())).catch(nullUnlessAbandoned)
    bonus.hasFailed = !usable
    if (!usable) {
      $showToast(t('ServiceCoupon.GetBonusFail'))
      return capPoints(bonus, afterCoupon())
    }
    bonus.state = pointsState(bonus.state, usable)
    bonus.point = { CanUseBonusAmount: usable.CanUseBonusAmount, CanUseEnterpriseAmount: usable.CanUseEnterpriseAmount }
  } finally {
    bonus.isLoading = false
  }
}
