import { shareContent } from '@/device/sharing/share'
import { t } from '@/i18n/messages'
import { copyWithToast } from './copyWithToast'

/** Opens the share sheet. Where there is none, as in a desktop browser, copies the message and says so. */
export async function shareOrCopy({ text, url }: { text: string; url?: string }) {
  const { outcome } = await shareContent({ text, url })
  if (outcome === 'unavailable') await copyWithToast(url ? `${text}\n${url}` : text, t('General.CopySuccess'))
}
