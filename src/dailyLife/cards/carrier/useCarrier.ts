/*
 * Passes on the member's mobile barcode as `invoiceCode`, and adds the way to edit it. The login
 * status is read at each call, and without a login `membershipConfirm` runs instead.
 */
import { useAppStore } from '@/backend/store/appStore'
import { useMobileBarcode } from '@/settings/invoices/useMobileBarcode'
import { membershipConfirm } from '@/shell/dialogs/invitations'
import { usePageNavigation } from '@/shell/page/usePageNavigation'

export function useCarrier() {
  const page = usePageNavigation()
  const { mobileBarcode: invoiceCode, ...request } = useMobileBarcode()
  const goEditCarrier = () => (useAppStore().loginStatus ? page.open('invoiceMobileBarcode') : membershipConfirm())
  return { invoiceCode, ...request, goEditCarrier }
}
