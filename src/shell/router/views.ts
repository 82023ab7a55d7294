import { f7 } from 'framework7-vue'
import type { Router } from 'framework7/types'
import type { Component } from 'vue'
import { $appUpdateConfirm, $disconnectionShowToast } from '../dialogs/dialogs'
import { frontView, viewSelectors, type ViewName } from './frontView'

export const routerOf = (name: ViewName) => f7.views.get(viewSelectors[name]).router

export const frontRouter = () => routerOf(frontView())

/** The route name of the visible page. */
export const activePage = () => frontRouter().currentRoute.name || ''

/** Path or query parameters; empty values are left out. */
type Values = Partial<Record<string, string>>

const given = (values: Values = {}) => Object.entries(values).filter((entry): entry is [string, string] => !!entry[1])

interface OpenOptions extends Router.RouteOptions {
  view?: ViewName
  query?: Values
  /** If the current page has the same name, replace it instead of pushing a new one. */
  inPlace?: boolean
}

/**
 * Opens a page by its route name, in the main view unless told otherwise. A name that this version doesn't know
 * offers the update. While another page is on its way, it does nothing.
 */
export function openPage(name: string, params: Values = {}, options: OpenOptions = {}) {
  const { view = 'main', query, inPlace, ...routeOptions } = options
  const router = routerOf(view)
  if (!isKnownPage(name)) return $appUpdateConfirm()
  if (!router.allowPageChange) return
  // framework7 decodes path parameters but doesn't encode them.
  const encoded = given(params).map(([key, value]) => [key, encodeURIComponent(value)])
  const target = { name, params: Object.fromEntries(encoded), query: Object.fromEntries(given(query)) }
  router.navigate(target, { reloadCurrent: inPlace && router.currentRoute.name === name, ...routeOptions })
}

export const isKnownPage = (name: string) => f7.routes.some((route) => route.name === name)

export const backPage = () => routerOf('main').back()

/** Goes to the home page without animation and clears the history. */
export const goHome = () => routerOf('main').back('/', { force: true, animate: false })

/** Route options that load the page's code on first navigation. */
export const lazyPage = (load: () => Promise<{ default: Component }>): Pick<Router.RouteParameters, 'async'> => ({
  async({ resolve, reject }) {
    load().then(
      (page) => resolve({ component: page.default }),
      () => {
        reject()
        $disconnectionShowToast()
      },
    )
  },
})
