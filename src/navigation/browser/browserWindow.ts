/*
 * Listens to the events of one in-app browser window and acts on them for as long as it exists.
 * Page loads lead to instructions, shared links, cookies and sign-ins; messages from a page are
 * matched by type and answered only for the sites listed with that type. The listeners share a few
 * variables in the closure of `followWindow`, above all the current address, which decides what a
 * message may ask for. Hiding and closing the window go through the same clean-up.
 */
import { $sleep } from '@/base/data'
import { $getLocalStorageControl } from '@/base/deviceRecord'
import { $getLocalStorage } from '@/base/storage'
import { useAppStore } from '@/backend/store/appStore'
import type { BrowserInstance } from '@/device/inAppBrowser/inAppBrowser'
import { checkOrderIsQuotedAndUnread } from '@/shell/frame/useTabMarks'
import { activePage, routerOf } from '@/shell/router/views'
import type { Entry } from '@/shell/webPages'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { handleInAppAuthRequest, inAppAuthRedirect, isUnauthorised } from './clientSites'
import { followInstruction, followShare, openScheme } from './pageInstructions'
import { recordOf, textOf, type PageMessage } from './pageMessages'
import { pageRequests } from './pageRequests'
import { raiseInPage, runOnSite } from './pageScripts'
import { handleGooglePayRequest, handlePlusPayRequest } from './paymentBridges'
import { $DomainUrlCheck, originOf, siteKinds, type SiteKind } from './sites'
import { followStorefront } from './storefront'

const siteOf = (address: string, kinds: SiteKind[]) => kinds.find((kind) => $DomainUrlCheck(address, kind))

const sitesWithMembership: SiteKind[] = ['quiz', 'game', 'EvChargingCashier', 'constructionService']

/** Gives a page of the maker's own sites what it knows the phone and the member by. */
function introduce(browser: BrowserInstance, address: string) {
  const site = siteOf(address, siteKinds)
  if (!site) return
  const cookie = `code=${$getLocalStorageControl('code')}`
  // `JSON.stringify` makes a quoted JavaScript literal of the cookie, so a quote or backslash in
  // the code can't break the script. A code of A1 runs as document.cookie = "code=A1".
  runOnSite(browser, site, `document.cookie = ${JSON.stringify(cookie)}`)
}

function shareMembership(browser: BrowserInstance, address: string) {
  const site = siteOf(address, sitesWithMembership)
  if (!site || !useAppStore().loginStatus) return
  const record = JSON.stringify($getLocalStorage('Membership'))
  runOnSite(browser, site, `sessionStorage.setItem('Membership', ${record})`)
}

/**
 * Browsers don't fire `storage` in the window that made the change, so the event is dispatched by
 * hand for the page's own listeners.
 */
const signOutPage = (browser: BrowserInstance) =>
  browser.executeScript({
    code: `sessionStorage.setItem('watchStatus', 'unauthorized'); dispatchEvent(new Event('storage'))`,
  })

const timeToBook = 5000

/** The bill service reports a payment a little later. */
async function refreshBill() {
  await whileWaiting($sleep(timeToBook))
  routerOf('main').refreshPage()
}

