import { $alert } from '@/shell/dialogs/dialogs'
import { loginScreenOpen } from '@/shell/router/screens'
import { t } from './texts'

export const showMemberLoginAlert = () =>
  $alert(
    {
      alertTitle: t('ChargingStation.AlertNotLoginTitle'),
      alertText: t('ChargingStation.AlertNotLoginText'),
      confirmButton: t('ChargingStation.AlertNotLoginConfirm'),
    },
    () => loginScreenOpen(),
  )
