import { f7 } from 'framework7-vue'
import type { Router } from 'framework7/types'
import { $sleep } from '@/base/data'
import { latestOnly } from '@/base/latestOnly'
import type { PageName, PageParams, RequiredParam } from '@/base/pagePaths'
import type { PageLink } from '@/backend/cache/sent'
import { $appUpdateConfirm } from '../dialogs/dialogs'
import { frontView, viewSelectors, type ViewName } from './frontView'

type AppRouter = Router.Router & {
  currentRoute: { name: PageName }
  /** While pages slide, the one that is coming. */
  currentPageEl: HTMLElement
  findMatchingRoute: (url: string) => Router.Route
}

export const routerOf = (name: ViewName) => f7.views.get(viewSelectors[name]).router as AppRouter

export const frontRouter = () => routerOf(frontView())

/** Whether the page below the one in front has this path, parameters at its end aside. */
export const isAbove = (path: string, view: ViewName = 'main') =>
  `${routerOf(view).history.at(-2)?.split('?')[0]}/`.startsWith(`${path}/`)

/** The route name of the visible page. */
export const activePage = () => (frontRouter().currentRoute.name as PageName | undefined) ?? ''

/** Calls the handler when the view that is in front shows another page. Returns a function that stops listening. */
export function onPageLeft(handler: () => void) {
  const router = frontRouter()
  const { url } = router.currentRoute
  const check = () => router.currentRoute.url !== url && handler()
  f7.on('routeChange', check)
  return () => f7.off('routeChange', check)
}

/** Path or query parameters; empty values are left out. */
type Values = Partial<Record<string, string | number>>

const given = (values: Values = {}) =>
  Object.entries(values).flatMap(([key, value]): [string, string][] =>
    value || value === 0 ? [[key, String(value)]] : [],
  )

/** framework7 decodes path parameters but doesn't encode them. */
const encoded = (params: Values) =>
  Object.fromEntries(given(params).map(([key, value]) => [key, encodeURIComponent(value)]))

const target = (name: string, params: Values, query?: Values) => ({
  name,
  params: encoded(params),
  query: Object.fromEntries(given(query)),
})

interface OpenOptions extends Router.RouteOptions {
  view?: ViewName
  query?: Values
  /** If the current page has the same name, replace it instead of pushing a new one. */
  inPlace?: boolean
}

/** What follows the name in `openPage`. The parameters may be left out when the page requires none. */
export type PageArguments<Name extends PageName> = [RequiredParam<Name>] extends [never]
  ? [params?: PageParams<Name, string | number>, options?: OpenOptions]
  : [params: PageParams<Name, string | number>, options?: OpenOptions]

/**
 * Opens a page by its route name, in the main view by default. Offers the app update when this version lacks the
 * page. Does nothing while another page opens. A page that is in front already is built anew.
 */
export const openPage = <Name extends PageName>(name: Name, ...[params, options]: PageArguments<Name>) =>
  openPageByText(name, params, options)

/** A page to be opened later, even after a restart. */
export const linkTo = <Name extends PageName>(name: Name, ...[params]: PageArguments<Name>): PageLink => ({
  name,
  params,
})

/** Whether the page is in front with the same parameters. The query may differ. */
function isShown({ currentRoute }: AppRouter, name: string, params: Values) {
  const shown = new Map(given(currentRoute.params))
  const wanted = given(params)
  return (
    currentRoute.name === name &&
    shown.size === wanted.length &&
    wanted.every(([key, value]) => shown.get(key) === value) &&
    !currentRoute.route.keepAlive
  )
}

const supersede = latestOnly()

/** Waits for a running page transition. Resolves to whether nothing else has been asked for meanwhile. */
export async function isStillWanted(view: ViewName) {
  const isLatest = supersede()
  await transitionEnded(view)
  return isLatest()
}

/** `openPage` for a name that can't be type-checked because it comes from a server or a link. */
export async function openPageByText(name: string, params: Values = {}, options: OpenOptions = {}) {
  const { view = 'main', query, inPlace, ...routeOptions } = options
  const router = routerOf(view)
  if (!isKnownPage(name)) return $appUpdateConfirm()
  if (router.allowPageChange) {
    supersede() // such as a tab that waits
  } else {
    const front = () => router.view.el.querySelector('.page-current')
    const page = front()
    if (!(await isStillWanted(view)) || front() !== page) return // the first tap of a double tap has opened one
  }
  const { name: shown } = router.currentRoute
  router.navigate(target(name, params, query), {
    // Nobody goes back to a screen's blank page. And framework7 ignores a navigation to the address that it is showing,
    // though a push can be about new content.
    reloadCurrent: shown === 'emptyPage' || (inPlace && shown === name) || isShown(router, name, params),
    ...routeOptions,
  })
}

/** Removes the query from the current history entry, so that a page that is rebuilt doesn't act on it again. */
export function dropQuery(view: ViewName) {
  const router = routerOf(view)
  const { path } = router.currentRoute
  router.currentRoute.query = {}
  // framework7 refuses to go back to the address that it is showing, so neighbouring entries must differ.
  router.updateCurrentUrl(router.history.at(-2) === path ? `${path}?again=1` : path)
}

/** Changes the parameters and the query of the current history entry, so that a page that is rebuilt gets the new ones. */
export function replaceParams(view: ViewName, params: Values, query?: Values) {
  const router = routerOf(view)
  router.updateCurrentUrl(router.generateUrl(target(router.currentRoute.name, params, query)))
}

export const isKnownPage = (name: string) => f7.routes.some((route) => route.name === name)

/** Goes back one page, after a running transition: framework7 would lose a page if the target has a guard. */
export function routerBack(view: ViewName) {
  const router = routerOf(view)
  if (router.allowPageChange) router.back()
  else void isStillWanted(view).then((isWanted) => isWanted && router.back())
}

export const backPage = () => routerBack('main')

/** Whether the home page opens as soon as a transition has ended. */
let isGoingHome = false

/** Waits for a running page transition, and for a `goHome` that waits for it too. */
export async function transitionEnded(view: ViewName) {
  while (!routerOf(view).allowPageChange || (view === 'main' && isGoingHome)) await $sleep(50)
}

/** Goes to the home page and clears the history. Waits for a running transition (see `routerBack`). */
export function goHome({ animate = false } = {}) {
  const router = routerOf('main')
  isGoingHome = !router.allowPageChange
  if (isGoingHome) setTimeout(() => goHome({ animate }), 50)
  else if (router.currentRoute.name !== 'index') router.back('/', { force: true, animate })
}
