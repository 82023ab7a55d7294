import { f7 } from 'framework7-vue'
import { nextTick, ref, watch } from 'vue'
import { $sleep } from '@/base/data'
import { latestOnly } from '@/base/latestOnly'
import type { PageName, pagePaths, SimplePageName } from '@/base/pagePaths'
import { isExpiredMemberBack, isExpiredMemberGone } from '@/backend/session/signOut'
import { useAppStore } from '@/backend/store/appStore'
import { onSignOut } from '@/backend/store/state'
import { leaveQuestions, leaveShownQuestions, putDialogsAside } from '@/device/dialogs/modal'
import { putSpinnerAside } from '@/device/dialogs/spinner'
import { t } from '@/i18n/messages'
import { closeSheetsAndPopups } from '@/ui/modals/modalStack'
import { $alert, $appUpdateConfirm } from '../dialogs/dialogs'
import { outcomesTold } from '../dialogs/outcomes'
import { closeCovers, mayCloseScreens, whileOpening } from './closing'
import { cancelPageLoad } from './defineRoutes'
import { isAlarmOpen, type ScreenName, type ViewName } from './frontView'
import { goHome, isKnownPage, routerBack, routerOf, transitionEnded } from './views'

type ScreenPath = Exclude<(typeof pagePaths)[PageName], `${string}:${string}`>

const fresh = { clearPreviousHistory: true, force: true, animate: false, reloadCurrent: true } as const

/** A page that is replaced while it slides never ends its transition, and the view would ignore touches for good. */
function cancelTransition(router: ReturnType<typeof routerOf>) {
  const { classList } = router.view.el
  if (!classList.contains('router-transition')) return
  classList.remove('router-transition', 'router-transition-forward', 'router-transition-backward')
  router.allowPageChange = true
}

/** The router of a screen that is being reset. Cancels a loading page, which would replace the new one. */
function clearedRouter(screen: ScreenName) {
  const router = routerOf(screen)
  cancelPageLoad(router)
  cancelTransition(router)
  return router
}

/** The screens would delay the first paint, so they are mounted after it, or on first use. */
export const areScreensMounted = ref(false)

export function mountScreens() {
  areScreensMounted.value = true
  return nextTick()
}

/** Opens the login screen, which hosts sign-in and account pages. If it is open already, it restarts at `route`. */
export async function loginScreenOpen(route: ScreenPath | `${ScreenPath}?${string}` = '/member/memberLogin') {
  if (!f7.routes.some(({ path }) => path === route.split('?')[0])) return $appUpdateConfirm()
  await mountScreens()
  useAppStore().loginPageOpen = true
  clearedRouter('loginScreen').navigate(route, fresh)
  f7.loginScreen.open('#memberlogin-screen')
}

export function loginScreenClose(animate = true) {
  const store = useAppStore()
  store.openTabletAndLogin = false
  store.loginPageOpen = false
  f7.loginScreen.close('#memberlogin-screen', animate)
}

export const loginScreenBack = () => backIn('loginScreen')

let isOrderSent = false

/**
 * From now on, nothing is lost when the service screen closes. If an order was placed again, the pages of earlier orders
 * leave the main view, where one would be taken for the new order.
 */
export function orderSent() {
  isOrderSent = true
  const { history, currentRoute } = routerOf('main')
  if (!useAppStore().servicePageOpen || currentRoute.name !== 'serviceOrderDetail') return
  const below = history.findLast((address) => !address.startsWith('/service/serviceOrderDetail/'))
  routerOf('main').back(below, { force: true, animate: false })
}

/** Whether an order is open that closing the service screen would drop. */
export const isOrdering = () => useAppStore().servicePageOpen && !isOrderSent

/** Opens the service screen, which hosts the steps of booking a home service. */
export async function serviceScreenOpen(name: SimplePageName = 'serviceOption', props: Record<string, unknown> = {}) {
  const store = useAppStore()
  if (store.communityPoc) {
    $alert(t('General.CommunityPocBlockAlert'))
    return false
  }
  if (!isKnownPage(name)) return $appUpdateConfirm()
  await mountScreens()
  clearedRouter('serviceScreen').navigate({ name }, { ...fresh, ignoreCache: true, props })
  f7.loginScreen.open('#service-screen')
  isOrderSent = false
  store.servicePageOpen = true
}

/** Drops the order at once: by the time the screen has slid out, the next one may have been started. */
export function serviceScreenClose() {
  const store = useAppStore()
  emptyScreen('serviceScreen')
  f7.loginScreen.close('#service-screen')
  if (store.servicePageOpen) store.clearServiceDataAllData()
  store.servicePageOpen = false
}

onSignOut(() => useAppStore().servicePageOpen && serviceScreenClose())
onSignOut(closeSheetsAndPopups)

/** Brings back the dialogs, the web pages and the spinner that wait below the alarms. */
const waiting: (() => unknown)[] = []

