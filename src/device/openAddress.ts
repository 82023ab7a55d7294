/** Addresses come from outside: these would run code in the app, or reach what the phone keeps for it. */
const closedSchemes = ['javascript:', 'data:', 'blob:', 'file:', 'filesystem:', 'content:', 'intent:', 'about:']
export const isWeb = (url: URL) => url.protocol === 'http:' || url.protocol === 'https:'

const storePage = 'https://play.google.com/store/apps/details?id=com.dovrin.life&hl=zh_TW'

/** Undefined for what is no address. Phones with iOS 16 don't have `URL.canParse`. */
export function parseAddress(address: string, base?: string) {
  try {
    return new URL(address, base)
  } catch {
    return undefined
  }
}

/** Hands an address to the phone: to its browser, its dialler, or the app that its scheme names. False when refused. */
export function openInSystem(address: string): boolean {
  const url = parseAddress(address)
  if (!url || closedSchemes.includes(url.protocol)) return false
  if (isWeb(url)) window.open(url.href, '_blank', 'noopener')
  else location.assign(url.href)
  return true
}

export const openStorePage = () => openInSystem(storePage)
