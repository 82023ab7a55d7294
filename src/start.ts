import { f7 } from 'framework7-vue'
import type { Router } from 'framework7/types'
import { watch } from 'vue'
import { $firebaseLogEvent } from './base/analytics'
import { $sleep } from './base/data'
import { $getLocalStorageControl } from './base/deviceRecord'
import { onAppEvent } from './base/events'
import { lazy } from './base/lazy'
import { isPageIn } from './base/pagePaths'
import { $localStorageCheck } from './base/storage'
import { sendAdvertisingId } from './backend/services/advertisingId'
import { checkBuilder } from './backend/community/builderCheck'
import { loadCommunityList, loadMissedCommunities } from './backend/community/communityList'
import { useOpenAlarms } from './backend/live/openAlarms'
import { committeeUnread } from './backend/live/stationUnread'
import { accountPersonalInfo } from './backend/endpoints/account'
import { notificationBoxRegisterCache } from './backend/endpoints/notificationBox'
import { clearExpireCache } from './backend/cache/fileCache'
import { updateLoginDate } from './backend/session/loginDate'
import { $checkMembership } from './backend/session/membership'
import { followOtherTabs, isChargeBack } from './backend/session/signOut'
import { unbindFormerMember } from './backend/session/unbinding'
import { removeFormerCards, replaceCards } from './backend/cache/memberCards'
import { initPlusPay } from './backend/services/plusPayBinding'
import { pushVendor } from './backend/services/pushVendor'
import { scheduleReminders } from './backend/services/reminders'
import { useAdMobStore } from './backend/store/adMob'
import { useAppStore } from './backend/store/appStore'
import { setDeviceCodeUserProperty } from './backend/session/tokens'
import { getEnabledEvents, postUrecEventLog } from './backend/services/usageLog'
import { analytics } from './device/vendors/analytics'
import { playHaptic } from './device/haptics'
import { onKeyboard } from './device/keyboard'
import { onResume } from './device/lifeCycle'
import { checkNetwork } from './device/network'
import { lockPortrait } from './device/orientation'
import { clearBadge, hasPushPermission } from './device/push/push'
import { onShortcut } from './device/shortcuts'
import { t } from './i18n/messages'
import { servePageRequests } from './navigation/browser/pageRequests'
import { followOpenedLinks, openByUrlScheme } from './navigation/links/openedLinks'
import { indexBackgroundPushCheck } from './navigation/push/deliveryCheck'
import { replaceDeviceCode } from './navigation/push/renewal'
import { handleNotification } from './navigation/push/setUp'
import { lazyPlusPay } from './payments/wallet/lazyPlusPay'
import { installBackKey } from './shell/router/backKey'
import { leaveFormerHomes } from './shell/router/formerHomes'
import { alarmClosed, frontView, isAlarmOpen } from './shell/router/frontView'
import { keepCoveredPages } from './shell/router/keptPages'
import { describePhone } from './shell/startup/crashReports'
import { $alert, $errorAlert, showExpiredSession } from './shell/dialogs/dialogs'
import { mayInterrupt, quietMoment } from './shell/notices/interruptions'
import { checkCommunityMainGuide, checkGuidePage, checkIndexGuide, checkZoduzavoGuide } from './shell/onboarding/guides'
import { loginScreenOpen, mountScreens, reopenAfterSignIn } from './shell/router/screens'
import { loadMember } from './shell/startup/loadMember'
import { restoreOnce } from './shell/startup/restore'
import { systemMaintenanceCheck } from './shell/maintenance/systemMaintenance'
import {
  checkMemberUpgraded,
  handleIsMemberUpgradeProgress,
  mayInvite,
  putOffInvitation,
} from './shell/memberUpgrade/memberUpgrade'
import { watchNetwork } from './shell/startup/network'
import { changes, doubts, reloadPages } from './shell/page/useLoad'
import { addReportSink } from './shell/reports'
import { $applyScreenshotConfig } from './shell/startup/screenshots'
import { leaveSplash } from './shell/startup/splash'
import { hasAgreedToTerms } from './shell/onboarding/terms'
import { initFontSizeRatio } from './shell/startup/textSize'
import { checkHasNotFillGameGiftInfo, checkOrderIsQuotedAndUnread } from './shell/frame/useTabMarks'
import { activePage, goHome, routerOf } from './shell/router/views'
import { openWebPage } from './shell/webPages'
import { afterNextPaint } from './ui/afterNextPaint'

