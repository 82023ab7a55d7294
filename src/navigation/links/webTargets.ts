import { EnvConfig } from '@/base/env'
import type { Entry } from '@/shell/webPages'
import { Browser } from '../browser/browser'
import { appendServiceReferralParams } from '../browser/outsideLinks'

/** Where a link was met. */
export interface Source extends Entry {
  /** In the app's own content, on a web page in the in-app browser, in a push, or outside the app. */
  from: 'content' | 'webPage' | 'push' | 'link'
}

export const openWeb = (address: string, { entryPoint, entryDetail }: Source) =>
  Browser(address, { entryPoint, entryDetail })

/** A page where somebody may buy: it learns who has sent them. */
export function openStorefront(path: string, source: Source) {
  const address = EnvConfig.ECommerceWebURI + path
  return openWeb(source.from === 'content' ? address : appendServiceReferralParams(address), source)
}
