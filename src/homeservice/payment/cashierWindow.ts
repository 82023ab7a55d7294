import { useAppStore } from '@/backend/store/appStore'
import type { BrowserInstance } from '@/device/inAppBrowser/inAppBrowser'
import { $alert, $confirm } from '@/shell/dialogs/dialogs'
import { askBeforeClosing } from '@/shell/router/closing'
import { openWebPage } from '@/shell/webPages'
import { t } from './texts'

interface Cashier<Outcome> {
  title: string
  /** Reads from a page's address how the payment ended, if it has. */
  outcomeAt: (address: string) => Outcome | undefined
  /** Tells the cashier's own pages from those of a bank. */
  isPaymentPage: (address: string) => boolean
  /** Asked before the window closes on a payment page. */
  leaveQuestion: string
  /** False once the calling page is gone. */
  isWanted: () => boolean
  onStart?: (address: string, browser: BrowserInstance) => unknown
}

/** Asks whether to leave a payment that was interrupted. */
export async function wantsToStay(question: string) {
  let stays = false
  await $confirm(question, undefined, () => (stays = true))
  return stays
}

/**
 * Opens a web page on which a card is charged, and resolves once its window has closed. "cancelled": by its own button.
 * "interrupted": in another way, on a payment page. "leftAtBank": on a bank's page, so the card may have been charged.
 * "closed": before any page was shown. Rejects if the page can't be opened.
 */
export async function openCashier<Outcome extends string>(address: string, cashier: Cashier<Outcome>) {
  const { title, outcomeAt, isPaymentPage, leaveQuestion, isWanted, onStart } = cashier
  const browser = await openWebPage(address, {
    title,
    closeButton: false,
    backButton: false,
    customButtons: [{ icon: 'close', align: 'right', event: 'closePressed', label: t('General.Close') }],
    browserProgress: { showProgress: false },
  })
  if (!browser) throw new Error('The payment page did not open')
  if (!isWanted()) {
    browser.close()
    return 'closed'
  }
  return new Promise<Outcome | 'cancelled' | 'interrupted' | 'leftAtBank' | 'closed'>((resolve) => {
    let lastLoaded = ''
    let left: 'cancelled' | 'leftAtBank' | undefined
    async function mayClose(url: string) {
      const isPayment = isPaymentPage(url)
      const isSure = await $confirm(isPayment ? leaveQuestion : t('ServiceCheckout.PaymentBrowserOTPCancel'))
      if (isSure) left = isPayment ? 'cancelled' : 'leftAtBank'
      return isSure
    }
    const stopAsking = askBeforeClosing(() => mayClose(lastLoaded || address))
    browser
      .addEventListener('loadstart', ({ url }) => onStart?.(url, browser))
      .addEventListener('loadstop', ({ url }) => {
        if (!useAppStore().onLineType) $alert(t('ServiceCheckout.PaymentBrowserNoNetwork'))
        lastLoaded = url
        const outcome = outcomeAt(url)
        if (!outcome) return
        resolve(outcome)
        browser.close()
      })
      .addEventListener('closePressed', ({ url }) => {
        void mayClose(url).then((isSure) => isSure && browser.close())
      })
      .addEventListener('exit', () => {
        stopAsking()
        if (left) resolve(left)
        else if (!lastLoaded) resolve('closed')
        else resolve(isPaymentPage(lastLoaded) ? 'interrupted' : 'leftAtBank')
      })
  })
}
