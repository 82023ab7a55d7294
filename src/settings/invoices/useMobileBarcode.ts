import { computed } from 'vue'
import { invoiceList } from '@/backend/endpoints/invoices'
import { useAppStore } from '@/backend/store/appStore'
import { useLoad } from '@/shell/page/useLoad'

/** The member's e-invoice barcode, or "". Another phone may have changed it, so it is also read again on a return. */
export function useMobileBarcode() {
  const store = useAppStore()
  const lacksSettings = () => store.loginStatus && !store.invoiceInfo
  async function readSettings(isReload: boolean) {
    if (lacksSettings() || (isReload && store.loginStatus)) await invoiceList()
  }
  const { waiting, failure, load } = useLoad(readSettings, undefined, { key: lacksSettings })
  return { mobileBarcode: computed(() => store.invoiceInfo?.Carrier?.Code ?? ''), waiting, failure, load }
}
