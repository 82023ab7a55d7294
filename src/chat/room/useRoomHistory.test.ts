/*
 * Runs the room history against a fake back end that pages through `stored`, and a mocked hub
 * whose events the tests trigger by hand. Before each test the room is entered with messages 1 to
 * 25 stored, so it shows 16 to 25. A test then adds to `stored` what the service knows, calls
 * `live` for what the hub delivers, or both, and compares the ids shown as texts. A message that
 * is only stored stands for one that the room has missed.
 */
import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { fakeBackEnd, refused } from '@/backend/fakeBackEnd'
import { storeChatAuth } from '@/backend/live/chatAuth'
import { storeMembership } from '@/backend/session/membership'
import { changes } from '@/shell/page/useLoad'
import { reconnections } from '@/ui/status/retryOnReconnect'
import { connectToHub, listenToHub } from '../hub'
import { addOutgoing, setOutgoingState, useOutgoing } from './outbox'
import { useRoomHistory } from './useRoomHistory'

vi.mock('../hub')

/** What the chat service has stored, the oldest first. Own messages have a client id. */
let stored: { Id: number; clientId?: number }[] = []
const put = (Id: number, clientId?: number) => void stored.push({ Id, clientId })
/**
 * An own message carries its client id as `MessageId`, by which the room matches it with the
 * outgoing one. Others repeat their own id.
 */
const record = ({ Id, clientId }: (typeof stored)[number]) => ({
  Id,
  MessageId: String(clientId ?? Id),
  Type: 'text',
  Content: `${Id}`,
  Extras: null,
  Sender: { UserId: clientId ? 'me' : 'vendor', Name: '', AvatarUrl: null },
  UpdateAt: new Date().toISOString(),
})

/**
 * How many of the next requests to subscribe are refused.
 */
let failures = 0
const onReconnected = new Set<() => void>()
const connection = {
  state: 'Connected',
  connectionId: 'c',
  // Returns the removal of the handler, as the room calls it on leaving; `reconnect` then no
  // longer reaches that room.
  onreconnected(handler: () => void) {
    onReconnected.add(handler)
    return () => onReconnected.delete(handler)
  },
  onclose: () => () => {},
}
type Handlers = Parameters<typeof listenToHub>[1]
/**
 * Uses the handlers registered last, so a room must have been entered before, and after a second
 * one has been entered, the message goes to that one.
 */
const live = (message: (typeof stored)[number], RoomId = 'room') => {
  const handlers = vi.mocked(listenToHub).mock.lastCall?.[1] as Handlers
  handlers['Room-OnReceivedMessage']?.({ Room: { RoomId }, Message: record(message) })
}

let room: ReturnType<typeof useRoomHistory>
let backEnd: ReturnType<typeof fakeBackEnd>
const shown = () => room.rows.value.map(({ bubble }) => bubble.text)
const numbers = (from: number, to: number) => Array.from({ length: to - from + 1 }, (_, index) => `${from + index}`)

beforeEach(async () => {
  // Only these two are faked. `Date` stays real, so the expiry times below are an hour ahead of
  // the actual clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  vi.spyOn(console, 'error').mockReturnValue()
  const token = `.${btoa(JSON.stringify({ ServiceAccountAId: 1 }))}.`
  const dates = { clientCreateDate: Date.now(), clientExpireDate: Date.now() + 3_600_000 }
  storeMembership({ loginType: 3, AccessToken: token, accessTokenCheckVersion: '1', ...dates })
  storeChatAuth({ Token: 't', ChatUserId: 'me', ExpiredAt: new Date(Date.now() + 3_600_000).toISOString() })
  stored = []
  failures = 0
  backEnd = fakeBackEnd({
    '/Message/Messages'({ url }) {
      // The offset counts from the newest message: with 25 stored, an offset of 10 gives 15 down
      // to 6.
      const offset = Number(/Offset=(\d+)/.exec(url)?.[1])
      return {
        body: {
          Messages: stored
            .toReversed()
            .slice(offset, offset + 10)
            .map(record),
        },
      }
    },
    '/Room/Subscribe': () => (failures-- > 0 ? refused(500000, 500) : { body: '' }),
    '/Room/ReadCursor': () => ({ body: '' }),
    '/Room/ReadCursors': () => ({ body: { ReadCursors: null } }),
  })
  vi.mocked(connectToHub).mockResolvedValue(connection as never)
  vi.mocked(listenToHub).mockReturnValue(() => {})
  room = useRoomHistory('room', { onReceived: vi.fn(), onClosed: vi.fn() })
  for (let id = 1; id <= 25; id++) put(id)
  await room.enter()
})
afterEach(() => {
  room.leave()
  vi.useRealTimers()
  vi.restoreAllMocks()
})

