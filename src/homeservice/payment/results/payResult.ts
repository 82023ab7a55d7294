import type { Id } from '@/backend/http'
import type { Service } from '@/backend/records/services'
import { matchStatuses } from '../../matching'
import { useOrderDraftStore } from '../../order/orderDraft'
import type { MatchResult } from '../../service'
import { serviceResponseDays } from '../responseDays'
import { t } from '../texts'

export interface OrderKey {
  orderId: Id
  orderSn: string
}

/** What the popups after a payment show. */
export interface PayResultData extends OrderKey {
  name: string
  phone: string
  company: string
  isProductModeOrder: boolean
  /** The courier phones the sender, instead of collecting the parcel at the management office. */
  contactFlag: boolean | null
  introData: Pick<Service, 'service_title' | 'is_callback' | 'ProcessTimes'>
  /** Null after a failure. */
  orderAmount: number | null
  paymentStatus: number
}

export type Notice = 'laundryNotice' | 'laundryNCSNotice' | 'logisticsNotice'
export type ResultPopup = 'paymentResult' | 'trackingNumber' | Notice

const popupsByMode = new Map<string | undefined, ResultPopup>([
  ['Laundry', 'laundryNotice'],
  ['LaundryNoConcatSystem', 'laundryNCSNotice'],
  ['TCatLogistic', 'logisticsNotice'],
  ['KTJLogistic', 'trackingNumber'],
])

/** The popup that follows a successful payment, by the order's process mode. */
export const popupAfterPayment = (mode?: string) => popupsByMode.get(mode) ?? 'paymentResult'

export const mustChooseStaff = ({ matchStatus }: MatchResult) =>
  matchStatus === matchStatuses.searching || matchStatus === matchStatuses.found

const takenOverBySpecialist: (number | null)[] = [matchStatuses.timedOut, matchStatuses.rejected, matchStatuses.nobody]

export function successTip({ isProductModeOrder, introData }: PayResultData, match: MatchResult) {
  if (isProductModeOrder) return t('PaymentResult.PaySuccessTipTextInProductMode')
  if (mustChooseStaff(match)) return t('PaymentResult.SelectServiceProviderMessage')
  const days = serviceResponseDays(introData)
  const callsBack =
    introData.is_callback === 1 || (takenOverBySpecialist.includes(match.matchStatus) && !match.isSchedule)
  return days && callsBack
    ? t('PaymentResult.PaySuccessTipTextWithCallback', { days })
    : t('PaymentResult.PaySuccessTipText')
}

/** Forgets the order that was being paid, and returns the payload of the event by which a popup is left. */
export function leaveOrder({ orderId, orderSn }: OrderKey): OrderKey {
  useOrderDraftStore().setServiceDataOrderDetail(null)
  return { orderId, orderSn }
}
