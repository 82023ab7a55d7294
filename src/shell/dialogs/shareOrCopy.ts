import { copyText } from '@/device/clipboard'
import { shareContent } from '@/device/sharing/share'
import { t } from '@/i18n/messages'
import { $showToast } from './dialogs'

/** Opens the share sheet. Where there is none, as in a desktop browser, copies the message and says so. */
export async function shareOrCopy({ text, url }: { text: string; url: string }) {
  const { outcome } = await shareContent({ text, url })
  if (outcome === 'unavailable' && (await copyText(`${text}\n${url}`))) $showToast(t('General.CopySuccess'))
}
