/*
 * Shows the login alert and waits for it; only a truthy result leads on to the login screen, whose
 * opening is awaited too.
 */
import { alertAndWait } from '@/shell/dialogs/dialogs'
import { loginScreenOpen } from '@/shell/router/screens'
import { t } from './texts'

export async function showMemberLoginAlert() {
  const isClosedByUser = await alertAndWait({
    alertTitle: t('ChargingStation.AlertNotLoginTitle'),
    alertText: t('ChargingStation.AlertNotLoginText'),
    confirmButton: t('ChargingStation.AlertNotLoginConfirm'),
  })
  if (isClosedByUser) await loginScreenOpen()
}
