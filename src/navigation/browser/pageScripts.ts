import type { BrowserInstance } from '@/device/inAppBrowser/inAppBrowser'
import { isPageOf, type SiteKind } from './sites'

/** The window may navigate before a script runs, so the script checks its site first. */
export const runOnSite = (browser: BrowserInstance, site: SiteKind, code: string) =>
  browser.executeScript({ code: `if (${isPageOf(site)}) { ${code} }` })

/** Dispatches an event in the current web page; with `site`, only if the page belongs to it. */
export function raiseInPage(browser: BrowserInstance, name: string, detail: object | null, site?: SiteKind) {
  const code = `dispatchEvent(new CustomEvent(${JSON.stringify(name)}, { detail: ${JSON.stringify(detail)} }))`
  if (site) runOnSite(browser, site, code)
  else browser.executeScript({ code })
}
