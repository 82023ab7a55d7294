/*
 * Checks that coming back to the feedback list reads again as many rows as were shown, and not
 * just the first page.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { updateDeviceRecord } from '@/base/deviceRecord'
import { fakeBackEnd, success } from '@/backend/fakeBackEnd'
import { useFeedbackList } from './useFeedbackList'

vi.mock('@/shell/page/usePageNavigation', () => ({ usePageNavigation: () => ({ backIfOffline: () => false }) }))

it('keeps all its rows on the way back from a case', async () => {
  const future = new Date(Date.now() + 3_600_000).toISOString()
  updateDeviceRecord({ code: 'DEVICECODE000001', AuthorizationToken: 'token', time: future })
  // 25 rows make a third page, so a result of 20 shows that only the two loaded pages were read
  // again.
  const rows = Array.from({ length: 25 }, (_, Id) => ({ Id, TypeId: 1 }))
  fakeBackEnd({
    '/List'({ url }) {
      const offset = Number(new URL(url, location.href).searchParams.get('Offset'))
      return success(rows.slice(offset, offset + 10))
    },
  })
  const { cases, enter } = useFeedbackList()
  enter()
  await flushPromises()
  await cases.loadMore()
  // Stands for a case added meanwhile: it must come first, while the count stays at 20.
  rows.unshift({ Id: 25, TypeId: 1 })
  enter()
  await flushPromises()
  expect([cases.items.length, cases.items[0]?.Id]).toEqual([20, 25])
})
