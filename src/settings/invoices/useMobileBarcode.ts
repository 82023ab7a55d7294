import { computed } from 'vue'
import { invoiceList } from '@/backend/endpoints/invoices'
import { useAppStore } from '@/backend/store/appStore'
import { useLoad } from '@/shell/page/useLoad'

/** The member's e-invoice barcode, or "". The invoice settings are loaded whenever the store lacks them. */
export function useMobileBarcode() {
  const store = useAppStore()
  const lacksSettings = () => store.loginStatus && !store.invoiceInfo
  async function readSettings() {
    if (lacksSettings()) await invoiceList()
  }
  const { waiting, failure, load } = useLoad(readSettings, undefined, { key: lacksSettings })
  return { mobileBarcode: computed(() => store.invoiceInfo?.Carrier?.Code ?? ''), waiting, failure, load }
}
