/*
 * Drives useMaintenance and systemMaintenanceCheck together on a fake clock that starts at 02:00.
 * Announced windows come from the faked server, while live messages come by calling the callback
 * that was handed to the mocked startMqMessageCheck. start creates the page in an effect scope and
 * makes the first check, pass moves the clock on, and the tests then read the page content or
 * count requests and connections.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick, type ComputedRef } from 'vue'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { startMqMessageCheck } from '@/backend/live/maintenanceMessages'
import { useAppStore } from '@/backend/store/appStore'
import { onPause, onResume } from '@/device/lifeCycle'
import { systemMaintenanceCheck } from './systemMaintenance'
import { useMaintenance } from './useMaintenance'

vi.mock('@/backend/live/maintenanceMessages')
vi.mock('@/device/lifeCycle')

const store = useAppStore()
const end = vi.fn()
const pause = () => vi.mocked(onPause).mock.calls.forEach(([handler]) => handler())
const resume = () => vi.mocked(onResume).mock.calls.forEach(([handler]) => handler())
async function loseNetwork() {
  store.onLineType = 0
  // Without this tick the watcher would see 1 before and after, and wouldn't run.
  await nextTick()
  store.onLineType = 1
  await nextTick()
}

let answer: () => { status?: number; body: unknown }
let scope = effectScope()
let page: ComputedRef<unknown>

/** A maintenance window between two times of the day. */
const from = (start: string, end: string, Title = start) => ({
  StartTime: `2024-03-07 ${start}`,
  EndTime: `2024-03-07 ${end}`,
  Title,
  Content: '第一行\r\n第二行\n第三行',
})
/**
 * Changes what the next check will be told; the page stays as it is until then.
 */
const announce = (...SystemMaintenances: object[]) => (answer = () => success({ SystemMaintenances }))
const pass = (minutes: number) => vi.advanceTimersByTimeAsync(minutes * 60_000)

async function start() {
  const backEnd = fakeBackEnd({ '/App/GetSystemMaintenance': () => answer() })
  page = scope.run(useMaintenance) as ComputedRef<unknown>
  await systemMaintenanceCheck()
  return backEnd
}

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2024-03-07T02:00:00') })
  vi.clearAllMocks()
  vi.mocked(startMqMessageCheck).mockReturnValue(end)
  // useMqMessage hands the results to onScopeDispose, which calls them when the scope stops, so
  // they have to be functions.
  for (const listen of [onPause, onResume]) vi.mocked(listen).mockReturnValue(() => {})
  announce()
  store.comInfo = null
  scope = effectScope()
})
afterEach(() => {
  // Ends the page's connection or pending restart while the fake clock is still in place.
  scope.stop()
  vi.useRealTimers()
})

it('closes the app for the maintenance that has begun first, and opens it when all are over', async () => {
  // At 02:00 two windows are in force: the one until 02:00 is just over, and the one from 03:00
  // has yet to begin. Of the two, 01:00 began first. Its end is five minutes away, less than the
  // longest pause, so the next check runs at 02:05, when the other window is over too.
  announce(from('02:00', '02:03', 'second'), from('01:00', '02:05'), from('00:00', '02:00'), from('03:00', '04:00'))
  await start()
  expect(page.value).toEqual({ picture: 'scene', title: '01:00', text: '第一行<br>第二行<br>第三行' })
  expect(store.systemMaintenance.open).toBe(true)
  await pass(4.9)
  expect(store.systemMaintenance.open).toBe(true)
  await pass(0.2)
  expect([store.systemMaintenance.open, page.value]).toEqual([false, null])
})

it('asks now and then whether a maintenance has ended early', async () => {
  const { sent } = await start()
  await pass(60)
  // Without a maintenance no timer is set, so an hour passes with just the first request.
  expect(sent).toHaveLength(1)
  announce(from('02:00', '23:00'))
  await systemMaintenanceCheck()
  expect(page.value).toMatchObject({ title: '02:00' })
  announce()
  // The end is 20 hours off, so the pause is capped at ten minutes, and the next check finds the
  // list empty.
  await pass(10)
  expect(page.value).toBeNull()
})

