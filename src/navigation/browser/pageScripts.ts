import type { BrowserInstance } from '@/device/inAppBrowser/inAppBrowser'
import { isPageOf, type SiteKind } from './sites'

/** Another page may have come by the time a script runs: what is meant for a site looks where it is first. */
export const runOnSite = (browser: BrowserInstance, site: SiteKind, code: string) =>
  browser.executeScript({ code: `if (${isPageOf(site)}) { ${code} }` })

/** Raises an event in the page that is shown; with a site, only in a page of that. */
export function raiseInPage(browser: BrowserInstance, name: string, detail: object, site?: SiteKind) {
  const code = `dispatchEvent(new CustomEvent(${JSON.stringify(name)}, { detail: ${JSON.stringify(detail)} }))`
  if (site) runOnSite(browser, site, code)
  else browser.executeScript({ code })
}
