import { beforeEach, expect, it, vi } from 'vitest'
import { orderUpdateOrderAddressByConsumer } from '@/backend/endpoints/orders'
import type { ApiResponse } from '@/backend/http'
import type { SavedAddress } from '@/backend/store/session'
import { $confirm, $showToast, alertAndWait } from '@/shell/dialogs/dialogs'
import { useOrderAddress } from './useOrderAddress'

vi.mock('@/backend/endpoints/orders')
vi.mock('@/shell/dialogs/dialogs')
beforeEach(() => void vi.resetAllMocks())

const introData = { CityAreaList: [{ MainName: '新北市', AreaList: [{ ParentName: '板橋區' }] }] }

async function change({ matchStatus = 0, agrees = true, Area = '板橋區', Status = 1 }) {
  vi.mocked($confirm).mockResolvedValue(agrees)
  vi.mocked(orderUpdateOrderAddressByConsumer).mockResolvedValue({
    status: 200,
    data: { Status },
  } as ApiResponse<never>)
  const onChanged = vi.fn()
  await useOrderAddress(
    () => ({ orderId: '7', introData, matchStatus }),
    onChanged,
  )({ City: '新北市', Area } as SavedAddress)
  return { requests: vi.mocked(orderUpdateOrderAddressByConsumer).mock.calls.length, changes: onChanged.mock.calls }
}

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

it('refuses an address outside the area before any request', async () => {
  expect(await change({ Area: '烏來區' })).toEqual({ requests: 0, changes: [] })
  expect(alertAndWait).toHaveBeenCalledWith(expect.objectContaining({ alertTitle: '請更改服務位置' }))
})

it('takes a refusal with HTTP 200 for a failure', async () => {
  expect(await change({ Status: 0 })).toEqual({ requests: 1, changes: [] })
  expect($showToast).toHaveBeenCalledWith('編輯失敗')
})
