import { getCurrentInstance, nextTick, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { $sleep, isSameContent } from '@/base/data'
import { writes } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { language } from '@/i18n/messages'
import { reconnections } from '@/ui/status/retryOnReconnect'
import { reportIfBug } from './reportIfBug'
import { usePageEvents } from './usePageEvents'

export type Failure = 'offline' | 'failed'

export interface LoadOptions {
  /** With false, nothing is read until the first call of `load`. `waiting` is true until then. */
  immediate?: boolean
  /** What the data depends on (community, tab, filters). When it changes, the data is cleared and read again. */
  key?: () => unknown
  /** Called when the latest request fails, for a page that shows a message or goes back. */
  onError?: (error: unknown) => unknown
  /** With false, it is only read when the page asks, because reading creates something or refills a form. */
  reloads?: boolean
}

/** After the app has returned, a phone's radio may need these milliseconds to wake. */
const timeToWake = 4000

async function readTwice<T>(read: () => Promise<T>, isWanted: () => boolean) {
  try {
    return await read()
  } catch (failure) {
    await $sleep(timeToWake)
    if (!isWanted()) throw failure
    return read()
  }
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

  async function request<T>(
    read: (isLatest: () => boolean) => Promise<T>,
    onAnswer: (answer: T) => void,
    { onFailure, isQuiet = false }: { onFailure?: LoadOptions['onError']; isQuiet?: boolean } = {},
  ): Promise<void> {
    const number = ++latest
    const isLatest = () => number === latest && !isUnmounted
    const connection = reconnections.value
    try {
      const answer = await read(isLatest)
      if (!isLatest()) return
      failure.value = error.value = null
      onAnswer(answer)
    } catch (thrown) {
      reportIfBug(thrown)
      if (!isLatest()) return
      // Sent without a network that has returned since.
      if (connection !== reconnections.value) return await request(read, onAnswer, { onFailure, isQuiet })
      if (isQuiet && !useAppStore().onLineType) return
      error.value = thrown
      failure.value = useAppStore().onLineType ? 'failed' : 'offline'
      void onFailure?.(thrown)
    } finally {
      if (isLatest()) waiting.value = false
    }
  }

  function send<T>(read: () => Promise<T>, onAnswer: (answer: T) => void, onFailure: LoadOptions['onError'] = onError) {
    cancel()
    waiting.value = true
    return request(read, onAnswer, { onFailure })
  }

  /**
   * For what nobody has asked for: without `waiting` and `onError`, and a failure shows once a second try has failed. None
   * shows while offline, since the app has told of the network already.
   */
  const sendQuietly = <T>(read: () => Promise<T>, onAnswer: (answer: T) => void) =>
    request((isLatest) => readTwice(read, isLatest), onAnswer, { isQuiet: true })

  /** While offline, fails at once, without a request or `onError`, and returns true. */
  function failIfOffline() {
    if (useAppStore().onLineType) return false
    cancel()
    failure.value = 'offline'
    return true
  }

  return { waiting, failure, error, send, sendQuietly, cancel, failIfOffline }
}

/** Raise it when something outside the pages may have changed what they show: a push, or whatever a return follows. */
export const changes = ref(0)

/** Counts the writes that may have been carried out. */
export const doubts = ref(0)

/** Reads again what the open pages show, because a write may have changed it. */
export function reloadPages() {
  doubts.value++
}

/**
 * For what is loaded without `useLoad`: calls `reload` when it may be outdated, because the app or the network has
 * returned, a push has come, a response was lost or another page has written something. This waits until the page is in
 * front and `isIdle`.
 *
 * Returns whether it is outdated. Set that to false when the page reads by itself, and to true to have it read.
 */
export function onReloadPages(reload: () => unknown, isIdle = () => true) {
  const isOutdated = ref(false)
  const read = () => {
    isOutdated.value = false
    void reload()
  }
  // While the page slides back in, unless it reads by itself then.
  const pageBeforeIn = () => nextTick(() => isOutdated.value && isIdle() && read())
  const isInFront = getCurrentInstance() ? usePageEvents({ pageBeforeIn }).isInFront : ref(true)
  watch([changes, doubts, reconnections], () => (isOutdated.value = true), { flush: 'sync' })
  watch(writes, () => (isOutdated.value ||= !isInFront.value), { flush: 'sync' })
  watch(
    () => isOutdated.value && isInFront.value && isIdle(),
    (isDue) => isDue && read(),
    { flush: 'post' }, // after the page's own watchers, which may read it
  )
  return isOutdated
}

/**
 * Loads a page's data, and again, unnoticed, whenever it may be outdated. Only the latest answer counts, and a failed
 * reading keeps the data. `load` never rejects. `reload` does the same without `onError`, for when a dialog may be open,
 * and `refresh` unnoticed. These two pass true to `read`. Whoever knows that it has changed sets `isOutdated`: it is read as
 * soon as the page is in front.
 */
export function useLoad<T>(
  read: (isReload: boolean) => Promise<T>,
  initial: T,
  { immediate = true, key, onError, reloads = true }: LoadOptions = {},
) {
  const data = shallowRef(initial)
  const { waiting, failure, error, send, sendQuietly, cancel, failIfOffline } = useLatestRequest(onError)
  // What was read may hold texts of the app's language.
  const currentKey = () => JSON.stringify([language.value, key?.()])
  let loadedKey: string | undefined

  const isOutdated = reloads ? onReloadPages(refresh, () => !waiting.value) : ref(false)

  function readFor(isReload: boolean) {
    isOutdated.value = false
    return read(isReload)
  }

  function request(isReload = false) {
    if (loadedKey !== currentKey()) data.value = initial
    loadedKey = currentKey()
    return send(
      () => readFor(isReload),
      (answer) => (data.value = answer),
      isReload ? () => {} : onError,
    )
  }
  const load = () => request()
  const reload = () => request(true)

  function refresh(): Promise<void> {
    const shown = data.value
    return sendQuietly(
      () => readFor(true),
      (answer) => {
        if (data.value !== shown)
          void refresh() // the page has changed it meanwhile
        else if (!isSameContent(answer, shown)) data.value = answer // or whatever follows the data would run again
      },
    )
  }

  /** For a decision that needs the host's present state: shows it, too. Unlike the others, it rejects if that fails. */
  async function readNow() {
    const answer = await readFor(true)
    cancel() // what was asked for earlier is older
    return (data.value = answer)
  }

  watch(currentKey, (newKey) => loadedKey !== undefined && loadedKey !== newKey && load())
  if (immediate) void load()
  else waiting.value = true

  return { data, waiting, failure, error, isOutdated, load, reload, refresh, readNow, failIfOffline }
}
