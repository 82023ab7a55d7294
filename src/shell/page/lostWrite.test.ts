/*
 * Follows requests from a page's button through `useAction` and a fake back end to the dialogs and
 * the reloads of `useLoad`. The central question is whether the server may have carried out a
 * write whose answer was lost: then `alertAndWait` warns and the pages read again, whereas a plain
 * failure goes to `$alert`. The number of calls to `read` shows the reloads, and its first call
 * comes from opening the page. The dialogs are mocked, so nothing waits for a person.
 */
import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { committeeAddToFavorites } from '@/backend/endpoints/committee'
import { guestCancelBooked, guestQRcode } from '@/backend/endpoints/guests'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { updateDeviceRecord } from '@/base/deviceRecord'
import { $alert, alertAndWait } from '../dialogs/dialogs'
import { useAction } from './useAction'
import { reloadPages, useLoad } from './useLoad'

vi.mock('../dialogs/dialogs')
// Gives the requests a device code and a token whose time lies far ahead.
beforeEach(() => updateDeviceRecord({ code: 'DEVICECODE000001', AuthorizationToken: 'token', time: '2099-01-01' }))
afterEach(() => vi.clearAllMocks())

/** A page that shows what `read` returns, with a button that cancels a visit and one that asks for a QR code. */
function openPage(read = vi.fn(() => Promise.resolve('visits'))) {
  // Only the default handler is replaced. A lost write has its own handler, `unknown`, and so
  // still reaches the standard warning instead of `$alert`.
  const errors = { default: () => $alert('failed') }
  const setup = () => ({
    list: useLoad(read, ''),
    cancel: useAction(async () => (await guestCancelBooked({ bookedId: 1 })).Data, { errors }).run,
    showCode: useAction(async () => (await guestQRcode({ id: 1, EstimatedTimeOfArrival: '' })).Data, {
      errors,
    }).run,
  })
  let page!: ReturnType<typeof setup>
  // Both composables tie themselves to the component that is being set up, so they are called
  // inside `setup`; that lets `unmount` end them as leaving a page does.
  const wrapper = mount({
    setup() {
      page = setup()
      return () => null
    },
  })
  return { page, read, unmount: () => wrapper.unmount() }
}

/**
 * Throws what `fetch` reports when the network fails.
 */
const noAnswer = () => {
  throw new TypeError('Failed to fetch')
}

// In each of these cases the answer doesn't come from the host itself or can't be read, so it
// doesn't tell whether the visit was cancelled.
it.each([
  ['no answer', noAnswer],
  ["a gateway's time-out", () => refused(500000, 504)],
  ["a gateway's error page", () => ({ status: 502, body: '<html>' })],
  ['an unreadable answer', () => ({ body: '<html>' })],
])('says that a write may have worked and reloads the page, after %s', async (_, answer) => {
  fakeBackEnd({ '/CancelBooked': answer })
  const { page, read } = openPage()
  await page.cancel()
  expect(alertAndWait).toHaveBeenCalledOnce()
  expect($alert).not.toHaveBeenCalled()
  // One reading from opening the page and one from the reload.
  expect(read).toHaveBeenCalledTimes(2)
})

// The last column counts readings. The host's own refusal adds one, since somebody else may have
// changed the record; the gateway's 413 and the failed QR code request leave it at the one from
// opening.
it.each([
  ['a refusal, and reads again', 'cancel', () => refused(400000, 200), 2],
  ["a gateway's refusal", 'cancel', () => ({ status: 413, body: '<html>' }), 1],
  ['no answer to a request that may be repeated', 'showCode', noAnswer, 1],
] as const)('says that it failed after %s', async (_, button, answer, readings) => {
  fakeBackEnd({ '/CancelBooked': answer, '/QRcode/1': answer })
  const { page, read } = openPage()
  await page[button]()
  expect($alert).toHaveBeenCalledExactlyOnceWith('failed')
  expect(alertAndWait).not.toHaveBeenCalled()
  expect(read).toHaveBeenCalledTimes(readings)
})

// The columns are the requests sent, the warnings shown and the answers in order. A refusal of the
// repeat is still doubtful, because the first request, which got no answer, may have been carried
// out; a refusal of the first request settles the matter, so nothing is repeated.
it.each([
  ['once more', 2, 0, [noAnswer, () => success(null)]],
  ['only once more', 2, 1, [noAnswer, () => ({ body: '<html>' })]],
  ['once more, and doubts a refusal then', 2, 1, [noAnswer, () => refused(400000, 200)]],
  ['once more, and doubts a refusal by status then', 2, 1, [noAnswer, () => refused(400000, 400)]],
  ['not again after a refusal', 1, 0, [() => refused(400000, 200)]],
])('sends a switch %s', async (_, times, warnings, answers) => {
  // Each request takes the next answer. Once the list is empty there is no answer at all, so a
  // surplus request shows up in the count instead of failing on a missing function.
  const { to } = fakeBackEnd({ '/AddToFavorites': () => (answers.shift() ?? noAnswer)() })
  const save = async () => (await committeeAddToFavorites({ KeepType: 1, KeepIndex: 1, IsCheck: 1 })).Data
  await useAction(save).run()
  expect(to('/AddToFavorites')).toHaveLength(times)
  expect(alertAndWait).toHaveBeenCalledTimes(warnings)
})

it('reloads the other open pages without a word if its own page has been left', async () => {
  fakeBackEnd({ '/CancelBooked': noAnswer })
  const below = openPage()
  const { page, unmount } = openPage()
  // Not awaited yet: the page has to be left while the request is under way.
  const cancelling = page.cancel()
  unmount()
  await cancelling
  expect(alertAndWait).not.toHaveBeenCalled()
  // The page underneath is still mounted, so it reads once on opening and once more for the lost
  // write.
  expect(below.read).toHaveBeenCalledTimes(2)
})

// Two loads share one component: `list` takes part in reloads, while `create` opts out with
// `reloads: false` and must stay at a single call.
it('keeps what is shown if the reload fails twice, and leaves alone what must not be read twice', async () => {
  const read = vi.fn(() => Promise.resolve('visits'))
  const create = vi.fn(() => Promise.resolve('serial'))
  const onError = vi.fn<() => void>()
  let list!: ReturnType<typeof useLoad<string>>
  mount({
    setup() {
      list = useLoad(read, '', { onError })
      useLoad(create, '', { reloads: false })
      return () => null
    },
  })
  await vi.waitFor(() => expect(list.data.value).toBe('visits'))
  // Switched on only after the first load has arrived, so that the wait between the two attempts
  // of the reload can be skipped.
  vi.useFakeTimers()
  read.mockRejectedValue(new Error('no answer'))
  reloadPages()
  await vi.advanceTimersByTimeAsync(1000)
  // After one second the failed first attempt is not reported yet, as another one follows.
  expect(list.failure.value).toBe(null)
  await vi.advanceTimersByTimeAsync(5000)
  vi.useRealTimers()
  expect(list.failure.value).toBe('failed')
  // The old data stays beside the failure, and `onError` keeps silent, because the page still has
  // something to show.
  expect(list.data.value).toBe('visits')
  expect(onError).not.toHaveBeenCalled()
  expect(create).toHaveBeenCalledOnce()
})
