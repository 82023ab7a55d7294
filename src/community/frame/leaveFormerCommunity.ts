import { isNotFound, isRefusal } from '@/backend/http'
import type { usePageNavigation } from '@/shell/page/usePageNavigation'
import { isJoinedCommunity } from '@/shell/router/guards'
import { t } from './texts'

type Page = Pick<ReturnType<typeof usePageNavigation>, 'toastAndBack'>

/**
 * The `onError` of a page that old pushes can open. If the member has left the community since, trying again is
 * useless: the page says so, goes back, and the function returns true. A push can name no community. Then only a record
 * that the host doesn't find counts as one of a former community.
 */
export const leaveFormerCommunity = (page: Page, communityId?: string) => (error: unknown) => {
  const isFormer = isRefusal(error) && (communityId ? !isJoinedCommunity(communityId) : isNotFound(error))
  if (isFormer) page.toastAndBack(t('General.CommunityNotActivated'))
  return isFormer
}