async function reconnect() {
  for (const handler of onReconnected) handler()
  await flushPromises()
}

it('loads older pages without gaps or repeats, also after messages that it has missed', async () => {
  expect(shown()).toEqual(numbers(16, 25))
  // These move the pages by 14. With 10 messages held, offset 10 gives 29 to 20, nothing older
  // than 16, so `loadOlder` reads on at offset 20 and takes 15 to 10 from 19 to 10.
  for (let id = 26; id <= 39; id++) put(id)
  while (!room.isLoadingDataEnd.value) await room.loadOlder()
  // 26 to 39 stay out, as loading older pages does not fetch newer messages.
  expect(shown()).toEqual(numbers(1, 25))
})

it('fills the gap after a lost connection, whatever arrives first, and tries again when the host fails', async () => {
  for (let id = 26; id <= 60; id++) put(id)
  failures = 2
  await reconnect()
  // Comes before the room has been joined again, so it must not count as proof that nothing is
  // missing. `catchUp` still reads from 60 back to the page with 25: 60 to 51, 50 to 41, 40 to 31
  // and 30 to 21.
  live({ Id: 60 })
  await vi.advanceTimersByTimeAsync(10_000)
  expect(shown()).toEqual(numbers(16, 60))
})

it('fills the gap also when the messages are read while the room is being joined again', async () => {
  failures = 2 // also the second try
  await reconnect()
  // Succeeds while joining still fails, and finds nothing new. It must not make the room take
  // later live messages as gapless.
  await room.catchUp()
  for (let id = 26; id <= 59; id++) put(id)
  put(60, 1)
  // An own message is added at once, without the typing delay. If it moved the complete range up
  // to 60, the next catch-up would stop after 60 to 51 and leave out 26 to 50.
  live({ Id: 60, clientId: 1 })
  await vi.advanceTimersByTimeAsync(10_000)
  expect(shown()).toEqual(numbers(16, 60))
})

it('drops an older page that arrives after the messages were replaced', async () => {
  // Asks for messages older than 16. Added after the restart at 101, they would leave a gap in the
  // middle.
  const older = room.loadOlder()
  for (let id = 26; id <= 200; id++) put(id)
  await reconnect()
  await older
  expect(shown()).toEqual(numbers(101, 200))
})

it('starts over after missing too much', async () => {
  for (let id = 26; id <= 200; id++) put(id)
  await reconnect()
  // Ten pages of 10 reach the limit of 100 without meeting a known message, so the old ones are
  // dropped instead of being shown above a gap.
  expect(shown()).toEqual(numbers(101, 200))
  // Continues from the new start: 100 are held, and offset 100 gives 100 to 91.
  await room.loadOlder()
  expect(shown()).toEqual(numbers(91, 200))
})

it('replaces an own message by the copy of the service, once, and ignores a late failure', async () => {
  const [first, second] = [1, 2].map(() => addOutgoing({ roomId: 'room', text: 'new' }))
  if (!first || !second) return
  expect(shown().slice(-2)).toEqual(['new', 'new'])
  put(26, first.id)
  live({ Id: 26, clientId: first.id })
  // The message has already left the outbox, and the failure must not bring it back beside its
  // copy.
  setOutgoingState(first.id, 'failed')
  expect(shown().slice(-2)).toEqual(['26', 'new'])

  setOutgoingState(second.id, 'failed') // timed out, but it has arrived
  put(27, second.id)
  await room.catchUp()
  expect([shown().slice(-2), useOutgoing('room').value]).toEqual([['26', '27'], []])
})

