import type { Entry } from '@/shell/webPages'

interface Wallet {
  /** Whether the person is signed in to the e-wallet. */
  loginStatus: () => Promise<boolean>
  entrance: (screen: string) => Promise<unknown>
  goToPaymentConfirm: (code: string, ...more: string[]) => Promise<{ callbackStateStatus?: string }>
  /** What one of its own notifications asks for. */
  notificationActionHandle: (action: { functionId: string; param: string }) => unknown
  /** Closes its screens. */
  forceDismissUI: () => unknown
  /** A link by which the wallet comes back to the app. */
  urlSchemeHandle: (address: string) => Promise<unknown>
}

/** What web pages and links ask of parts of the app that know this layer, but not the other way round. */
interface PageRequests {
  /** The page app_redirect.html sends the person into the app, and makes way for it. */
  inAppLinkRedirect: (address: string, entry: Entry) => unknown
  /** A link of the app's own scheme. */
  openByUrlScheme: (address: string) => unknown
  /** Called only for pages of the storefront and of the taxi service. */
  startTransactionPinBridge: (instanceId: string, request: { memberId?: string | number }) => unknown
  /** Checks the serial of an invitation into a household, and opens its page. */
  checkSerialNum: (serial: string) => unknown
  plusPay: Wallet
}

export const pageRequests: Partial<PageRequests> = {}

/** Tells the in-app browser who serves the requests of its pages. */
export const servePageRequests = (servers: Partial<PageRequests>) => Object.assign(pageRequests, servers)
