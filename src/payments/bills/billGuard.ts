import { useAppStore } from '@/backend/store/appStore'
import { t } from '@/i18n/messages'
import { $showToast } from '@/shell/dialogs/dialogs'
import { $noCommunityConfirm } from '@/shell/dialogs/invitations'
import { defineGuard, isJoinedCommunity } from '@/shell/router/guards'

/** The bill list needs a community. One that its query names must be the user's. */
export const billGuard = defineGuard(({ to: { query } }) => {
  if (!useAppStore().comInfo?.length) return $noCommunityConfirm
  if (query.comId && !isJoinedCommunity(query.comId)) return () => $showToast(t('General.CommunityNotActivated'))
})
