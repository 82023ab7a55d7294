import { ref } from 'vue'
import { parseRecord, storePlain } from '@/base/storage'
import type { WalletNoticeEntry } from '../live/realtimeDatabase'
import { shared, state } from './state'

const key = 'PlusPay'

/** The outside e-wallet: its account, and whether that is bound to the member's. */
export const usePlusPayStore = shared(() => {
  const PlusPayOpen = ref(false)
  const PlusPayNoticeData = ref<WalletNoticeEntry | null>(null)
  const checkBind = ref(false)
  const [plusPayAccount, setAccount] = state<string | null>(null)

  /** The record outlives the run, so that the account can be bound again. */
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
