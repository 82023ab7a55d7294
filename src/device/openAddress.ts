import { isNative, platform } from './platform'

/** URLs are untrusted input: these schemes could run code in the app or read its local files. */
const closedSchemes = ['javascript:', 'data:', 'blob:', 'file:', 'filesystem:', 'content:', 'intent:', 'about:']
export const isWeb = (url: URL) => url.protocol === 'http:' || url.protocol === 'https:'

/** On phones the app's own host serves its local files. A page loaded from there would run with the app's rights. */
export const isLocalFile = (url: URL) =>
  isNative && (url.hostname === location.hostname || url.protocol === 'capacitor:')

/** Undefined for an invalid URL. (iOS 16 has no `URL.canParse`.) */
export function parseAddress(address: string, base?: string) {
  try {
    return new URL(address, base)
  } catch {
    return undefined
  }
}

/** Whether another app may get the URL. */
export const isOpenable = (url: URL) => !closedSchemes.includes(url.protocol) && !isLocalFile(url)

/** Opens a URL in the system browser, the dialler or the app for its scheme. False if the URL is blocked. */
export function openInSystem(address: string): boolean {
  const url = parseAddress(address)
  if (!url || !isOpenable(url)) return false
  if (isWeb(url)) window.open(url.href, '_blank', 'noopener')
  else location.assign(url.href)
  return true
}

export const openStorePageOf = (packageName: string) =>
  openInSystem(`https://play.google.com/store/apps/details?id=${packageName}&hl=zh_TW`)

/** Opens the app's own page in the store that it came from. */
export const openStorePage = () =>
  platform === 'ios' ? openInSystem(import.meta.env.VITE_IOS_STORE ?? '') : openStorePageOf('com.dovrin.life')
