/*
 * Mounts the notice strip with the real advertising store, and checks what it shows and which
 * views it logs. The mocked request answers by writing to that store, as `showStrip` sets up, and
 * timeouts run on a fake clock. The store and `isInFront` are shared by the tests, so `beforeEach`
 * resets the store, and `stayAway` ends with the page in front again.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { nextTick, ref } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { $getLocalStorageControl } from '@/base/deviceRecord'
import { appUserGetAd } from '@/backend/endpoints/ads'
import { useAdvertisingStore } from '@/backend/store/advertising'
import AdNotices from './AdNotices.vue'

const isInFront = ref(true)
// Vitest moves this call above the imports. That works because `isInFront` is read only when a
// component calls usePageEvents. The mock ignores the pageAfterOut handler, so only the timer
// turns the notices here.
vi.mock('@/shell/page/usePageEvents', () => ({ usePageEvents: () => ({ isInFront }) }))
vi.mock('@/base/analytics')
vi.mock('@/base/deviceRecord')
vi.mock('@/backend/endpoints/ads')
enableAutoUnmount(afterEach)

const store = useAdvertisingStore()
const notices = (...titles: string[]) =>
  titles.map((Title, index) => ({ ComponentId: Title, Title, Additional: { DynamicData: { Sort: index + 1 } } }))
const views = () => vi.mocked($firebaseLogEvent).mock.calls.map(([, id]) => id)

async function showStrip(ad_notices: unknown, CacheLifetime = '2999-01-01 00:00:00') {
  vi.mocked(appUserGetAd).mockImplementation(async () => {
    await new Promise((resolve) => setTimeout(resolve, 10))
    store.adStorage = { ad_notices } as never
    store.adSetting = { CacheLifetime, IntervalBlock: 3 }
    return {} as never
  })
  const strip = mount(AdNotices)
  await vi.advanceTimersByTimeAsync(100)
  return strip
}

async function stayAway(time: number) {
  isInFront.value = false
  await vi.advanceTimersByTimeAsync(time)
  isInFront.value = true
  await nextTick()
}

beforeEach(() => {
  // Date stays real, which is why the expiry dates lie far in the future or the past.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  vi.resetAllMocks()
  // Has to follow the reset, which drops return values. Without a device code, useAdNotices
  // doesn't ask for ads.
  vi.mocked($getLocalStorageControl).mockReturnValue('device-code')
  // A `hasAdNotices` left by an earlier test would change whether the strip keeps room while
  // loading.
  localStorage.clear()
  store.resetAdvertising()
})
afterEach(() => vi.useRealTimers())

it('shows an answer that has already expired without asking again', async () => {
  const strip = await showStrip(notices('a'), '2000-01-01 00:00:00')
  expect(strip.text()).toBe('a')
  expect(appUserGetAd).toHaveBeenCalledOnce()
})

it('turns every six seconds and logs each view, but not while the page is away', async () => {
  await showStrip(notices('a', 'b'))
  // The first notice appears after about 10 ms, so the turns fall at about 6 and 12 seconds: a, b,
  // a. Coming back then shows the same notice, which isn't logged again.
  await vi.advanceTimersByTimeAsync(12_000)
  await stayAway(60_000)
  expect(views()).toEqual(['a', 'b', 'a'])
})

it('logs a single notice once', async () => {
  await showStrip(notices('a'))
  await stayAway(60_000)
  expect(views()).toEqual(['a'])
})

it('stays closed when new ads arrive', async () => {
  const strip = await showStrip(notices('a'))
  // Closing empties the list of notices for as long as the strip is mounted, whatever the store
  // receives later.
  await strip.get('.icon-button').trigger('click')
  store.adStorage = { ad_notices: notices('b') }
  await flushPromises()
  expect(strip.find('aside').exists()).toBe(false)
})

// Each row is a list of arguments, so the cases are the number 7 and the list [7, null].
it.each([[7], [[7, null]]])('takes no room for the malformed list %j', async (list) => {
  expect((await showStrip(list)).find('aside').exists()).toBe(false)
})
