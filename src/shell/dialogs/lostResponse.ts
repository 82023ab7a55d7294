import { watch } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import { t } from '@/i18n/messages'
import { reconnections } from '@/ui/status/retryOnReconnect'
import { alertAndWait, confirmAndWait } from './dialogs'

// For `errors.unknown` of `useAction`: the server may have done it, and a second try could do it twice.

/** Offers to look first. `button` names the page to look at. Resolves to whether to open it. */
export const offerToCheck = (button: string) =>
  confirmAndWait({
    confirmTitle: t('General.UnconfirmedTitle'),
    confirmText: t('General.UnconfirmedText'),
    confirmButton: button,
    cancelButton: t('General.Back'),
  })

/** For when the page that shows the outcome follows anyway. */
export const askToCheck = () =>
  alertAndWait({ alertTitle: t('General.UnconfirmedTitle'), alertText: t('General.UnconfirmedText') })

/** For a page that shows the outcome itself: reloads it behind the message, and again when a lost network returns. */
export async function reloadToCheck(reload: () => unknown) {
  void reload()
  const stop = watch(reconnections, () => reload(), { once: true })
  await askToCheck()
  if (useAppStore().onLineType) stop()
}
