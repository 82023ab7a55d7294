import { $sleep } from '@/base/data'
import { orderAppPayment, paymentFamilyMartPlusPayCreateBankQrcode } from '@/backend/endpoints/payments'
import { askForCard } from '@/device/vendors/cardPayment'
import { $confirm } from '@/shell/dialogs/dialogs'
import { t } from '../texts'
import { textOf, type PageMessage } from './pageMessages'
import { pageRequests } from './pageRequests'

type Outcome = 'success' | 'fail' | 'unlogin'

let isPaying = false

async function chargeCard(price: string, HashCode: string): Promise<Outcome> {
  const card = await askForCard(price)
  if (card.outcome !== 'token') return 'fail'
  const { data } = await orderAppPayment({ HashCode, Prime: card.prime })
  return data.Status === 1 ? 'success' : 'fail'
}

/** Pays a storefront order by card. One at a time, so that a card is never charged for the wrong order. */
export async function handleGooglePayRequest({ amount, hashCode }: PageMessage): Promise<Outcome> {
  const [price, code] = [textOf(amount), textOf(hashCode)]
  const isPrice = Number(price) > 0 && Number.isFinite(Number(price))
  if (!isPrice || !code || isPaying) return 'fail'
  isPaying = true
  return chargeCard(price, code)
    .catch((): Outcome => 'fail')
    .finally(() => (isPaying = false))
}

const timeToLeave = 1000

async function offerWallet(open: () => Promise<unknown>) {
  const go = () =>
    open().then(
      () => $sleep(timeToLeave),
      () => undefined,
    )
  const question = {
    confirmText: t('PlusPay.UnLogin'),
    confirmButton: t('PlusPay.UnLoginConfirm'),
    cancelButton: t('PlusPay.UnLoginCancel'),
  }
  await $confirm(question, go).catch(() => undefined)
  return 'unlogin' as const
}

async function payByWallet(HashCode: string): Promise<Outcome> {
  const { plusPay } = pageRequests
  if (!plusPay || !HashCode) return 'fail'
  if (!(await plusPay.loginStatus())) return offerWallet(() => plusPay.entrance('0'))
  const order = { HashCode, OnlineTrading: 'Online', StoreConfirmUrl: '' }
  const { data } = await paymentFamilyMartPlusPayCreateBankQrcode(order)
  if (data.Status !== 1 || !data.Data) return 'fail'
  const { callbackStateStatus } = await plusPay.goToPaymentConfirm(data.Data.QRCode, '', '')
  return callbackStateStatus === 'SUCCESS' ? 'success' : 'fail'
}

/** Pays a storefront order with the e-wallet. */
export const handlePlusPayRequest = ({ hashCode }: PageMessage): Promise<Outcome> =>
  payByWallet(textOf(hashCode)).catch(() => 'fail')