it('finds an own message that seemed to fail, although many have followed it', async () => {
  const { id } = addOutgoing({ roomId: 'room', text: 'new' })
  setOutgoingState(id, 'failed')
  // The first page, 50 to 41, does not contain it. The new room reads further back only because an
  // unconfirmed own message may be stored there.
  put(26, id)
  for (let id = 27; id <= 50; id++) put(id)
  room.leave()
  room = useRoomHistory('room', { onReceived: vi.fn(), onClosed: vi.fn() })
  await room.enter()
  expect([shown().at(-1), useOutgoing('room').value]).toEqual(['50', []])
})

/**
 * The body of the last request that marked messages as read. Entering the room has already sent
 * one for 25.
 */
const lastRead = () => {
  const cursors = backEnd.to('/Room/ReadCursor').filter(({ method }) => method === 'PUT')
  return JSON.parse(cursors.at(-1)?.body ?? '')
}

it('shows a message after a moment of typing, marks it as read, and ignores other rooms', async () => {
  live({ Id: 90 }, 'other')
  live({ Id: 26 })
  live({ Id: 27 })
  // Both messages are still waiting for their timers, so the newest one shown is 25.
  expect([room.typingMessage.value !== null, shown().at(-1)]).toEqual([true, '25'])
  await vi.advanceTimersByTimeAsync(1000)
  expect([room.typingMessage.value, shown()]).toEqual([null, numbers(16, 27)])
  expect(lastRead()).toMatchObject({ ReadCursorMessageId: 27 })
})

it('leaves a message unread if the user leaves before it shows', async () => {
  live({ Id: 26 })
  room.leave()
  await vi.advanceTimersByTimeAsync(1000)
  // Leaving adds the message to the list but does not report it, so the report from entering
  // remains the last.
  expect(lastRead()).toMatchObject({ ReadCursorMessageId: 25 })
})

it('shows its messages and stays subscribed when it is entered again at once, however slow the request for leaving is', async () => {
  let finish = () => {}
  const isSlow = new Promise<void>((resolve) => (finish = resolve))
  const answer = fetch
  const arrived: string[] = []
  vi.stubGlobal('fetch', async (address: string, options: RequestInit) => {
    if (address.endsWith('/Unsubscribe')) await isSlow
    // Noted after the wait, so the list has the order of arrival, not of sending. Other addresses
    // add nothing.
    arrived.push(...(/\w+ubscribe$/.exec(address) ?? []))
    return answer(address, options)
  })
  room.leave()
  room = useRoomHistory('room', { onReceived: vi.fn(), onClosed: vi.fn() })
  const entered = room.enter()
  await flushPromises()
  // The messages show although the request for leaving still hangs; only the subscription waits
  // for it.
  expect(shown()).toEqual(numbers(16, 25))
  finish()
  await entered
  expect(arrived).toEqual(['Unsubscribe', 'Subscribe'])
})

it('shows the messages while the hub is slow to answer', async () => {
  room.leave()
  // Never settles, so `enter` does not finish either and must not be awaited.
  vi.mocked(connectToHub).mockReturnValue(new Promise(() => {}))
  room = useRoomHistory('room', { onReceived: vi.fn(), onClosed: vi.fn() })
  void room.enter()
  await vi.waitFor(() => expect(shown()).toEqual(numbers(16, 25)))
})

it.each([
  ['app', () => changes.value++],
  ['network', () => reconnections.value++],
])('loads what it has missed when the %s returns', async (_, comeBack) => {
  put(26)
  comeBack()
  await flushPromises()
  expect(shown().at(-1)).toBe('26')
})

it('keeps what has just arrived when the room is left, and is silent from then on', async () => {
  live({ Id: 26 })
  room.leave()
  expect(shown()).toEqual(numbers(16, 26))
  await flushPromises()
  // Forgets the requests sent up to here, so that only those after leaving count.
  backEnd.sent.length = 0
  await reconnect()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(backEnd.to('Cursor')).toEqual([])
})
