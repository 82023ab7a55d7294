/*
 * Runs the address change of an existing order from the questions to the request, with the
 * endpoint and the dialogs mocked. `change` plays one attempt and reports how many requests were
 * sent and what `onChanged` was told, so each test compares just these two. The cases cover the
 * restart of matching, a competing change, the area check and a refusal.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { orderUpdateOrderAddressByConsumer } from '@/backend/endpoints/orders'
import { refusalWith, responseWith } from '@/backend/fakeBackEnd'
import type { OrderCheck } from '@/backend/records/orders'
import type { SavedAddress } from '@/backend/store/session'
import { $confirm, $showToast, alertAndWait } from '@/shell/dialogs/dialogs'
import { useOrderAddress } from './useOrderAddress'

vi.mock('@/backend/endpoints/orders')
vi.mock('@/shell/dialogs/dialogs')
// Lets the composable run without a mounted page, which counts as being in front throughout. These
// are plain functions, so the reset before each test doesn't touch them.
vi.mock('@/shell/page/usePageEvents', () => ({ usePageEvents: () => ({ isInFront: { value: true } }) }))
beforeEach(() => void vi.resetAllMocks())

const introData = { CityAreaList: [{ MainName: '新北市', AreaList: [{ ParentName: '板橋區' }] }] }

const before = {
  name: '小明',
  phone: '0912',
  post_id: '220',
  city: '新北市',
  area: '板橋區',
  address: '1號',
} as OrderCheck

/**
 * By default the order isn't being matched, the user agrees to everything, the address is within
 * the area and nobody else has changed it. Each test names only what differs.
 */
async function change({
  matchStatus = 0,
  agrees = true,
  Area = '板橋區',
  isRefused = false,
  now = before,
  service = introData,
}) {
  vi.mocked($confirm).mockResolvedValue(agrees)
  const answer = isRefused ? Promise.reject(refusalWith()) : Promise.resolve(responseWith(null))
  vi.mocked(orderUpdateOrderAddressByConsumer).mockReturnValue(answer)
  const onChanged = vi.fn()
  // The composable returns the submit handler, which is called at once with the new address.
  await useOrderAddress(
    () => ({ orderId: '7', introData: service, matchStatus, before, readNow: () => Promise.resolve(now) }),
    onChanged,
  )({ City: '新北市', Area, Address: '3號' } as SavedAddress)
  return { requests: vi.mocked(orderUpdateOrderAddressByConsumer).mock.calls.length, changes: onChanged.mock.calls }
}

// Status 0 is not an open matching state, so nothing restarts and `onChanged` gets false. Status 6
// is one: agreeing passes true on, declining stops before the request.
it.each([
  [{}, { requests: 1, changes: [[false]] }],
  [{ matchStatus: 6 }, { requests: 1, changes: [[true]] }],
  [
    { matchStatus: 6, agrees: false },
    { requests: 0, changes: [] },
  ],
])('asks before it restarts vendor matching: %j', async (order, outcome) =>
  expect(await change(order)).toEqual(outcome),
)

it('asks before it replaces an address that somebody else has set meanwhile', async () => {
  const now = { ...before, address: '2號' }
  expect(await change({ now, agrees: false })).toEqual({ requests: 0, changes: [] })
  const [question] = vi.mocked($confirm).mock.lastCall ?? []
  // The question has to name the address found now before the wanted one; `[^]*` also spans line
  // breaks.
  expect(question).toMatchObject({ confirmText: expect.stringMatching(/2號[^]*3號/) })
  // Calls add up within a test, so the count of 1 also shows that the declined attempt sent
  // nothing.
  expect(await change({ now })).toEqual({ requests: 1, changes: [[false]] })
})

it('refuses an address outside the area before any request', async () => {
  // This area is neither in the service's list nor the order's own.
  expect(await change({ Area: '烏來區' })).toEqual({ requests: 0, changes: [] })
  expect(alertAndWait).toHaveBeenCalledWith(expect.objectContaining({ alertTitle: '請更改服務位置' }))
})

// With an empty list, only the area in which the order already takes place can let the address
// pass.
it('accepts the area of the order for a service that lists communities instead of areas', async () =>
  expect(await change({ service: { CityAreaList: [] } })).toEqual({ requests: 1, changes: [[false]] }))

// The request was sent, but its rejection keeps the handler from reaching `onChanged`.
it('changes nothing on the page after a refusal', async () => {
  expect(await change({ isRefused: true })).toEqual({ requests: 1, changes: [] })
  expect($showToast).toHaveBeenCalledWith('編輯失敗')
})
