/*
 * Checks that coming back to the parcel page reads the rows again without shrinking the list to
 * its first page, against a faked back end and a navigation that reports being online.
 */
import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { updateDeviceRecord } from '@/base/deviceRecord'
import { fakeBackEnd, success } from '@/backend/fakeBackEnd'
import { useParcelLists } from './useParcelLists'

vi.mock('@/shell/page/usePageNavigation', () => ({ usePageNavigation: () => ({ backIfOffline: () => false }) }))

it('keeps all rows of its lists on the way back from another page', async () => {
  const future = new Date(Date.now() + 3_600_000).toISOString()
  updateDeviceRecord({ code: 'DEVICECODE000001', AuthorizationToken: 'token', time: future })
  const rows = Array.from({ length: 25 }, (_, PdId) => ({ PdId }))
  fakeBackEnd({
    '/GetTabletStorageInfo': () => success({}),
    '/GetCommunityFunctionMenu': () => success([]),
    '/ReceivedPostals'({ url }) {
      // Ten rows a page are cut from the live array, so a row that is added later shifts the
      // pages.
      const offset = Number(new URL(url, location.href).searchParams.get('Offset'))
      return success({ Postals: rows.slice(offset, offset + 10) })
    },
  })
  const { lists, enter } = useParcelLists()
  enter({ direction: 'forward' })
  await flushPromises()
  // The second page makes 20 rows. After the new parcel at the front, the way back must still give
  // 20, now starting with 25.
  await lists[1].loadMore()
  rows.unshift({ PdId: 25 })
  enter({ direction: 'backward' })
  await flushPromises()
  expect([lists[1].items.length, lists[1].items[0]?.PdId]).toEqual([20, 25])
})
