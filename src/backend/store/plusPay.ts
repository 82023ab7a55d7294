import { ref } from 'vue'
import { parseRecord, storePlain } from '@/base/storage'
import type { WalletNoticeEntry } from '../live/realtimeDatabase'
import { shared, state } from './state'

const key = 'PlusPay'

/** The third-party e-wallet: its account, and whether it is bound to the member. */
export const usePlusPayStore = shared(() => {
  const PlusPayOpen = ref(false)
  const PlusPayNoticeData = ref<WalletNoticeEntry | null>(null)
  const checkBind = ref(false)
  const [plusPayAccount, setAccount] = state<string | null>(null)

  /** Persisted, so that the account can be bound again after a restart. */
  function setPlusPayAccount(account: string) {
    setAccount(account)
    storePlain(key, { ...parseRecord(localStorage.getItem(key)), plusPayAccount: account })
  }

  function removePlusPayAccount() {
    checkBind.value = false
    setAccount(null)
    localStorage.removeItem(key)
  }

  return { PlusPayOpen, PlusPayNoticeData, checkBind, plusPayAccount, setPlusPayAccount, removePlusPayAccount }
})
