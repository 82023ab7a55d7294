import { useAppStore } from '@/backend/store/appStore'
import { chooseHomeCommunity } from '@/navigation/flows/homeCommunity'
import { $alert, $confirm } from '@/shell/dialogs/dialogs'
import { activePage, openPage } from '@/shell/router/views'
import { t } from './texts'

/** Says that this phone has the member's households. With several communities, offers to change the default one. */
export async function showRestoreResult() {
  if ((useAppStore().comInfo?.length ?? 0) < 2) return $alert(t('RestoreTablet.RestoreSuccess'))
  const question = {
    confirmTitle: t('RestoreTablet.RestoreSuccessTitle'),
    confirmText: t('RestoreTablet.RestoreSuccessText'),
    confirmButton: t('RestoreTablet.RestoreSuccessConfirm'),
    cancelButton: t('RestoreTablet.RestoreSuccessCancel'),
  }
  if (await $confirm(question)) await (activePage() === 'profile' ? chooseHomeCommunity() : openPage('profile'))
}
