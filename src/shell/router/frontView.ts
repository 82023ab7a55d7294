import { useAppStore } from '@/backend/store/appStore'

export const viewSelectors = {
  main: '#main-view',
  loginScreen: '#memberlogin-screen .view',
  serviceScreen: '#service-screen .view',
}
export type ViewName = keyof typeof viewSelectors

/** The visible view: the login screen covers the service screen, and both cover the main view. */
export function frontView(): ViewName {
  const store = useAppStore()
  return store.loginPageOpen ? 'loginScreen' : store.servicePageOpen ? 'serviceScreen' : 'main'
}

/** The view that contains the element. */
export const viewOf = (element: Element): ViewName =>
  (['loginScreen', 'serviceScreen'] as const).find((name) => element.closest(viewSelectors[name])) ?? 'main'
