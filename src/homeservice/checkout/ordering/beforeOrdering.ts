/*
 * Decides whether a filled-in order may be sent. mayOrder first settles the items and the booked
 * time, and then starts all entries of the checks list together. Each check gathers what it needs
 * and returns a Question, a function that talks to the buyer when its turn comes, so slow requests
 * overlap while dialogs come one by one. The first Question that yields false ends the run. Since
 * the buyer may leave the page during any wait, isHere is asked again before the next step.
 */
import { listOf } from '@/base/data'
import { dueTimeOf } from '@/base/dates'
import { accountRegisterAddress } from '@/backend/endpoints/account'
import { consumerGetAddress } from '@/backend/endpoints/buyers'
import { kTJKTJHealthyCheck, kTJTCatHealthyCheck } from '@/backend/endpoints/logistics'
import { orderCanMakeAnAppointment } from '@/backend/endpoints/orders'
import { askHost } from '@/backend/http'
import { saveProfile } from '@/backend/saveProfile'
import { useAppStore } from '@/backend/store/appStore'
import type { SavedAddress } from '@/backend/store/session'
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

// The checks and questions between a valid form and the order request. Each ends with whether the order may go on.

/** What follows once the host has told what a check needs to know. */
type Question = () => boolean | Promise<boolean>

/**
 * The answer of a check that has nothing to ask.
 */
const goOn = () => true

/** Stops the order and says why, so that the tap doesn't seem to do nothing. */
const stopWith = (toast: string) => () => {
  $showToast(toast)
  return false
}

/** What was chosen may have been withdrawn while the page was open. */
export const hasItems = ({ categories, isConsultationService, composition }: Checkout) =>
  isConsultationService || composition.details.length > 0 || !categories.some(isPriced)

/** Without items, the options follow. */
export async function checkItems({ checkout, isHere }: OrderRun) {
  // Items can be missing without fault: a consultation needs none, nor does a service without a
  // priced category.
  if (hasItems(checkout)) return true
  await alertAndWait(t('ServiceCheckout.NoItems'))
  // The buyer may have left while the alert was open, and mustn't be pulled to another screen
  // then.
  if (isHere()) await serviceScreenOpen('serviceOption')
  return false
}

/** The booked time may have come while the page was open. Some services are booked without a date. */
function checkBookedTime({ checkout: { introData, orderData, composition } }: OrderRun) {
  if (!hasBookingStep(introData) || !orderData.selectDate) return true
  const { selectDate, reservation } = orderData
  // Time types without a time of day have no start_time, so the end of the chosen slot counts for
  // them. A time equal to the present moment still passes.
  const due = composition.order_reservation?.start_time ?? endOfSlot(selectDate, reservation)
  if (dueTimeOf(due) >= Date.now()) return true
  $alert(t('ServiceCheckout.BookedTimePast'))
  return false
}

async function checkSavedCard({ checkout, cards }: OrderRun): Promise<Question> {
  const card = checkout.creditCardSelector.selectedCard
  // The saved cards matter only if one of them is selected and the order is really paid by card.
  if (!card || checkout.isConsultationService || checkout.paymentSelectObject?.PaymentTypeId !== paymentTypes.card)
    return goOn
  const saved = await cards.initData()
  // No result means that the load failed. An empty list is a valid result and leads on to the card
  // being gone.
  if (!saved) return stopWith(t('ServiceCheckout.SavedCardsLoadFail'))
  if (saved.some(({ guid }) => guid === card.guid)) return goOn
  // The selection is cleared in the Question and not during the check, so nothing changes if the
  // buyer leaves while the requests run.
  return () => {
    checkout.creditCardSelector.selectedCard = null
    checkout.payment.checkValid = false
    $alert({
      alertTitle: t('ServiceCheckout.CreditCardNotExistTitle'),
      alertText: t('ServiceCheckout.CreditCardNotExistText'),
    })
    return false
  }
}

const carriers = {
  KTJLogistic: { healthCheck: kTJKTJHealthyCheck, text: 'ServiceCheckout.SetOrderKTJErrorTitle' },
  TCatLogistic: { healthCheck: kTJTCatHealthyCheck, text: 'ServiceCheckout.SetOrderTCatErrorTitle' },
} as const

async function checkCarrier({ checkout }: OrderRun): Promise<Question> {
  const carrier = checkout.carrier && carriers[checkout.carrier]
  // An order without a carrier in the table passes without a request. Otherwise a failed health
  // check stops the order.
  if (!carrier || (await succeeded(carrier.healthCheck()))) return goOn
  return () => {
    $alert({ alertTitle: t(carrier.text), alertText: t(carrier.text) })
    return false
  }
}

/** Saves a changed buyer name in the member's profile. A failure is ignored. */
export async function editPersonalInfo(checkout: Checkout) {
  if (checkout.isBuyerChanged) await succeeded(saveProfile({ userName: checkout.buyer.Name }))
}

/**
 * The profile is saved in the Question, not in the parallel phase, so a card or carrier that stops
 * the order also prevents the save. It can't stop the order itself.
 */
const saveBuyer =
  ({ checkout }: OrderRun): Question =>
  async () => {
    await whileWaiting(editPersonalInfo(checkout))
    return true
  }

/** A member may have only one unfinished consultation with the vendor of a service: the host refuses another one. */
export async function canMakeAnAppointment({ introData, serviceId }: Checkout) {
  // The answer lies in whether this rejects: guests and other services resolve without a request,
  // and a refusal is told apart from other failures by the caller.
  if (isVendorConsultation(introData) && useAppStore().loginStatus) await orderCanMakeAnAppointment({ serviceId })
}

