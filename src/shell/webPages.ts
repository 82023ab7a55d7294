import { EnvConfig } from '@/base/env'
import type { BrowserInstance, BrowserOptions as WindowOptions } from '@/device/inAppBrowser/inAppBrowser'
import { openInSystem } from '@/device/openAddress'
import { $disconnectionShowToast } from './dialogs/dialogs'

/** Where in the app the web page was opened from; defaults to the current page. */
export interface Entry {
  entryPoint?: string
  entryDetail?: string
}

/** Whether a URL is trusted. Pass it on with the URL through every redirect. */
export interface Trust {
  /**
   * True only if we wrote the whole URL: in the app's code, in server content or in a push. It may then ask
   * for the device code and personal data. Leave it out for links from other apps, web pages, scanned codes, and text
   * that users, vendors or community staff can write.
   */
  trusted?: boolean
}

export type BrowserOptions = WindowOptions & Entry & Trust

/** Resolves to the browser window, or to false if nothing was opened (the user has been told why). */
type Open = (address: string, options?: BrowserOptions) => Promise<BrowserInstance | false>

let open: Open = () => Promise.resolve(false)

/** Opens a URL in the in-app browser. The implementation is in navigation/, which registers it at start-up. */
export const openWebPage: Open = (address, options) =>
  open(address, options).catch(() => {
    $disconnectionShowToast()
    return false
  })

export const setWebPageOpener = (opener: Open) => (open = opener)

/** Opens the help page about missing push notifications. */
export const HowCanIdoBrowser = () => openInSystem(EnvConfig.PushHelpUrl)

/** Opens a video that `ServerHtml` has reported. */
export const openVideo = (id: string) => openWebPage(`https://www.youtube.com/watch?v=${encodeURIComponent(id)}`)
