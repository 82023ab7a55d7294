import { listOf } from '@/base/data'
import { accountPersonalInfo, accountRegisterAddress } from '@/backend/endpoints/account'
import { consumerGetAddress } from '@/backend/endpoints/buyers'
import { kTJKTJHealthyCheck, kTJTCatHealthyCheck } from '@/backend/endpoints/logistics'
import { serviceAccountSetUpdateServiceAccountTransferEndByAccountData } from '@/backend/endpoints/memberAccounts'
import { orderCanMakeAnAppointment } from '@/backend/endpoints/orders'
import { requireSuccess, type ApiResponse } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { succeeded } from '@/device/platform'
import { $alert, $confirm, $showToast } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { paymentTypes } from '../../payment/payment'
import type { Checkout } from '../checkoutState'
import type { OrderRun } from './orderRun'
import { t } from './texts'

// The checks and questions between a valid form and the order request. Each resolves to whether the order may go on.

const isAccepted = (request: Promise<ApiResponse<unknown>>) => whileWaiting(succeeded(request.then(requireSuccess)))

async function isConfirmed(question: Parameters<typeof $confirm>[0]) {
  let isOk = false
  await $confirm(question, () => (isOk = true))
  return isOk
}

async function checkSavedCard({ checkout, cards, isHere }: OrderRun) {
  const card = checkout.creditCardSelector.selectedCard
  if (!card || checkout.isConsultationService || checkout.orderTempData.paymentSelect !== paymentTypes.card) return true
  const saved = await whileWaiting(cards.initData())
  if (!saved || !isHere()) return false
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
  if (!carrier || (await isAccepted(carrier.healthCheck()))) return true
  if (isHere()) $alert({ alertTitle: t(carrier.text), alertText: t(carrier.text) })
  return false
}

/** Saves a changed buyer name in the member's profile. A failure is ignored. */
export async function editPersonalInfo({ isBuyerChanged, buyer }: Checkout) {
  if (!isBuyerChanged) return
  const profile = { userName: buyer.Name, birthday: buyer.Birthday, gender: buyer.Gender }
  await serviceAccountSetUpdateServiceAccountTransferEndByAccountData(profile)
    .then(requireSuccess)
    .then(accountPersonalInfo)
    .catch(() => undefined)
}

async function saveBuyer({ checkout }: OrderRun) {
  await whileWaiting(editPersonalInfo(checkout))
  return true
}

/** A member may have only one unfinished consultation with the vendor of a service. */
export async function canMakeAnAppointment({ introData, serviceId }: Checkout) {
  if (introData.order_mode_id !== 3 || !useAppStore().loginStatus) return true
  return isAccepted(orderCanMakeAnAppointment({ serviceId }))
}

async function checkOpenConsultation({ checkout, isHere }: OrderRun) {
  if (await canMakeAnAppointment(checkout)) return true
  if (isHere()) $showToast(t('ServiceCheckout.CheckHasNotEndConsultation'))
  return false
}

async function askUseAvailableTicket({ checkout: { discounts }, isHere }: OrderRun) {
  if (!(await whileWaiting(discounts.hasUnusedCoupon())) || !isHere()) return true
  const wantsCoupon = await isConfirmed({
    confirmTitle: t('ServiceCheckout.CheckHasUseTicketTitle'),
    confirmText: t('ServiceCheckout.CheckHasUseTicketText'),
    confirmButton: t('ServiceCheckout.CheckHasUseTicketConfirm'),
    cancelButton: t('ServiceCheckout.CheckHasUseTicketCancel'),
  })
  if (wantsCoupon) discounts.openCouponPopup()
  return !wantsCoupon
}

async function askOrderWithUnconfirmedCode({ checkout }: OrderRun) {
  const { hasUnconfirmedCode } = checkout.discounts
  if (!hasUnconfirmedCode || (await isConfirmed(t('ServiceCheckout.CheckHasInputCodeText')))) return true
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
  const book = await whileWaiting(consumerGetAddress().then(requireSuccess)).catch(() => undefined)
  if (book === undefined || !isHere()) return false
  const saved = listOf(book?.ServiceAccountAddressReply)
  if (saved.some((entry) => addressFields.every((field) => entry[field] === receiver[field]))) return true
  const wantsToSave = await isConfirmed({
    confirmTitle: t('ServiceCheckout.AddAddressConfirmTitle'),
    confirmText: t('ServiceCheckout.AddAddressConfirmText'),
    confirmButton: t('General.Yes'),
    cancelButton: t('General.No'),
  })
  if (!wantsToSave) return true
  const isSaved = await isAccepted(accountRegisterAddress({ IsDefault: 0, ...receiver }))
  if (isSaved) $showToast(t('ServiceCheckout.AddAddressSuccessToast'))
  return isSaved
}

const steps = [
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
