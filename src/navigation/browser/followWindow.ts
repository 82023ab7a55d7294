import { $sleep } from '@/base/data'
import { useAppStore } from '@/backend/store/appStore'
import type { BrowserInstance } from '@/device/inAppBrowser/inAppBrowser'
import { parseAddress } from '@/device/openAddress'
import { checkOrderIsQuotedAndUnread } from '@/shell/frame/useTabMarks'
import { activePage, routerOf } from '@/shell/router/views'
import type { Entry, Trust } from '@/shell/webPages'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { handleInAppAuthRequest, inAppAuthRedirect, isUnauthorised } from './clientSites'
import { shareDeviceCode, shareMembership } from './disclosure'
import { followInstruction, followShare, openScheme } from './pageInstructions'
import { recordOf, textOf, type PageMessage } from './pageMessages'
import { pageRequests } from './pageRequests'
import { raiseInPage } from './pageScripts'
import { handleGooglePayRequest, handlePlusPayRequest } from './paymentBridges'
import { $DomainUrlCheck, isOurs, type SiteKind } from './sites'
import { followStorefront } from './storefront'
import { keepIdentity } from './storefrontIdentity'

interface PageRequest {
  /** The sites that may send it. */
  from: SiteKind[]
  serve: (message: PageMessage) => unknown
  /** The answer to any other site; none by default. */
  refuse?: () => unknown
}

const signOutPage = (browser: BrowserInstance) =>
  browser.executeScript({
    code: `sessionStorage.setItem('watchStatus', 'unauthorized'); dispatchEvent(new Event('storage'))`,
  })

const timeToBook = 5000

/** The bill service records a payment with a delay. */
async function refreshBill() {
  await whileWaiting($sleep(timeToBook))
  routerOf('main').refreshPage()
}

/** Handles the requests of a window's pages and keeps the store in sync with it. */
export function followWindow(browser: BrowserInstance, entry: Entry, { trusted }: Trust, handoffId?: string) {
  const store = useAppStore()
  const storefront = followStorefront(handoffId)
  const identity = keepIdentity(browser, handoffId !== undefined)
  let address = ''
  let started = ''
  let lastLoaded = ''
  /**
   * What may lead to a sign-in: each address so far, as a page can act through a popup, through the next page, or after
   * the way back, which browsers don't report. Until a page has loaded, somebody unknown may have led to it.
   */
  const visited = new Set(trusted ? [] : [''])
  let hasShownBill = false
  let hasReadOrders = false

  /** A minimised or covered window must not navigate the app. */
  const isInFront = () => store.browserInFront === browser

  let isFollowing = false

  /** Follows one link at a time: it closes this window, and a page could open dozens until then. */
  async function followLink(open: () => unknown) {
    if (!isInFront() || isFollowing) return
    isFollowing = true
    await Promise.resolve(open()).finally(() => (isFollowing = false))
  }

  async function openAppLink(url: string) {
    const isByUs = [...visited].every(isOurs)
    await storefront.syncLogin()
    await pageRequests.inAppLinkRedirect?.(url, entry, isByUs)
  }

  function takeNewPage(url: string) {
    hasShownBill ||= $DomainUrlCheck(url, 'bill')
    shareMembership(browser, url)
    if (!$DomainUrlCheck(url, 'inAppPages')) return
    const page = new URL(url).pathname.split('/').at(-1)
    if (page === 'app_redirect.html') void followLink(() => openAppLink(url))
    else if (page !== 'ad.html') void takeSignIn(url)
  }

  async function takeSignIn(url: string) {
    await inAppAuthRedirect(url, [...visited], browser, () => address === url)
    if (lastLoaded === url) lastLoaded = '' // the same link may come again
  }

  /** The orders that are being paid. A repeated request shares the answer to the first. */
  const paying = new Set<string>()

  const pay = (request: typeof handleGooglePayRequest) => async (message: PageMessage) => {
    const data = recordOf(message.data)
    const order = textOf(data.hashCode)
    if (paying.has(order)) return
    paying.add(order)
    const status = await request(data).finally(() => paying.delete(order))
    raiseInPage(browser, 'AppMobilePayResult', { status })
  }

  function askForPin({ memberId, data }: PageMessage) {
    pageRequests.startTransactionPinBridge?.(browser.instanceId, {
      memberId: textOf(memberId ?? recordOf(data).memberId),
      site: $DomainUrlCheck(address, 'taxi') ? 'taxi' : 'ecWeb',
    })
  }

  const refusePayment = () => raiseInPage(browser, 'AppMobilePayResult', { status: 'fail' })

  const refusePin = () => raiseInPage(browser, 'AppTransactionPinResult', { resultType: 'cancel' })

  const requests = new Map<unknown, PageRequest>([
    ['ecWebToken', { from: ['ecWeb'], serve: storefront.receive }],
    ['orderRedDotRefreshRequest', { from: ['ecWeb'], serve: () => (hasReadOrders = true) }],
    ['mobilePayRequest', { from: ['ecWeb'], serve: pay(handleGooglePayRequest), refuse: refusePayment }],
    ['plusPayRequest', { from: ['ecWeb'], serve: pay(handlePlusPayRequest), refuse: refusePayment }],
    ['transactionPinRequest', { from: ['ecWeb', 'taxi'], serve: askForPin, refuse: refusePin }],
    ['inAppAuthRequest', { from: ['taxi'], serve: (message) => handleInAppAuthRequest(message, browser) }],
  ])

  function leave(closeType: 'hide' | 'exit') {
    store.setBrowserShown(browser, false)
    storefront.left(closeType)
    if (hasReadOrders) void checkOrderIsQuotedAndUnread()
    hasReadOrders = false
  }

  browser
    .addEventListener('loadstart', ({ url }) => {
      address = started = url
      visited.add(url)
      identity.started(url)
      if (isInFront()) followShare(url, ['quiz'])
      followInstruction(url, browser)
    })
    .addEventListener('loadstop', ({ url }) => {
      address = url
      if (isInFront()) followShare(url, ['municipal', ''])
      if (url !== started) followInstruction(url, browser)
      shareDeviceCode(browser, url)
      if (isUnauthorised(url)) signOutPage(browser)
      if (url !== lastLoaded) takeNewPage(url)
      lastLoaded = url
      visited.delete('')
    })
    .addEventListener('message', ({ data, origin }) => {
      const message = recordOf(data)
      const request = requests.get(message.type)
      // Frames of other origins inside the page are ignored.
      if (!request || origin !== parseAddress(address)?.origin) return
      const isMisled = $DomainUrlCheck(address, 'ecWeb') && identity.isMisled()
      if (!isMisled && request.from.some((site) => $DomainUrlCheck(address, site))) request.serve(message)
      else request.refuse?.()
    })
    .addEventListener('customscheme', ({ url }) => void followLink(() => openScheme(url)))
    .addEventListener('show', () => {
      storefront.shown()
      store.setBrowserShown(browser, true)
    })
    .addEventListener('hide', () => {
      leave('hide')
    })
    .addEventListener('exit', () => {
      if (hasShownBill && activePage() === 'billDetail') void refreshBill()
      leave('exit')
      address = ''
      // A window closed by a sign-out must not sign the member in again.
      if (store.browserInstances.includes(browser)) void storefront.syncLogin()
    })
}
