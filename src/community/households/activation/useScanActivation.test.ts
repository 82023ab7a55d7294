import { expect, it, vi } from 'vitest'
import { fakeBackEnd, success } from '@/backend/fakeBackEnd'
import { useScanActivation } from './useScanActivation'

vi.mock('@/shell/dialogs/dialogs')
vi.mock('@/device/haptics')
vi.mock('@/shell/page/usePageNavigation')

const rows = [
  { id: '23060101', community: 'Velmoor', tablet_id: 1, tablet_note: '301 房' },
  { id: '18030501', community: '晴川苑', tablet_id: 2, tablet_note: 'A 棟' },
]

it('gives shareable households only to the phone that was scanned last', async () => {
  const { to } = fakeBackEnd({
    getUserCommunityTablet: () => success(rows),
    scanValidMobile: () => success({ tabletInfo: null }),
  })
  const { opened, startScanner, onRead, communities, chosen, submit } = useScanActivation()
  startScanner()
  const abandoned = onRead({ text: 'a'.repeat(172) })
  opened('scanner').value = false
  startScanner()
  await abandoned
  expect(opened('scanner').value).toBe(true)

  await onRead({ text: 'b'.repeat(172) })
  chosen.value = communities.value.flatMap(({ households }) => households)
  await submit()
  expect(JSON.parse(to('scanValidMobile')[0]?.body ?? '')).toEqual({
    openCode: 'b'.repeat(172),
    tabletInfo: [{ comId: '18030501', tabletId: 2 }],
  })
  expect(opened('result').value).toBe(true)
})
