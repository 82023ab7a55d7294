import { communitySetUserDefaultCommunity } from '@/backend/community/communityList'
import { requireSuccess } from '@/backend/http'
import { succeeded } from '@/device/platform'
import { $confirm, $showToast } from '@/shell/dialogs/dialogs'
import { t } from '../texts'

/** Makes a community the default one, where the user lives, and shows the result as a toast. Never rejects. */
export async function setHomeCommunity(id: string) {
  const isDone = await succeeded(communitySetUserDefaultCommunity(id).then(requireSuccess))
  $showToast(t(isDone ? 'SerialOpenTablet.SetDefaultCommunitySuccess' : 'SerialOpenTablet.SetDefaultCommunityFail'))
  return isDone
}

/** Announces a further household, and offers to make its community the default one. */
export const offerHomeCommunity = (id: string, tabletNote: string, afterAnswer?: () => unknown) =>
  $confirm(
    {
      confirmTitle: t('SerialOpenTablet.OpenSuccessTitle'),
      confirmText: t('SerialOpenTablet.OpenSuccessText', { tabletNote }),
      confirmButton: t('SerialOpenTablet.OpenSuccessConfirm'),
      cancelButton: t('SerialOpenTablet.OpenSuccessCancel'),
    },
    () => setHomeCommunity(id).then(afterAnswer),
    afterAnswer,
  )
