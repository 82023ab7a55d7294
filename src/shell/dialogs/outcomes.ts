import { $sleep } from '@/base/data'
import { isRequesting } from '@/backend/http'
import { isSpinnerShown } from '@/device/dialogs/spinner'
import { openDialogs } from '@/ui/placeOnTop'
import { isAlarmOpen, settledBelowAlarm } from '../router/frontView'

/** The user was asked, and decided against sending it. `useAction` shows nothing then. */
export class NotSent extends Error {}

let sending = 0

/** For work without a spinner whose outcome the user has to hear. Most of it runs in `useAction`, which calls this. */
export function whileSending<T>(work: Promise<T>, isBelowAlarm = true) {
  sending++
  const sent = work.finally(() => sending--)
  return isBelowAlarm ? settledBelowAlarm(sent) : sent
}

/** For a toast, the next page, or a page that goes back by itself. */
const timeToRead = 1000

/**
 * What waits for the user: dialogs, and the popups and sheets that show a result, such as that of a payment. Pages open
 * below the invitation to upgrade.
 */
const messages = (): Element[] => [
  ...[...openDialogs].filter((dialog) => dialog.matches('.device-modal:not(.upgrade-invitation)')),
  ...document.querySelectorAll('.popup.modal-in, .sheet-modal.modal-in'),
]

/**
 * Resolves once what is being sent has been answered, and the user has heard of it and closed each dialog about it. Work
 * that waits for the user, or for this, sends nothing meanwhile and isn't waited for.
 */
export async function outcomesTold() {
  const earlier = messages()
  await $sleep(0) // what has just been answered is about to be told
  const isTelling = () =>
    isAlarmOpen.value ||
    isSpinnerShown() ||
    (sending > 0 && isRequesting()) ||
    messages().some((dialog) => !earlier.includes(dialog))
  while (isTelling()) {
    while (isTelling()) await $sleep(50)
    await $sleep(timeToRead)
  }
}
