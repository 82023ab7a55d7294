import { defineStore } from 'pinia'
import { ref } from 'vue'
import { parseRecord, storePlain } from '@/base/storage'
import type { WalletNoticeEntry } from '../live/realtimeDatabase'

const key = 'PlusPay'

/** The third-party e-wallet: its account, and whether it is bound to the member. */
export const usePlusPayStore = defineStore('plusPay', () => {
  const PlusPayOpen = ref(false)
  const PlusPayNoticeData = ref<WalletNoticeEntry | null>(null)
  const checkBind = ref(false)
  const plusPayAccount = ref<string | null>(null)

  /** Persisted, so that the account can be bound again after a restart. */
  function setPlusPayAccount(account: string) {
    plusPayAccount.value = account
    storePlain(key, { ...parseRecord(localStorage.getItem(key)), plusPayAccount: account })
  }

  function removePlusPayAccount() {
    checkBind.value = false
    plusPayAccount.value = null
    localStorage.removeItem(key)
  }

  return { PlusPayOpen, PlusPayNoticeData, checkBind, plusPayAccount, setPlusPayAccount, removePlusPayAccount }
})
