import { listOf } from '@/base/data'
import { dueTimeOf } from '@/base/dates'
import { accountRegisterAddress } from '@/backend/endpoints/account'
import { consumerGetAddress } from '@/backend/endpoints/buyers'
import { kTJKTJHealthyCheck, kTJTCatHealthyCheck } from '@/backend/endpoints/logistics'
import { orderCanMakeAnAppointment } from '@/backend/endpoints/orders'
import { askHost } from '@/backend/http'
import { saveProfile } from '@/backend/saveProfile'
import { useAppStore } from '@/backend/store/appStore'
import { succeeded } from '@/device/platform'
import { $alert, $showToast, alertAndWait, $confirm } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { serviceScreenOpen } from '@/shell/router/screens'
import { endOfSlot } from '../../booking/timeRules'
import { hasBookingStep } from '../../parts/orderSteps'
import { isPriced } from '../../parts/selection'
import { paymentTypes } from '../../payment/payment'
import { isVendorConsultation } from '../../serviceRecord'
import type { Checkout } from '../checkoutState'
import type { OrderRun } from './orderRun'
import { t } from './texts'

// The checks and questions between a valid form and the order request. Each resolves to whether the order may go on.

/** Stops the order and says why, so that the tap doesn't seem to do nothing. */
function stopWith(toast: string, isHere: OrderRun['isHere']) {
  if (isHere()) $showToast(toast)
  return false
}

/** What was chosen may have been withdrawn while the page was open. */
export const hasItems = ({ categories, isConsultationService, composition }: Checkout) =>
  isConsultationService || composition.details.length > 0 || !categories.some(isPriced)

/** Without items, the options follow. */
export async function checkItems({ checkout, isHere }: OrderRun) {
  if (hasItems(checkout)) return true
  await alertAndWait(t('ServiceCheckout.NoItems'))
  if (isHere()) await serviceScreenOpen('serviceOption')
  return false
}

/** The booked time may have come while the page was open. Some services are booked without a date. */
function checkBookedTime({ checkout: { introData, orderData, composition } }: OrderRun) {
  if (!hasBookingStep(introData) || !orderData.selectDate) return true
  const { selectDate, reservation } = orderData
  const due = composition.order_reservation?.start_time ?? endOfSlot(selectDate, reservation)
  if (dueTimeOf(due) >= Date.now()) return true
  $alert(t('ServiceCheckout.BookedTimePast'))
  return false
}

async function checkSavedCard({ checkout, cards, isHere }: OrderRun) {
  const card = checkout.creditCardSelector.selectedCard
  if (!card || checkout.isConsultationService || checkout.paymentSelectObject?.PaymentTypeId !== paymentTypes.card)
    return true
  const saved = await whileWaiting(cards.initData())
  if (!saved || !isHere()) return stopWith(t('ServiceCheckout.SavedCardsLoadFail'), isHere)
  if (saved.some(({ guid }) => guid === card.guid)) return true
  checkout.creditCardSelector.selectedCard = null
  checkout.payment.checkValid = false
  $alert({
    alertTitle: t('ServiceCheckout.CreditCardNotExistTitle'),
    alertText: t('ServiceCheckout.CreditCardNotExistText'),
  })
  return false
}

const carriers = {
  KTJLogistic: { healthCheck: kTJKTJHealthyCheck, text: 'ServiceCheckout.SetOrderKTJErrorTitle' },
  TCatLogistic: { healthCheck: kTJTCatHealthyCheck, text: 'ServiceCheckout.SetOrderTCatErrorTitle' },
} as const

async function checkCarrier({ checkout, isHere }: OrderRun) {
  const carrier = checkout.carrier && carriers[checkout.carrier]
  if (!carrier || (await whileWaiting(succeeded(carrier.healthCheck())))) return true
  if (isHere()) $alert({ alertTitle: t(carrier.text), alertText: t(carrier.text) })
  return false
}

/** Saves a changed buyer name in the member's profile. A failure is ignored. */
export async function editPersonalInfo(checkout: Checkout) {
  if (checkout.isBuyerChanged) await succeeded(saveProfile({ userName: checkout.buyer.Name }))
}

