/*
 * Checks what `readCharge` concludes about a charge that the server doesn't list, and that a noted
 * start outlives a restart. The endpoints are mocked and the active list is empty, so the result
 * rests on the start in `useChargeStart` and on the status that `detail` gives. Tests of
 * `readCharge` set or clear the start first, because an earlier one may have left its own.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { formatPhoneTime } from '@/base/dates'
import { evChargingActiveObjects, getEvChargingOrders, getEvChargingOrdersById } from '../endpoints/charging'
import { refusalWith, responseWith } from '../fakeBackEnd'
import { readCharge, useChargeStart } from './runningCharge'

vi.mock('../endpoints/charging')

const minute = 60_000
const hour = 60 * minute
const detail = vi.mocked(getEvChargingOrdersById)

beforeEach(() => {
  detail.mockReset()
  vi.mocked(evChargingActiveObjects).mockResolvedValue(responseWith({}))
})

// A start counts for less than a day. At 25 hours it is ignored, so no order is asked for and the
// status stays 0, which gives undefined. At 23 hours, status 1 gives 'unconfirmed'.
it.each<[string, { age: number; status: number }, string | undefined]>([
  ['that has not started yet', { age: 23 * hour, status: 1 }, 'unconfirmed'],
  ['that has not started yesterday', { age: 25 * hour, status: 1 }, undefined],
  ['that has started', { age: hour, status: 3 }, 'running'],
  ['that has started and ended', { age: minute, status: 6 }, 'finished'],
  ['that could not start', { age: minute, status: 7 }, 'notStarted'],
])('knows a charge %s, although the server does not list it', async (_, { age, status }, expected) => {
  useChargeStart().start = { OrderId: 7, ConnectorSn: 'A1', sentAt: Date.now() - age }
  detail.mockResolvedValue(responseWith({ Status: status }) as never)
  expect((await readCharge()).unlisted).toBe(expected)
})

// Without a start nothing is expected, so 7 gives undefined here and not 'notStarted'.
it.each([
  [3, 'running'],
  [6, 'finished'],
  [7, undefined],
])('knows what has become of a charge with the status %i that a page has shown', async (Status, unlisted) => {
  useChargeStart().start = undefined
  detail.mockResolvedValue(responseWith({ Status }) as never)
  expect(await readCharge(9)).toMatchObject({ OrderId: 9, unlisted })
})

it('finds a charge whose start had no answer by its record, and takes no earlier one for it', async () => {
  const sentAt = Date.now()
  useChargeStart().start = { ConnectorSn: 'A1', sentAt }
  const records = [
    { OrderId: 3, ConnectorSn: 'B2' },
    { OrderId: 2, ConnectorSn: 'A1' },
  ]
  vi.mocked(getEvChargingOrders).mockResolvedValue(responseWith(records) as never)
  const finishAt = (time: number) =>
    detail.mockResolvedValue(
      responseWith({ Status: 6, FinishTime: formatPhoneTime(time, 'YYYY-MM-DD HH:mm:ss') }) as never,
    )
  // The last record of A1 ended before the start was sent, so it belongs to an earlier charge and
  // no order is found.
  finishAt(sentAt - minute)
  expect(await readCharge()).toMatchObject({ OrderId: undefined, unlisted: 'unconfirmed' })
  finishAt(sentAt + minute)
  expect(await readCharge()).toMatchObject({ OrderId: 2, unlisted: 'finished' })
})

it('takes an outage for no answer', async () => {
  useChargeStart().start = undefined
  detail.mockRejectedValueOnce(refusalWith()).mockRejectedValueOnce(new TypeError('Failed to fetch'))
  expect((await readCharge(7)).unlisted).toBeUndefined()
  await expect(readCharge(7)).rejects.toThrow('Failed to fetch')
})

it('knows the start after a restart, until the charge is listed', async () => {
  const restart = async () => {
    vi.resetModules()
    const { useChargeStart } = await import('./runningCharge')
    const page = effectScope()
    page.run(useChargeStart)
    // Ends the scope that first used the store, as when a page closes. The watcher that writes to
    // the storage must survive this, or the start cleared below would be back after the next
    // restart.
    page.stop()
    return useChargeStart()
  }
  useChargeStart().start = { OrderId: 7, ConnectorSn: 'A1', sentAt: 0 }
  const charge = await restart()
  expect(charge.start?.OrderId).toBe(7)
  charge.start = undefined
  expect((await restart()).start).toBeUndefined()
})
