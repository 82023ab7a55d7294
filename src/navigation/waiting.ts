import { $loadingHide, $loadingShow } from '@/shell/dialogs'

/** Keeps every touch away until the work is over. */
export function whileWaiting<T>(work: Promise<T>) {
  $loadingShow()
  return work.finally($loadingHide)
}