async function saveBuyer({ checkout }: OrderRun) {
  await whileWaiting(editPersonalInfo(checkout))
  return true
}

/** A member may have only one unfinished consultation with the vendor of a service: the host refuses another one. */
export async function canMakeAnAppointment({ introData, serviceId }: Checkout) {
  if (isVendorConsultation(introData) && useAppStore().loginStatus)
    await whileWaiting(orderCanMakeAnAppointment({ serviceId }))
}

const checkOpenConsultation = ({ checkout, isHere }: OrderRun) =>
  askHost(canMakeAnAppointment(checkout), {
    yes: () => true,
    no: () => stopWith(t('ServiceCheckout.CheckHasNotEndConsultation'), isHere),
    unknown: () => stopWith(t('ServiceCheckout.ConsultationsLoadFail'), isHere),
  })

async function askUseAvailableTicket({ checkout: { discounts }, isHere }: OrderRun) {
  if (!(await whileWaiting(discounts.hasUnusedCoupon())) || !isHere()) return true
  const wantsCoupon = await $confirm({
    confirmTitle: t('ServiceCheckout.CheckHasUseTicketTitle'),
    confirmText: t('ServiceCheckout.CheckHasUseTicketText'),
    confirmButton: t('ServiceCheckout.CheckHasUseTicketConfirm'),
    cancelButton: t('ServiceCheckout.CheckHasUseTicketCancel'),
    cancelActs: true,
  })
  if (wantsCoupon) discounts.openCouponPopup()
  return wantsCoupon === false
}

async function askOrderWithUnconfirmedCode({ checkout }: OrderRun) {
  const { hasUnconfirmedCode } = checkout.discounts
  if (!hasUnconfirmedCode || (await $confirm(t('ServiceCheckout.CheckHasInputCodeText')))) return true
  checkout.scrollToItem('partArea_codeDiscountArea')
  return false
}

const addressFields = ['Name', 'Phone', 'Address', 'PostNumber', 'City', 'Area'] as const

async function askSaveServiceAddress({ checkout, isHere }: OrderRun) {
  if (!useAppStore().loginStatus || !checkout.isAddressMode || checkout.isConsultationService) return true
  const { receiver } = checkout
  if (addressFields.some((field) => !receiver[field])) {
    $alert(t('ServiceCheckout.ReceiverIncomplete'))
    return false
  }
  const isInBook = async () =>
    listOf((await consumerGetAddress()).Data?.ServiceAccountAddressReply).some((entry) =>
      addressFields.every((field) => entry[field] === receiver[field]),
    )
  const isKnown = await whileWaiting(isInBook()).catch(() => undefined)
  if (isKnown === undefined || !isHere()) return stopWith(t('ServiceCheckout.AddressBookLoadFail'), isHere)
  if (isKnown) return true
  const wantsToSave = await $confirm({
    confirmTitle: t('ServiceCheckout.AddAddressConfirmTitle'),
    confirmText: t('ServiceCheckout.AddAddressConfirmText'),
    confirmButton: t('General.Yes'),
    cancelButton: t('General.No'),
    cancelActs: true,
  })
  if (wantsToSave === undefined || !isHere()) return false
  if (!wantsToSave) return true
  const saving = accountRegisterAddress({ IsDefault: 0, ...receiver })
  const isSaved = await whileWaiting(succeeded(saving))
  // After a lost response, the book tells.
  if (!isSaved && !(await whileWaiting(isInBook()).catch(() => false)))
    return stopWith(t('ServiceCheckout.AddAddressFail'), isHere)
  $showToast(t('ServiceCheckout.AddAddressSuccessToast'))
  return true
}

const steps = [
  checkItems,
  checkBookedTime,
  checkSavedCard,
  checkCarrier,
  saveBuyer,
  checkOpenConsultation,
  askUseAvailableTicket,
  askOrderWithUnconfirmedCode,
  askSaveServiceAddress,
]

export async function mayOrder(run: OrderRun) {
  for (const step of steps) if (!(await step(run)) || !run.isHere()) return false
  return true
}
