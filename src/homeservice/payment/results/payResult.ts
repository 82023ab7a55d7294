import type { Id } from '@/backend/http'
import type { CreatedOrder } from '@/backend/records/orders'
import type { Service } from '@/backend/records/services'
import { $showToast } from '@/shell/dialogs/dialogs'
import { matchStatuses } from '../../matching'
import type { MatchResult } from '../../serviceStore'
import { paymentStatuses } from '../payment'
import { serviceResponseDays } from '../responseDays'
import { t } from '../texts'

export interface OrderKey {
  orderId: Id
  orderSn: string
  /** An earlier payment was refunded. */
  wasRefunded?: boolean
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

export type PaidOrder = Omit<CreatedOrder['orders'], 'supplier_id' | 'OrderSend'> & {
  OrderSend: { ContactFlag: boolean } | null
}

/** `orderAmount` is null after a failure. */
export const payResultOf = (
  order: PaidOrder,
  introData: Service,
  orderAmount: number | null,
  failure: number = paymentStatuses.failed,
): PayResultData => ({
  orderId: order.order_id,
  orderSn: order.order_sn,
  name: order.name,
  phone: order.phone,
  company: order.SupplierCompanyName,
  isProductModeOrder: order.IsProductModeOrder,
  contactFlag: order.OrderSend?.ContactFlag ?? null,
  introData,
  orderAmount,
  paymentStatus: orderAmount === null ? failure : paymentStatuses.paid,
})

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

export const isNotice = (popup: string | null): popup is Notice => Boolean(popup?.endsWith('Notice'))

/** The notices say how to hand over laundry or a parcel, but not that it is paid. */
export const tellPaidBeforeNotice = (popup: string) =>
  isNotice(popup) && $showToast(t('PaymentResult.PaySuccessResultTitle'))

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
