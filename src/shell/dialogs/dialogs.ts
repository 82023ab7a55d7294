import { $getRandomInt } from '@/base/data'
import { onSignOut } from '@/backend/store/state'
import { requestReview } from '@/device/appReview'
import { deviceAlert, deviceConfirm, showChoices } from '@/device/dialogs/dialogs'
import { leaveDialogs } from '@/device/dialogs/modal'
import { dismissNotices } from '@/device/dialogs/notice'
import { openStorePage } from '@/device/openAddress'
import { hideSpinner, showSpinner } from '@/device/dialogs/spinner'
import { showToast } from '@/device/dialogs/toast'
import { t } from '@/i18n/messages'
import { alarmClosed, isAlarmOpen } from '../router/frontView'

interface AlertContent {
  alertTitle?: string | null
  alertText?: string | null
  confirmButton?: string | null
}

interface ConfirmContent {
  confirmTitle?: string | null
  confirmText?: string | null
  confirmButton?: string | null
  cancelButton?: string | null
  /** The confirm button deletes something for good, and looks like it. */
  isDestructive?: boolean
  /** Like an alert, it stays when a push or a link opens another page: for an outcome that has to be read. */
  staysOpen?: boolean
  /** The cancel button does something too, such as placing an order. So the back key is no answer. */
  cancelActs?: boolean
  /** For a question that may settle itself: closes it without an answer, and no other. */
  signal?: AbortSignal
}

/** Changes with every sign-out. A dialog ends with the session that it was opened in, and runs no callback then. */
let session = 0
onSignOut(() => {
  session++
  leaveDialogs()
  dismissNotices()
})

/** Like `$alert`. Resolves to true when the user closes it, and to false if the session has ended first. */
export async function alertAndWait(content: string | AlertContent) {
  const openedIn = session
  const { alertTitle, alertText, confirmButton } = typeof content === 'string' ? { alertText: content } : content
  await deviceAlert({
    title: alertTitle ?? t('General.SystemAlertTitle'),
    message: alertText ?? '',
    button: confirmButton ?? t('General.Ok'),
  })
  return session === openedIn
}

/** Shows an alert. Pass an object to set its title or button. `onClose` runs when the user closes it. */
export function $alert(content: string | AlertContent, onClose?: () => unknown) {
  void alertAndWait(content).then((isClosedByUser) => isClosedByUser && onClose?.())
}

const openQuestions = new Set<string>()

/**
 * Resolves to null if the same question is open already, or if the session has ended first. One that waits below an alarm
 * can be asked again above it.
 */
async function askOnce<Question, Reply>(ask: (question: Question) => Promise<Reply>, question: Question) {
  const openedIn = session
  const key = JSON.stringify([session, isAlarmOpen.value, question])
  if (openQuestions.has(key)) return null
  openQuestions.add(key)
  try {
    const reply = await ask(question)
    return session === openedIn ? reply : null
  } finally {
    openQuestions.delete(key)
  }
}

/**
 * Resolves to true if the user confirmed, and to false if they cancelled or dismissed the dialog. Undefined is no answer:
 * after a sign-out, while the same question is open already, if a push or a link has led away from it, or if it was
 * dismissed and has `cancelActs`.
 */
export async function $confirm(content: string | ConfirmContent): Promise<boolean | undefined> {
  const { confirmTitle, confirmText, confirmButton, cancelButton, isDestructive, staysOpen, cancelActs, signal } =
    typeof content === 'string' ? { confirmText: content } : content
  const button = await askOnce(deviceConfirm, {
    title: confirmTitle ?? t('General.SystemAlertTitle'),
    message: confirmText ?? '',
    ok: confirmButton ?? t('General.Ok'),
    cancel: cancelButton ?? t('General.Cancel'),
    isDestructive,
    staysOpen,
    signal,
  })
  return button === null || (button === 0 && cancelActs) ? undefined : button === 1
}

/** A confirmation whose primary button is "stay". Resolves to whether the user chose "leave"; dismissing is "stay". */
export const wantsToLeave = async ({
  title,
  text,
  stay,
  leave,
  signal,
}: Record<'title' | 'text' | 'stay' | 'leave', string> & { signal?: AbortSignal }) =>
  (await askOnce(showChoices, { title, message: text, buttons: [leave, stay], signal })) === leave

let openError: { session: number; closed: Promise<unknown> } | undefined

/** Shows one error at a time: what fails while it is open most likely has the same cause. */
async function showError<Answer>(show: () => Promise<Answer>) {
  if (openError?.session === session) return undefined
  const closed = show()
  const own = { session, closed }
  openError = own
  const answer = await closed
  if (openError === own) openError = undefined
  return answer
}

const generalError = () => ({ title: t('General.ErrorTitle'), text: t('General.ErrorMessage') })

/**
 * The general error dialog as a question, for work that can go on: resolves to whether to try again. If another error is
 * open, it follows that one. It stays when a push or a link opens another page.
 */
export async function wantsRetry({ staysOpen = true } = {}) {
  const failedIn = session
  while (openError?.session === failedIn) await openError.closed
  if (session !== failedIn) return undefined
  const { title, text } = generalError()
  const confirmButton = t('General.ErrorButton')
  return showError(() => $confirm({ confirmTitle: title, confirmText: text, confirmButton, staysOpen }))
}

/**
 * The general error dialog. Its button calls `retry`; without one, it only says "OK", and so it does once a push or a link
 * has opened another page, from where a retry would go on unseen. Resolves when the dialog is closed. Further calls
 * without `retry` are ignored while it is open.
 */
export async function $errorAlert(retry?: () => unknown) {
  const failedIn = session
  if (retry) {
    const triesAgain = await wantsRetry({ staysOpen: false })
    if (triesAgain) return void retry()
    if (triesAgain === false || session !== failedIn) return
  }
  const { title, text } = generalError()
  await showError(() => alertAndWait({ alertTitle: title, alertText: text }))
}

export const showFailedSignOut = () =>
  showError(() =>
    alertAndWait({ alertTitle: t('General.SignOutFailedTitle'), alertText: t('General.SignOutFailedText') }),
  )

/** Over the sign-in screen, which has opened by itself. */
export async function showExpiredSession() {
  await alarmClosed()
  await showError(() =>
    alertAndWait({ alertTitle: t('General.SessionExpiredTitle'), alertText: t('General.SessionExpiredText') }),
  )
}

export function $showToast(message: string) {
  void showToast(message)
}

export const $disconnectionShowToast = () => $showToast(t('General.NetworkError'))

/** Shows the blocking spinner. Pair every call with `$loadingHide`, on failure too, or use `whileWaiting`. */
export const $loadingShow = () => showSpinner()
export const $loadingHide = () => hideSpinner()

/** Offers an app update, for a link or page that this version doesn't know. The texts are Chinese in both languages. */
export async function $appUpdateConfirm() {
  const question = {
    confirmTitle: '立即更新',
    confirmText: '此功能由較新版本的Dovrin所支援，請更新以使用此功能',
    confirmButton: '立即更新',
    cancelButton: '暫時不用',
  }
  if (await $confirm(question)) openStorePage()
}

export const $plusPayNotSupportTabletAlert = () => alertAndWait(t('PlusPay.NotSupportTabletAlert'))

/** Asks for an app store review, at random in four of nine calls, but never during an alarm. */
export async function $showAppReview() {
  const { mayInterrupt } = await import('../notices/interruptions')
  if ($getRandomInt(1, 10) > 5 && mayInterrupt() && !(await requestReview())) openStorePage()
}
