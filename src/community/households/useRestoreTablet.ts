import { shallowRef } from 'vue'
import { loadCommunityList } from '@/backend/community/communityList'
import { validApiLoginTabletReturn } from '@/backend/endpoints/households'
import { requireSuccess } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { $alert, $confirm } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useAction } from '@/shell/page/useAction'
import { openPage } from '@/shell/router/views'
import type { RestorableHousehold } from './restorable'
import { t } from './texts'

interface Community {
  id: string
  name: string
  households: RestorableHousehold[]
}

/** Groups the households by community id, keeping their order. */
export function byCommunity(rows: RestorableHousehold[]) {
  const communities = new Map<string, Community>()
  for (const row of rows) {
    const community = communities.get(row.com_id) ?? { id: row.com_id, name: row.community, households: [] }
    communities.set(row.com_id, { ...community, households: [...community.households, row] })
  }
  return [...communities.values()].sort((a, b) => Number(a.id) - Number(b.id))
}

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
  const communities = byCommunity(rows)
  const chosen = shallowRef<RestorableHousehold[]>([])
  async function bringOver() {
    // In display order.
    const val = communities
      .flatMap(({ households }) => households)
      .filter((row) => chosen.value.includes(row))
      .map(({ com_id, tablet_id }) => ({ comId: com_id, tabletId: tablet_id }))
    requireSuccess(await validApiLoginTabletReturn({ val }))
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