/** Does for a window what its pages ask for, and keeps the app informed of what it shows. */
export function followWindow(browser: BrowserInstance, entry: Entry, handoffId?: string) {
  const store = useAppStore()
  const storefront = followStorefront(handoffId)
  let address = ''
  // The URL of the latest `loadstart`. A `loadstop` with another URL means that the page was
  // redirected on the way.
  let started = ''
  let lastLoaded = ''
  let hasShownBill = false
  let hasReadOrders = false

  /** A page that waits aside, or below another, can't lead the person anywhere. */
  const isInFront = () => store.browserInFront === browser

  async function openAppLink(url: string) {
    // Checked when the page loads, before the wait for the storefront's login; a window in the
    // background drops the link for good.
    if (!isInFront()) return
    await storefront.syncLogin()
    pageRequests.inAppLinkRedirect?.(url, entry)
  }

  function takeNewPage(url: string) {
    // Stays true once a bill page has loaded, even if the member moves on to other pages before
    // closing the window.
    hasShownBill ||= $DomainUrlCheck(url, 'bill')
    shareMembership(browser, url)
    if (!$DomainUrlCheck(url, 'inAppPages')) return
    // Takes the last part of the path without the query: /a/app_redirect.html?x=1 gives
    // app_redirect.html.
    const page = new URL(url).pathname.split('/').at(-1)
    if (page === 'app_redirect.html') void openAppLink(url)
    else if (page !== 'ad.html') void inAppAuthRedirect(url, browser, () => address === url)
  }

  // Wraps a payment handler so that its outcome goes back to the page. Both kinds of payment
  // answer with the same event name.
  const pay = (request: typeof handleGooglePayRequest) => async (message: PageMessage) =>
    raiseInPage(browser, 'AppMobilePayResult', { status: await request(recordOf(message.data)) })

  function askForPin({ memberId, data }: PageMessage) {
    pageRequests.startTransactionPinBridge?.(browser.instanceId, {
      memberId: textOf(memberId ?? recordOf(data).memberId),
    })
  }

  /** Which site may ask for what. Pages of any other get no answer. */
  const requests = new Map<unknown, { from: SiteKind[]; serve: (message: PageMessage) => unknown }>([
    ['ecWebToken', { from: ['ecWeb'], serve: storefront.receive }],
    ['orderRedDotRefreshRequest', { from: ['ecWeb'], serve: () => (hasReadOrders = true) }],
    ['mobilePayRequest', { from: ['ecWeb'], serve: pay(handleGooglePayRequest) }],
    ['plusPayRequest', { from: ['ecWeb'], serve: pay(handlePlusPayRequest) }],
    ['transactionPinRequest', { from: ['ecWeb', 'taxi'], serve: askForPin }],
    ['inAppAuthRequest', { from: ['taxi'], serve: (message) => handleInAppAuthRequest(message, browser) }],
  ])

  function leave(closeType: 'hide' | 'exit') {
    store.setBrowserShown(browser, false)
    storefront.left(closeType)
    if (hasReadOrders) void checkOrderIsQuotedAndUnread()
    // Reset so that a window that is hidden and then closed checks the orders once, unless the
    // page reports again in between.
    hasReadOrders = false
  }

  browser
    .addEventListener('loadstart', ({ url }) => {
      address = started = url
      if (isInFront()) followShare(url, ['quiz'])
      followInstruction(url, browser)
    })
    .addEventListener('loadstop', ({ url }) => {
      address = url
      if (isInFront()) followShare(url, ['municipal', ''])
      // An unredirected URL was already handled at `loadstart`, and a second call would carry out
      // its instruction twice.
      if (url !== started) followInstruction(url, browser)
      introduce(browser, url)
      if (isUnauthorised(url)) signOutPage(browser)
      // Loads of A, A and B take A and B as new pages, so a reload doesn't repeat a redirect or
      // sign-in. Returning to A after B counts as new again.
      if (url !== lastLoaded) takeNewPage(url)
      lastLoaded = url
    })
    .addEventListener('message', ({ data, origin }) => {
      const message = recordOf(data)
      const request = requests.get(message.type)
      // One and the same site must match both the sender's origin and the page in the window. A
      // taxi frame inside a storefront page therefore can't ask for a PIN, though both sites may
      // do so by themselves.
      if (request?.from.some((site) => origin === originOf(site) && $DomainUrlCheck(address, site)))
        request.serve(message)
    })
    .addEventListener('customscheme', ({ url }) => isInFront() && openScheme(url))
    .addEventListener('show', () => {
      storefront.shown()
      store.setBrowserShown(browser, true)
    })
    .addEventListener('hide', () => {
      leave('hide')
    })
    .addEventListener('exit', () => {
      // Looks at the app's page below the window: only an open bill detail needs the refresh.
      if (hasShownBill && activePage() === 'billDetail') void refreshBill()
      leave('exit')
      address = ''
      // A window that a sign-out has closed signs nobody in again.
      if (store.browserInstances.includes(browser)) void storefront.syncLogin()
    })
}
