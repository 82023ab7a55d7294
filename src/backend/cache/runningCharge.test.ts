import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { evChargingActiveObjects, getEvChargingOrdersById } from '../endpoints/charging'
import { refusalWith, responseWith } from '../fakeBackEnd'
import { readCharge, useRunningCharge } from './runningCharge'

vi.mock('../endpoints/charging')

const minute = 60_000
const hour = 60 * minute
const detail = vi.mocked(getEvChargingOrdersById)

beforeEach(() => {
  detail.mockReset()
  vi.mocked(evChargingActiveObjects).mockResolvedValue(responseWith({}))
})

it.each<[string, { isStarting: boolean; age: number; status: number }, string | undefined]>([
  ['that is about to start', { isStarting: true, age: minute, status: 1 }, 'starting'],
  ['that has not started in time', { isStarting: true, age: 6 * minute, status: 1 }, 'notStarted'],
  ['that has not started yesterday', { isStarting: true, age: 25 * hour, status: 1 }, undefined],
  ['that has started', { isStarting: true, age: minute, status: 3 }, 'running'],
  ['that has started and ended', { isStarting: true, age: minute, status: 6 }, 'finished'],
  ['that could not start', { isStarting: true, age: minute, status: 7 }, 'notStarted'],
  ['that runs', { isStarting: false, age: minute, status: 3 }, 'running'],
  ['that has been missing for long', { isStarting: false, age: 6 * minute, status: 3 }, undefined],
  ['that has ended', { isStarting: false, age: hour, status: 6 }, 'finished'],
  ['that has ended without a record', { isStarting: false, age: minute, status: 7 }, undefined],
])('knows a charge %s, although the server does not list it', async (_, { isStarting, age, status }, expected) => {
  useRunningCharge().setOrder({ OrderId: 7, isStarting, unlistedSince: Date.now() - age })
  detail.mockResolvedValue(responseWith({ Status: status }) as never)
  const { order, unlisted } = await readCharge()
  expect([unlisted, order?.OrderId]).toEqual([expected, expected && 7])
})

it('asks for no order before there is one, and takes an outage for no answer', async () => {
  const { setOrder } = useRunningCharge()
  setOrder({ isStarting: true, unlistedSince: Date.now() })
  expect((await readCharge()).unlisted).toBe('starting')
  expect(detail).not.toHaveBeenCalled()

  setOrder({ OrderId: 7 })
  detail.mockRejectedValueOnce(refusalWith()).mockRejectedValueOnce(new TypeError('Failed to fetch'))
  expect(await readCharge()).toMatchObject({ order: undefined, unlisted: undefined })
  await expect(readCharge()).rejects.toThrow('Failed to fetch')
})

it('knows the charge after a restart, until it has ended', async () => {
  const restart = async () => {
    vi.resetModules()
    const { useRunningCharge } = await import('./runningCharge')
    const page = effectScope()
    page.run(useRunningCharge)
    page.stop()
    return useRunningCharge()
  }
  useRunningCharge().setOrder({ OrderId: 7 })
  const charge = await restart()
  expect(charge.order?.OrderId).toBe(7)
  charge.setOrder(undefined)
  expect((await restart()).order).toBeUndefined()
})
