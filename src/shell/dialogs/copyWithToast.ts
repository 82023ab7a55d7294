import { copyText } from '@/device/clipboard'
import { t } from '@/i18n/messages'
import { $errorAlert, $showToast } from './dialogs'

/** Copies a text and confirms it, or shows the general error message. */
export async function copyWithToast(text: string, toast = t('General.CopyToClipboard')) {
  if (await copyText(text)) $showToast(toast)
  else void $errorAlert(() => copyWithToast(text, toast))
}
