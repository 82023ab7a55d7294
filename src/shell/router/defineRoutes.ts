import type { Router } from 'framework7/types'
import type { Component } from 'vue'
import { pagePaths, type PageName } from '@/base/pagePaths'
import { $disconnectionShowToast } from '../dialogs/dialogs'

/** Imports the page when it is opened. It may choose between pages by the target route. */
type PageLoader = (to: Router.Route) => Promise<{ default: Component }>

type RouteSettings = Pick<Router.RouteParameters, 'beforeEnter' | 'beforeLeave' | 'keepAlive'> & {
  /** `scripts/framework7Styles.ts` keeps no other transition. Without its styles, one would never end. */
  options?: { transition: 'f7-fade' }
} & ({ page: PageLoader } | { component: Component })

export type AppRoute = Router.RouteParameters & { name: PageName }

/** The navigations that are waiting for their page's code. */
const loading = new Set<Router.RouteCallbackCtx>()

/** Keeps a page whose code is still loading from opening, and unlocks the router. */
export function cancelPageLoad(router: Router.Router) {
  for (const navigation of loading) if (navigation.router === router && loading.delete(navigation)) navigation.reject()
}

const lazyPage = (load: PageLoader): Pick<Router.RouteParameters, 'async'> => ({
  async(navigation) {
    loading.add(navigation)
    load(navigation.to).then(
      (page) => loading.delete(navigation) && navigation.resolve({ component: page.default }),
      () => {
        if (!loading.delete(navigation)) return
        navigation.reject()
        $disconnectionShowToast()
      },
    )
  },
})

/** Turns pages by route name into routes. Export the result from a `*.routes.ts` file, and the app finds it. */
export const defineRoutes = (pages: Partial<Record<PageName, PageLoader | RouteSettings>>) =>
  (Object.entries(pages) as [PageName, PageLoader | RouteSettings][]).map(([name, route]): AppRoute => {
    const { page, ...settings } = { page: undefined, ...(typeof route === 'function' ? { page: route } : route) }
    return { name, path: pagePaths[name], ...settings, ...(page && lazyPage(page)) }
  })
