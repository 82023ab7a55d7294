/*
 * Checks, against a faked back end, that two serial numbers tapped right after each other are both
 * revealed, each under its own id.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { updateDeviceRecord } from '@/base/deviceRecord'
import { fakeBackEnd, success } from '@/backend/fakeBackEnd'
import { useSerialNumbers } from './useSerialNumbers'

vi.mock('@/base/analytics')

it('reveals each number that is tapped, also while others are on their way', async () => {
  // 3,600,000 ms is one hour, so the time in the device record is still ahead while the test runs.
  const future = new Date(Date.now() + 3_600_000).toISOString()
  updateDeviceRecord({ code: 'DEVICECODE000001', AuthorizationToken: 'token', time: future })
  fakeBackEnd({ '/1': () => success({ SerialNumber: 'A1' }), '/2': () => success({ SerialNumber: 'B2' }) })
  const SerialNumbers = [1, 2].map((SerialNumberId) => ({ SerialNumberId, MaskedSerialNumber: '**' }))
  // Both flags must be true, or codeData stays empty and the loop below has nothing to tap.
  const { codeData, onCodeItemClick } = useSerialNumbers('46001', () => ({
    HasDispatched: true,
    NeedSerialNumberArea: true,
    OrderDetails: [{ OrderDetailPriceName: '', SerialNumbers }],
  }))
  // Not awaited, so the second tap comes while the first answer is still pending.
  for (const code of codeData.value) void onCodeItemClick(code)
  await flushPromises()
  expect(codeData.value.map(({ SerialNumber }) => SerialNumber)).toEqual(['A1', 'B2'])
})
