import { $getRandomInt } from '@/base/data'
import { requestReview } from '@/device/appReview'
import { showAlert, showChoices, showConfirm } from '@/device/dialogs/dialogs'
import { openStorePage } from '@/device/openAddress'
import { hideSpinner, showSpinner } from '@/device/dialogs/spinner'
import { showToast } from '@/device/dialogs/toast'
import { t } from '@/i18n/messages'

type Answer = () => unknown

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
}

/** Shows an alert. Pass an object to set its title or button. `onClose` runs when the user closes it. */
export function $alert(content: string | AlertContent, onClose?: Answer) {
  const { alertTitle, alertText, confirmButton } = typeof content === 'string' ? { alertText: content } : content
  void showAlert({
    title: alertTitle ?? t('General.SystemAlertTitle'),
    message: alertText ?? '',
    button: confirmButton ?? t('General.Ok'),
  }).then(onClose)
}

/** Resolves after the chosen callback has finished. Dismissing the dialog counts as cancel. */
export async function $confirm(content: string | ConfirmContent, onOk?: Answer, onCancel?: Answer) {
  const { confirmTitle, confirmText, confirmButton, cancelButton } =
    typeof content === 'string' ? { confirmText: content } : content
  const button = await showConfirm({
    title: confirmTitle ?? t('General.SystemAlertTitle'),
    message: confirmText ?? '',
    ok: confirmButton ?? t('General.Ok'),
    cancel: cancelButton ?? t('General.Cancel'),
  })
  await (button === 1 ? onOk : onCancel)?.()
}

/** Asks with staying as the primary button. Only the other button runs `onLeave`; dismissing the dialog stays too. */
export async function $confirmToStay(
  { title, text, stay, leave }: { title: string; text: string; stay: string; leave: string },
  onLeave: Answer,
) {
  if ((await showChoices({ title, message: text, buttons: [leave, stay] })) === leave) await onLeave()
}

let isErrorAlertOpen = false

/** The generic error dialog. Further calls while it is open are ignored. */
export async function $errorAlert() {
  if (isErrorAlertOpen) return
  isErrorAlertOpen = true
  await showAlert({
    title: t('General.ErrorTitle'),
    message: t('General.ErrorMessage'),
    button: t('General.ErrorButton'),
  })
  isErrorAlertOpen = false
}

export function $showToast(message: string, onHidden?: Answer, onFailure?: Answer) {
  void showToast(message).then(onHidden, onFailure)
}

export const $disconnectionShowToast = () => $showToast(t('General.NetworkError'))

/** Shows the blocking spinner. Pair every call with `$loadingHide`, on failure too, or use `whileWaiting`. */
export const $loadingShow = () => showSpinner()
export const $loadingHide = () => hideSpinner()

/** Offers an app update, for a link or page that this version doesn't know. The texts are Chinese in both languages. */
export const $appUpdateConfirm = () =>
  $confirm(
    {
      confirmTitle: '立即更新',
      confirmText: '此功能由較新版本的Dovrin所支援，請更新以使用此功能',
      confirmButton: '立即更新',
      cancelButton: '暫時不用',
    },
    openStorePage,
  )

/** @public */
export const $plusPayNotSupportTabletAlert = (onClose?: Answer) => $alert(t('PlusPay.NotSupportTabletAlert'), onClose)

/**
 * Asks for an app store review, at random in four of nine calls.
 * @public
 */
export async function $showAppReview() {
  if ($getRandomInt(1, 10) > 5 && !(await requestReview())) openStorePage()
}
