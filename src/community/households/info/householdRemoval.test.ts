/*
 * Plays the household removal through from the question to the last dialog, with fake timers, a
 * fake back end and mocked dialogs. A test opens a page scope, confirms a removal, advances the
 * clock past the request and then writes a token into the app store, as a push would. What
 * happened is read from the requests sent, the titles of the dialogs and the calls of the page's
 * handler. The removal outlives its page, so the clean-up has to clear the member state as well as
 * stop the scope.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import type { ProfileHousehold } from '@/backend/records/households'
import { useAppStore } from '@/backend/store/appStore'
import { clearMemberState } from '@/backend/store/state'
import { $confirm, $errorAlert, alertAndWait } from '@/shell/dialogs/dialogs'
import { useHouseholdRemoval } from './householdRemoval'

vi.mock('@/shell/dialogs/dialogs')
vi.mock('@/navigation/browser/browser', () => ({ Browser: vi.fn() }))
vi.mock('@/backend/community/communityList', () => ({
  loadCommunityList: () => Promise.resolve(),
}))
vi.mock('@/device/deviceInfo', () => ({
  getDeviceInfo: () => Promise.resolve({ platform: 'iOS', model: 'iPhone17,3', uuid: 'u' }),
}))

const home = (tablet_id: number) => ({ com_id: '18030501', tablet_id, tablet_note: 'A' }) as ProfileHousehold
const seconds = (count: number) => vi.advanceTimersByTimeAsync(count * 1000)
const titles = () =>
  vi.mocked($confirm).mock.calls.map(([content]) => typeof content === 'object' && content.confirmTitle)

/**
 * Assigns a new object each time, so the store's watcher fires even when the same token comes
 * twice. The short advance lets the watcher and the requests it starts settle.
 */
function pushToken() {
  useAppStore().removeTabletStatus = { status: 'receive', token: 'once' }
  return seconds(0.1)
}

let page = effectScope()

/** The token is that of household 1. */
function openPage(answers: Parameters<typeof fakeBackEnd>[0] = {}) {
  // The list depends on what was sent before: households 1 and 2 until a token has been sent back,
  // then only 2. A test's own answers are spread last and so replace these.
  const { to } = fakeBackEnd({
    '/sendRemoveTabletValid': () => success(true),
    '/removeTabletValid': () => success(true),
    '/getUserCommunityTablet': () =>
      success((to('/removeTablet').length ? [2] : [1, 2]).map((tablet_id) => ({ id: '18030501', tablet_id }))),
    ...answers,
  })
  const onRemoved = vi.fn()
  page = effectScope()
  const removal = page.run(() => useHouseholdRemoval(onRemoved))
  if (!removal) throw new Error('The scope is inactive')
  return { removal, onRemoved, requests: () => to('/sendRemove'), deletions: () => to('/removeTablet') }
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.clearAllMocks()
  // Agrees only to the question about leaving. The success and time-out dialogs are declined, so
  // no test goes on to the browser or the settings page.
  vi.mocked($confirm).mockImplementation((content) =>
    Promise.resolve(typeof content === 'object' && content.confirmTitle === '離開戶別提醒'),
  )
})
afterEach(() => {
  page.stop()
  clearMemberState()
  vi.useRealTimers()
})

it('asks once, after three seconds, for the household that was confirmed', async () => {
  const { removal, onRemoved, requests, deletions } = openPage()
  // Both calls run before the question is answered, so the second must be stopped by the flag for
  // an open question. The later call for household 2 is stopped by the pending removal instead.
  await Promise.all([removal.confirmRemove(home(1)), removal.confirmRemove(home(1))])
  await seconds(2)
  await removal.confirmRemove(home(2))
  expect(requests()).toEqual([])
  // The countdown starts at 60 and the request goes out at 57, the third tick: nothing after 2
  // seconds, one request after 7.
  await seconds(5)
  expect(requests().map(({ body }) => JSON.parse(body))).toMatchObject([{ tabletId: 1 }])

  await pushToken()
  await pushToken()
  await seconds(60)
  expect(deletions().map(({ body }) => body)).toEqual(['{"token":"once"}'])
  expect(onRemoved).toHaveBeenCalledOnce()
  expect(titles()).toEqual(['離開戶別提醒', '已解除戶別'])
})