it('shows a maintenance without title and text, skips one without times, and ends it when the list comes as null', async () => {
  announce({ StartTime: null, EndTime: null }, { ...from('01:00', '03:00'), Title: null, Content: null })
  await start()
  expect(page.value).toEqual({ picture: 'scene', title: '', text: '' })
  // null counts as an empty list. An undefined one, as after a failed request, would keep the
  // current maintenance.
  answer = () => success({ SystemMaintenances: null })
  await systemMaintenanceCheck()
  expect(page.value).toBeNull()
})

it('stays closed when an answer from before the maintenance comes late', async () => {
  let answerFirst = () => {}
  const first = new Promise<void>((resolve) => (answerFirst = resolve))
  const { sent } = await start()
  const answerNow = fetch
  vi.stubGlobal('fetch', async (address: string, options: RequestInit) => {
    const response = await answerNow(address, options)
    // The second request gets its empty list at once but delivers it after the third has brought a
    // maintenance. Its lower request number then makes the check drop it.
    if (sent.length === 2) await first
    return response
  })
  const late = systemMaintenanceCheck()
  await vi.waitFor(() => expect(sent).toHaveLength(2))
  announce(from('01:00', '03:00'))
  await systemMaintenanceCheck()
  answerFirst()
  await late
  expect(page.value).toMatchObject({ title: '01:00' })
})

it('goes by what was announced while there is no answer', async () => {
  announce(from('01:00', '02:05'))
  await start()
  for (const failure of [refused(500001, 500), refused(400000, 200), { body: '<html>' }, success(null)]) {
    answer = () => failure
    await systemMaintenanceCheck()
    expect(page.value).toMatchObject({ title: '01:00' })
  }
  // The answer is still unusable, but at 02:05 the stored window is no longer in force.
  await pass(5)
  expect(page.value).toBeNull()
})

it('shows the message of the whole system before others, and with its time', async () => {
  announce(from('01:00', '03:00'))
  await start()
  const tell = vi.mocked(startMqMessageCheck).mock.lastCall?.[1]
  // Made from a local time, so that 05:30 is expected in whatever time zone the test runs.
  const endAtUtc = new Date('2024-03-07T05:30:00').toISOString()
  const bills = { topic: 'Bills', title: '繳費', message: '<b>繳費</b>', startAtUtc: '2024-03-07T04:00:00', endAtUtc }
  tell?.([bills, { topic: 'System', title: '系統', message: '', endAtUtc }])
  expect(page.value).toMatchObject({ picture: 'mascot', title: '系統', time: '2024/03/07 05:30' })
  tell?.([bills])
  expect(page.value).toMatchObject({ text: '<b>繳費</b>', time: '2024/03/07 04:00 - 2024/03/07 05:30' })
  tell?.([{ topic: 'Bills', title: '繳費', message: '', startAtUtc: null, endAtUtc: 'soon' }])
  expect(page.value).toMatchObject({ time: '' })
  tell?.([])
  expect(page.value).toMatchObject({ picture: 'scene' })
})

it('listens for the default community, and afresh five seconds after whatever may have changed', async () => {
  const ids = () => vi.mocked(startMqMessageCheck).mock.calls.map(([id]) => id)
  const withdraw = async () => {
    const tell = vi.mocked(startMqMessageCheck).mock.lastCall?.[1]
    tell?.([{ topic: 'System', title: '系統', message: '' }])
    // Lets the watcher see one message, so that the empty list counts as a change.
    await nextTick()
    tell?.([])
  }
  const moveHouse = () => (store.comInfo = [{ id: '7', community: '晴川苑', default_community: true }])
  await start()
  const changes: (() => unknown)[] = [moveHouse, resume, loseNetwork, withdraw]
  for (const change of changes) {
    const before = ids().length
    await change()
    await vi.advanceTimersByTimeAsync(4990)
    // The old connection ends at once while the new one waits: after the first change, both counts
    // stay at 1 until the five seconds are over.
    expect([ids().length, end.mock.calls.length]).toEqual([before, before])
    await vi.advanceTimersByTimeAsync(10)
    expect(ids()).toHaveLength(before + 1)
  }
  expect(ids()).toEqual([undefined, '7', '7', '7', '7'])

  resume()
  // Pausing within the five seconds clears the restart timer, so no connection follows.
  pause()
  await pass(60)
  expect(ids()).toHaveLength(5)
})
