import { lazy } from '@/base/lazy'
import type { Wallet } from '@/navigation/browser/pageRequests'

const load = async () => (await import('./plusPay')).plusPay

/** The e-wallet for links, pushes and web pages. Its code is loaded on first use. */
export const lazyPlusPay: Wallet = {
  loginStatus: lazy(async () => (await load()).loginStatus),
  entrance: lazy(async () => (await load()).entrance),
  goToPaymentConfirm: lazy(async () => (await load()).goToPaymentConfirm),
  notificationActionHandle: lazy(async () => (await load()).notificationActionHandle),
  closeForAlarm: lazy(async () => (await load()).closeForAlarm),
  wasDismissed: lazy(async () => (await load()).wasDismissed),
  urlSchemeHandle: lazy(async () => (await load()).urlSchemeHandle),
}
