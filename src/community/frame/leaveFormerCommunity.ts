import { isRefusal } from '@/backend/http'
import type { usePageNavigation } from '@/shell/page/usePageNavigation'
import { isJoinedCommunity } from '@/shell/router/guards'
import { t } from './texts'

type Page = Pick<ReturnType<typeof usePageNavigation>, 'toastAndBack'>

/**
 * The `onError` of a page that old pushes can open. If the member has left the community since, trying again is
 * useless: the page says so and goes back.
 */
export const leaveFormerCommunity = (page: Page, communityId: string) => (error: unknown) =>
  isRefusal(error) && !isJoinedCommunity(communityId) && page.toastAndBack(t('General.CommunityNotActivated'))
