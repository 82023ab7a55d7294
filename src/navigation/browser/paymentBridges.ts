import { $sleep } from '@/base/data'
import type { PaymentWay } from '@/backend/cache/sent'
import { orderAppPayment, paymentFamilyMartPlusPayCreateBankQrcode } from '@/backend/endpoints/orderPayments'
import { dataOf, LostWrite } from '@/backend/http'
import { succeeded } from '@/device/platform'
import { askForCard } from '@/device/vendors/cardSheet'
import { $confirm } from '@/shell/dialogs/dialogs'
import { payOnce } from '@/shell/dialogs/sendOnce'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { linkTo } from '@/shell/router/views'
import { t } from '../texts'
import { textOf, type PageMessage } from './pageMessages'
import { pageRequests, type Wallet } from './pageRequests'

// Paying a payment request (`HashCode`) with the phone's own means, for the storefront's pages and for the app's.

/**
 * Asks for a card in the phone's payment sheet, and charges it if that is still wanted then. Never rejects. "unknown": it
 * may have been charged. `begin` is that of `payOnce`.
 */
export async function chargeCard(price: string, HashCode: string, begin: () => void, isWanted = () => true) {
  if (!isWanted()) return { outcome: 'cancelled' } as const
  const card = await askForCard(price)
  if (card.outcome !== 'token') return card
  if (!isWanted()) return { outcome: 'cancelled' } as const
  begin()
  try {
    const charge = (await orderAppPayment({ HashCode, Prime: card.prime })).Data
    return { outcome: 'paid', amount: charge?.Amount } as const
  } catch (error) {
    return { outcome: error instanceof LostWrite ? 'unknown' : 'failed' } as const
  }
}

const timeToLeave = 1000

/** Resolves to whether the user chose to sign in to the wallet. */
async function offerWallet(wallet: Wallet) {
  const isAccepted = await $confirm({
    confirmText: t('PlusPay.UnLogin'),
    confirmButton: t('PlusPay.UnLoginConfirm'),
    cancelButton: t('PlusPay.UnLoginCancel'),
  })
  if (isAccepted && (await succeeded(wallet.entrance('0')))) await $sleep(timeToLeave)
  return isAccepted
}

const requestPaymentCode = async (HashCode: string) =>
  dataOf(await paymentFamilyMartPlusPayCreateBankQrcode({ HashCode, OnlineTrading: 'Online', StoreConfirmUrl: '' }))

/** "unknown": the user may have paid. Rejects only if the wallet can't tell whether somebody is signed in to it. */
export async function payByWallet(wallet: Wallet, HashCode: string, begin: () => void, isWanted = () => true) {
  const isSignedIn = await wallet.loginStatus()
  if (!isWanted()) return 'abandoned'
  if (!isSignedIn) return (await offerWallet(wallet)) ? 'signingIn' : 'signInDeclined'
  const code = await whileWaiting(requestPaymentCode(HashCode)).catch(() => null)
  if (!isWanted()) return 'abandoned'
  if (!code) return 'noCode'
  begin()
  const status = await wallet.goToPaymentConfirm(code.QRCode, '', '').then(
    (result) => result.callbackStateStatus,
    (error: unknown) => (error instanceof LostWrite ? undefined : 'FAIL'),
  )
  if (!status) return 'unknown'
  if (status === 'SUCCESS') return 'paid'
  if (status !== 'CANCEL') return 'failed'
  return (await wallet.wasDismissed()) ? 'leftAtBank' : 'cancelled' // by a push, maybe just after the user had paid
}

type PageAnswer = 'success' | 'fail' | 'unlogin'

/** A storefront order, for `payOnce`: the storefront doesn't say which order it is. */
export const requestSubject = (hashCode: string) => `request ${hashCode}`

async function payForPage(hashCode: string, way: PaymentWay, pay: (begin: () => void) => Promise<string>) {
  const order = {
    subject: requestSubject(hashCode),
    title: t('Links.HomeServices'),
    interruptedText: t('General.UnconfirmedOrderPayment'),
    page: linkTo('serviceOrderList'),
  }
  return payOnce({ ...order, way }, pay).catch(() => 'failed')
}

let isPaying = false

/** Pays a storefront order by card. One at a time, so that a card is never charged for the wrong order. */
export async function handleGooglePayRequest({ amount, hashCode }: PageMessage): Promise<PageAnswer> {
  const [price, code] = [textOf(amount), textOf(hashCode)]
  const isPrice = Number(price) > 0 && Number.isFinite(Number(price))
  if (!isPrice || !code || isPaying) return 'fail'
  isPaying = true
  try {
    const outcome = await payForPage(code, 'card', async (begin) => (await chargeCard(price, code, begin)).outcome)
    return outcome === 'paid' ? 'success' : 'fail'
  } finally {
    isPaying = false
  }
}

/** Pays a storefront order with the e-wallet. */
export async function handlePlusPayRequest({ hashCode }: PageMessage): Promise<PageAnswer> {
  const { plusPay } = pageRequests
  const code = textOf(hashCode)
  if (!plusPay || !code) return 'fail'
  const outcome = await payForPage(code, 'wallet', (begin) => payByWallet(plusPay, code, begin))
  if (outcome === 'signingIn' || outcome === 'signInDeclined') return 'unlogin'
  return outcome === 'paid' ? 'success' : 'fail'
}