const checkOpenConsultation = ({ checkout }: OrderRun): Promise<Question> =>
  askHost(canMakeAnAppointment(checkout), {
    yes: () => goOn,
    no: () => stopWith(t('ServiceCheckout.CheckHasNotEndConsultation')),
    // If the host's answer isn't known, the order stops too, with a text of its own.
    unknown: () => stopWith(t('ServiceCheckout.ConsultationsLoadFail')),
  })

async function askUseAvailableTicket({ checkout: { discounts } }: OrderRun): Promise<Question> {
  if (!(await discounts.hasUnusedCoupon())) return goOn
  return async () => {
    const wantsCoupon = await $confirm({
      confirmTitle: t('ServiceCheckout.CheckHasUseTicketTitle'),
      confirmText: t('ServiceCheckout.CheckHasUseTicketText'),
      confirmButton: t('ServiceCheckout.CheckHasUseTicketConfirm'),
      cancelButton: t('ServiceCheckout.CheckHasUseTicketCancel'),
      cancelActs: true,
    })
    if (wantsCoupon) discounts.openCouponPopup()
    // Only an explicit false lets the order go on. Accepting opens the coupons and stops this run,
    // and any other result stops it without opening them.
    return wantsCoupon === false
  }
}

const askOrderWithUnconfirmedCode =
  ({ checkout }: OrderRun): Question =>
  async () => {
    // Read when the Question is asked, so it reflects the code field after the earlier dialogs.
    const { hasUnconfirmedCode } = checkout.discounts
    if (!hasUnconfirmedCode || (await $confirm(t('ServiceCheckout.CheckHasInputCodeText')))) return true
    checkout.scrollToItem('partArea_codeDiscountArea')
    return false
  }

/**
 * These fields decide both whether the receiver is complete and whether two addresses are the
 * same; a difference in one of them makes a new address.
 */
const addressFields = ['Name', 'Phone', 'Address', 'PostNumber', 'City', 'Area'] as const

async function askSaveServiceAddress({ checkout, isHere }: OrderRun): Promise<Question> {
  if (!useAppStore().loginStatus || !checkout.isAddressMode || checkout.isConsultationService) return goOn
  const { receiver, orderTempData } = checkout
  if (addressFields.some((field) => !receiver[field]))
    return () => {
      $alert(t('ServiceCheckout.ReceiverIncomplete'))
      return false
    }
  const isReceiver = (entry?: Partial<SavedAddress> | null) =>
    addressFields.every((field) => entry?.[field] === receiver[field])
  const { selectedAddress, unsavedAddress } = orderTempData
  // An address that was picked from the book, or that the buyer already declined to save, isn't
  // asked about again.
  if (isReceiver(selectedAddress) || isReceiver(unsavedAddress)) return goOn
  const isInBook = async () => listOf((await consumerGetAddress()).Data?.ServiceAccountAddressReply).some(isReceiver)
  // Undefined marks a failed request and must stay distinct from false, which means that the
  // address is new and leads to the offer to save it.
  const isKnown = await isInBook().catch(() => undefined)
  if (isKnown === undefined) return stopWith(t('ServiceCheckout.AddressBookLoadFail'))
  if (isKnown) return goOn
  return async () => {
    const wantsToSave = await $confirm({
      confirmTitle: t('ServiceCheckout.AddAddressConfirmTitle'),
      confirmText: t('ServiceCheckout.AddAddressConfirmText'),
      confirmButton: t('General.Yes'),
      cancelButton: t('General.No'),
      cancelActs: true,
    })
    // The refusal is remembered in the form's data, so a second attempt with the same address goes
    // straight on.
    if (wantsToSave === false) orderTempData.unsavedAddress = receiver
    // "No" gives true and the order continues unsaved. A dialog closed without an answer gives
    // false, and so does "Yes" after the buyer has left.
    if (!wantsToSave || !isHere()) return wantsToSave === false
    const saving = accountRegisterAddress({ IsDefault: 0, ...receiver })
    // If saving seems to have failed, the book is searched before that is believed, because the
    // entry may exist although the response was lost. If the search fails as well, the address
    // counts as not added and the order stops.
    const isSaved = await whileWaiting(succeeded(saving))
    // After a lost response, the book tells.
    const isAdded = isSaved || (await whileWaiting(isInBook()).catch(() => false))
    if (isHere()) $showToast(t(`ServiceCheckout.${isAdded ? 'AddAddressSuccessToast' : 'AddAddressFail'}`))
    return isAdded
  }
}

/**
 * The order here is the order in which the buyer is asked, whichever request finishes first,
 * because Promise.all keeps the positions.
 */
const checks = [
  checkSavedCard,
  checkCarrier,
  saveBuyer,
  checkOpenConsultation,
  askUseAvailableTicket,
  askOrderWithUnconfirmedCode,
  askSaveServiceAddress,
]

/** Asks the host everything at once, and then the buyer one thing after the other. */
export async function mayOrder(run: OrderRun) {
  // Without items, the booked time isn't checked, so the buyer sees one message at most.
  if (!(await checkItems(run)) || !checkBookedTime(run)) return false
  // The async wrapper lets checks that return a Question directly stand beside those that return a
  // promise. If a check throws, mayOrder rejects and no Question is asked.
  const questions = await whileWaiting(Promise.all(checks.map(async (check) => check(run))))
  for (const question of questions) if (!run.isHere() || !(await question())) return false
  // The buyer may have left during the last Question, after the loop's own test.
  return run.isHere()
}
