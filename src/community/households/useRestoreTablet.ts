import { loadCommunityList } from '@/backend/community/communityList'
import { validApiLoginTabletReturn } from '@/backend/endpoints/households'
import { requireSuccess } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { $alert, $confirm } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useAction } from '@/shell/page/useAction'
import { openPage } from '@/shell/router/views'
import { householdIds, useHouseholdChoice } from './householdChoice'
import type { RestorableHousehold } from './restorable'
import { t } from './texts'

function tellResult(communities: number) {
  if (communities < 2) return $alert(t('RestoreTablet.RestoreSuccess'))
  void $confirm(
    {
      confirmTitle: t('RestoreTablet.RestoreSuccessTitle'),
      confirmText: t('RestoreTablet.RestoreSuccessText'),
      confirmButton: t('RestoreTablet.RestoreSuccessConfirm'),
      cancelButton: t('RestoreTablet.RestoreSuccessCancel'),
    },
    () => openPage('profile'),
  )
}

interface Options {
  rows: RestorableHousehold[]
  /** Suppresses dialogs, because another screen follows immediately. */
  isQuiet: boolean
  onRestored: () => void
}

export function useRestoreTablet({ rows, isQuiet, onRestored }: Options) {
  const { communities, chosen, selection } = useHouseholdChoice(rows)

  async function bringOver() {
    requireSuccess(await validApiLoginTabletReturn({ val: selection.value.map(householdIds) }))
    await loadCommunityList()
  }

  async function restore() {
    await whileWaiting(bringOver())
    const store = useAppStore()
    if (!isQuiet && !store.guestPurchase.isCheckoutPageLogin) tellResult(store.comInfo?.length ?? 0)
    onRestored()
  }

  return { communities, chosen, submit: useAction(restore).run }
}
