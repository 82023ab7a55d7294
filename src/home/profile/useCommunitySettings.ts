/*
 * Provides the community entries of the settings: opening the community info, choosing the default
 * community and restoring tablets. The restore loads the households, keeps the shareable ones and,
 * once the member confirms, puts them in `householdsToRestore` for the popup.
 */
import { shallowRef, watch } from 'vue'
import { validGetApiServiceAccountTabletByExternalMap } from '@/backend/endpoints/households'
import { listFrom } from '@/backend/http'
import type { RestorableHousehold } from '@/backend/records/households'
import { useAppStore } from '@/backend/store/appStore'
import { isShareable } from '@/community/households/restorable'
import { showRestoreResult } from '@/community/households/restoreResult'
import { chooseHomeCommunity } from '@/navigation/flows/homeCommunity'
import { $confirm } from '@/shell/dialogs/dialogs'
import { useAction } from '@/shell/page/useAction'
import { openPage } from '@/shell/router/views'
import { t } from './texts'

export function useCommunitySettings() {
  const store = useAppStore()

  function openCommunityInfo() {
    // Two entries are enough to decide: with a second one the member picks from a list, with just
    // one its info opens directly, and with none nothing happens.
    const [first, second] = store.comInfo ?? []
    if (second) void openPage('communityList', { pageName: 'communityInfo' })
    else if (first) void openPage('communityInfo', { comId: first.id })
  }

  const { run: setDefaultCommunity } = useAction(chooseHomeCommunity)

  /** The households that the restore popup offers, while it is open. */
  const householdsToRestore = shallowRef<RestorableHousehold[] | null>(null)
  // The offered households belong to the member who loaded them, so a sign-in or sign-out
  // withdraws them.
  watch(
    () => store.loginStatus,
    () => (householdsToRestore.value = null),
  )

  const { run: openRestoreTablet } = useAction(
    async () => {
      const households = listFrom(await validGetApiServiceAccountTabletByExternalMap()).filter(isShareable)
      // Both outcomes are returned as functions for `useAction` to run, not called here.
      if (!households.length) return showRestoreResult
      return async () => {
        if (await $confirm(t('Settings.RestoreTabletConfirmText'))) householdsToRestore.value = households
      }
    },
    { spinner: true },
  )

  return { openCommunityInfo, setDefaultCommunity, householdsToRestore, openRestoreTablet }
}
