/*
 * Runs the inbox against a fake back end to check that its lists stay right when answers come
 * late, fail or span several pages. The first test changes rows while a request is under way, the
 * second lets the visit fail, and the third reads a list of two pages again. Before each test, a
 * device record is written whose token is valid for another hour.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { updateDeviceRecord } from '@/base/deviceRecord'
import { fakeBackEnd } from '@/backend/fakeBackEnd'
import { useAppStore } from '@/backend/store/appStore'
import { useInbox } from './useInbox'

beforeEach(() => {
  const future = new Date(Date.now() + 3_600_000).toISOString()
  updateDeviceRecord({ code: 'DEVICECODE000001', AuthorizationToken: 'token', time: future })
})

it('keeps what was read or removed when an older answer comes late', async () => {
  let box = [1, 2, 3].map((Id) => ({ Id, HasRead: false, PushingTime: `${Id}`, Message: {} }))
  // The count is worked out from `box`, so a stale answer would show in the rows and in the count
  // alike.
  const counts = () => ({ Notice: box.filter(({ HasRead }) => !HasRead).length, News: 0, Sharing: 0 })
  fakeBackEnd({
    '/Visit': () => ({ body: { Notices: box, News: [], Sharings: [], UnreadCount: counts() } }),
    '/LoadNotices': () => ({ body: box }),
    '/CountUnread': () => ({ body: counts() }),
  })
  const { lists, loadAll, reload, markRead, drop } = useInbox()
  const shown = () => [
    lists.notices.items.map(({ Id, HasRead }) => `${Id}${HasRead ? '' : ' new'}`),
    useAppStore().CountUnread.Notice,
  ]

  /** The host answers what is asked for now, but its answers arrive after `change`. */
  async function changeDuring(load: () => unknown, change: () => void) {
    const answer = fetch
    let arrive = () => {}
    const isLate = new Promise<void>((resolve) => (arrive = resolve))
    vi.stubGlobal('fetch', async (address: string, options: RequestInit) => {
      // The answer is made before the wait, so it holds the state from before `change`.
      const response = await answer(address, options)
      await isLate
      return response
    })
    void load()
    await flushPromises()
    // From here on requests are answered at once; only those that `load` has sent are still held
    // back.
    vi.stubGlobal('fetch', answer)
    change()
    await flushPromises()
    // The outdated answer arrives last, after the requests made by `change` have had time to
    // finish, and must not undo them.
    arrive()
    await flushPromises()
  }

  await loadAll()
  expect(shown()).toEqual([['1 new', '2 new', '3 new'], 3])
  await changeDuring(loadAll, () => {
    // The host and the screen change together, so whatever is asked for from now on agrees with
    // the marked row.
    box = box.map((row) => ({ ...row, HasRead: row.HasRead || row.Id === 1 }))
    markRead('notices', (id) => id === 1)
  })
  expect(shown()).toEqual([['1', '2 new', '3 new'], 2])
  await changeDuring(
    () => reload('notices'),
    () => {
      box = box.filter(({ Id }) => Id !== 2)
      drop('notices', [2])
    },
  )
  expect(shown()).toEqual([['1', '3 new'], 1])
})

it('reads the lists again after a first try has failed, as when the phone has just woken', async () => {
  let isAwake = true
  const box = [{ Id: 1, HasRead: false, PushingTime: '1', Message: {} }]
  fakeBackEnd({
    '/Visit': () => (isAwake ? { body: { Notices: box, News: [], Sharings: [] } } : { status: 503, body: null }),
    '/LoadNotices': () => ({ body: [{ ...box[0], Id: 2 }, ...box] }),
    '/LoadNews': () => ({ body: [] }),
    '/LoadSharings': () => ({ body: [] }),
  })
  const { lists, loadAll } = useInbox()
  await loadAll()
  isAwake = false
  vi.useFakeTimers()
  const reading = loadAll('refresh')
  // The fake clock skips the pause before the next try. By then the failed visit is forgotten, so
  // each list sends its own request.
  await vi.advanceTimersByTimeAsync(6000)
  vi.useRealTimers()
  await reading
  // The visit had one row and `/LoadNotices` has two, so a length of 2 proves that the later try
  // filled the list.
  expect([lists.notices.items.length, lists.notices.failure]).toEqual([2, null])
})

it('keeps the length of a list that is read again', async () => {
  // The times run from 20 down to 6. Row 9, the last of the first page, has the time 11, which is
  // what the request for the second page carries and the fake looks for.
  const rows = Array.from({ length: 15 }, (_, index) => ({ Id: index, PushingTime: String(20 - index), Message: {} }))
  fakeBackEnd({
    '/Visit': () => ({ body: { Notices: rows.slice(0, 10), News: [], Sharings: [] } }),
    '/LoadNotices': ({ body }) => ({ body: body.includes('"11"') ? rows.slice(10) : rows.slice(0, 10) }),
  })
  const { lists, loadAll, reload } = useInbox()
  await loadAll()
  await lists.notices.loadMore()
  expect(lists.notices.items).toHaveLength(15)
  await reload('notices')
  // A re-read of the first page alone would leave 10 rows.
  expect(lists.notices.items).toHaveLength(15)
})
