/*
 * Opens a web address in the in-app browser and ties the new window to the app. An address is
 * first refused or let through, then given the data its site expects; storefront pages take an
 * extra asynchronous step that adds an identity. The window is registered in the store before its
 * events are followed. The last accepted call is kept at module level, so a repeated tap is caught
 * whichever caller it comes through.
 */
import { $firebaseLogEvent } from '@/base/analytics'
import { EnvConfig } from '@/base/env'
import { useAppStore } from '@/backend/store/appStore'
import {
  openInAppBrowser,
  type BrowserInstance,
  type BrowserOptions as WindowOptions,
} from '@/device/inAppBrowser/inAppBrowser'
import { isWeb, parseAddress } from '@/device/openAddress'
import { $alert, $disconnectionShowToast, $showToast } from '@/shell/dialogs/dialogs'
import { activePage } from '@/shell/router/views'
import type { BrowserOptions } from '@/shell/webPages'
import { t } from '../texts'
import { followWindow } from './followWindow'
import { addAppInfo, addStationToken, addStorefrontIdentity, fetchURL } from './disclosure'
import { $DomainUrlCheck, isOurs } from './sites'
import { enterStorefront } from './storefront'

const timeForSecondTap = 500
let lastCall = { address: '', time: 0 }

/** Whether the URL can't be opened; shows the reason to the user. */
function isRefused(address: string) {
  const time = performance.now()
  // The time counts from the last call that got past this check, because a swallowed tap leaves
  // `lastCall` alone. Taps on one address at 0, 400 and 600 ms are handled, ignored and handled
  // again.
  const isSecondTap = address === lastCall.address && time - lastCall.time < timeForSecondTap
  if (isSecondTap) return true
  // Recorded before the checks below, so a double tap on a bad link shows its message once.
  lastCall = { address, time }
  const { onLineType, communityPoc } = useAppStore()
  const url = parseAddress(address)
  if (!onLineType) $disconnectionShowToast()
  else if (!url || !isWeb(url)) $showToast(t('Browser.InvalidLink'))
  else if (communityPoc && $DomainUrlCheck(address, 'marlo99')) $alert(t('General.CommunityPocBlockAlert'))
  else return false
  return true
}

function lookOf(page: string): WindowOptions {
  if ($DomainUrlCheck(page, 'ecWeb')) return { title: ' ', browserProgress: { showProgress: false } }
  if (!$DomainUrlCheck(page, 'marlo99')) return {}
  return {
    title: t('Browser.Market'),
    customButtons: [
      { icon: 'group', align: 'right', event: 'groupBuyPressed', label: t('Browser.GroupBuy') },
      { icon: 'home', align: 'right', event: 'marketHomePressed', label: t('Browser.MarketHome') },
    ],
  }
}

function serveMarket(browser: BrowserInstance) {
  void $firebaseLogEvent('市集有價觸及', activePage())
  // The address is built at the press, not when the window opens, so `addAppInfo` reads the login
  // status of that moment.
  const go = (path: string) => () => browser.load(addAppInfo(EnvConfig.MarketUrl + path))
  browser.addEventListener('marketHomePressed', go('')).addEventListener('groupBuyPressed', go('group_buy'))
}

const isSameSite = (url: string, other: string) => parseAddress(url)?.origin === parseAddress(other)?.origin

/** Our help pages get nothing of what `disclosure.ts` gives to the other sites. */
const isHelp = (url: string) => parseAddress(url)?.href.startsWith(EnvConfig.HelpUrl)

/** Opens a web page in the in-app browser. Resolves to the window, or to false after showing an error message. */
export async function Browser(address: string, options: BrowserOptions = {}): Promise<BrowserInstance | false> {
  if (isRefused(address)) return false
  const { entryPoint, entryDetail, trusted, ...look } = options
  const entry = entryPoint ? { entryPoint, entryDetail } : { entryPoint: activePage() }
  const store = useAppStore()
  store.resetInAppLinkRedirect()

  // Read before the `await` below, so that a session that ends meanwhile can be told from a
  // visitor who never had one. The visitor still gets a window.
  const wasSignedIn = store.loginStatus
  const page = addStationToken(fetchURL(address, { trusted }), { trusted })
  const storefront = $DomainUrlCheck(page, 'ecWeb')
    ? enterStorefront(await addStorefrontIdentity(page, { trusted }), entry)
    : undefined
  if (wasSignedIn && !store.loginStatus) return false // the session ended while the sign-in code was fetched
  // Later keys win in these options: the look of the site overrides the caller's, and the caller's
  // overrides the defaults listed first.
  const browser = openInAppBrowser(addAppInfo(storefront?.address ?? page), {
    isForeign: (url) => !isOurs(url) && !isHelp(url) && !(trusted && isSameSite(url, page)),
    canBePutAside: look.closeButton !== false && !$DomainUrlCheck(page, 'game'),
    ...look,
    ...lookOf(page),
  })
  store.addBrowserInstance(browser)
  store.setBrowserShown(browser, true)
  followWindow(browser, entry, { trusted }, storefront?.handoffId)
  if ($DomainUrlCheck(page, 'marlo99')) serveMarket(browser)
  return browser
}
