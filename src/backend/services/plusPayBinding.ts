import { plusPaySdk, type WalletEvent } from '@/device/vendors/plusPaySdk'
import { deleteFamilyMartPlusPayBinding, postFamilyMartPlusPayBinding } from '../endpoints/wallet'
import { usePlusPayStore } from '../store/plusPay'

const ignore = () => undefined

/** Keeps the e-wallet account bound to the member while it is signed in. */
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

/** Initialises the e-wallet SDK once. After a failure the next call retries. */
export const initPlusPay = () => (starting ??= start().catch(() => void (starting = null)))
