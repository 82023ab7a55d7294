/*
 * Chooses the title, text, button and image of the sheet that follows an order. createdSheet
 * serves an order as soon as it is placed, and matchedSheet serves the outcome of the search for a
 * vendor, falling back to createdSheet when the outcome has no sheet of its own. Both derive
 * everything from their arguments and keep no state, so they can be called again whenever the
 * status changes.
 */
import type { Service } from '@/backend/records/services'
import { matchStatuses } from '../../matching'
import { carrierOf } from '../../parts/orderSteps'
import { serviceResponseDays } from '../../payment/responseDays'
import { isVendorConsultation } from '../../serviceRecord'
import type { PlacedOrder } from './createOrder'
import { t } from './texts'

/** What the order-created sheet shows. */
export interface CreatedSheet {
  title: string
  text: string
  button: string
  image: string
}

type Placed = Pick<PlacedOrder, 'amount' | 'isPaidOnline' | 'matching'>

/**
 * The first case that applies wins. Laundry, parcels and products come before the matching and
 * payment texts, so a laundry order that is paid online still gets the laundry text.
 */
function whatFollows(service: Service, { amount, isPaidOnline, matching }: Placed) {
  const free = amount > 0 ? '' : 'Free'
  if (service.ServiceProcessMode?.Mode === 'Laundry') return t(`ServiceCheckout.SetLaundryServiceSuccessText${free}`)
  if (carrierOf(service)) return t(`ServiceCheckout.SetLogisticServiceSuccessText${free}`)
  if (service.IsProductMode) return t(`ServiceCheckout.SetPurchaseSuccessTextInProductMode${free}`)
  // 'failed' counts here as well as 'started': the text depends on whether the order was meant for
  // matching, not on whether the request worked.
  if (matching !== 'none' && isPaidOnline) return t('ServiceCheckout.SetOrderSendJobMatchSuccessByOnlinePaymentText')
  const days = serviceResponseDays(service)
  if (service.is_callback === 1 && days) return t('ServiceCheckout.SetOrderSuccessTextWithCallback', { days })
  return t(`ServiceCheckout.SetOrderSuccessText${isPaidOnline ? 'ToPay' : ''}`)
}

export function createdSheet(service: Service, placed: Placed): CreatedSheet {
  const image = 'wombix-thank@2x'
  if (isVendorConsultation(service))
    return {
      title: t('ServiceCheckout.SetConsultationSuccessTitle'),
      text: t('ServiceCheckout.SetConsultationSuccessText'),
      button: t('ServiceCheckout.SetOrderSuccessConfirmGoChat'),
      image,
    }
  return {
    title: t('ServiceCheckout.SetOrderSuccessTitle'),
    text: whatFollows(service, placed),
    button: t(placed.isPaidOnline ? 'ServiceCheckout.SetOrderSuccessConfirmGoPay' : 'ServiceCheckout.ViewOrder'),
    image,
  }
}

/** The sheet for the outcome of the matching; null while the search goes on. */
export function matchedSheet(service: Service, placed: Placed, status: number | null, type: number | null) {
  const sheet = (
    title: 'ServiceProviderFound' | 'ServiceProviderBusy' | 'NoServiceProvider' | 'SystemBusy',
    button: 'ChooseServiceProvider' | 'ViewDetails' | 'ViewOrder',
    image: string,
    text = '',
  ): CreatedSheet => ({ title: t(`ServiceCheckout.${title}`), text, button: t(`ServiceCheckout.${button}`), image })

  const days = serviceResponseDays(service)
  // Without a known response time the text stays empty, so no number of days is promised.
  const callBack = days ? t('ServiceCheckout.ContactMessage', { days }) : ''
  if (status === matchStatuses.nobody) return sheet('NoServiceProvider', 'ViewOrder', 'wombix-fail@2x', callBack)
  if (status === matchStatuses.requestFailed) return sheet('SystemBusy', 'ViewOrder', 'wombix-fail@2x', callBack)
  // Null and 0 both mean that no result has arrived yet, and the caller keeps the search open.
  if (!status || status === matchStatuses.searching) return null
  const isFound = status === matchStatuses.found
  if (isFound && type === 1) return sheet('ServiceProviderFound', 'ChooseServiceProvider', 'wombix-success-1@2x')
  if (isFound && type === 2) return sheet('ServiceProviderBusy', 'ViewDetails', 'wombix-success-2@2x')
  // Reached by a found vendor with a type other than 1 or 2, and by a status not handled above.
  // The buyer then sees the ordinary sheet for the order.
  return createdSheet(service, placed)
}
