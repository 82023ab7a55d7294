/*
 * Follows pushes from a fake EventSource to the handlers added through initPush. Each connection
 * that gets opened lands in streams, and send dispatches a message to all of them. The tests share
 * one page and one list of streams, so connections from an earlier test still receive what a later
 * one sends.
 */
import { expect, it, vi } from 'vitest'
import { initPush } from './push'

/** Fake EventSource connections. */
const streams = vi.hoisted(() => {
  const streams: EventTarget[] = []
  class FakeEventSource extends EventTarget {
    constructor() {
      super()
      streams.push(this)
    }
  }
  // Both stubs sit in the hoisted callback so that they are in place before the import of push
  // runs.
  vi.stubGlobal('EventSource', FakeEventSource)
  vi.stubEnv('VITE_PUSH_STREAM', '/pushes')
  return streams
})

const send = (data: string) => {
  for (const stream of streams) stream.dispatchEvent(new MessageEvent('message', { data }))
}
const parcel = JSON.stringify({ title: 'Parcel', message: 'It is here', additionalData: { FeatureName: 'postal' } })
const look = { android: { icon: 'icon', iconColor: 'teal' } }

it('brings each push to the newest instance alone, also one that came before its handler', async () => {
  const older = vi.fn()
  const newer = vi.fn()
  const first = initPush(look).addEventListener('notification', older)
  await vi.waitFor(() => expect(streams).toHaveLength(1))
  send(parcel)
  expect(older).toHaveBeenCalledOnce()

  const second = initPush(look)
  first.addEventListener('notification', older)
  // A timer fires only after the promise callbacks queued so far, so those are done before
  // anything is sent.
  await new Promise((resolve) => setTimeout(resolve))
  send('not a push')
  // No notification handler is on second yet, so this push has to wait for newer, and older must
  // stay at its one call.
  send(parcel)
  second.addEventListener('notification', newer)
  await vi.waitFor(() => expect(newer).toHaveBeenCalledOnce())
  expect(newer.mock.lastCall?.[0]).toMatchObject({
    title: 'Parcel',
    additionalData: { FeatureName: 'postal', foreground: true },
  })
  expect(older).toHaveBeenCalledOnce()
})

it('holds a push for a hidden page until its notice is tapped', async () => {
  const handler = vi.fn()
  initPush(look).addEventListener('notification', handler)
  await new Promise((resolve) => setTimeout(resolve))
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  send(parcel)
  const notice = document.querySelector<HTMLElement>('[role=status] button')
  expect(notice?.textContent).toContain('It is here')
  expect(handler).not.toHaveBeenCalled()
  notice?.click()
  await vi.waitFor(() => expect(handler).toHaveBeenCalledOnce())
  expect(handler.mock.lastCall?.[0]).toMatchObject({ additionalData: { foreground: false } })
  // This one has no title: it reaches the handler without a tap, although the page still counts as
  // hidden.
  send('{"message":"for the app alone"}')
  await vi.waitFor(() => expect(handler).toHaveBeenCalledTimes(2))
})

it('registers a browser under the same id each time', async () => {
  const ids = new Set<string>()
  for (const start of [1, 2]) {
    // The start number keeps the entries distinct, so the set grows to 2 even though both ids are
    // equal; slice(2) later cuts off the digit and the space.
    initPush(look).addEventListener('registration', ({ registrationId }) => ids.add(`${start} ${registrationId}`))
    await vi.waitFor(() => expect(ids.size).toBe(start))
  }
  const [first, second] = [...ids].map((id) => id.slice(2))
  expect(first).toMatch(/\S{16,}/)
  expect(second).toBe(first)
})
