/*
 * Runs the database listener against a fake EventSource and fake timers, so that pauses of a
 * minute pass at once. Each stream adds itself to `streams` when it is constructed, and the
 * helpers speak to the first one still open, which is how a test follows the listener through its
 * reconnections. A new listener starts before each test and is stopped after it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { fakeBackEnd } from '../fakeBackEnd'
import { noticeControlRef, orderMatchRef } from './realtimeDatabase'

class FakeStream extends EventTarget {
  isClosed = false
  constructor(readonly address: string) {
    super()
    streams.push(this)
  }
  close() {
    this.isClosed = true
  }
  say(event: string, data: unknown) {
    this.dispatchEvent(new MessageEvent(event, { data: JSON.stringify(data) }))
  }
}
let streams: FakeStream[] = []
const open = () => streams.filter(({ isClosed }) => !isClosed)
const say = (event: string, path: string, data: unknown) => open()[0]?.say(event, { path, data })
const fail = () => open()[0]?.dispatchEvent(new Event('error'))

const values = vi.fn()
let stop: () => void

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('EventSource', FakeStream)
  streams = []
  values.mockClear()
  stop = noticeControlRef.listen(values)
})
afterEach(() => {
  stop()
  vi.useRealTimers()
})

it('hands on each value once, whole, also after a reconnection', () => {
  expect(open()[0]?.address).toMatch(/\/database\/Bulletin\/dovrinNoticeControl\/android\.json$/)
  say('put', '/', { notice: [] })
  say('put', '/notice/0', { title: '停水' })
  // The put below the root made the listener open a new stream, so this goes to that one, as the
  // whole value.
  say('put', '/', { notice: [{ title: '停水' }] })
  say('patch', '/notice/0', { title: '停電' })
  say('put', '/', { notice: [{ title: '停電' }] })
  fail()
  vi.advanceTimersByTime(1000)
  // Equal to the last value handed on, so `values` isn't called, although the stream is new.
  say('put', '/', { notice: [{ title: '停電' }] })
  say('put', '/', null)
  expect(values.mock.calls).toEqual([
    [{ notice: [] }],
    [{ notice: [{ title: '停水' }] }],
    [{ notice: [{ title: '停電' }] }],
    [null],
  ])
  expect(open()).toHaveLength(1)
})

it('waits longer after each failure in a row, a minute at most, and no longer once it is heard again', () => {
  const pauseAfterFailure = () => {
    fail()
    let seconds = 0
    // Counts whole seconds until a stream is open again.
    for (; !open().length; seconds++) vi.advanceTimersByTime(1000)
    return seconds
  }
  // No put arrives between these failures, so the pause keeps doubling: 32 s would become 64 s,
  // but is capped at 60.
  expect(Array.from({ length: 8 }, pauseAfterFailure)).toEqual([1, 2, 4, 8, 16, 32, 60, 60])
  say('put', '/', null)
  expect(pauseAfterFailure()).toBe(1)
})

it('takes a long silence for a dead connection', () => {
  // Five beats make 150 s, twice the permitted silence, but each one restarts the 75 s timer.
  for (let beat = 0; beat < 5; beat++) {
    vi.advanceTimersByTime(30_000)
    open()[0]?.say('keep-alive', null)
  }
  expect(streams).toHaveLength(1)
  vi.advanceTimersByTime(75_000)
  expect(streams).toHaveLength(2)
  expect(open()).toHaveLength(1)
})

it('rests while the app is in the background, and ends for good when told to', async () => {
  const show = async (hidden: boolean) => {
    vi.spyOn(document, 'hidden', 'get').mockReturnValue(hidden)
    document.dispatchEvent(new Event('visibilitychange'))
    // Longer than the 75 s of silence, so a timer left running while hidden would open a stream.
    await vi.advanceTimersByTimeAsync(120_000)
    return open().length
  }
  expect([await show(true), await show(false)]).toEqual([0, 1])
  stop()
  expect([await show(true), await show(false)]).toEqual([0, 0])
})

it('reads a value once, of whatever order', async () => {
  const { sent } = fakeBackEnd({ '.json': () => ({ body: { Schedule: { IsSchedule: true } } }) })
  expect(await orderMatchRef('a/../b').get()).toEqual({ Schedule: { IsSchedule: true } })
  // The slashes are encoded, so the id stays a single path segment.
  expect(sent[0]?.url).toBe('/vendor-database/ECommerce/OrderSendJob/a%2F..%2Fb.json')
  fakeBackEnd({ '.json': () => ({ body: 'null' }) })
  expect(await noticeControlRef.get()).toBeNull()
})
