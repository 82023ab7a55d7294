import type { Router } from 'framework7/types'
import { isPageIn } from '@/base/pagePaths'
import { billCommunity } from '@/backend/endpoints/bills'
import { listFrom } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { t } from '@/i18n/messages'
import { $errorAlert, $showToast } from '@/shell/dialogs/dialogs'
import { $noCommunityConfirm } from '@/shell/dialogs/invitations'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { isJoinedCommunity } from '@/shell/router/guards'
import { openPage } from '@/shell/router/views'
import { useBillStore } from './billStore'

const introductionArticle = '23080701'

/** What to do instead of opening the list; nothing if it may open. */
async function refusalOf(comId?: string) {
  const store = useAppStore()
  if (!store.comInfo?.length) return $noCommunityConfirm
  if (!store.onLineType) return
  if (comId && !isJoinedCommunity(comId)) return () => $showToast(t('General.CommunityNotActivated'))
  try {
    const communities = listFrom(await whileWaiting(billCommunity()))
    useBillStore().setBillComGroup(communities)
    return communities.length ? undefined : () => openPage('adDetail', { BdId: introductionArticle })
  } catch {
    return $errorAlert
  }
}

/** The bill list opens only if one of the user's communities has its bills online. */
export function billGuard(context: Router.RouteCallbackCtx) {
  const { direction, from, to, router } = context
  if (direction === 'backward' || isPageIn(from.name, ['billDetail', 'billKGIDetail'])) return context.resolve()
  void refusalOf(to.query.comId).then((onRefused) => {
    if (!onRefused) return context.resolve()
    context.reject()
    router.allowPageChange = true // framework7 can leave the router locked
    return onRefused()
  })
}
