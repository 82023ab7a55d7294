import { $getRandomInt } from '@/base/data'
import { requestReview } from '@/device/appReview'
import { showAlert, showConfirm } from '@/device/dialogs/dialogs'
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

/** Shows a text, or a record with title and button of its own; `onClose` runs when the user closes it. */
export function $alert(content: string | AlertContent, onClose?: Answer) {
  const { alertTitle, alertText, confirmButton } = typeof content === 'string' ? { alertText: content } : content
  void showAlert({
    title: alertTitle ?? t('General.SystemAlertTitle'),
    message: alertText ?? '',
    button: confirmButton ?? t('General.Ok'),
  }).then(onClose)
}

/** Ends when the function of the chosen button has ended; closing the dialog without a button is a cancel. */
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

let isErrorAlertOpen = false

/** For every failure without a text of its own. Failures that come while it is open show nothing more. */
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

/** Every `$loadingShow` needs its `$loadingHide`, whatever the outcome. */
export const $loadingShow = () => showSpinner()
export const $loadingHide = () => hideSpinner()

/** The answer to a link or page that this version doesn't know. These texts are the same in both languages. */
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

export const $plusPayNotSupportTabletAlert = (onClose?: Answer) => $alert(t('PlusPay.NotSupportTabletAlert'), onClose)

/** Asks for a review in the store, but only now and then: four times in nine. */
export async function $showAppReview() {
  if ($getRandomInt(1, 10) > 5 && !(await requestReview())) openStorePage()
}
