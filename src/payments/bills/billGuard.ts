import { useAppStore } from '@/backend/store/appStore'
import { t } from '@/i18n/messages'
import { $showToast } from '@/shell/dialogs/dialogs'
import { defineGuard, isJoinedCommunity, offerCommunity } from '@/shell/router/guards'

/** The bill list needs a community. One that its query names must be the user's. */
export const billGuard = defineGuard((context) => {
  const { query } = context.to
  if (!useAppStore().comInfo?.length) return offerCommunity(context)
  if (query.comId && !isJoinedCommunity(query.comId)) return () => $showToast(t('General.CommunityNotActivated'))
})
