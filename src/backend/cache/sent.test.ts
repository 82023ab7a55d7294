/*
 * Checks how requests noted in the storage are shared between tabs, ordered, reported as
 * interrupted and expired. A tab is played by a fresh copy of the module, so that only
 * localStorage, events and locks connect two of them. The clock is fake and moves only when a test
 * advances it.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { computed } from 'vue'

const day = 86_400_000

/** Each has its own copy of the module, and they share the storage. */
async function openTab() {
  vi.resetModules()
  return import('./sent')
}

beforeEach(() => {
  localStorage.clear()
  vi.useFakeTimers({ now: new Date(2026, 2, 10, 12) })
  return () => {
    vi.useRealTimers()
    vi.unstubAllGlobals()
  }
})

it('shows a bill as being booked once another tab has paid it', async () => {
  const [tab, otherTab] = [await openTab(), await openTab()]
  const isPending = computed(() => tab.isBeingBooked('bill 1'))
  expect(isPending.value).toBe(false)
  const key = otherTab.noteSent({ subjects: ['bill 1'], way: 'card' })
  otherTab.keepPaid(key, true)
  // Browsers raise this event in the other tabs only; here both share a window, so it is raised by
  // hand. Without it the computed value would stay at its cached false.
  dispatchEvent(new StorageEvent('storage', { key: `sentRequest-${key}` }))
  expect(isPending.value).toBe(true)
})

it('lists what was sent again as the latest', async () => {
  const { noteSent, sentAbout } = await openTab()
  const subjects = ['bill 1']
  const first = noteSent({ subjects })
  vi.advanceTimersByTime(1000)
  const second = noteSent({ subjects })
  vi.advanceTimersByTime(1000)
  // The same key replaces the first entry and renews its `sentAt`: it is now at 2000 ms, after the
  // second at 1000 ms.
  noteSent({ subjects }, first)
  expect(sentAbout(subjects).map(({ key }) => key)).toEqual([second, first])
})

it('calls nothing interrupted that another tab is still sending', async () => {
  const held = new Set<string>()
  // Must come before the tabs open, as the module reads `navigator.locks` once, when it loads.
  vi.stubGlobal('navigator', {
    locks: {
      request: (name: string, work: () => Promise<unknown>) => {
        held.add(name)
        return work().finally(() => held.delete(name))
      },
      query: () => Promise.resolve({ held: [...held].map((name) => ({ name })) }),
    },
  })
  const [tab, otherTab] = [await openTab(), await openTab()]
  const key = otherTab.noteSent({ subjects: ['bill 1'], notice: { title: '管理費', text: '' } })
  let end = () => {}
  const sending = otherTab.untilEnded(key, () => new Promise<void>((resolve) => (end = resolve)))
  expect(await tab.interruptedRequests()).toEqual([])
  end()
  await sending
  expect(await tab.interruptedRequests()).toHaveLength(1)
})

it('forgets what is older than a day, and leaves the rest in the storage', async () => {
  const { deleteExpired, noteSent, sentAbout } = await openTab()
  noteSent({ subjects: ['order 1'] })
  // `until` now equals the present time, which already counts as expired. `sentAbout` just skips
  // the entry; `deleteExpired` removes it.
  vi.advanceTimersByTime(day)
  const key = noteSent({ subjects: ['order 1'] })
  expect(sentAbout(['order 1'])).toHaveLength(1)
  deleteExpired()
  expect(Object.keys(localStorage)).toEqual([`sentRequest-${key}`])
})
