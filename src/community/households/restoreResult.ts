import { useAppStore } from '@/backend/store/appStore'
import { chooseHomeCommunity } from '@/navigation/flows/homeCommunity'
import { $alert, $confirm } from '@/shell/dialogs/dialogs'
import { activePage, openPage } from '@/shell/router/views'
import { t } from './texts'

/** Says that this phone has the member's households. With several communities, offers to change the default one. */
export function showRestoreResult() {
  if ((useAppStore().comInfo?.length ?? 0) < 2) return $alert(t('RestoreTablet.RestoreSuccess'))
  void $confirm(
    {
      confirmTitle: t('RestoreTablet.RestoreSuccessTitle'),
      confirmText: t('RestoreTablet.RestoreSuccessText'),
      confirmButton: t('RestoreTablet.RestoreSuccessConfirm'),
      cancelButton: t('RestoreTablet.RestoreSuccessCancel'),
    },
    () => (activePage() === 'profile' ? chooseHomeCommunity() : openPage('profile')),
  )
}
