import { beforeEach, expect, it, vi } from 'vitest'
import { effectScope } from 'vue'
import { evChargingActiveObjects, getEvChargingOrdersById } from '../endpoints/charging'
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

it.each<[string, { age: number; status: number }, string | undefined]>([
  ['that is about to start', { age: minute, status: 1 }, 'starting'],
  ['that has not started in time', { age: 6 * minute, status: 1 }, 'notStarted'],
  ['that has not started yesterday', { age: 25 * hour, status: 1 }, undefined],
  ['that has started', { age: hour, status: 3 }, 'running'],
  ['that has started and ended', { age: minute, status: 6 }, undefined],
  ['that could not start', { age: minute, status: 7 }, 'notStarted'],
])('knows a charge %s, although the server does not list it', async (_, { age, status }, expected) => {
  useChargeStart().setStart({ OrderId: 7, sentAt: Date.now() - age })
  detail.mockResolvedValue(responseWith({ Status: status }) as never)
  expect((await readCharge()).unlisted).toBe(expected)
})

it.each([
  [3, { unlisted: 'running', isFinished: false }],
  [6, { unlisted: undefined, isFinished: true }],
  [7, { unlisted: undefined, isFinished: false }],
])('knows what has become of a charge with the status %i that a page has shown', async (Status, expected) => {
  useChargeStart().setStart(undefined)
  detail.mockResolvedValue(responseWith({ Status }) as never)
  expect(await readCharge(9)).toMatchObject({ OrderId: 9, ...expected })
})

it('asks for no order before there is one, and takes an outage for no answer', async () => {
  const { setStart } = useChargeStart()
  setStart({ sentAt: Date.now() })
  expect((await readCharge()).unlisted).toBe('starting')
  expect(detail).not.toHaveBeenCalled()

  setStart(undefined)
  detail.mockRejectedValueOnce(refusalWith()).mockRejectedValueOnce(new TypeError('Failed to fetch'))
  expect(await readCharge(7)).toMatchObject({ unlisted: undefined, isFinished: false })
  await expect(readCharge(7)).rejects.toThrow('Failed to fetch')
})

it('knows the start after a restart, until the charge is listed', async () => {
  const restart = async () => {
    vi.resetModules()
    const { useChargeStart } = await import('./runningCharge')
    const page = effectScope()
    page.run(useChargeStart)
    page.stop()
    return useChargeStart()
  }
  useChargeStart().setStart({ OrderId: 7, sentAt: 0 })
  const charge = await restart()
  expect(charge.start?.OrderId).toBe(7)
  charge.setStart(undefined)
  expect((await restart()).start).toBeUndefined()
})
