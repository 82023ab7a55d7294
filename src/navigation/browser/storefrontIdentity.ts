import { $sleep } from '@/base/data'
import type { BrowserInstance } from '@/device/inAppBrowser/inAppBrowser'
import { addAppInfo, addStorefrontIdentity, identityIn } from './disclosure'
import { $DomainUrlCheck, isOurs } from './sites'

/**
 * A foreign page can sign the storefront in to its own account, for which the member would then book and pay. So a window
 * that has shown one tells the storefront again who comes. `isKnown` if the app has opened the window there.
 */
export function keepIdentity(browser: BrowserInstance, isKnown: boolean) {
  let hasShownForeignPage = false
  let isRenewing = false
  let address = ''

  const isMisled = () => hasShownForeignPage && !isKnown

  async function renew(page: string) {
    isRenewing = true
    await $sleep(0) // the cashier has a code of its own ready
    const next = isMisled() && addAppInfo(await addStorefrontIdentity(page, { trusted: false }))
    isRenewing = false
    if (next && isMisled() && $DomainUrlCheck(address, 'ecWeb')) browser.load(next, { replace: true })
  }

  return {
    /** Until then, the storefront's requests are not the member's. */
    isMisled,
    started(url: string) {
      address = url
      hasShownForeignPage ||= !isOurs(url)
      if (!$DomainUrlCheck(url, 'ecWeb')) return
      const identity = identityIn(url)
      if (identity) isKnown = identity === 'own'
      if (isMisled() && !isRenewing) void renew(url)
    },
  }
}
