import { watch } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import { t } from '@/i18n/messages'
import { reconnections } from '@/ui/status/retryOnReconnect'
import { reloadPages } from '../page/useLoad'
import { alertAndWait, confirmAndWait } from './dialogs'

// For a lost write: the host may have done it, and a second try could do it twice. `text` says what may have happened
// and where to look, if a person, a bank or a machine has a part in it.

/** Offers to look first. `button` names the page to look at. Resolves to whether to open it. */
export const offerToCheck = (button: string, text = t('General.UnconfirmedText')) =>
  confirmAndWait({
    confirmTitle: t('General.UnconfirmedTitle'),
    confirmText: text,
    confirmButton: button,
    cancelButton: t('General.Back'),
  })

/** For when the page that shows the outcome follows anyway. */
export const askToCheck = (text = t('General.UnconfirmedText')) =>
  alertAndWait({ alertTitle: t('General.UnconfirmedTitle'), alertText: text })

/**
 * What `useAction` does by default: reloads the open pages behind the message, again when it is closed, since a slow host
 * may have been at work until then, and when a lost network returns.
 */
export async function reloadToCheck(text?: string) {
  reloadPages()
  const stop = watch(reconnections, reloadPages, { once: true })
  await askToCheck(text)
  reloadPages()
  if (useAppStore().onLineType) stop()
}