type Steps = Record<string, () => unknown>

/** Starts the steps in order without waiting for them. A failing step is logged by name and doesn't stop the others. */
function run(steps: Steps) {
  for (const [name, step] of Object.entries(steps)) {
    const work = new Promise((resolve) => resolve(step()))
    work.catch(() => void $firebaseLogEvent('deviceReadyFail', name))
  }
}

const inAppLinkRedirect = lazy(async () => (await import('./navigation/links/inAppLinks')).inAppLinkRedirect)
const showNewAlarms = lazy(async () => (await import('./navigation/push/alarms')).showNewAlarms)
const openShortcut = lazy(async () => (await import('./navigation/links/shortcuts')).applicationShortcutTouch)
const triggerUpdateNotice = lazy(async () => (await import('./shell/notices/updateNotices')).triggerUpdateNotice)
const showPageNotice = lazy(async () => (await import('./shell/notices/updateNotices')).showPageNotice)
const startTransactionPinBridge = lazy(async () => (await import('./settings/pin/pinBridge')).startTransactionPinBridge)
const checkSerialNum = lazy(
  async () => (await import('./community/households/invitation/checkSerialNum')).checkSerialNum,
)

const tellInterrupted = lazy(async () => (await import('./shell/startup/interrupted')).tellInterrupted)
const tellDisarmedHomes = lazy(async () => (await import('./community/services/guard/closeAlarms')).tellAgain)

const store = useAppStore()
const adMob = useAdMobStore()
const hasDeviceCode = () => $getLocalStorageControl('code') !== ''

/** Right after the first render. */
const atOnce: Steps = {
  splash: leaveSplash,
  pages: () => keepCoveredPages(routerOf('main')),
  backKey: installBackKey,
  otherTabs: followOtherTabs,
  portrait: lockPortrait,
  statusBar: showStatusBar,
  MobileAccessibility: initFontSizeRatio,
  keyboard: () => onKeyboard((open) => document.documentElement.classList.toggle('device-with-keyboard', open)),
  networkState: watchNetwork,
  maintenance: systemMaintenanceCheck,
  terms: () => (store.termsAgreementVisible = !hasAgreedToTerms()),
  signIn: () => store.loginType === null && loginScreenOpen(),
  intro: () => store.loginType !== null && checkIndexGuide(),
  guide: () => store.loginType !== null && checkGuidePage(),
  links: followOpenedLinks,
  shortcuts: () => onShortcut((key) => void openShortcut(key)),
}

/** Right after the first paint. These can't wait for idle time, which takes two seconds on iOS. */
const afterPaint: Steps = {
  screens: mountScreens,
  screenshots: $applyScreenshotConfig,
  analytics: analytics.enable,
  phone: describePhone,
  deviceCode: () => setDeviceCodeUserProperty('deviceReady'),
  pushes: handleNotification,
  pushPermission: readPushPermission,
  alarms: () => useOpenAlarms().follow(),
  disarmedHomes: () => $localStorageCheck('disarmedHomes') && tellDisarmedHomes(),
  communities: () => hasDeviceCode() && loadCommunityList({ keepSelectedCommunity: false }),
  formerMember: unbindFormerMember,
  messageBox: () => hasDeviceCode() && notificationBoxRegisterCache(),
  committee: () => hasDeviceCode() && committeeUnread(),
  member: loadMember,
  bottomAd: () => {
    adMob.admobInit()
    showBottomAd()
  },
}

/** When the browser is idle; at most two seconds after the first paint. */
const whenIdle: Steps = {
  interrupted: tellInterrupted,
  usageLog: getEnabledEvents,
  pushVendor: () => pushVendor.initialize(vendorTargets).then(pushVendor.personalize),
  idfa: () => hasDeviceCode() && sendAdvertisingId(),
  wallet: initPlusPay,
  setLocalNotification: scheduleReminders,
  loginDate: () => hasDeviceCode() && updateLoginDate({ forced: true }),
  announcements: triggerUpdateNotice,
  oldFiles: clearExpireCache,
  formerCards: removeFormerCards,
  pushCheck: () => $sleep(500).then(indexBackgroundPushCheck),
  pages: async () => (await import('./preloadPages')).preloadPages(idle),
}

