/*
 * Runs `usePickUp` against mocked dialogs, endpoints and state readings, and checks what the
 * member is told between the request and the carrier's answer. `startPickUp` goes through the
 * confirmation and the first reading, until a timer waits for the next one. Each follow-up test
 * then changes the answer or the page's refs, which the tested code reads too, and moves the fake
 * clock on.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { kTJKTJHealthyCheck, kTJKTJPickUpRequest } from '@/backend/endpoints/logistics'
import { responseWith } from '@/backend/fakeBackEnd'
import { ApiFailure } from '@/backend/http'
import { $alert, alertAndWait, $confirm } from '@/shell/dialogs/dialogs'
import { useAppStore } from '@/backend/store/appStore'
import type { OrderPage } from '../useOrderDetail'
import { readPickUpState } from './loadParcels'
import { usePickUp } from './usePickUp'

vi.mock('@/shell/dialogs/dialogs')
vi.mock('@/device/dialogs/spinner')
vi.mock('@/backend/endpoints/logistics')
vi.mock('./loadParcels')

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** Asks for a pick-up that the carrier doesn't answer yet. */
async function startPickUp(firstReading: Promise<'inLine'> = Promise.resolve('inLine'), failure?: Error) {
  // The reset drops the answers that an earlier test left behind. Only the first reading uses
  // `firstReading`; later ones say 'inLine' until a test replaces them.
  vi.mocked(readPickUpState).mockReset().mockReturnValueOnce(firstReading).mockResolvedValue('inLine')
  useAppStore().onLineType = 1
  const accepted = responseWith(null) as never
  vi.mocked(kTJKTJHealthyCheck).mockResolvedValue(accepted)
  vi.mocked(kTJKTJPickUpRequest).mockImplementation(() =>
    failure ? Promise.reject(failure) : Promise.resolve(accepted),
  )
  vi.mocked($confirm).mockResolvedValue(true)
  const flags = ref({ isTCatLogistic: false, orderCancel: false })
  const service = ref({ service_title: '宅配寄件' })
  const records = ref({ packageProgressOverview: [], pickUpStatus: 'notyet' })
  // Writes into the same ref that the page object holds, so the tested code reads back its own
  // changes, as it must to go on after an unreadable state.
  const update = vi.fn((change: object) => Object.assign(records.value, change))
  const page = { orderId: '7', order: { value: {} }, service, flags, records, update, fetchData: vi.fn() }
  const { openLogisticsNotificationConfirm } = usePickUp(page as unknown as OrderPage, () => true, vi.fn())
  await openLogisticsNotificationConfirm()
  expect(page.update).toHaveBeenCalled()
  return page
}

it('stops following the pick-up of an order that is cancelled', async () => {
  const { flags, update } = await startPickUp()
  flags.value.orderCancel = true
  // Forgets the updates made while starting, so that the empty list below means none since the
  // cancellation.
  update.mockClear()
  vi.mocked(readPickUpState).mockResolvedValue('complete')
  // Longer than all the pauses together, which come to 4 × 5 + 3 × 10 = 50 seconds, so no later
  // reading can be missed.
  await vi.advanceTimersByTimeAsync(60_000)
  expect([update.mock.calls, vi.mocked($alert).mock.calls]).toEqual([[], []])
})

it.each([
  ['cancelled on another phone', true, true],
  ['unreadable', false, false],
])('announces nothing if the order turns out to be %s', async (_, hasLoaded, orderCancel) => {
  const { flags, records, fetchData } = await startPickUp()
  // Plays the reload. It sets 'complete' in both cases, which would be announced if the cancelled
  // flag or the false result didn't prevent it.
  fetchData.mockImplementation(() => {
    records.value.pickUpStatus = 'complete'
    flags.value.orderCancel = orderCancel
    return Promise.resolve(hasLoaded)
  })
  vi.mocked(readPickUpState).mockResolvedValue('complete')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(fetchData).toHaveBeenCalledOnce()
  expect($alert).not.toHaveBeenCalled()
})

it('follows the pick-up although its state can not be read at first, so that no second courier is asked', async () => {
  const { records, fetchData } = await startPickUp(Promise.reject(new TypeError('Failed to fetch')))
  // The failed reading gives no state, so this 'inLine' comes from the accepted request alone, and
  // it is what keeps the readings going.
  expect(records.value.pickUpStatus).toBe('inLine')
  vi.mocked(readPickUpState).mockResolvedValue('complete')
  await vi.advanceTimersByTimeAsync(5000)
  expect(fetchData).toHaveBeenCalledOnce()
})

it('does not call a pick-up failed that a failing host may have passed on', async () => {
  const error = { Status: 0, Data: null, ErrorMessage: { Code: 500000, Description: '' } }
  await startPickUp(undefined, new ApiFailure(500, new Headers(), error))
  // A status of 500 doesn't tell whether the request got through, so the one dialog shown has to
  // leave that open.
  const told = vi.mocked(alertAndWait).mock.calls.map(([message]) => JSON.stringify(message))
  expect(told).toEqual([expect.stringContaining('物流可能已經收到通知')])
})
