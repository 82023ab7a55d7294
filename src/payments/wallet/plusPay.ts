import { $isObject } from '@/base/data'
import { parseRecord } from '@/base/storage'
import { invoiceList } from '@/backend/endpoints/invoices'
import { familyMartPlusPayToken, postFamilyMartPlusPayBinding } from '@/backend/endpoints/wallet'
import { dataOf, LostWrite } from '@/backend/http'
import type { WalletNoticeEntry } from '@/backend/live/realtimeDatabase'
import { initPlusPay } from '@/backend/services/plusPayBinding'
import { useAppStore } from '@/backend/store/appStore'
import { usePlusPayStore } from '@/backend/store/plusPay'
import { onSignOut } from '@/backend/store/state'
import { openStorePage } from '@/device/openAddress'
import { succeeded } from '@/device/platform'
import { PlusPay } from '@/device/vendors/plusPaySdk'
import {
  $alert,
  $confirm,
  $disconnectionShowToast,
  $errorAlert,
  $plusPayNotSupportTabletAlert,
  $showToast,
  alertAndWait,
  wantsToLeave,
} from '@/shell/dialogs/dialogs'
import { outcomesTold } from '@/shell/dialogs/outcomes'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { askBeforeClosing, closeWithScreens } from '@/shell/router/closing'
import { alarmClosed } from '@/shell/router/frontView'
import { t } from './texts'

/**
 * Why an operation of the e-wallet failed.
 * - "stopped": before the SDK was called; there is nothing more to tell the user.
 * - "noValue": the SDK failed without saying why.
 * - "sdk": the SDK failed with the given codes.
 */
export class WalletFailure extends Error {
  constructor(
    readonly reason: 'stopped' | 'noValue' | 'sdk',
    readonly sdkStatusCode?: number,
    readonly errorCode?: number,
  ) {
    super(`The e-wallet failed: ${reason}`)
  }
}

function failureOf(error: unknown) {
  if (error instanceof WalletFailure) return error
  const data = $isObject(error) && 'data' in error ? error.data : undefined
  if (!$isObject(data) || !('sdkStatusCode' in data)) return new WalletFailure('noValue')
  return new WalletFailure('sdk', Number(data.sdkStatusCode), 'errorCode' in data ? Number(data.errorCode) : undefined)
}

let isClosedForAlarm = false

/** Without a result, the wallet may have paid. */
function rejectPayment(error: unknown): never {
  const failure = failureOf(error)
  throw failure.reason === 'noValue' || isClosedForAlarm ? new LostWrite('The wallet gave no result') : failure
}

function checkPayment(answer: { callbackStateStatus?: string }) {
  if (isClosedForAlarm && answer.callbackStateStatus === 'CANCEL') throw new LostWrite('The wallet was closed')
  return answer
}

/** The SDK takes at most 20 letters, digits and Chinese characters. */
export const cleanMemo = (memo: string | null) =>
  (memo ?? '').replace(/[^\w\u4e00-\u9fa5\uff10-\uff19\uff21-\uff3a\uff41-\uff5a]/g, '').slice(0, 20)

const store = useAppStore()
const wallet = usePlusPayStore()

async function refuseTablet() {
  const { userAgent } = navigator
  if (!userAgent.includes('Android') || userAgent.includes('Mobile')) return
  await $plusPayNotSupportTabletAlert()
  throw new WalletFailure('stopped')
}

/** Resolves to whether the wallet may open. */
async function showNoticeDialog({ title: given, content, compulsion, update }: WalletNoticeEntry) {
  const title = given?.length ? given : t('Wallet.NoticeTitle')
  if (compulsion !== 1 && update === 1) {
    const question = { confirmTitle: title, confirmText: content, confirmButton: t('Wallet.NoticeUpdate') }
    const wantsUpdate = await $confirm(question)
    if (wantsUpdate) openStorePage()
    return wantsUpdate === false
  }
  const isClosedByUser = await alertAndWait({ alertTitle: title, alertText: content })
  if (isClosedByUser && update === 1) openStorePage()
  return isClosedByUser && compulsion !== 1
}

async function passGates() {
  await refuseTablet()
  if (!store.onLineType) {
    $disconnectionShowToast()
    throw new WalletFailure('stopped')
  }
  if (wallet.PlusPayNoticeData && !(await showNoticeDialog(wallet.PlusPayNoticeData)))
    throw new WalletFailure('stopped')
  await initPlusPay()
}

async function readUserInfo() {
  const [answer] = await Promise.all([familyMartPlusPayToken(), store.invoiceInfo ?? succeeded(invoiceList())])
  if (!store.loginStatus) throw new Error('The member has signed out')
  return {
    token: dataOf(answer).Token,
    phone: store.personalInfo?.PhoneAccount ?? '',
    carrier: store.invoiceInfo?.Carrier?.Code ?? '',
  }
}

async function setUserInfo() {
  const user = await whileWaiting(readUserInfo()).catch(() => {
    if (store.onLineType) void $errorAlert()
    else $disconnectionShowToast()
    throw new WalletFailure('stopped')
  })
  await PlusPay.setUserInfo(user)
}

