import { EnvConfig } from '@/base/env'
import { Browser } from '@/navigation/browser/browser'
import { t } from './texts'

const bindingPath = 'member/creditCardBinding'

/** Whether the storefront has left the binding pages, reloaded the card list or asked for a sign-in. */
export function isBindingOver(previous: string, next: string) {
  if (!previous) return false
  if (next.includes('/login')) return true
  return (
    previous.includes('creditCardBinding') && (next.includes('creditCardBinding') || !next.includes('addCreditCard'))
  )
}

/** Opens the storefront's credit card pages, and keeps the member from wandering into the rest of the shop. */
export async function goCreditCardBindingPage() {
  const address = EnvConfig.ECommerceWebURI + bindingPath
  const browser = await Browser(address, {
    closeButton: false,
    backButton: false,
    customButtons: [{ icon: 'back', align: 'left', event: 'backPressed', label: t('General.Back') }],
  })
  if (!browser) return
  let previous = ''
  browser
    .addEventListener('loadstop', ({ url }) => {
      const next = url.replace(/\?.*/, '')
      if (isBindingOver(previous, next)) browser.close()
      previous = next
    })
    .addEventListener('backPressed', ({ url }) => {
      if (url.includes(bindingPath) || url === 'about:blank') browser.close()
      // Not history.go(): in a web browser the frame shares its history with the app.
      else browser.load(address)
    })
}
