/*
 * Runs the real SignalR client against a fake socket and a fake back end, with the clock under the
 * test's control. `playHub` sets which tokens the negotiation takes and counts the attempts, and
 * `connect` opens a connection and hangs spies on its events. The tests share `sockets`, which is
 * emptied before each one, and `accepted`, which a test may change while a connection is open.
 * Each test starts with member 1 signed in and the token "old" stored.
 */
import { HubConnectionBuilder } from '@microsoft/signalr'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { readChatAuth, storeChatAuth } from './chatAuth'
import { initChatConnection } from './chatHub'
import { fetchChatUnread } from './chatUnread'
import { fakeBackEnd, refused, success } from '../fakeBackEnd'
import { storeMembership } from '../session/membership'
import { $logout } from '../session/signOut'
import { useAppStore } from '../store/appStore'

/** A fake hub socket that accepts every message. */
class FakeSocket {
  onopen?: () => void
  onmessage?: (event: { data: string }) => void
  onclose?: (event: object) => void
  isOpen = true
  constructor() {
    sockets.push(this)
    // The client sets its handlers only after the constructor returns, so the opening has to wait
    // for a timer.
    setTimeout(() => this.onopen?.())
  }
  send(frame: string) {
    // The client's first frame is the handshake, which names its protocol, and an empty object
    // accepts it. Without this answer no start would finish.
    if (frame.includes('protocol')) this.say({})
  }
  say(message: object) {
    // SignalR's text protocol ends each message with the character 0x1e. The client rejects a
    // frame without it as incomplete.
    this.onmessage?.({ data: `${JSON.stringify(message)}\x1e` })
  }
  close(code = 1000) {
    this.isOpen = false
    this.onclose?.({ code, wasClean: code === 1000 })
  }
}
let sockets: FakeSocket[] = []

// In Node the client would use a real WebSocket.
Object.assign(HubConnectionBuilder.prototype, { httpConnectionOptions: { WebSocket: FakeSocket } })

/**
 * Closed sockets stay in the list, so its plain length counts the connections ever made in a test,
 * and this the living ones.
 */
const open = () => sockets.filter(({ isOpen }) => isOpen)

const store = useAppStore()
const chatAuth = (Token: string) => ({
  Token,
  ChatUserId: 1,
  ExpiredAt: new Date(Date.now() + 3_600_000).toISOString(),
})
const negotiated = {
  negotiateVersion: 1,
  connectionId: 'id',
  connectionToken: 'secret',
  availableTransports: [{ transport: 'WebSockets', transferFormats: ['Text'] }],
}

/** The tokens that the hub takes: the stored one is "old", then come "new1", "new2" and so on. */
let accepted = /./
function playHub(tokens = /./) {
  accepted = tokens
  let issued = 0
  const { to } = fakeBackEnd({
    '/ChatHub/negotiate': ({ headers }) =>
      accepted.test(headers.authorization ?? '') ? { body: negotiated } : refused(401000),
    '/Chat/Token': () => success(chatAuth(`new${++issued}`)),
  })
  return { attempts: () => to('negotiate').length }
}

const wait = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000)

async function connect() {
  const connecting = initChatConnection()
  // The socket opens by a timer, so the clock has to move before the connection is awaited. The
  // other way round, the test would hang.
  await wait(0.1)
  const connection = await connecting
  const heard = { back: vi.fn(), lost: vi.fn(), event: vi.fn() }
  connection.onreconnected(heard.back)
  connection.onclose(heard.lost)
  connection.on('User-OnSubscribed', heard.event)
  return { connection, ...heard }
}

const memberToken = (id: string) => `.${btoa(JSON.stringify({ ServiceAccountAId: id }))}.`

function signIn(id: string) {
  const now = Date.now()
  const dates = { clientCreateDate: now - 1000, clientExpireDate: now + 3_600_000 }
  storeMembership({ loginType: 3, AccessToken: memberToken(id), accessTokenCheckVersion: '1', ...dates })
  store.setLoginStatus()
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(console, 'warn').mockReturnValue()
  sockets = []
  signIn('1')
  // This comes after the switch to fake timers, as the expiry is reckoned from the clock that the
  // test moves.
  storeChatAuth(chatAuth('old'))
})
afterEach(async () => {
  $logout()
  // The reconnection pauses add up to 42 seconds, so after 60 no attempt is left to run into the
  // next test.
  await wait(60)
  vi.restoreAllMocks()
  vi.useRealTimers()
})

it('replaces a token that the hub refuses', async () => {
  const { attempts } = playHub(/new1/)
  const { connection } = await connect()
  // The first attempt goes out with "old". Its refusal drops the stored token, so the second one
  // fetches "new1".
  expect([attempts(), readChatAuth()?.Token, connection.state]).toEqual([2, 'new1', 'Connected'])
  expect(store.chatConnection).toBe(connection)
})

it('gives up after six attempts, and leaves the store as it was', async () => {
  const { attempts } = playHub(/none/)
  // One attempt and five retries make six. They follow each other without a pause, so the clock
  // can stand still.
  await expect(initChatConnection()).rejects.toThrow('401')
  expect([attempts(), store.chatConnection]).toEqual([6, null])
})

it('gives up on a hub that does not answer', async () => {
  vi.stubGlobal('fetch', () => new Promise(() => {}))
  // The expectation is attached before the clock moves, or the rejection would come while nothing
  // handles it.
  const connecting = expect(initChatConnection()).rejects.toThrow('Timed out')
  await wait(15)
  await connecting
  expect(store.chatConnection).toBe(null)
})

