import { useAppStore } from '@/backend/store/appStore'
import type { BrowserInstance } from '@/device/inAppBrowser/inAppBrowser'
import { $alert, $confirm } from '@/shell/dialogs/dialogs'
import { askBeforeClosing } from '@/shell/router/closing'
import { alarmClosed } from '@/shell/router/frontView'
import { openWebPage } from '@/shell/webPages'
import { t } from './texts'

interface Cashier<Outcome> {
  title: string
  /** Reads from a page's address how the payment ended, if it has. */
  outcomeAt: (address: string) => Outcome | undefined
  /** Tells the cashier's own pages from those of a bank. */
  isOwnPage: (address: string) => boolean
  /** Asked before the window closes on one of them. */
  leaveQuestion: string
  /** Asked after it has closed there in another way than by its button. */
  exitQuestion: string
  /** False once the calling page is gone. */
  isWanted: () => boolean
  /** Called once the card may be charged: when a bank's page opens. */
  begin: () => void
  onStart?: (address: string, browser: BrowserInstance) => unknown
}

/**
 * Opens a web page on which a card is charged, and resolves once its window has closed. "leftAtBank": a bank's page had
 * opened, so the card may have been charged. "cancelled": by the window's own button. "stays": the window has closed by
 * itself, and the user wants it back. Rejects if the page can't be opened.
 */
export async function openCashier<Outcome extends string>(address: string, cashier: Cashier<Outcome>) {
  const { title, outcomeAt, isOwnPage, leaveQuestion, exitQuestion, isWanted, begin, onStart } = cashier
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
  return new Promise<Outcome | 'leftAtBank' | 'cancelled' | 'stays' | 'closed'>((resolve) => {
    let lastLoaded = ''
    const closed = new AbortController()
    let left: Outcome | 'leftAtBank' | 'cancelled' | undefined
    async function mayClose(url: string) {
      const confirmText = isOwnPage(url) ? leaveQuestion : t('ServiceCheckout.PaymentBrowserOTPCancel')
      const isSure = await $confirm({ confirmText, signal: closed.signal }) // the payment may go through meanwhile
      if (isSure) left ??= 'cancelled'
      return isSure
    }
    async function wantsToStay() {
      await alarmClosed()
      return lastLoaded && isWanted() && (await $confirm(exitQuestion)) === false
    }
    const stopAsking = askBeforeClosing(() => mayClose(lastLoaded || address))
    browser
      .addEventListener('loadstart', ({ url }) => {
        if (!isOwnPage(url)) {
          begin()
          left = 'leftAtBank'
        }
        onStart?.(url, browser)
      })
      .addEventListener('loadstop', ({ url }) => {
        if (!useAppStore().onLineType)
          void alarmClosed().then(() => $alert(t('ServiceCheckout.PaymentBrowserNoNetwork')))
        lastLoaded = url
        const outcome = outcomeAt(url)
        if (!outcome) return
        left = outcome
        browser.close()
      })
      .addEventListener('closePressed', ({ url }) => {
        void mayClose(url).then((isSure) => isSure && browser.close())
      })
      .addEventListener('exit', () => {
        stopAsking()
        closed.abort()
        if (left) resolve(left)
        else void wantsToStay().then((stays) => resolve(stays ? 'stays' : 'closed'))
      })
  })
}
