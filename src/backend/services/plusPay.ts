import { plusPaySdk, type WalletEvent } from '@/device/vendors/plusPay'
import { deleteFamilyMartPlusPayBinding, postFamilyMartPlusPayBinding } from '../endpoints/wallet'
import { usePlusPayStore } from '../store/plusPay'

const ignore = () => undefined

/** Keeps the wallet's account bound to the member for as long as somebody is signed in to it. */
function follow({ action, message }: WalletEvent) {
  const store = usePlusPayStore()
  if (action === 'onLogin' && message) postFamilyMartPlusPayBinding({ PlusPayAccount: message }).catch(ignore)
  if (action === 'onLogout') deleteFamilyMartPlusPayBinding().catch(ignore)
  if (action !== 'onExitSDK') return
  store.PlusPayOpen = false
  if (message) store.setPlusPayAccount(message)
}

async function start() {
  await plusPaySdk.configure()
  await plusPaySdk.onEvent(follow)
}

let starting: Promise<void> | null = null

/** Sets the e-wallet up once in each run. After a failure the next call tries again. */
export const initPlusPay = () => (starting ??= start().catch(() => void (starting = null)))
