import { isRefusal } from '@/backend/http'
import type { usePageNavigation } from '@/shell/page/usePageNavigation'
import { isJoinedCommunity } from '@/shell/router/guards'
import { t } from './texts'

type Page = Pick<ReturnType<typeof usePageNavigation>, 'toastAndBack'>

/**
 * The `onError` of a page that old pushes can open. If the member has left the community since, trying again is
 * useless: the page says so, goes back, and the function returns true. A push names no community if the member has
 * joined none that it is about.
 */
export const leaveFormerCommunity =
  (page: Page, communityId = '') =>
  (error: unknown) => {
    const isFormer = isRefusal(error) && !isJoinedCommunity(communityId)
    if (isFormer) page.toastAndBack(t('General.CommunityNotActivated'))
    return isFormer
  }
