import { onScopeDispose, ref, type Ref } from 'vue'
import { ApiFailure, errorCode, isRefusal, LostWrite } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { t } from '@/i18n/messages'
import { $alert, $disconnectionShowToast, $errorAlert } from '../dialogs/dialogs'
import { reloadToCheck } from '../dialogs/lostResponse'
import { NotSent, whileSending } from '../dialogs/outcomes'
import { whileWaiting } from '../dialogs/whileWaiting'
import { isAlarmOpen } from '../router/frontView'
import { reportIfBug } from './reportIfBug'
import { changes, reloadPages } from './useLoad'

/** A callback that an action may return. It runs once the spinner is gone, and only if the page still exists. */
export type FollowUp = (() => unknown) | undefined

/** `retry` runs the action again, for a handler that ends in `$errorAlert(retry)`. */
type ErrorHandler = (error: unknown, retry: () => unknown) => unknown

/**
 * Handlers by error code (401000) or HTTP status (403). `default` replaces the general error dialog, and `offline` the
 * network toast. `unknown` is for a lost write, and replaces `reloadToCheck`: for a page that is left to look elsewhere,
 * or for a sentence that says more.
 */
export type ErrorHandlers = Record<number, ErrorHandler> & {
  default?: ErrorHandler
  offline?: () => void
  unknown?: () => unknown
}

interface ActionOptions {
  errors?: ErrorHandlers
  /** Shows the spinner, which blocks touches, during the work. */
  spinner?: boolean
  /** Ignores further calls for this many milliseconds after the action has ended. */
  cooldown?: number
  /** The `busy` of another action: only one of the two runs at a time. */
  busy?: Ref<boolean>
}

/** The options for the submit button of a form. */
export const formSubmit = { spinner: true, cooldown: 1000 }

/** The options for a button that toggles or opens something so fast that a double tap would do it twice. */
export const oneTap = { cooldown: 500 }

/**
 * Wraps what a button does over the network. Offline it shows the network toast, a second tap is ignored, and a
 * failure is shown once, in a dialog that can try again. After the component is unmounted, it shows nothing.
 */
export function useAction<A extends unknown[]>(
  work: (...values: A) => Promise<unknown>,
  { errors = {}, spinner = false, cooldown = 0, busy = ref(false) }: ActionOptions = {},
) {
  const store = useAppStore()
  let isUnmounted = false
  onScopeDispose(() => (isUnmounted = true), true)

  const showOffline = () => (errors.offline ?? $disconnectionShowToast)()

  function showError(error: unknown, retry: () => unknown) {
    if (error instanceof LostWrite) return (errors.unknown ?? reloadToCheck)()
    const handler = error instanceof ApiFailure && (errors[errorCode(error) ?? 0] ?? errors[error.status])
    if (handler) return handler(error, retry)
    if (!store.onLineType) return showOffline()
    return errors.default ? errors.default(error, retry) : $errorAlert(retry)
  }

  let cooling: ReturnType<typeof setTimeout> | undefined

  async function run(...values: A) {
    if (busy.value) return
    if (!store.onLineType) return showOffline()
    busy.value = true
    try {
      const followUp = await (spinner ? whileWaiting : whileSending)(work(...values), !isAlarmOpen.value)
      if (!isUnmounted && typeof followUp === 'function') await (followUp as () => unknown)()
    } catch (error) {
      if (error instanceof NotSent) return
      reportIfBug(error)
      if (isRefusal(error)) changes.value++ // somebody else may have done or changed it
      // Not awaited: a dialog's button may run the action again.
      if (!isUnmounted) void showError(error, () => again(...values))
      else if (error instanceof LostWrite) reloadPages()
    } finally {
      if (cooldown) cooling = setTimeout(() => (busy.value = false), cooldown)
      else busy.value = false
    }
  }

  /**
   * For a dialog's "try again": runs it also during the cooldown. A push may have led away from the page while the dialog
   * stayed open. Then nothing is sent, as nobody would hear of the outcome.
   */
  function again(...values: A) {
    if (isUnmounted) return $alert(t('General.PageIsClosed'))
    clearTimeout(cooling)
    busy.value = false
    return run(...values)
  }

  return { busy, run, again }
}