it('brings a lost connection back by itself, with its handlers', async () => {
  playHub()
  const { connection, back, lost, event } = await connect()
  open()[0]?.close(1006)
  expect(connection.state).toBe('Reconnecting')
  await wait(0.1)
  // Type 1 is an invocation in SignalR's protocol. It arrives on the second socket, although the
  // handler was registered while the first was in use.
  open()[0]?.say({ type: 1, target: 'User-OnSubscribed', arguments: [{ UserId: 1 }] })
  expect([connection.state, back.mock.calls.length, event.mock.calls]).toEqual(['Connected', 1, [[{ UserId: 1 }]]])
  expect(lost).not.toHaveBeenCalled()
})

it('tries after 0, 2, 10 and 30 seconds, then says so; when asked it begins again, at once', async () => {
  const { attempts } = playHub()
  const { connection, back, lost } = await connect()
  accepted = /none/
  const attemptsAfter = async (pauses: number[]) => {
    const counts = []
    for (const pause of pauses) {
      await wait(pause)
      counts.push(attempts())
    }
    return counts
  }
  open()[0]?.close(1006)
  // The connection itself took one attempt. The others come about 0, 2, 12 and 42 seconds after
  // the loss, and the clock stands at 41.1 here, so the fifth is still to come.
  expect(await attemptsAfter([0.1, 2, 10, 29])).toEqual([2, 3, 4, 4])
  expect(lost).not.toHaveBeenCalled()
  await wait(1)
  expect([attempts(), lost.mock.calls.length]).toEqual([5, 1])

  void connection.reconnect()
  expect(await attemptsAfter([0.1, 2, 10])).toEqual([6, 7, 8])
  // The first request is now waiting for its last pause of 30 seconds. The second cancels it,
  // otherwise there would be 13 attempts at the end and one more report of a loss.
  void connection.reconnect()
  expect(await attemptsAfter([0.1, 2, 10, 30])).toEqual([9, 10, 11, 12])
  expect([lost.mock.calls.length, back.mock.calls.length]).toEqual([2, 0])

  accepted = /./
  void connection.reconnect()
  await wait(0.1)
  expect([connection.state, back.mock.calls.length, open().length]).toEqual(['Connected', 1, 1])
  // The client's own reconnection has to work again after a start by hand.
  open()[0]?.close(1006)
  await wait(0.1)
  expect(back).toHaveBeenCalledTimes(2)
})

it('cuts a long wait short when asked', async () => {
  playHub()
  const { connection, back, lost } = await connect()
  accepted = /none/
  open()[0]?.close(1006)
  // Attempts at 0, 2 and 12 seconds have failed by now, and the next would come only at 42.
  await wait(15)
  expect(connection.state).toBe('Reconnecting')
  accepted = /./
  void connection.reconnect()
  await wait(0.1)
  expect([connection.state, back.mock.calls.length, lost.mock.calls.length]).toEqual(['Connected', 1, 0])
})

it('ends without a word when the member signs out or a new connection takes its place', async () => {
  playHub()
  const first = await connect()
  const second = await connect()
  expect([store.chatConnection === second.connection, open().length]).toEqual([true, 1])
  $logout()
  await wait(60)
  expect([open().length, first.lost.mock.calls.length, second.lost.mock.calls.length]).toEqual([0, 0, 0])
})

it('opens one connection for two pages that ask together, and none for a member who has gone', async () => {
  playHub()
  const both = Promise.all([initChatConnection(), initChatConnection()])
  await wait(0.1)
  expect(new Set(await both).size).toBe(1)
  $logout()
  signIn('1')

  const late = expect(initChatConnection()).rejects.toThrow('signed out')
  // The second socket shows that the opening has already noted its owner but isn't finished. The
  // member has to change in between.
  await vi.waitUntil(() => sockets.length === 2)
  $logout()
  // Somebody is signed in again, so only a comparison of the member ids can tell that the
  // connection has lost its owner.
  signIn('2')
  await wait(0.1)
  await late
  expect([store.chatConnection, open().length]).toEqual([null, 0])
})

it('counts unread chats, and keeps the count when the service fails', async () => {
  fakeBackEnd({ '/Room/UnreadCount': () => ({ body: { Count: 3 } }) })
  await fetchChatUnread()
  for (const answer of [() => refused(500000, 500), () => ({ body: '<html>' })]) {
    fakeBackEnd({ '/Room/UnreadCount': answer })
    await fetchChatUnread()
    expect(store.chatUnreadCount).toBe(3)
  }
  const answers: ((response: Response) => void)[] = []
  vi.stubGlobal('fetch', () => new Promise((resolve) => answers.push(resolve)))
  const loads = [fetchChatUnread(), fetchChatUnread()]
  await vi.waitUntil(() => answers.length === 2)
  answers[1]?.(Response.json({ Count: 0 }))
  await loads[1]
  answers[0]?.(Response.json({ Count: 3 })) // from before the room was read
  await loads[0]
  expect(store.chatUnreadCount).toBe(0)
  $logout()
  // Nobody is signed in any more, so the old count has to go to 0 without a request.
  store.chatUnreadCount = 3
  const { sent } = fakeBackEnd({})
  await fetchChatUnread()
  expect([store.chatUnreadCount, sent]).toEqual([0, []])
})
