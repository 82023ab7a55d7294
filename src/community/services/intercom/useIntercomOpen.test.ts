/*
 * Runs `useIntercomOpen` without a page component. Page events, navigation, dialogs and the
 * endpoint are mocked, and `enter` replays an arrival by calling `pageBeforeIn` and then raising
 * `isInFront`. The tests then advance a fake clock and look at whether the intercom app was
 * started, a dialog shown or the page left.
 */
import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { $sleep } from '@/base/data'
import { communityMainServiceCommunitiesServiceBadge } from '@/backend/endpoints/communities'
import { refusalWith, responseWith } from '@/backend/fakeBackEnd'
import { useAppStore } from '@/backend/store/appStore'
import { startIntercom } from '@/navigation/flows/intercom'
import { $alert, $errorAlert } from '@/shell/dialogs/dialogs'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { useIntercomOpen } from './useIntercomOpen'

const page = vi.hoisted(() => ({ open: vi.fn(), back: vi.fn(), backIfOffline: () => false }))
vi.mock('@/shell/page/usePageNavigation', () => ({ usePageNavigation: () => page }))
vi.mock('@/shell/page/usePageEvents')
vi.mock('@/shell/dialogs/dialogs')
vi.mock('@/navigation/flows/intercom')
vi.mock('@/backend/endpoints/communities')

beforeEach(() => {
  vi.clearAllMocks()
  // Only the timeouts are faked; `Date` and the other schedulers stay real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  vi.mocked(startIntercom).mockResolvedValue(true)
  // With a community in the store, `pageBeforeIn` goes straight to the service check and doesn't
  // look up households.
  useAppStore().comInfo = [{ id: '1', community: '晴川苑', default_community: true }]
})
afterEach(() => vi.useRealTimers())

/**
 * An empty `Communities` means that the service is nowhere available, while null makes the
 * endpoint refuse.
 */
async function enter(answersAfter: number, Communities: object[] | null = [{}]) {
  vi.mocked(communityMainServiceCommunitiesServiceBadge).mockImplementation(async () => {
    await $sleep(answersAfter)
    if (!Communities) throw refusalWith()
    return responseWith({ Communities }) as never
  })
  const isInFront = ref(false)
  vi.mocked(usePageEvents).mockReturnValue({ isInFront } as unknown as ReturnType<typeof usePageEvents>)
  effectScope().run(useIntercomOpen)
  vi.mocked(usePageEvents).mock.lastCall?.[0]?.pageBeforeIn?.({ direction: 'forward' })
  isInFront.value = true
  // Lets the watcher on `isInFront` run and set its timer before a test moves the clock.
  await flushPromises()
  return isInFront
}

// The later of the two waits decides: an answer at 1000 ms is held until 3000, one at 5000 is used
// at once.
it.each([
  [1000, 3000],
  [5000, 5000],
])('with an answer after %i ms, hands over at %i ms and goes back', async (answersAfter, handOver) => {
  await enter(answersAfter)
  await vi.advanceTimersByTimeAsync(handOver - 1)
  expect(startIntercom).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(1)
  expect(startIntercom).toHaveBeenCalledOnce()
  expect(page.back).toHaveBeenCalledOnce()
})

// Leaving at 2000 ms clears the running timer. At 4000 the timer has fired, so leaving must reset
// `isTimeout` before the answer comes at 5000.
it.each([2000, 4000])('starts nothing once the page is left, after %i ms', async (leftAfter) => {
  const isInFront = await enter(5000)
  await vi.advanceTimersByTimeAsync(leftAfter)
  isInFront.value = false
  await vi.advanceTimersByTimeAsync(10_000)
  expect(startIntercom).not.toHaveBeenCalled()
})

it.each([
  ['no community has the service', [], $alert],
  ['the check is refused', null, $errorAlert],
])('explains and goes back when %s', async (_, communities, dialog) => {
  await enter(0, communities)
  await vi.advanceTimersByTimeAsync(3000)
  expect(dialog).toHaveBeenCalledOnce()
  expect(page.back).toHaveBeenCalledOnce()
  expect(startIntercom).not.toHaveBeenCalled()
})
