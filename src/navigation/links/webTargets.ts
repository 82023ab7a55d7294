import { EnvConfig } from '@/base/env'
import type { Entry, Trust } from '@/shell/webPages'
import { Browser } from '../browser/browser'
import { appendServiceReferralParams } from '../browser/outsideLinks'

/** Where a link came from. */
export interface Source extends Entry, Trust {
  /** In the app's own content, on a web page in the in-app browser, in a push, or outside the app. */
  from: 'content' | 'webPage' | 'push' | 'link'
}

export const pushSource: Source = { from: 'push', entryPoint: 'push', trusted: true }

export const openWeb = (address: string, { entryPoint, entryDetail, trusted }: Source) =>
  Browser(address, { entryPoint, entryDetail, trusted })

/** Opens a storefront page with the referral parameters. */
export function openStorefront(path: string, source: Source) {
  const address = EnvConfig.ECommerceWebURI + path
  return openWeb(source.from === 'content' ? address : appendServiceReferralParams(address), source)
}
