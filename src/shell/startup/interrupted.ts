import { deleteExpired, interruptedRequests, keepSent } from '@/backend/cache/sent'
import { t } from '@/i18n/messages'
import { $confirm, alertAndWait } from '../dialogs/dialogs'
import { alarmClosed } from '../router/frontView'
import { openInMainView } from '../router/screens'
import { openPageByText } from '../router/views'

async function tell() {
  deleteExpired()
  for (const { key, notice } of await interruptedRequests()) {
    const { title, text, page } = notice
    await alarmClosed() // a locker may stand open, and the notices of alarms lie above dialogs
    if (!page) {
      if (await alertAndWait({ alertTitle: title, alertText: text })) keepSent(key)
      continue
    }
    const question = {
      confirmTitle: title,
      confirmText: text,
      confirmButton: t('General.Look'),
      cancelButton: t('General.Close'),
      staysOpen: true,
    }
    const wantsToLook = await $confirm(question)
    if (wantsToLook !== undefined) keepSent(key)
    if (wantsToLook) await openInMainView(() => openPageByText(page.name, page.params), { isInterruption: true })
  }
}

let telling = Promise.resolve()

/** Tells what was being sent when the app ended, and offers to see what became of it. A member is told after signing in. */
export const tellInterrupted = () => (telling = telling.then(tell, tell))
