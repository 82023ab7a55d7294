import { f7 } from 'framework7-vue'
import { nextTick, ref } from 'vue'
import { $sleep } from '@/base/data'
import { useAppStore } from '@/backend/store/appStore'
import { t } from '@/i18n/messages'
import { $alert, $appUpdateConfirm } from '../dialogs/dialogs'
import type { ViewName } from './frontView'
import { goHome, isKnownPage, routerOf } from './views'

const fresh = { clearPreviousHistory: true, force: true, animate: false, reloadCurrent: true } as const

/** The two screens cost time that the first paint needs: they come when nothing else waits, or when one is opened. */
export const areScreensMounted = ref(false)

export function mountScreens() {
  areScreensMounted.value = true
  return nextTick()
}

/** The login screen carries sign-in and account upkeep. Opening it again starts over on the new route. */
export async function loginScreenOpen(route = '/member/memberLogin') {
  if (!f7.routes.some(({ path }) => path === route.split('?')[0])) return $appUpdateConfirm()
  await mountScreens()
  useAppStore().toggleLoginPage(true)
  routerOf('loginScreen').navigate(route, fresh)
  f7.loginScreen.open('#memberlogin-screen')
}

export function loginScreenClose(animate = true) {
  const store = useAppStore()
  store.setOpenTabletAndLogin(false)
  store.toggleLoginPage(false)
  f7.loginScreen.close('#memberlogin-screen', animate)
}

export function loginScreenBack() {
  const router = routerOf('loginScreen')
  if (router.history.length > 1) router.back()
  else loginScreenClose()
}

/** The service screen carries the steps of booking a home service. */
export async function serviceScreenOpen(name = 'serviceOption', props: Record<string, unknown> = {}) {
  const store = useAppStore()
  if (store.communityPoc) {
    $alert(t('General.CommunityPocBlockAlert'))
    return false
  }
  if (!isKnownPage(name)) return $appUpdateConfirm()
  await mountScreens()
  routerOf('serviceScreen').navigate({ name }, { ...fresh, ignoreCache: true, props })
  f7.loginScreen.open('#service-screen')
  store.setServicePage(true)
}

export function serviceScreenClose() {
  emptyScreen('serviceScreen')
  f7.loginScreen.close('#service-screen')
  useAppStore().setServicePage(false)
}

export function serviceScreenBack() {
  const router = routerOf('serviceScreen')
  if (router.history.length > 1) router.back()
  else serviceScreenClose()
}

/** One page back in a view. On its first page, a screen closes and the main view shows the home page. */
export function backIn(view: ViewName) {
  if (view === 'loginScreen') return loginScreenBack()
  if (view === 'serviceScreen') return serviceScreenBack()
  const router = routerOf('main')
  if (router.history.length > 1) router.back()
  else if (router.currentRoute.name !== 'index') goHome()
}

const timeToCloseWebPage = 500

/** Closes what lies above the main view, so that the person sees the page that opens there next. */
export async function closeScreens() {
  const { loginPageOpen, servicePageOpen, shownBrowsers } = useAppStore()
  if (loginPageOpen) loginScreenClose()
  if (servicePageOpen) serviceScreenClose()
  for (const browser of shownBrowsers) browser.close()
  if (shownBrowsers.length) await $sleep(timeToCloseWebPage)
}

/** So that the next opening starts from a blank page. */
export const emptyScreen = (view: 'loginScreen' | 'serviceScreen') =>
  routerOf(view).navigate({ name: 'emptyPage' }, { ...fresh, ignoreCache: true })
