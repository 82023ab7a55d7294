import type { Router } from 'framework7/types'
import { readCommunityList } from '@/backend/store/communities'
import { useAppStore } from '@/backend/store/appStore'
import { t } from '@/i18n/messages'
import { $showToast } from '../dialogs/dialogs'
import { $noCommunityConfirm } from '../dialogs/invitations'

type Guard = (context: Router.RouteCallbackCtx) => void

/** framework7 keeps its router locked after a refused way back. */
const refuse = ({ router, reject }: Router.RouteCallbackCtx) => {
  reject()
  router.allowPageChange = true
}

export const isJoinedCommunity = (id: string) => readCommunityList().some((entry) => entry.id === id)

/** For pages of one community: without its id in the route, the only community is taken, or the person picks one. */
export const communityRouteGuard: Guard = (context) => {
  const { to, router, resolve } = context
  // A link that names a tab but no community has "null" in its place.
  if (to.params.comId && to.params.comId !== 'null') return resolve()
  refuse(context)
  const communities = useAppStore().comInfo ?? []
  if (communities.length > 1) return router.navigate(`/communityList/${to.name}`, { animate: true })
  const [only] = communities
  if (!only) return void $noCommunityConfirm()
  router.navigate({ name: to.name, params: { ...to.params, comId: only.id } }, { animate: true })
}

/** For pages that need a community, whichever it is. */
export const communityRequiredGuard: Guard = (context) => {
  if (useAppStore().comInfo?.length) return context.resolve()
  refuse(context)
  void $noCommunityConfirm()
}

/** For pages that a link may open for one community: only a joined one will do. */
export const joinedCommunityGuard: Guard = (context) => {
  const { comId } = context.to.query
  if (!comId || isJoinedCommunity(comId)) return context.resolve()
  $showToast(t('General.CommunityNotActivated'))
  refuse(context)
}

/** Back on the home page by way of the community page: goes on to the community page, which lies right above it. */
export const indexGuard: Guard = ({ from, router, resolve }) => {
  resolve()
  if (from.query.replaced) setTimeout(() => router.navigate('/communityMain', { animate: true }))
}
