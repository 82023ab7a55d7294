import { watch } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import { t } from '@/i18n/messages'
import { reconnections } from '@/ui/status/retryOnReconnect'
import { reloadPages } from '../page/useLoad'
import { alertAndWait, $confirm } from './dialogs'

// For a lost write: the host may have done it, and a second try could do it twice. `text` says what may have happened
// and where to look, if a person, a bank or a machine has a part in it.

/**
 * Reloads the open pages behind a message, again when it is closed, since a slow host may have been at work until then,
 * and when a lost network returns.
 */
export async function reloadBehind<Answer>(message: Promise<Answer>) {
  reloadPages()
  const stop = watch(reconnections, reloadPages, { once: true })
  const answer = await message
  reloadPages()
  if (useAppStore().onLineType) stop()
  return answer
}

/** For when the page that shows the outcome follows anyway. */
export const askToCheck = (text = t('General.UnconfirmedText')) =>
  alertAndWait({ alertTitle: t('General.UnconfirmedTitle'), alertText: text })

/** What `useAction` does by default. */
export const reloadToCheck = (text?: string) => reloadBehind(askToCheck(text))

/** Offers to look first. `button` names the page to look at. Resolves to whether to open it. */
export const offerToCheck = (button: string, text = t('General.UnconfirmedText')) =>
  reloadBehind(
    $confirm({
      confirmTitle: t('General.UnconfirmedTitle'),
      confirmText: text,
      confirmButton: button,
      cancelButton: t('General.Back'),
    }),
  )