it('removes nothing for a token that it did not ask for, or after a sign-out', async () => {
  const { removal, deletions } = openPage()
  await pushToken()
  await removal.confirmRemove(home(1))
  await seconds(4)
  clearMemberState()
  await pushToken()
  await seconds(60)
  expect(deletions()).toEqual([])
  expect(titles()).toEqual(['離開戶別提醒'])
})

it('times out after a minute, and still takes a late token', async () => {
  const { removal, onRemoved } = openPage()
  await removal.confirmRemove(home(1))
  // Sixty ticks end the countdown and make the store idle, but the awaited household is kept, so a
  // late token still counts while the page is open.
  await seconds(60)
  expect([titles().at(-1), removal.pending]).toEqual(['解除戶別失敗', undefined])
  await pushToken()
  expect(onRemoved).toHaveBeenCalledOnce()
})

it('does not report a household as removed when the token was the late one of another', async () => {
  const { removal, onRemoved } = openPage()
  await removal.confirmRemove(home(1))
  await seconds(60)
  await removal.confirmRemove(home(2))
  await seconds(4)
  // Stands for the late token of household 1: the fake list then lacks 1 but still has 2, the
  // household now awaited, so an error is due and not a success.
  await pushToken()
  expect(titles()).not.toContain('已解除戶別')
  expect($errorAlert).toHaveBeenCalledOnce()
  expect(onRemoved).not.toHaveBeenCalled()
})

function loseResponse(): never {
  throw new TypeError('Failed to fetch')
}

// The outcome lists whether success was shown, the number of error alerts, the number of awaited
// alerts, and the arguments of the handler's calls. Household 2 counts as still there because the
// fake back end only ever drops 1.
it.each([
  ['is gone', 1, {}, [true, 0, 0, [[true]]]],
  ['is still there', 2, {}, [false, 1, 0, []]],
  ['cannot be looked up', 1, { '/getUserCommunityTablet': loseResponse }, [false, 0, 1, [[false]]]],
])('after a lost confirmation tells what the host knows: the household %s', async (_, id, answers, outcome) => {
  const { removal, onRemoved } = openPage({ '/removeTabletValid': loseResponse, ...answers })
  await removal.confirmRemove(home(id))
  await seconds(4)
  await pushToken()
  expect([
    titles().includes('已解除戶別'),
    vi.mocked($errorAlert).mock.calls.length,
    vi.mocked(alertAndWait).mock.calls.length,
    onRemoved.mock.calls,
  ]).toEqual(outcome)
})

it('goes on waiting for the token if only the response to the request was lost', async () => {
  const { removal } = openPage({ '/sendRemoveTabletValid': loseResponse })
  await removal.confirmRemove(home(1))
  await seconds(4)
  expect($errorAlert).not.toHaveBeenCalled()
  await pushToken()
  expect(titles().at(-1)).toBe('已解除戶別')
})

it('removes nothing after saying that the request failed', async () => {
  // Here the host did answer, so the awaited household is forgotten before the alert, unlike after
  // a lost response.
  const { removal, deletions } = openPage({ '/sendRemoveTabletValid': () => refused(500001, 500) })
  await removal.confirmRemove(home(1))
  await seconds(4)
  expect($errorAlert).toHaveBeenCalledOnce()
  await pushToken()
  expect(deletions()).toEqual([])
})

it('finishes after its page is gone', async () => {
  const { removal, onRemoved } = openPage()
  await removal.confirmRemove(home(1))
  // Stopping the scope removes the page's handler but not the store's timer; the token is accepted
  // because the removal is still pending.
  page.stop()
  await seconds(4)
  await pushToken()
  expect(titles().at(-1)).toBe('已解除戶別')
  expect(onRemoved).not.toHaveBeenCalled()
})

it.each([
  ['request', { '/sendRemoveTabletValid': () => refused(400000, 200) }, false],
  [
    'confirmation',
    {
      '/removeTabletValid': () => success(false),
      '/getUserCommunityTablet': () => success([{ id: '18030501', tablet_id: 1 }]),
    },
    true,
  ],
])('shows the error and becomes idle when the %s is refused', async (_, answers, isPushed) => {
  const { removal, onRemoved } = openPage(answers)
  await removal.confirmRemove(home(1))
  await seconds(4)
  if (isPushed) await pushToken()
  await seconds(60)
  expect($errorAlert).toHaveBeenCalledOnce()
  expect([titles(), removal.pending]).toEqual([['離開戶別提醒'], undefined])
  expect(onRemoved).not.toHaveBeenCalled()
})