/** When the app returns to the foreground. */
const onForeground: Steps = {
  networkState: checkNetwork,
  statusBar: showStatusBar,
  MobileAccessibility: initFontSizeRatio,
  maintenance: systemMaintenanceCheck,
  communities: () => hasDeviceCode() && loadCommunityList(), // the push about a change can be missed
  formerMember: unbindFormerMember,
  deviceCode: () => setDeviceCodeUserProperty('resume'),
  reminders: scheduleReminders,
  loginDate: () => updateLoginDate(),
  pushPermission: readPushPermission,
  badge: clearBadge,
  orders: checkOrderIsQuotedAndUnread,
  prizes: checkHasNotFillGameGiftInfo,
  chatConnection: () => isChatInFront() && store.chatConnection?.reconnect(),
}

/** After a sign-in, a sign-out or an expired session. However a session ends, its pages are closed here. */
const onMember: Steps = {
  charge: () => isChargeBack() && store.setChargingCard(true), // the card asks whether it still runs
  orders: checkOrderIsQuotedAndUnread,
  interrupted: () => store.loginStatus && tellInterrupted(),
  pages() {
    // An upgrade goes on with the new account, which is stored by now.
    const { name, url } = routerOf('main').currentRoute
    if (store.loginStatus || ($checkMembership() && name.startsWith('memberUpgrade'))) return
    goHome()
    // That page shows what a locker has just opened, which is forgotten by now.
    if (store.loginType === null && !['index', 'smartLockerPostalList'].includes(name)) void reopenAfterSignIn(url)
  },
  signIn() {
    // A sign-in, sign-up or password reset that is under way is not interrupted.
    const isSigningIn = store.loginPageOpen && routerOf('loginScreen').history.at(-1)?.startsWith('/member/')
    return store.loginType === null && !isSigningIn && loginScreenOpen()
  },
}

/** When the network is back. */
const onNetwork: Steps = {
  maintenance: systemMaintenanceCheck,
  communities: loadMissedCommunities,
  formerMember: unbindFormerMember,
  registration: () => $getLocalStorageControl('code').length !== 16 && handleNotification(),
  usageLog: getEnabledEvents,
}

/** When what is shown may be outdated, because nobody knows whether a write was carried out. */
const onDoubt: Steps = {
  alarms: () => useOpenAlarms().read(),
  communities: () => hasDeviceCode() && loadCommunityList(),
  profile: () => store.loginStatus && accountPersonalInfo(),
}

/** After each navigation. */
const onPage = (to: Router.Route, from: Router.Route): Steps => ({
  bottomAd: () => activePage() === 'appointedStoreList' || showBottomAd(), // that page controls its ad itself
  announcement: () => to.name !== 'serviceOption' && showPageNotice(), // has been shown before that page came in
  intro() {
    if (store.viewName === 'zoduzavoList') checkZoduzavoGuide()
    if (store.viewName === 'communityMain') checkCommunityMainGuide()
  },
  upgrade: () => checkMemberUpgraded(to, from),
})

function showStatusBar() {
  store.toggleStatusBar(store.Statusbar)
}

function showBottomAd() {
  adMob.showAdmob(activePage())
}

async function readPushPermission() {
  store.PushNotificationOpen = await hasPushPermission()
}

/** Somebody who lives there too would wait for alarms in vain. */
async function tellOfTakenHomes() {
  await quietMoment(() => mayInterrupt() && !store.loginPageOpen)
  if (store.comInfo?.length) return
  $alert({ alertTitle: t('General.HomesTakenOffTitle'), alertText: t('General.HomesTakenOffText') })
}

const isChatInFront = () => isPageIn(activePage(), ['chatList', 'chatDetail', 'messageBox'])

const vendorTargets = {
  webPage: (address: string) => void openWebPage(address, { entryPoint: 'push', trusted: true }),
  deepLink: (address: string) => void openByUrlScheme(address, 'push', { trusted: true }),
}

const idle = () =>
  new Promise<unknown>((resolve) => {
    if ('requestIdleCallback' in window) requestIdleCallback(resolve, { timeout: 2000 })
    else setTimeout(resolve, 2000)
  })

