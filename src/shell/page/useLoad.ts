import { onScopeDispose, ref, shallowRef, watch } from 'vue'
import { isRefusal } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { language } from '@/i18n/messages'
import { reconnections } from '@/ui/status/retryOnReconnect'
import { reportIfBug } from './reportIfBug'

export type Failure = 'offline' | 'failed'

export interface LoadOptions {
  /** With false, nothing is read until the first call of `load`. `waiting` is true until then. */
  immediate?: boolean
  /** What the data depends on (community, tab, filters). When it changes, the data is cleared and read again. */
  key?: () => unknown
  /** Called when the latest request fails, for a page that shows a message or goes back. */
  onError?: (error: unknown) => unknown
  /** With false, `reloadPages` leaves it alone, because reading creates something or refills a form. */
  reloads?: boolean
}

/** The state of a request. Only the latest one counts, and none after `cancel` or after unmounting. */
export function useLatestRequest(onError?: LoadOptions['onError']) {
  const waiting = ref(false)
  const failure = ref<Failure | null>(null)
  const error = shallowRef<unknown>(null)
  let latest = 0
  let isUnmounted = false
  onScopeDispose(() => (isUnmounted = true), true)

  function cancel() {
    latest++
    waiting.value = false
    failure.value = error.value = null
  }

  async function send<T>(
    read: () => Promise<T>,
    onAnswer: (answer: T) => void,
    onFailure: LoadOptions['onError'] = onError,
  ): Promise<void> {
    if (isUnmounted) return
    cancel()
    const request = latest
    const isLatest = () => request === latest && !isUnmounted
    waiting.value = true
    const connection = reconnections.value
    try {
      const answer = await read()
      if (isLatest()) onAnswer(answer)
    } catch (thrown) {
      reportIfBug(thrown)
      if (!isLatest()) return
      // Sent without a network that has returned since.
      if (connection !== reconnections.value && !isRefusal(thrown)) return await send(read, onAnswer, onFailure)
      error.value = thrown
      failure.value = useAppStore().onLineType ? 'failed' : 'offline'
      void onFailure?.(thrown)
    } finally {
      if (isLatest()) waiting.value = false
    }
  }

  /** While offline, fails at once, without a request or `onError`, and returns true. */
  function failIfOffline() {
    if (useAppStore().onLineType) return false
    cancel()
    failure.value = 'offline'
    return true
  }

  return { waiting, failure, error, send, cancel, failIfOffline }
}

const reloads = ref(0)

/** Reads again what the open pages show, because a write may have changed it. A failure only adds the retry line. */
export function reloadPages() {
  reloads.value++
}

/** For what is loaded without `useLoad`. */
export const onReloadPages = (reload: () => unknown) => watch(reloads, () => void reload())

/**
 * Loads a page's data. Only the latest answer counts, and a failed reload keeps the data. `load` never rejects. `reload`
 * does the same without `onError`, for when a dialog may be open; it passes true to `read`.
 */
export function useLoad<T>(
  read: (isReload: boolean) => Promise<T>,
  initial: T,
  { immediate = true, key, onError, reloads = true }: LoadOptions = {},
) {
  const data = shallowRef(initial)
  const { waiting, failure, error, send, cancel, failIfOffline } = useLatestRequest(onError)
  // What was read may hold texts of the app's language.
  const currentKey = () => JSON.stringify([language.value, key?.()])
  let loadedKey: string | undefined

  function request(isReload = false) {
    if (loadedKey !== currentKey()) data.value = initial
    loadedKey = currentKey()
    return send(
      () => read(isReload),
      (answer) => (data.value = answer),
      isReload ? () => {} : onError,
    )
  }
  const load = () => request()
  const reload = () => request(true)

  /** For a decision that needs the host's present state: shows it, too. Unlike the others, it rejects if that fails. */
  async function readNow() {
    cancel()
    const answer = await read(true)
    cancel() // what was asked for earlier is older
    return (data.value = answer)
  }

  watch(currentKey, (newKey) => loadedKey !== undefined && loadedKey !== newKey && load())
  if (reloads) onReloadPages(() => loadedKey !== undefined && reload())
  if (immediate) void load()
  else waiting.value = true

  return { data, waiting, failure, error, load, reload, readNow, failIfOffline }
}