/** Binds the wallet account to the member again, unless that has succeeded since the app started. */
async function checkMemberBind() {
  if (wallet.checkBind || !(await PlusPay.loginStatus()).result) return
  const record: { plusPayAccount?: unknown } | null | undefined = parseRecord(localStorage.getItem('PlusPay'))
  const account = record?.plusPayAccount
  if (typeof account === 'string' && account) await postFamilyMartPlusPayBinding({ PlusPayAccount: account })
}

interface Opening {
  /** The SDK answers only when the payment has ended, so the wallet counts as open from the call. */
  isPayment?: boolean
  skipsUserInfo?: boolean
  isWanted?: () => boolean
}

let wasDismissed = false

/**
 * Asks before a tapped push closes the wallet during a payment. The wallet's own screens may cover the question: if the
 * payment ends first, the push opens once the user has heard how.
 */
async function whilePaying<Result>(payment: Promise<Result>) {
  const ended = new AbortController()
  let told: Promise<void> | undefined
  const stopAsking = askBeforeClosing(async () => {
    const leaves = await wantsToLeave({
      title: t('Wallet.LeavePaymentTitle'),
      text: t('Wallet.LeavePaymentText'),
      stay: t('Wallet.StayInPayment'),
      leave: t('Wallet.LeavePayment'),
      signal: ended.signal,
    })
    await told
    return leaves || told !== undefined
  })
  try {
    return await payment
  } finally {
    stopAsking()
    told = outcomesTold()
    ended.abort()
  }
}

async function open<Result>(call: () => Promise<Result>, { isPayment, skipsUserInfo, isWanted }: Opening = {}) {
  wasDismissed = isClosedForAlarm = false
  await passGates()
  try {
    if (!skipsUserInfo) await setUserInfo()
    // A push or a link may have opened another page during the notice or the token request.
    if (plusPay.wasDismissed() || isWanted?.() === false) throw new WalletFailure('stopped')
    void succeeded(checkMemberBind())
    if (isPayment) wallet.PlusPayOpen = true
    const result = await (isPayment ? whilePaying(call()) : call())
    if (!isPayment) wallet.PlusPayOpen = true
    return result
  } catch (error) {
    if (isPayment) wallet.PlusPayOpen = false
    if (error instanceof LostWrite) throw error
    const failure = failureOf(error)
    // A phone without the SDK, for one, gives no reason.
    if (!isPayment && failure.reason === 'noValue') $alert(t('Wallet.Unavailable'))
    throw failure
  }
}

/** The third-party e-wallet. Operations reject with a `WalletFailure`. Callers check that a member is signed in. */
export const plusPay = {
  /** Opens the wallet at a screen: "0" home, "1" payment code, "2" transfer, "3" top-up, "8" scanner. */
  entrance: (code: string) => open(() => PlusPay.entrance({ code })),

  urlSchemeHandle: (address: string) => open(() => PlusPay.urlSchemeHandle({ address })),

  /** Resolves to whether the wallet opened; never rejects. */
  notificationActionHandle: (action: { functionId: string; param: string }) =>
    succeeded(open(() => PlusPay.notificationActionHandle(action))),

  /**
   * `callbackStateStatus` is "SUCCESS" if paid and "CANCEL" if the user cancelled. Rejects with a `LostWrite` if that
   * can't be told.
   */
  goToPaymentConfirm: (qrCode: string, ...extras: string[]) =>
    open(() => PlusPay.goToPaymentConfirm({ qrCode, extras }).then(checkPayment, rejectPayment), {
      isPayment: true,
      skipsUserInfo: true,
    }),

  /**
   * Resolves only if the transfer was accepted, and rejects with a `LostWrite` if that can't be told. `isWanted` is asked
   * just before the wallet opens.
   */
  async goToTransfer(bankCode: string, account: string, amount: number, memo: string, isWanted?: () => boolean) {
    const transfer = { bankCode, account, amount, memo: cleanMemo(memo) }
    const send = () => PlusPay.goToTransfer(transfer).catch(rejectPayment)
    await open(send, { isPayment: true, isWanted })
  },

  /** Whether a user is signed in to the wallet itself. */
  loginStatus: async () => {
    await refuseTablet()
    await initPlusPay()
    try {
      return (await PlusPay.loginStatus()).result
    } catch (error) {
      throw failureOf(error)
    }
  },

  /** A wallet that is still being prepared doesn't open then. */
  forceDismissUI: () => {
    wasDismissed = true
    if (wallet.PlusPayOpen) void succeeded(PlusPay.forceDismissUI())
  },

  /** An alarm can't show above the wallet's own screens. What becomes of a payment is unknown then. */
  closeForAlarm: async () => {
    isClosedForAlarm = true
    void succeeded(PlusPay.forceDismissUI())
    await alarmClosed()
    $showToast(t('Wallet.ClosedForAlarm'))
  },

  /** Whether the app, not the user, closed the wallet. A tapped push is then about to open its page. */
  wasDismissed: () => wasDismissed,
}

closeWithScreens(plusPay.forceDismissUI)
onSignOut(plusPay.forceDismissUI)
