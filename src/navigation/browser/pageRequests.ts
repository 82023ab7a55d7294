import type { Entry } from '@/shell/webPages'
import type { SiteKind } from './sites'

/** The member whose PIN a web page asks for, and the site of that page. */
export interface PinRequest {
  memberId: string
  site: SiteKind
}

export interface Wallet {
  /** Whether the person is signed in to the e-wallet. */
  loginStatus: () => Promise<boolean>
  entrance: (screen: string) => Promise<unknown>
  goToPaymentConfirm: (code: string, ...more: string[]) => Promise<{ callbackStateStatus?: string }>
  /** Handles a tap on one of the wallet's notifications. */
  notificationActionHandle: (action: { functionId: string; param: string }) => unknown
  /** Closes its screens, and says so once the alarm is closed. */
  closeForAlarm: () => unknown
  /** Whether the app, not the user, closed them last. */
  wasDismissed: () => boolean | Promise<boolean>
  /** Handles a deep link that returns from the wallet. */
  urlSchemeHandle: (address: string) => Promise<unknown>
}

/** Handlers that higher layers register, for requests from web pages and links. */
interface PageRequests {
  /** Opens the app page that app_redirect.html names. */
  inAppLinkRedirect: (address: string, entry: Entry, isOurs: boolean) => unknown
  /** Opens a deep link. */
  openByUrlScheme: (address: string) => unknown
  /** Called only for pages of the storefront and of the taxi service. */
  startTransactionPinBridge: (instanceId: string, request: PinRequest) => unknown
  /** Checks the serial of a household invitation and opens its page. */
  checkSerialNum: (serial: string) => unknown
  plusPay: Wallet
}

export const pageRequests: Partial<PageRequests> = {}

/** Registers handlers for the requests of web pages. */
export const servePageRequests = (servers: Partial<PageRequests>) => Object.assign(pageRequests, servers)
