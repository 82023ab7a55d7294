import { EnvConfig } from '@/base/env'
import { orderPaymentByCardToken } from '@/backend/endpoints/orderPayments'
import { orderGetOrderDetailsInfo } from '@/backend/endpoints/orders'
import { dataOf, LostWrite, url } from '@/backend/http'
import { fetchStorefrontCode } from '@/navigation/browser/disclosure'
import { $DomainUrlCheck } from '@/navigation/browser/sites'
import { $showToast } from '@/shell/dialogs/dialogs'
import { payOnce } from '@/shell/dialogs/sendOnce'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { openCashier } from './cashierWindow'
import { paymentOf, recordPayment, paymentStatuses, type Payment } from './payment'
import { t } from './texts'

// A card is charged on the storefront's pages. The app learns the outcome only from the addresses that load.

const paymentPage = ({ request: { OrderId, HashCode, OrderSn } }: Payment) =>
  EnvConfig.ECommerceWebURI + url`payment/${OrderId}-${HashCode}-${OrderSn}`

const serviceQuery = ({ service }: Payment) => url`serviceId=${service.service_id}&paymentSelectedName=信用卡`

/** The storefront's form for typing in a card. */
export const cashierAddress = (payment: Payment) =>
  paymentPage(payment) + url`?serviceTitle=${payment.service.service_title}&` + serviceQuery(payment)

/**
 * Starts the charge of a saved card, and returns the page on which it is completed. Without an answer, it may go on. A card
 * that can't be charged, such as an expired one, leads to the cashier. Null if the order is paid by then: another phone was
 * faster, or the bank had no question.
 */
export async function savedCardAddress(payment: Payment, CardGuid: string, begin: () => void) {
  const FrontendRedirectUrl = `${paymentPage(payment)}?appAuth=&${serviceQuery(payment)}`
  const { OrderId, HashCode } = payment.request
  try {
    const { Data: charge } = await orderPaymentByCardToken({ CardGuid, HashCode, FrontendRedirectUrl })
    if (charge?.PaymentUrl) return charge.PaymentUrl
  } catch (error) {
    if (error instanceof LostWrite) {
      begin()
      throw error
    }
  }
  const { CustomerOrders: order } = dataOf(await orderGetOrderDetailsInfo({ orderId: OrderId }))
  if (order.PaymentStatus.HasFullPayment) return null
  if (payment.isWanted()) $showToast(t('ServiceCheckout.SavedCardChargeFail'))
  return cashierAddress(payment)
}

/** Undefined for any other site: a bank's page must neither decide the outcome nor get the sign-in code. */
const onStorefront = (address: string) => ($DomainUrlCheck(address, 'ecWeb') ? new URL(address) : undefined)

function outcomeAt(address: string) {
  const status = onStorefront(address)?.searchParams.get('status') ?? null
  if (status === null) return
  if (status === String(paymentStatuses.notPayable)) return 'notPayable'
  return status === String(paymentStatuses.paid) ? 'paid' : 'failed'
}

/** The address with the sign-in code, if it has an empty place for one. */
function signedInAddress(address: string, oneTimeCode: string) {
  const page = onStorefront(address)
  if (page?.searchParams.get('appAuth') !== '') return
  page.searchParams.set('appAuth', oneTimeCode)
  page.searchParams.set('isNewAuth', 'true')
  return page.href
}

const isSignInPage = (address: string) => /\/login[^a-z\d]/i.test(address)
const isOwnPage = (address: string) => onStorefront(address) !== undefined

interface CardOptions {
  /** The page to open, or null if nothing is left to pay. Asked for once, also if the user stays after an interruption. */
  address: (begin: () => void) => string | Promise<string | null>
  /** Asked when the user closes the cashier. */
  leaveQuestion?: string
}

/** Null if the calling page is gone. */
async function prepare({ isWanted }: Payment, { address }: CardOptions, begin: () => void) {
  const { OneTimeCode } = await fetchStorefrontCode()
  if (!OneTimeCode) throw new Error('The answer has no sign-in code')
  if (!isWanted()) return null // asking for the address can charge a saved card
  return { OneTimeCode, page: await address(begin) }
}

async function attempt(payment: Payment, options: CardOptions, begin: () => void) {
  const start = await whileWaiting(prepare(payment, options, begin))
  if (!start || !payment.isWanted()) return 'closed'
  if (!start.page) return 'paid'
  return openCashier(start.page, {
    title: t('ServiceCheckout.PaymentBrowserTitle'),
    outcomeAt,
    isOwnPage,
    leaveQuestion: options.leaveQuestion ?? t('ServiceCheckout.PaymentBrowserDetailCancel'),
    exitQuestion: t('ServiceCheckout.PaymentBrowserExit'),
    isWanted: payment.isWanted,
    begin,
    onStart(address, browser) {
      if (isSignInPage(address)) return browser.close()
      const signedIn = signedInAddress(address, start.OneTimeCode)
      if (signedIn) browser.load(signedIn)
    },
  })
}

type CardOutcome = 'paid' | 'failed' | 'unknown' | 'notPayable' | 'notStarted'
type Left = 'leftAtBank' | 'cancelled' | 'closed'

async function charge(payment: Payment, options: CardOptions, begin: () => void): Promise<CardOutcome | Left> {
  const outcome = await attempt(payment, options, begin).catch((error: unknown) =>
    error instanceof LostWrite ? ('unknown' as const) : ('notStarted' as const),
  )
  recordPayment(payment, outcome)
  return outcome === 'stays' ? charge(payment, options, begin) : outcome
}

/**
 * "left": the user gave up. "notPayable": the order has changed or was cancelled meanwhile. "notStarted": the payment
 * page could not be opened, and the user hasn't been told. "unknown": a saved card may have been charged.
 */
export async function payByCard(payment: Payment, options: CardOptions): Promise<CardOutcome | 'left'> {
  let opened: string | null | undefined
  const address = async (begin: () => void) => (opened ??= await options.address(begin)) // or it would charge again
  const outcome = await payOnce({ ...paymentOf(payment), way: 'card' }, (begin) =>
    charge(payment, { ...options, address }, begin),
  )
  return outcome === 'leftAtBank' || outcome === 'cancelled' || outcome === 'closed' ? 'left' : outcome
}
