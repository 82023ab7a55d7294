/*
 * Simulates the e-wallet with sheets in the browser. The signed-in account lives in `localStorage`
 * and so survives a reload, while the event handler, the open sheet's closer and the phone number
 * last only as long as the page. Menus report through wallet events; payments and transfers also
 * settle their own promise.
 */
import { element } from '../dialogs/element'
import { ask } from '../dialogs/modal'
import type { ScriptPart } from '../platform'
import type { PlusPayPlugin, WalletEvent } from './plusPaySdk'

const accountKey = 'sandboxWalletAccount'
const screens: Partial<Record<string, string>> = { 0: '首頁', 1: '付款碼', 2: '轉帳', 3: '儲值', 8: '掃描' }

/**
 * There is room for one handler: a later `addListener` replaces the earlier one.
 */
let emit: ((event: WalletEvent) => void) | undefined
let dismiss: (() => void) | undefined
/**
 * Set by `setUserInfo`, which must come before a login, as the account is made from it: 0912 gives
 * PP0912.
 */
let phone = ''

const account = () => localStorage.getItem(accountKey) ?? ''
const exit = () => emit?.({ action: 'onExitSDK', message: account() })

/** Resolves to the chosen button's text; empty if the sheet was dismissed. */
const choose = (screen: string, lines: string[], buttons: string[]) =>
  ask<string>({
    look: 'sheet',
    title: `全盈+PAY ${screen}（沙盒）`,
    dismissed: '',
    isAlert: true, // like the real wallet, it stays until `forceDismissUI`
    draw(answer) {
      // Points to the newest sheet, the one that `forceDismissUI` closes. The empty answer counts
      // as dismissed.
      dismiss = () => answer('')
      const actions = buttons.map((text) => element('button', { type: 'button' }, text, () => answer(text)))
      return [...lines.map((line) => element('p', {}, line)), element('div', { class: 'device-actions' }, actions)]
    },
  })

/**
 * Shows the menu again after each login or logout, with the new state, until the user closes the
 * wallet or the sheet is dismissed.
 */
async function browse(screen: string): Promise<void> {
  const choice = account()
    ? await choose(screen, [`錢包帳號 ${account()}`], ['登出錢包', '關閉錢包'])
    : await choose(screen, ['尚未登入錢包'], ['登入錢包', '關閉錢包'])
  if (choice === '登入錢包') {
    localStorage.setItem(accountKey, `PP${phone}`)
    emit?.({ action: 'onLogin', message: account() })
  } else if (choice === '登出錢包') {
    localStorage.removeItem(accountKey)
    emit?.({ action: 'onLogout' })
  } else return exit()
  return browse(screen)
}

const cancelled = { sdkStatusCode: 13002 }
/**
 * The keys are both the buttons' texts and the way back from a choice to its error data.
 */
const transferFailures: Record<string, object | undefined> = {
  '尚未綁定銀行帳戶（1302）': { sdkStatusCode: 13001, errorCode: 1302 },
  '超過轉帳額度（1310）': { sdkStatusCode: 13001, errorCode: 1310 },
  錢包沒有回應: undefined,
  取消轉帳: cancelled,
}

/** Stands in for the e-wallet's screens: shows what the wallet was given, and lets the user choose the outcome. */
export const plusPayStandIn: ScriptPart<PlusPayPlugin> = {
  configure: () => undefined,
  clearData: () => localStorage.removeItem(accountKey),
  addListener(_, handler) {
    emit = handler
    return { remove: () => Promise.resolve((emit = undefined)) }
  },
  setUserInfo: (user) => void (phone = user.phone),
  loginStatus: () => ({ result: account() !== '' }),
  // Not awaited, because `entrance` resolves once the screen is shown, not when it is left. Code 2
  // opens 轉帳; a code without a title, such as 5, is shown as it is.
  entrance: ({ code }) => void browse(screens[code] ?? code),
  urlSchemeHandle: () => void browse('連結'),
  notificationActionHandle: ({ functionId }) => void browse(`通知 ${functionId}`),
  forceDismissUI: () => dismiss?.(),

  async goToPaymentConfirm({ qrCode }) {
    const choice = await choose('付款', [qrCode], ['確認付款', '付款失敗', '取消付款'])
    exit()
    // A dismissed sheet gives an empty choice and so counts as CANCEL.
    if (choice !== '確認付款') return { callbackStateStatus: choice === '付款失敗' ? 'FAIL' : 'CANCEL' }
    const { ok } = await fetch(`${import.meta.env.VITE_PHONE_STAND_INS}wallet-payments`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ qrCode }),
    })
    return { callbackStateStatus: ok ? 'SUCCESS' : 'FAIL' }
  },

  async goToTransfer({ bankCode, account, amount, memo }) {
    const lines = [`銀行代碼 ${bankCode}`, `轉入帳號 ${account}`, `金額 $${amount}`, `備註 ${memo}`]
    const choice = await choose('轉帳', lines, ['確認轉帳', ...Object.keys(transferFailures)])
    exit()
    if (choice === '確認轉帳') return { message: 'SUCCESS' }
    // Choosing 超過轉帳額度（1310） rejects with `errorCode` 1310, a dismissed sheet with `cancelled`, and
    // 錢包沒有回應 with no data.
    throw Object.assign(new Error('The transfer was not made'), { data: choice ? transferFailures[choice] : cancelled })
  },
}