const supersedeAlarm = latestOnly()

function alarmScreenClose() {
  supersedeAlarm() // what is still about to open there
  f7.loginScreen.close('#alarm-screen')
  isAlarmOpen.value = false
  for (const showAgain of waiting.splice(0)) showAgain()
}

const closeScreen = {
  alarmScreen: alarmScreenClose,
  loginScreen: loginScreenClose,
  serviceScreen: serviceScreenClose,
}

/** One page back in a view. On its first page, a screen closes and the main view shows the home page. */
export function backIn(view: ViewName) {
  if (routerOf(view).history.length > 1) routerBack(view)
  else if (view === 'main') goHome()
  else closeScreen[view]()
}

const timeToCloseWebPage = 500

let dropEarlier = () => {}

/** Of several links and pushes that wait, only the latest opens. */
const signInDone = () =>
  new Promise<void>((resolve) => {
    const store = useAppStore()
    dropEarlier()
    const isDone = () => store.loginType !== null && !store.loginPageOpen
    dropEarlier = watch(isDone, () => resolve(), { once: true })
  })

/** Asks for a sign-in, and goes on with what needs it once the user has signed in. */
export async function signInFor(ask: () => unknown, goOn: () => unknown) {
  await ask()
  const store = useAppStore()
  if (store.loginPageOpen) void signInDone().then(() => store.loginStatus && goOn())
}

async function closeWebPages(isInterruption: boolean) {
  const { shownBrowsers } = useAppStore()
  for (const browser of shownBrowsers) {
    if (isInterruption) browser.makeRoom()
    else browser.close()
  }
  if (shownBrowsers.length) await $sleep(timeToCloseWebPage)
}

/**
 * Closes the screens, the e-wallet and the in-app browser, without asking. A sign-in that the app asks for by itself
 * stays: then this waits until the user has signed in or skipped it. At an interruption, web pages that can wait at the edge
 * of the screen do so. Resolves to whether somebody else has taken over from a member whose session had expired.
 */
export async function closeScreens(isInterruption = false) {
  const store = useAppStore()
  if (store.servicePageOpen) serviceScreenClose()
  closeCovers()
  await closeWebPages(isInterruption)
  const isSignInDue = store.loginType === null
  if (isSignInDue) await signInDone()
  else if (store.loginPageOpen) loginScreenClose()
  await transitionEnded('main')
  return isSignInDue && isExpiredMemberGone()
}

/** Opens the page that an expired session has closed, once the same member has signed in again. */
export async function reopenAfterSignIn(address: string) {
  await closeScreens()
  if (isExpiredMemberBack()) routerOf('main').navigate(address)
}

const supersede = latestOnly()

/**
 * Opens something in the main view once the outcome of what is being sent has been told, and closes what would cover it,
 * unless the user would rather finish that. Of several that wait, only the latest opens. Resolves to whether it was opened.
 * An action with a spinner calls it in its follow-up: during the work, it would wait for that spinner. What
 * interrupts the user, such as a push, opens only for the same member if the session has expired.
 */
export const openInMainView = (open: () => unknown, { isInterruption = false } = {}) =>
  whileOpening(openOnce(open, isInterruption))

async function openOnce(open: () => unknown, isInterruption: boolean) {
  const isLatest = supersede()
  if (isAlarmOpen.value) alarmScreenClose() // what it has covered is back, and ends like anything else
  leaveQuestions()
  await $sleep(0) // what a page does without an answer comes first
  await outcomesTold()
  if (!isLatest() || !(await mayCloseScreens())) return false
  if ((await closeScreens(isInterruption)) && isInterruption) return false
  await open()
  return true
}

/**
 * Opens an alarm, or what follows from it, at once on a screen above everything else. Whatever somebody is doing waits
 * below as it is, also an order, a payment on a web page or a spinner. `open` finds the screen as `frontView`.
 */
export async function openInFront(open: () => unknown) {
  const isLatest = supersedeAlarm()
  for (const browser of useAppStore().shownBrowsers) {
    browser.hide()
    waiting.push(() => browser.show())
  }
  if (isAlarmOpen.value) leaveShownQuestions() // those of an alarm's page
  waiting.push(putDialogsAside())
  waiting.push(putSpinnerAside())
  await mountScreens()
  if (!isAlarmOpen.value) {
    emptyScreen('alarmScreen')
    f7.loginScreen.open('#alarm-screen')
    isAlarmOpen.value = true
  }
  await transitionEnded('alarmScreen')
  if (!isLatest()) return
  await open()
  await transitionEnded('alarmScreen')
  if (routerOf('alarmScreen').currentRoute.name === 'emptyPage') alarmScreenClose() // nothing has opened
}

/** Resets a screen's view to the blank page for the next time it opens. */
export const emptyScreen = (view: ScreenName) =>
  clearedRouter(view).navigate({ name: 'emptyPage' }, { ...fresh, ignoreCache: true })
