/*
 * Drives `useLoad` and `onReloadPages` through requests that the tests mostly settle by hand, and
 * checks which answer or failure reaches the page. `calls` lists the requests in the order they
 * were sent, so an index names one and the length counts them. Outside a component, the loaders
 * count as in front from the start; `openPage` mounts one that page events can cover and bring
 * back. The online state and the language are shared between tests, so a test that changes one
 * sets it back.
 */
import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { effectScope, h, nextTick, ref } from 'vue'
import { writes } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { switchLanguage } from '@/i18n/messages'
import { reconnections } from '@/ui/status/retryOnReconnect'
import { changes, onReloadPages, reloadPages, useLoad } from './useLoad'

/** A fake server whose requests the test resolves manually, in any order. */
function server() {
  const calls: { answer: (text: string) => void; fail: () => void }[] = []
  const read = () =>
    new Promise<string>((answer, reject) => calls.push({ answer, fail: () => reject(new Error('no answer')) }))
  return { calls, read }
}

it('shows the latest answer only, whatever order they come in', async () => {
  const { calls, read } = server()
  const { data, waiting, load } = useLoad(read, '')
  void load()
  // `send` raises `latest` twice, in `cancel` and in `request`, so the first request has number 2
  // and this one 4. When 'old' arrives, 2 is no longer the latest and the answer is dropped.
  calls[1]?.answer('new')
  await flushPromises()
  calls[0]?.answer('old')
  await flushPromises()
  expect([data.value, waiting.value]).toEqual(['new', false])
})

it('waits for the latest answer while an older one comes in', async () => {
  const { calls, read } = server()
  const { waiting, load } = useLoad(read, '')
  void load()
  calls[0]?.answer('old')
  await flushPromises()
  expect(waiting.value).toBe(true)
})

it('counts a reading that breaks before anything was sent as failed', async () => {
  // This throws before there is any promise, but inside the `try` of `request`, so it ends the
  // wait just as a rejected request does.
  const { waiting, failure } = useLoad((): Promise<string> => {
    throw new Error('no community')
  }, '')
  await flushPromises()
  expect([waiting.value, failure.value]).toEqual([false, 'failed'])
})

it('keeps what it has when a later reading fails, and says why', async () => {
  const { calls, read } = server()
  const { data, failure, load } = useLoad(read, '')
  calls[0]?.answer('first')
  await flushPromises()
  void load()
  calls[1]?.fail()
  await flushPromises()
  expect([data.value, failure.value]).toEqual(['first', 'failed'])

  useAppStore().onLineType = 0
  void load()
  calls[2]?.fail()
  await flushPromises()
  expect(failure.value).toBe('offline')

  useAppStore().onLineType = 1
  void load()
  expect(failure.value).toBe(null)
  calls[3]?.answer('again')
  await flushPromises()
  expect([data.value, failure.value]).toEqual(['again', null])
})

it('reads anew for a decision, which an earlier answer does not undo, and rejects if that fails', async () => {
  const { calls, read } = server()
  const { data, readNow } = useLoad(read, '')
  const decision = readNow()
  // `readNow` has sent the second request. Its answer calls `cancel`, which makes the first
  // request outdated although that is still under way.
  calls[1]?.answer('now')
  expect(await decision).toBe('now')
  calls[0]?.answer('old')
  await flushPromises()
  expect(data.value).toBe('now')
  const next = readNow()
  calls[2]?.fail()
  await expect(next).rejects.toThrow('no answer')
  expect(data.value).toBe('now')
})

it('reads once more if the network returned before the request failed', async () => {
  const { calls, read } = server()
  const { waiting, failure } = useLoad(read, '')
  reconnections.value++
  calls[0]?.fail()
  await flushPromises()
  expect([calls.length, waiting.value, failure.value]).toEqual([2, true, null])
  // This request noted the new count of reconnections, so its failure stands. Sending it also
  // cleared `isOutdated`, so no third reading follows once `waiting` is false.
  calls[1]?.fail()
  await flushPromises()
  expect([calls.length, waiting.value, failure.value]).toEqual([2, false, 'failed'])
})

it("never shows the old community's data after a switch, and reads nothing before the first load", async () => {
  const { calls, read } = server()
  const community = ref('selected')
  const { data, waiting, error, load } = useLoad(read, '', { immediate: false, key: () => [community.value] })
  community.value = 'from the route'
  await flushPromises()
  expect([calls.length, waiting.value]).toEqual([0, true])
  void load()
  calls[0]?.answer('bills')
  await flushPromises()
  expect(data.value).toBe('bills')

  community.value = 'another'
  await flushPromises()
  calls[1]?.fail()
  await flushPromises()
  expect([calls.length, data.value, error.value]).toEqual([2, '', new Error('no answer')])

  community.value = 'a third'
  // `load` records the new key at once, so the watcher of the key finds nothing left to do: 3
  // requests, not 4.
  void load()
  await flushPromises()
  expect(calls).toHaveLength(3)
})

it('reads again after a change of language', async () => {
  const { calls, read } = server()
  useLoad(read, '')
  await switchLanguage('en')
  await flushPromises()
  expect(calls.length).toBe(2)
  await switchLanguage('zhTW')
})

it('reports only the latest failure, and none after unmounting', async () => {
  const { calls, read } = server()
  const onError = vi.fn()
  const page = effectScope()
  const loading = page.run(() => useLoad(read, '', { onError }))
  void loading?.load()
  calls[0]?.fail()
  calls[1]?.fail()
  await flushPromises()
  void loading?.reload() // a dialog may be open
  // `reload` hands an empty function to `send`, because leaving the argument out would bring back
  // `onError` by default. Of the four failures only the second is reported: the first is outdated,
  // and the fourth comes after the scope has ended.
  calls[2]?.fail()
  await flushPromises()
  void loading?.load()
  page.stop()
  calls[3]?.fail()
  await flushPromises()
  expect(onError).toHaveBeenCalledOnce()
})

