import { communitySetUserDefaultCommunity } from '@/backend/community/communityList'
import { useAppStore } from '@/backend/store/appStore'
import { pickFromList } from '@/device/dialogs/pickers'
import { $confirm, $showToast, alertAndWait } from '@/shell/dialogs/dialogs'
import { useAction } from '@/shell/page/useAction'
import { t } from '../texts'

/** Makes a community the default one, where the user lives, and switches to it. Tells the result. */
export const { run: setHomeCommunity } = useAction(
  async (id: string) => {
    await communitySetUserDefaultCommunity(id)
    useAppStore().setSelectedCommunity(id)
    $showToast(t('SerialOpenTablet.SetDefaultCommunitySuccess'))
  },
  { errors: { default: () => $showToast(t('SerialOpenTablet.SetDefaultCommunityFail')) } },
)

/** Lets the user pick the default community from a list. */
export async function chooseHomeCommunity() {
  const { comInfo, defaultCommunity } = useAppStore()
  if (!comInfo?.length) return $showToast(t('Settings.SelectCommunityNoCommunity'))
  const id = await pickFromList({
    title: t('Settings.SelectCommunityTitle'),
    items: comInfo.map(({ id, community }) => ({ value: id, text: community })),
    selected: defaultCommunity?.id,
    done: t('General.Choose'),
  })
  if (id !== null && id !== defaultCommunity?.id) await setHomeCommunity(id)
}

/** Announces a household, and offers to make its community the default one. Resolves to whether it was answered. */
export async function offerHomeCommunity(id: string, tabletNote: string) {
  const { comInfo, defaultCommunity } = useAppStore()
  if (!comInfo?.length || defaultCommunity?.id === id)
    return alertAndWait(t('SerialOpenTablet.OpenSuccessAlert', { tabletNote }))
  const isWanted = await $confirm({
    confirmTitle: t('SerialOpenTablet.OpenSuccessTitle'),
    confirmText: t('SerialOpenTablet.OpenSuccessText', { tabletNote }),
    confirmButton: t('SerialOpenTablet.OpenSuccessConfirm'),
    cancelButton: t('SerialOpenTablet.OpenSuccessCancel'),
  })
  if (isWanted) await setHomeCommunity(id)
  return isWanted !== undefined
}
