import { shallowRef, watch } from 'vue'
import { validGetApiServiceAccountTabletByExternalMap } from '@/backend/endpoints/households'
import { listFrom } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { isShareable, type RestorableHousehold } from '@/community/households/restorable'
import { pickFromList } from '@/device/dialogs/pickers'
import { setHomeCommunity } from '@/navigation/flows/homeCommunity'
import { $alert, $confirm, $showToast } from '@/shell/dialogs/dialogs'
import { useAction } from '@/shell/page/useAction'
import { openPage } from '@/shell/router/views'
import { t } from './texts'

export function useCommunitySettings() {
  const store = useAppStore()
  const communities = () => store.comInfo ?? []

  function openCommunityInfo() {
    const [first, second] = communities()
    if (second) void openPage('communityList', { pageName: 'communityInfo' })
    else if (first) void openPage('communityInfo', { comId: first.id })
  }

  const { run: setDefaultCommunity } = useAction(async () => {
    if (!communities().length) return $showToast(t('Settings.SelectCommunityNoCommunity'))
    const selected = store.defaultCommunity?.id
    const id = await pickFromList({
      title: t('Settings.SelectCommunityTitle'),
      items: communities().map(({ id, community }) => ({ value: id, text: community })),
      selected,
      done: t('General.Choose'),
      cancel: t('General.Cancel'),
    })
    if (id !== null && id !== selected) await setHomeCommunity(id)
  })

  /** The households that the restore popup offers, while it is open. */
  const householdsToRestore = shallowRef<RestorableHousehold[] | null>(null)
  watch(
    () => store.loginStatus,
    () => (householdsToRestore.value = null),
  )

  function showCheckResult(households: RestorableHousehold[]) {
    if (households.length)
      return $confirm(t('Settings.RestoreTabletConfirmText'), () => (householdsToRestore.value = households))
    if (communities().length <= 1) return $alert(t('Settings.RestoreTabletSuccess'))
    return $confirm(
      {
        confirmTitle: t('Settings.RestoreTabletSuccessTitle'),
        confirmText: t('Settings.RestoreTabletSuccessText'),
        confirmButton: t('Settings.RestoreTabletSuccessConfirm'),
        cancelButton: t('Settings.RestoreTabletSuccessCancel'),
      },
      setDefaultCommunity,
    )
  }

  const { run: openRestoreTablet } = useAction(
    async () => {
      const households = listFrom(await validGetApiServiceAccountTabletByExternalMap()).filter(isShareable)
      return () => showCheckResult(households)
    },
    { spinner: true },
  )

  return { openCommunityInfo, setDefaultCommunity, householdsToRestore, openRestoreTablet }
}
