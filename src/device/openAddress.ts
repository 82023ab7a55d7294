const systemSchemes = ['tel:', 'mailto:', 'sms:', 'geo:', 'market:', 'itms:', 'itms-apps:']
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

/** Hands an address to the phone's browser, dialler, mail, maps or store; false when it is none of theirs. */
export function openInSystem(address: string): boolean {
  const url = parseAddress(address)
  if (!url) return false
  if (isWeb(url)) window.open(url.href, '_blank', 'noopener')
  else if (systemSchemes.includes(url.protocol)) location.assign(url.href)
  else return false
  return true
}

export const openStorePage = () => openInSystem(storePage)
