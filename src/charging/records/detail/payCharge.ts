import { $sleep } from '@/base/data'
import { EnvConfig } from '@/base/env'
import { evChargingOrdersBillPay, type ChargingOrderDetail } from '@/backend/endpoints/charging'
import { askHost, url } from '@/backend/http'
import { parseAddress } from '@/device/openAddress'
import { askForCard } from '@/device/vendors/cardSheet'
import { openCashier } from '@/homeservice/payment/cashierWindow'
import { $showToast, alertAndWait } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { t } from '../texts'

/** The back end's numbers of the ways to pay. */
export const payMethods = { card: 1, googlePay: 2, applePay: 3 } as const

interface Payment {
  order: ChargingOrderDetail
  /** False once the calling page is gone or covered. Nothing is asked or opened after that. */
  isWanted: () => boolean
  /** Called once the card may be charged. */
  begin: () => void
}

const tellFailure = () => alertAndWait({ alertTitle: '', alertText: t('ChargingRecordInfo.PaymentFailed') })

const cashierSite = EnvConfig.ECommerceURI.replace('#/', '')

/** The path after the "#" of a page of the cashier's site. A bank's page must not decide the outcome. */
function cashierPath(address: string) {
  const page = parseAddress(address)
  return page?.href.startsWith(cashierSite) ? page.hash.slice(1) : ''
}

function outcomeAt(address: string) {
  const path = cashierPath(address)
  if (path.startsWith('/paymentSuccess')) return 'paid'
  if (/^\/(paymentFail|orderSet|checkOrderFail)/.test(path)) return 'failed'
}

/** Charges a card on the cashier's web pages. */
export async function payByCard(payment: Payment): Promise<'paid' | 'failed' | 'leftAtBank' | 'cancelled' | 'closed'> {
  const { order, isWanted, begin } = payment
  const leaveQuestion = t('ChargingRecordInfo.ExitPaymentWeb1')
  const path = url`payment/EvChargingCashier/EvChargingPayCheckOut/${order.Bill.TotalFee}/${order.OrderId}`
  const outcome = await openCashier(EnvConfig.ECommerceURI + path, {
    title: t('ChargingRecordInfo.PaymentWebTitle'),
    outcomeAt,
    isOwnPage: (address) => cashierPath(address).includes('EvChargingPayCheckOut'),
    leaveQuestion,
    exitQuestion: leaveQuestion,
    isWanted,
    begin,
  }).catch(async () => {
    if (isWanted()) await tellFailure()
    return 'failed' as const
  })
  return outcome === 'stays' ? payByCard(payment) : outcome
}

/** The back end books a payment with a delay. */
const timeToBook = 5000

async function charge(order: ChargingOrderDetail, Prime: string) {
  const payment = evChargingOrdersBillPay(order.OrderId, { Prime, PayMethod: payMethods.googlePay })
  const outcome = await askHost(payment, {
    yes: () => 'paid' as const,
    no: () => 'failed' as const,
    unknown: () => 'unknown' as const, // a host that fails may have charged the card before
  })
  if (outcome !== 'failed') await $sleep(timeToBook)
  return outcome
}

/** Charges the card that the user picks in the phone's payment sheet. */
export async function payByGooglePay({ order, isWanted, begin }: Payment) {
  const card = await askForCard(String(order.Bill.TotalFee))
  if (card.outcome === 'cancelled' || !isWanted()) return 'cancelled'
  if (card.outcome === 'unavailable') $showToast(t('ChargingRecordInfo.PaymentGooglePayNotSupport'))
  if (card.outcome === 'noToken') await tellFailure()
  if (card.outcome !== 'token') return 'failed'
  begin()
  return whileWaiting(charge(order, card.prime), false) // recorded at once, while `payOnce` waits below an alarm
}
