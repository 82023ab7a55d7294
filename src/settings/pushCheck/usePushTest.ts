/*
 * Requests a test push and looks once a second whether its token has arrived. After seven seconds
 * without one it restarts the push plugin, and the new registration starts a repair that runs
 * beside the waiting loop and may request another push. Both share `test` and `progress`. Each run
 * has its own AbortController, whose signal stops the run and releases the plugin.
 */
import { onScopeDispose, ref } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { $sleep } from '@/base/data'
import { isPageIn } from '@/base/pagePaths'
import { deviceNotificationCheck } from '@/backend/endpoints/devices'
import { askHost, dataOf } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { succeeded } from '@/device/platform'
import { concludeTest, nextTestPush } from '@/navigation/push/deliveryCheck'
import { askToSignIn, registerAfresh, sendPushToken } from '@/navigation/push/renewal'
import { restartPushPlugin } from '@/navigation/push/setUp'
import { $disconnectionShowToast, $errorAlert } from '@/shell/dialogs/dialogs'
import { quietMoment } from '@/shell/notices/interruptions'

/** In percent: requested, waiting, repairing, waiting again, finished. */
export type Progress = 0 | 25 | 50 | 75 | 100

/**
 * Both count the loop's seconds, which start once the first request has been answered.
 */
const repairAfter = 7
const giveUpAfter = 20

const isResultRead = () => !isPageIn(useAppStore().viewName, ['notificationCheck', 'notificationDesc'])

/** Waits for a test push, repairs the registration if none comes, and passes the result to `onResult`. */
export function usePushTest(onResult: (result: 'success' | 'fail') => unknown) {
  /** Null while no test runs. */
  const progress = ref<Progress | null>(null)
  let current: AbortController | undefined

  async function runTest(signal: AbortSignal) {
    const test: { Token: string; ValidToken?: string } = { Token: '' }
    const isCancelled = () => signal.aborted
    // At 100 the result is settled, so a repair still under way mustn't set the progress back to
    // 75 or request another push.
    const isOver = () => isCancelled() || progress.value === 100

    const requestPush = async () => (test.Token = dataOf(await deviceNotificationCheck()))

    async function testAgain() {
      if (isOver()) return
      progress.value = 75
      await requestPush()
    }

    /** Only a refusal is a reason to register afresh, which ends the member's session. The test tells the rest. */
    const isRefused = (request: Promise<unknown>) =>
      askHost(request, { yes: () => false, no: () => true, unknown: () => false })

    async function repair(registrationId: string) {
      // Goes on if the host refuses the new token or, failing that, the second push. If it refuses
      // neither, the repair is done.
      if (!(await isRefused(sendPushToken(registrationId))) && !(await isRefused(testAgain()))) return
      if (isOver()) return
      // Not awaited: the test goes on, and the sign-in question waits until the member has left
      // the result.
      if (await registerAfresh(registrationId)) void quietMoment(isResultRead).then(askToSignIn)
      await $sleep(2000)
      await testAgain()
    }

    // Listens before the request, so that a quick push isn't missed. It isn't awaited, as the push
    // may never come.
    void nextTestPush().then((token) => (test.ValidToken = token))
    await requestPush()
    // `cancel` has already set the progress to null; going on would make the test look as if it
    // were running.
    if (isCancelled()) return
    progress.value = 25
    for (let seconds = 1; seconds <= giveUpAfter; seconds++) {
      await $sleep(1000)
      if (isCancelled()) return
      if (test.ValidToken) break
      // Equality, not a minimum, makes the repair start only once, while the loop counts on to
      // twenty.
      if (seconds !== repairAfter) continue
      progress.value = 50
      const release = restartPushPlugin((registrationId) => succeeded(repair(registrationId)))
      signal.addEventListener('abort', release)
    }
    // Without a network, no push can arrive, whatever the phone's settings are.
    if (!test.ValidToken && !useAppStore().onLineType) throw new Error('The network was lost')
    progress.value = 100
    const isDelivered = concludeTest(test)
    await $sleep(1000)
    if (!isCancelled()) onResult(isDelivered ? 'success' : 'fail')
  }

  function cancel() {
    current?.abort()
    progress.value = null
  }
  // `true` keeps Vue from warning when there is no active scope.
  onScopeDispose(cancel, true)

  async function checkStart() {
    // The progress stays at 100 after a result, so another test needs `cancel` first.
    if (progress.value !== null) return
    if (!useAppStore().onLineType) return $disconnectionShowToast()
    void $firebaseLogEvent('personal', 'my_setting_推播通知檢查')
    // A cancel and a new start may replace `current` during the wait, so each run judges by its
    // own controller.
    const own = (current = new AbortController())
    progress.value = 0
    if (!(await succeeded(runTest(own.signal))) && !own.signal.aborted) {
      progress.value = null
      void $errorAlert(checkStart)
    }
    own.abort() // gives the push registration back to the app
  }

  return { progress, checkStart, cancel }
}
