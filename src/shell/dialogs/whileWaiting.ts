import { settledBelowAlarm } from '../router/frontView'
import { $loadingHide, $loadingShow } from './dialogs'

/** Shows the spinner, which blocks touches, until the work settles. */
export function whileWaiting<T>(work: Promise<T>) {
  $loadingShow()
  return settledBelowAlarm(work).finally($loadingHide)
}
