import type { Router } from 'framework7/types'
import { readCommunityList } from '@/backend/store/communities'
import { useAppStore } from '@/backend/store/appStore'
import { t } from '@/i18n/messages'
import { $alert, $disconnectionShowToast, $showToast } from '../dialogs/dialogs'
import { $noCommunityConfirm, membershipConfirm } from '../dialogs/invitations'

type Guard = (context: Router.RouteCallbackCtx) => void

/**
 * Makes a route guard. `check` returns nothing to let the user in, or a function that runs after the navigation is
 * cancelled, to show why or to go elsewhere. Going back is always allowed, so that nobody is trapped on a page.
 */
export const defineGuard =
  (check: (context: Router.RouteCallbackCtx) => (() => unknown) | undefined): Guard =>
  (context) => {
    const onRefused = context.direction === 'backward' ? undefined : check(context)
    if (!onRefused) return context.resolve()
    context.reject()
    context.router.allowPageChange = true // framework7 can leave the router locked
    onRefused()
  }

export const isJoinedCommunity = (id: string) => readCommunityList().some((entry) => entry.id === id)

/** Offers to activate a household. If there is one after all, the page opens. */
export const offerCommunity =
  ({ to, router }: Router.RouteCallbackCtx) =>
  () =>
    $noCommunityConfirm(() => router.navigate(to.url, { animate: true }))

/** For pages with a `comId` parameter. If it is missing, uses the only community or opens the community picker. */
export const communityRouteGuard = defineGuard((context) => {
  const { to, router } = context
  // A link that names a tab but no community has "null" in its place.
  if (to.params.comId && to.params.comId !== 'null') return
  const [only, ...others] = useAppStore().comInfo ?? []
  if (!only) return offerCommunity(context)
  if (others.length) return () => router.navigate(`/communityList/${to.name}`, { animate: true })
  return () => router.navigate({ name: to.name, params: { ...to.params, comId: only.id } }, { animate: true })
})

/** For pages that need a community, whichever it is. */
export const communityRequiredGuard = defineGuard((context) =>
  useAppStore().comInfo?.length ? undefined : offerCommunity(context),
)

/** For pages that need a signed-in member. */
export const memberGuard = defineGuard(() => (useAppStore().loginStatus ? undefined : membershipConfirm))

/** For pages that need a community and a signed-in member. */
export const communityMemberGuard = defineGuard((context) => {
  const store = useAppStore()
  if (!store.comInfo?.length) return offerCommunity(context)
  return store.loginStatus ? undefined : membershipConfirm
})

/** For pages that need the network. */
export const onlineGuard = defineGuard(() => (useAppStore().onLineType ? undefined : $disconnectionShowToast))

/** For pages that are closed to trial communities. */
export const trialCommunityGuard = defineGuard(() =>
  useAppStore().communityPoc ? () => $alert(t('General.CommunityPocBlockAlert')) : undefined,
)

/** For pages that take a `comId` in the query: it must be one of the user's communities. */
export const joinedCommunityGuard = defineGuard((context) => {
  const { query } = context.to
  if (!query.comId) return useAppStore().comInfo?.length ? undefined : offerCommunity(context)
  return isJoinedCommunity(query.comId) ? undefined : () => $showToast(t('General.CommunityNotActivated'))
})

/** When the home page is reached from a route with `replaced` in its query, continues to the community page. */
export const indexGuard: Guard = ({ from, router, resolve }) => {
  resolve()
  if (from.query.replaced) setTimeout(() => router.navigate('/communityMain', { animate: true }))
}

/**
 * The community page always lies directly on the home page. From any other page, goes back to it, or to the home page,
 * where `indexGuard` takes over.
 */
export const communityMainGuard = defineGuard(({ from, router }) => {
  if (from.name === 'communityMain') return
  if (from.name === 'index')
    return useAppStore().comInfo?.length ? undefined : () => router.navigate('/communityEmpty', { animate: true })
  return () => {
    const entry = router.history.find((url) => url.startsWith('/communityMain'))
    from.query.replaced = 'true'
    router.back(entry ?? '/', { force: true, animate: entry !== undefined })
  }
})
