import type { Router } from 'framework7/types'
import type { Component } from 'vue'
import { pagePaths, type PageName } from '@/base/pagePaths'
import { $disconnectionShowToast } from '../dialogs/dialogs'

/** Imports the page when it is opened. It may choose between pages by the target route. */
type PageLoader = (to: Router.Route) => Promise<{ default: Component }>

type RouteSettings = Pick<Router.RouteParameters, 'beforeEnter' | 'beforeLeave' | 'keepAlive' | 'options'> &
  ({ page: PageLoader } | { component: Component })

export type AppRoute = Router.RouteParameters & { name: PageName }

const lazyPage = (load: PageLoader): Pick<Router.RouteParameters, 'async'> => ({
  async({ to, resolve, reject }) {
    load(to).then(
      (page) => resolve({ component: page.default }),
      () => {
        reject()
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
