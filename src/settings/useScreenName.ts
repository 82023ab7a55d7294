import { $firebaseSetCurrentScreen } from '@/base/analytics'
import { usePageEvents } from '@/shell/page/usePageEvents'

/** Reports the page to analytics each time it comes into view. */
export const useScreenName = (name: string) =>
  void usePageEvents({ pageBeforeIn: () => $firebaseSetCurrentScreen(name) })
