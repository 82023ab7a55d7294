import { memberId } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import type { BrowserInstance } from '@/device/inAppBrowser/inAppBrowser'
import type { PinRequest } from '@/navigation/browser/pageRequests'
import { raiseInPage } from '@/navigation/browser/pageScripts'
import { $disconnectionShowToast } from '@/shell/dialogs/dialogs'
import { onPageLeft } from '@/shell/router/views'
import { requirePin } from './pinGate'

type PinResult = 'success' | 'cancel' | 'unlogin' | 'identity_mismatch'

const store = useAppStore()

/** The window whose request is being served. */
let asking: BrowserInstance | undefined

function refusalOf(browser: BrowserInstance, request: PinRequest): PinResult | undefined {
  if (asking || store.browserInFront !== browser) return 'cancel'
  if (!store.onLineType) {
    $disconnectionShowToast()
    return 'cancel'
  }
  if (!store.loginStatus) return 'unlogin'
  const signedInId = memberId()
  if (['', '0'].includes(request.memberId) || !signedInId) return 'cancel'
  return request.memberId === String(signedInId) ? undefined : 'identity_mismatch'
}

/** Asks for the PIN on behalf of a web page, and sends the result to that site only. */
export async function startTransactionPinBridge(instanceId: string, request: PinRequest) {
  const browser = store.browserInstances.find((instance) => instance.instanceId === instanceId)
  if (!browser || browser === asking) return // a repeated request shares the result of the first
  const sendTransactionPinResult = (resultType: PinResult) =>
    raiseInPage(browser, 'AppTransactionPinResult', { resultType }, request.site)

  raiseInPage(browser, 'AppTransactionPinReady', null, request.site)
  const refusal = refusalOf(browser, request)
  if (refusal) return sendTransactionPinResult(refusal)

  // On a phone, every browser window lies above the app and its PIN pad.
  const windows = store.shownBrowsers
  for (const window of windows) window.hide()
  asking = browser
  const page = { isLeft: false }
  const stopWatchingPage = onPageLeft(() => (page.isLeft = true))
  const outcome = await requirePin().finally(() => {
    stopWatchingPage()
    asking = undefined
  })
  // The windows would cover the page that the phone change or a push has opened.
  if (outcome === 'changePhone') return windows.forEach((window) => window.close())
  sendTransactionPinResult(outcome === 'verified' ? 'success' : 'cancel')
  if (page.isLeft) return windows.forEach((window) => window.makeRoom())
  for (const window of windows) if (store.browserInstances.includes(window)) window.show()
}
