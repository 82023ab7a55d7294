/*
 * Tells the user that the address lies outside the service's region, looking the texts up at each
 * call.
 */
import { alertAndWait } from '@/shell/dialogs/dialogs'
import { t } from './texts'

export const alertOutOfRegion = () =>
  alertAndWait({
    alertTitle: t('ServiceCheckout.CheckDataNotInRegionTitle'),
    alertText: t('ServiceCheckout.CheckDataNotInRegionText'),
    confirmButton: t('ServiceCheckout.CheckDataNotInRegionConfirm'),
  })
