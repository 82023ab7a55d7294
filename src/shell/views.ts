import { f7 } from 'framework7-vue'
import type { Router } from 'framework7/types'
import type { Component } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import { $appUpdateConfirm, $disconnectionShowToast } from './dialogs'

const selectors = {
  main: '#main-view',
  loginScreen: '#memberlogin-screen .view',
  serviceScreen: '#service-screen .view',
}
type ViewName = keyof typeof selectors

export const routerOf = (name: ViewName) => f7.views.get(selectors[name]).router

/** The view that the person sees: the login screen lies above the service screen, and both above the main view. */
export function frontRouter() {
  const store = useAppStore()
  return routerOf(store.loginPageOpen ? 'loginScreen' : store.servicePageOpen ? 'serviceScreen' : 'main')
}

/** The route name of the page in front. */
export const activePage = () => frontRouter().currentRoute.name || ''

interface OpenOptions extends Router.RouteOptions {
  view?: ViewName
}

/**
 * Opens a page by its route name, in the main view unless told otherwise. A name that this version doesn't know
 * offers the update. While another page is on its way, it does nothing.
 */
export function openPage(name: string, params: Record<string, string | undefined> = {}, options: OpenOptions = {}) {
  const { view = 'main', ...routeOptions } = options
  const router = routerOf(view)
  if (!isKnownPage(name)) return $appUpdateConfirm()
  if (!router.allowPageChange) return
  // framework7 decodes the values of an address, but doesn't encode them.
  const encoded = Object.entries(params).map(([key, value]) => [key, value && encodeURIComponent(value)])
  router.navigate({ name, params: Object.fromEntries(encoded) }, routeOptions)
}

export const isKnownPage = (name: string) => f7.routes.some((route) => route.name === name)

export const backPage = () => routerOf('main').back()

/** The part of a route that loads its page when somebody opens it. */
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
