import { EnvConfig } from '@/base/env'
import type { BrowserInstance, BrowserOptions as WindowOptions } from '@/device/inAppBrowser/inAppBrowser'
import { openInSystem } from '@/device/openAddress'
import { $disconnectionShowToast } from './dialogs/dialogs'

/** From where in the app somebody comes to a web page; the page in front unless given. */
export interface Entry {
  entryPoint?: string
  entryDetail?: string
}

export type BrowserOptions = WindowOptions & Entry

/** Gives the open window, or false when nothing was opened; the person knows why. */
type Open = (address: string, options?: BrowserOptions) => Promise<BrowserInstance | false>

let open: Open = () => Promise.resolve(false)

/** Opens a web page from here. What the in-app browser does for the maker's sites belongs to a layer above. */
export const openWebPage: Open = (address, options) =>
  open(address, options).catch(() => {
    $disconnectionShowToast()
    return false
  })

export const setWebPageOpener = (opener: Open) => (open = opener)

/** What to do when no pushes arrive. */
export const HowCanIdoBrowser = () => openInSystem(EnvConfig.PushHelpUrl)