/**
 * The home page's content is in the same chunk, so the next frame shows its stored sections. Whoever imports this may be
 * too late to wait for that frame.
 */
export const homeDrawn = afterNextPaint()

/** Runs the start-up steps and subscribes to app-wide events. Call it after the first render. */
export function startApp() {
  restoreOnce()
  run(atOnce)
  void afterNextPaint()
    .then(() => run(afterPaint))
    .then(idle)
    .then(() => run(whenIdle))
  onResume(() => {
    changes.value++
    run(onForeground)
  })
  watch(
    () => store.browserInFront,
    (browser) => browser ?? changes.value++, // in a web page, the member can pay, cancel and book
  )
  watch(
    () => store.comInfo ?? [],
    (now, before) => run({ formerHomes: () => leaveFormerHomes(now, before) }),
  )
  watch(isAlarmOpen, (isOpen) => isOpen || reloadPages()) // there, alarms are closed and homes armed
  watch(
    () => store.loginStatus,
    () => run(onMember),
  )
  // Also when somebody goes on as a visitor after an expired session
  watch(
    () => store.loginType,
    () => run({ memberCards: replaceCards }),
  )
  watch(
    () => store.onLineType,
    (isOnline) => isOnline && run(onNetwork),
  )
  // An invitation to upgrade makes room for an alarm, and comes back later.
  watch(mayInvite, (may) => run({ upgrade: () => (may ? checkMemberUpgraded() : putOffInvitation()) }))
  watch(
    () => useOpenAlarms().news,
    () => run({ alarms: showNewAlarms }),
  )
  watch(
    () => store.loginPageOpen,
    (isOpen) => isOpen || run({ pushCheck: indexBackgroundPushCheck }),
  )
  watch(doubts, () => run(onDoubt))
  watch(frontView, (view) => view === 'main' && run({ bottomAd: showBottomAd }))
  watch(
    () => store.selectedCommunity?.id,
    (id, before) => id && before && checkBuilder(id, { fallbackToCacheOnError: false }),
  )
  f7.on('pageBeforeIn', ({ route }: { route: Router.Route }) => {
    // A closed screen is emptied when the page of the main view may have come in already.
    handleIsMemberUpgradeProgress(route.name === 'emptyPage' ? routerOf('main').currentRoute : route)
  })
  f7.on('ptrRefresh', () => playHaptic('light'))
  f7.on('routeChanged', (to: Router.Route, from: Router.Route) => run(onPage(to, from)))
  // Before the transition, or the next page's buttons would move when it ends. A new ad waits until then.
  f7.on('routeChange', () => adMob.admobShow && showBottomAd())
  // A screen's first page replaces a blank one, for which framework7 raises no "routeChanged".
  f7.on('routeChange', ({ name }: Router.Route) => {
    if (name === 'memberLogin' || name === 'serviceOption') run({ announcement: showPageNotice })
  })

  servePageRequests({
    plusPay: lazyPlusPay,
    inAppLinkRedirect,
    openByUrlScheme,
    checkSerialNum,
    startTransactionPinBridge,
  })
  onAppEvent('memberTokenRefreshFailed', () => void alarmClosed().then(() => $errorAlert()))
  onAppEvent('sessionExpired', () => {
    void showExpiredSession()
    loadCommunityList().catch(() => undefined) // a sign-out without a response takes the households off this phone
  })
  onAppEvent('homesTakenOff', () => void tellOfTakenHomes())
  onAppEvent('deviceCodeMissing', handleNotification)
  onAppEvent('deviceCodeUnknown', () => void replaceDeviceCode())
  addReportSink((event_name, event_params) => postUrecEventLog([{ event_name, event_params }]))
  addReportSink((definitionId, properties) => pushVendor.submitEvent({ definitionId, properties }))

  // Not EnvConfig.Mode: the bundler must see the condition to leave the samples out of other builds.
  if (import.meta.env.VITE_MODE === 'local') {
    const samples = () => import('./sampleAddresses')
    if (location.hash.startsWith('#/')) void samples().then(({ openSampleFromUrl }) => openSampleFromUrl())
    addEventListener('message', ({ data }) => {
      if (data?.type === 'sampleAddress') void samples().then(({ openSampleInApp }) => openSampleInApp(data))
    })
  }
}
