import { alarmClosed, isAlarmOpen, settledBelowAlarm } from '../router/frontView'
import { $loadingHide, $loadingShow } from './dialogs'

/**
 * Shows the spinner, which blocks touches, until the work settles. An open alarm is covered by nothing: the spinner and the
 * outcome wait until it is closed. Only what was tapped on the alarm's own pages passes `isBelowAlarm: false`.
 */
export async function whileWaiting<T>(work: Promise<T>, isBelowAlarm = true) {
  if (isBelowAlarm && isAlarmOpen.value) {
    work.catch(() => undefined) // it can fail before anybody waits for it
    await alarmClosed()
  }
  $loadingShow()
  try {
    return await (isBelowAlarm ? settledBelowAlarm(work) : work)
  } finally {
    $loadingHide()
  }
}
