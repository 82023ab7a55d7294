/*
 * Drives the message check with fake timers, a stub for the global WebSocket and a back end that
 * answers with whatever `current` holds at that moment. `start` begins a check that reports to the
 * spy `lists`, and `stop` keeps the function that ends it, so that no timer runs on into the next
 * test. `receive` speaks through the newest socket, and `titles` reads the list announced last.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { fakeBackEnd } from '../fakeBackEnd'
import { startMqMessageCheck } from './maintenanceMessages'

class FakeSocket extends EventTarget {
  /**
   * The code under test compares `readyState` with `WebSocket.OPEN`, which it reads from this
   * stub. Without it no frame would be sent.
   */
  static OPEN = 1
  readyState = 0
  sent: string[] = []
  onopen?: () => void
  onmessage?: (event: { data: string }) => void
  onclose?: () => void
  constructor() {
    super()
    sockets.push(this)
  }
  open() {
    this.readyState = 1
    this.onopen?.()
  }
  send(frame: string) {
    this.sent.push(frame)
  }
  close() {
    this.readyState = 3
    this.onclose?.()
  }
}
let sockets: FakeSocket[] = []
const receive = (frame: object | string) =>
  sockets.at(-1)?.onmessage?.({ data: typeof frame === 'string' ? frame : JSON.stringify(frame) })

const message = (topic: string, title = topic) => ({ topic, title, message: '' })
let current: object[] = []
const backEnd = () =>
  fakeBackEnd({ Message: () => ({ body: { hasMessage: current.length > 0, mqMessages: current } }) })

const lists = vi.fn()
const titles = () => lists.mock.lastCall?.[0].map(({ title }: { title: string }) => title)
let stop = () => {}
const start = async (comId?: string) => {
  stop = startMqMessageCheck(comId, lists)
  await vi.advanceTimersByTimeAsync(0)
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('WebSocket', FakeSocket)
  sockets = []
  current = []
  lists.mockClear()
})
afterEach(() => {
  stop()
  vi.useRealTimers()
})

it('asks every ten minutes while there is no message', async () => {
  const { sent } = backEnd()
  await start('18030501')
  await vi.advanceTimersByTimeAsync(1_200_000)
  // The requests go out at 0, 10 and 20 minutes.
  expect(sent.map(({ url }) => url)).toEqual(
    Array(3).fill('/maintenance/api/Provider/DovrinApp/Message?ComId=18030501'),
  )
  expect(sent[0]?.headers).not.toHaveProperty('x-app-version')
  expect(lists.mock.calls).toEqual([[[]], [[]], [[]]])
  expect(sockets).toHaveLength(0)
})

it('listens once there is a message, and follows every change', async () => {
  current = [message('System'), message('Bills')]
  const { sent } = backEnd()
  await start()
  sockets[0]?.open()
  await vi.advanceTimersByTimeAsync(60_000)
  const ping = '{"Type":"ping"}'
  // One ping goes out on opening, then one at 30 and one at 60 seconds. `ComId` is undefined here,
  // so JSON leaves it out.
  expect(sockets[0]?.sent).toEqual(['{"Type":"subscribe","Data":{"Client":"DovrinApp"}}', ping, ping, ping])

  receive({ Topic: 'System', Title: '延長', Message: '<b>七點</b>', EndAtUtc: '2026-01-01T11:00:00Z' })
  expect(lists.mock.lastCall?.[0][0]).toMatchObject({ message: '<b>七點</b>', endAtUtc: '2026-01-01T11:00:00Z' })
  receive({ Topic: 'Chat', Title: '聊天' })
  receive('<html>')
  receive('null')
  // A pong has neither topic nor title, so it passes for the withdrawal of an empty topic and
  // takes nothing away.
  receive({ Type: 'pong' })
  expect(titles()).toEqual(['延長', 'Bills', '聊天'])
  for (const Topic of ['System', 'Bills', 'Chat']) receive({ Topic, Title: '' })
  expect(titles()).toEqual([])
  expect(sent).toHaveLength(1)
})

it('asks again when the socket closes, later each time that it does not last', async () => {
  current = [message('System')]
  const { sent } = backEnd()
  await start()
  // Neither socket lives until its first beat, so the pause doubles from 5 to 10 seconds.
  for (const [pause, calls] of [
    [5000, 2],
    [10_000, 3],
  ] as const) {
    sockets.at(-1)?.close()
    await vi.advanceTimersByTimeAsync(pause - 1)
    expect(sent).toHaveLength(calls - 1)
    await vi.advanceTimersByTimeAsync(1)
    expect([sent.length, sockets.length]).toEqual([calls, calls])
  }
  sockets.at(-1)?.open()
  // The beat at 30 seconds sets the pause back, so the next request comes after 5 seconds and not
  // after 20.
  await vi.advanceTimersByTimeAsync(30_000)
  current = []
  sockets.at(-1)?.close()
  await vi.advanceTimersByTimeAsync(5000)
  expect(titles()).toEqual([])
})

it('is silent after its end, whatever was under way', async () => {
  current = [message('System')]
  backEnd()
  stop = startMqMessageCheck(undefined, lists)
  // The first request is still under way here, and its answer has to be dropped.
  stop()
  await vi.advanceTimersByTimeAsync(1_200_000)
  expect([lists.mock.calls, sockets]).toEqual([[], []])

  await start()
  lists.mockClear()
  stop()
  receive({ Topic: 'Chat', Title: '聊天' })
  await vi.advanceTimersByTimeAsync(1_200_000)
  expect([lists.mock.calls.length, sockets.length]).toEqual([0, 1])
})