/** A page that shows what the server says, with a way to cover it and to come back. */
function openPage() {
  const { calls, read } = server()
  let list!: ReturnType<typeof useLoad<string>>
  const setup = () => (list = useLoad(read, ''))
  // With `page-current`, the page counts as current from mounting on, without an `afterin` event.
  const wrapper = mount({ setup, render: () => h('div', { class: 'page page-current' }) })
  const raise = (event: string) => wrapper.element.dispatchEvent(new Event(event))
  async function answer(text: string) {
    calls.at(-1)?.answer(text)
    await flushPromises()
  }
  return { calls, list, answer, cover: () => raise('page:beforeout'), comeBack: () => raise('page:afterin') }
}

it.each([
  ['a push or a return of the app', () => changes.value++],
  ['a return of the network', () => reconnections.value++],
  ['a lost write', reloadPages],
])('reads what is in front again after %s, unnoticed, and what is covered once it is in front', async (_, happen) => {
  const { calls, list, answer, cover, comeBack } = openPage()
  happen() // the answer that is on its way may be older
  await answer('first')
  expect([calls.length, list.waiting.value, list.data.value]).toEqual([2, false, 'first'])
  await answer('second')
  expect(list.data.value).toBe('second')

  cover()
  happen()
  // Two changes under cover set the same flag, so the return leads to one reading, the third.
  happen()
  await flushPromises()
  expect(calls.length).toBe(2)
  comeBack()
  await flushPromises()
  // The third reading started with 'second' on show. Its answer finds other data, is dropped and
  // starts the fourth, which compares with 'changed here' and may replace it.
  list.data.value = 'changed here'
  await answer('older than that')
  await answer('newest')
  expect([calls.length, list.data.value]).toEqual([4, 'newest'])
})

it('fails at once offline, whatever an earlier request brings', async ({ onTestFinished }) => {
  const { calls, read } = server()
  const { data, waiting, failure, failIfOffline } = useLoad(read, '')
  expect(failIfOffline()).toBe(false)
  useAppStore().onLineType = 0
  onTestFinished(() => void (useAppStore().onLineType = 1))
  expect(failIfOffline()).toBe(true)
  calls[0]?.answer('late')
  await flushPromises()
  expect([data.value, waiting.value, failure.value]).toEqual(['', false, 'offline'])
})

it('leaves the page as it is if what it reads again is the same', async () => {
  const { data, refresh } = useLoad(() => Promise.resolve([{ id: 1 }]), [])
  await flushPromises()
  const shown = data.value
  await refresh()
  // Each reading builds a new array, so the same reference proves that nothing was assigned and no
  // watcher of `data` had to run.
  expect(data.value).toBe(shown)
})

it('has other readers read again after each change', async () => {
  const read = vi.fn()
  onReloadPages(read)
  // Twice, because the watcher acts only when its condition turns true: `read` has to lower
  // `isOutdated` before the next change can count.
  for (const times of [1, 2]) {
    changes.value++
    await flushPromises()
    expect(read).toHaveBeenCalledTimes(times)
  }
})

it('reads again on the way back only if something was written while the page was covered', async ({
  onTestFinished,
}) => {
  const read = vi.fn(() => Promise.resolve('rows'))
  const page = mount({ setup: () => (useLoad(read, ''), () => h('div', { class: 'page' })) })
  onTestFinished(() => page.unmount())
  async function pass(...events: string[]) {
    for (const name of events) page.element.dispatchEvent(new Event(`page:${name}`))
    await flushPromises()
  }
  await pass('beforein', 'afterin')
  writes.value++ // by the page itself
  await pass('beforeout', 'beforein', 'afterin')
  expect(read).toHaveBeenCalledOnce()
  await pass('beforeout')
  writes.value++
  await pass()
  expect(read).toHaveBeenCalledOnce()
  // `pageBeforeIn` reads while the page slides in and lowers the flag, so `afterin` finds nothing
  // to do.
  await pass('beforein')
  expect(read).toHaveBeenCalledTimes(2)
  await pass('afterin')
  expect(read).toHaveBeenCalledTimes(2)
})

it('reads unasked once more after some seconds, before it reports a failure', async () => {
  const { calls, list, answer } = openPage()
  await answer('first')
  vi.useFakeTimers()
  changes.value++
  await nextTick()
  calls.at(-1)?.fail()
  // `readTwice` sleeps 4000 ms before its second try, so 6000 ms are enough for the third request:
  // the first load, the refresh and its repetition.
  await vi.advanceTimersByTimeAsync(6000)
  vi.useRealTimers()
  expect([calls.length, list.failure.value]).toEqual([3, null])
  await answer('second')
  expect(list.data.value).toBe('second')
})

it('shows no failure of what it reads unasked while offline, and reads it once the network is back', async () => {
  const { calls, list, answer } = openPage()
  await answer('first')
  vi.useFakeTimers()
  useAppStore().onLineType = 0
  changes.value++
  await nextTick()
  calls[1]?.fail()
  await vi.advanceTimersByTimeAsync(6000)
  // The second try fails too, but a quiet request returns before it sets `failure` while
  // `onLineType` is 0.
  calls[2]?.fail()
  await vi.advanceTimersByTimeAsync(0)
  vi.useRealTimers()
  expect([calls.length, list.failure.value, list.data.value]).toEqual([3, null, 'first'])

  useAppStore().onLineType = 1
  // The flag was lowered when the failed reading began, so it takes this new count to have the
  // data read again.
  reconnections.value++
  await flushPromises()
  await answer('second')
  expect(list.data.value).toBe('second')
})
