import { errorCode, isRefusal, LostWrite } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { succeeded } from '@/device/platform'
import { alertAndWait, $confirm } from '@/shell/dialogs/dialogs'
import { offerToCheck } from '@/shell/dialogs/lostResponse'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { loginScreenOpen, serviceScreenClose } from '@/shell/router/screens'
import { invoiceFailureText } from '../../invoice/invoiceRules'
import { checkItems } from './beforeOrdering'
import type { OrderRun } from './orderRun'
import { refreshCart } from './repairs'
import { t } from './texts'
import { showConsultations, showOrderList } from './waysOut'

const guestAttempts = 3

function leaveAsGuest() {
  useAppStore().clearGeustPurchaseData()
  serviceScreenClose()
}

/** The order would have created an account for the guest's phone number, which shows it. */
async function reportUnknownGuestOrder({ isHere }: OrderRun) {
  const text = t('ServiceCheckout.GuestPurchaseUnconfirmed')
  if (!(await offerToCheck(t('ServiceCheckout.GuestPurchaseLogIn'), text))) return false
  if (isHere()) leaveAsGuest()
  await loginScreenOpen()
  return false
}

const refusedDiscountCode = [411066, 411067, 400002, 404015, 404016, 404021, 404022, 404030, 404031, 404032, 404033]
const outdatedCart = [404011, 404012, 404034, 500200]

/** Somebody else may have redeemed a guest's coin code since it was entered. The order can go on without it. */
async function tellOfUsedCoinCodes({ checkout: { discounts }, isHere }: OrderRun) {
  const codes = await whileWaiting(discounts.dropUsedCoinCodes())
  if (!codes.length) return false
  if (isHere())
    await alertAndWait(t('ServiceCheckout.UsedCoinCodes', { codes: codes.join(t('General.ListSeparator')) }))
  return true
}

/** Proofs of a phone number that were sent with an order and got no answer. Each is good for one order. */
const usedProofs = new WeakSet<object>()

/**
 * Explains what a guest can correct. Any other refusal is only counted, and after the third the order is given up. If the
 * proof of the phone number may be used up, a refusal can mean that an earlier order exists.
 */
export async function reportGuestFailure(error: unknown, countFailure: () => number, run: OrderRun) {
  const proof = useAppStore().guestPurchase.createGuestAccountData ?? {}
  if (error instanceof LostWrite) {
    usedProofs.add(proof)
    return reportUnknownGuestOrder(run)
  }
  if (isRefusal(error) && (await tellOfUsedCoinCodes(run))) return false
  const code = errorCode(error) ?? 0
  const isInvoiceAtFault = invoiceFailureText(code, run.checkout.invoice.invoiceSelect) !== undefined
  if (isInvoiceAtFault || [...refusedDiscountCode, ...outdatedCart].includes(code)) return reportFailure(error, run)
  if (usedProofs.has(proof)) return reportUnknownGuestOrder(run)
  const counts = countFailure()
  if (counts < guestAttempts) {
    const confirmText = t('ServiceCheckout.GuestPurchaseFailedAlert', { counts })
    return $confirm({ confirmText, confirmButton: t('ServiceCheckout.GuestPurchaseTryAgain') })
  }
  const alertText = t('ServiceCheckout.GuestPurchaseFailedAlert2')
  await alertAndWait({ alertText, confirmButton: t('ServiceCheckout.GuestPurchaseConfirm') })
  if (run.isHere()) leaveAsGuest()
  return false
}

async function repair(run: OrderRun) {
  const { checkout, isHere } = run
  checkout.discounts.removeCoupon()
  void checkout.discounts.dropPoints()
  const isRepaired = await succeeded(whileWaiting(refreshCart(checkout)))
  if (!isHere()) return
  if (isRepaired) await checkItems(run)
  else serviceScreenClose()
}

interface Failure {
  text: string
  button?: string
  /** Runs when the alert is closed. */
  onClose?: () => unknown
}

function failureOf(code: number, run: OrderRun): Failure {
  const { checkout } = run
  const { discounts } = checkout
  const chooseAgain = (drop: () => unknown) => () => {
    void drop()
    if (!checkout.isGuestPurchase) discounts.openCouponPopup()
  }
  switch (code) {
    case 404009:
      return { text: t('ServiceCheckout.SetOrderInvalidCoupon'), onClose: chooseAgain(discounts.removeCoupon) }
    case 404011:
      return { text: t('ServiceCheckout.SetOrderInvalidBonus'), onClose: chooseAgain(discounts.dropPoints) }
    case 404012:
    case 404034:
      return { text: t('ServiceCheckout.SetOrderInvalidPromotion'), onClose: () => repair(run) }
    case 500200:
      return { text: t('ServiceCheckout.SetOrderInvalidSku'), onClose: () => repair(run) }
    case 500030:
      return {
        text: t('ServiceCheckout.SetOrderDispatchFailText'),
        button: t('ServiceCheckout.SetOrderDispatchFailConfirm'),
        onClose: serviceScreenClose,
      }
    case 501001:
    case 501002:
    case 501003:
      return {
        text: t('ServiceCheckout.SetOrderDefaultError'),
        onClose: () => (checkout.orderData.platformConsultationId = 0),
      }
  }
  const general = checkout.isConsultationService ? 'SetConsultationDefaultError' : 'SetOrderDefaultError'
  return { text: invoiceFailureText(code, checkout.invoice.invoiceSelect) ?? t(`ServiceCheckout.${general}`) }
}

/** Without a response the order may exist, and "please try again" would lead to a second one. */
async function reportUnknownOrder({ checkout, isHere }: OrderRun) {
  if (await offerToCheck(t('ServiceCheckout.ViewOrder'))) {
    if (!checkout.isConsultationService) void showOrderList()
    else showConsultations(isHere)
  }
  return false
}

/** Tells a member why the order wasn't placed, and repairs what it can. Resolves to whether to send it again now. */
export async function reportFailure(error: unknown, run: OrderRun) {
  if (error instanceof LostWrite) return reportUnknownOrder(run)
  const code = errorCode(error)
  if (code && refusedDiscountCode.includes(code)) {
    run.checkout.discounts.removeCode()
    const ordersAgain = await $confirm(t('ServiceCheckout.SetOrderDiscountFailText'))
    if (!ordersAgain && run.isHere()) run.checkout.scrollToItem('partArea_codeDiscountArea')
    return ordersAgain
  }
  const { text, button, onClose } = failureOf(code ?? 0, run)
  await alertAndWait({ alertText: text, confirmButton: button })
  if (run.isHere()) await onClose?.()
  return false
}
