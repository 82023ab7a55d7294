/*
 * Drives the scan flow from the scanner to the result against a fake back end, with dialogs,
 * haptics and navigation mocked. The tests cover a scan overtaken by a newer one, an activation
 * whose response is lost, and a refused household list. The scanned texts have 172 characters
 * because `classifyScan` takes that length for an open code.
 */
import { expect, it, vi } from 'vitest'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { $errorAlert } from '@/shell/dialogs/dialogs'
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
  // Not awaited yet: the scanner closes and starts again while the households are still loading.
  // The step is then 'scanner' once more, so only the changed scan count can reject this response.
  const abandoned = onRead({ text: 'a'.repeat(172) })
  opened('scanner').value = false
  startScanner()
  await abandoned
  expect(opened('scanner').value).toBe(true)

  await onRead({ text: 'b'.repeat(172) })
  chosen.value = communities.value.flatMap(({ households }) => households)
  await submit()
  // Both rows were offered to the choice, but just the second one passes `isShareable` and is
  // sent.
  expect(JSON.parse(to('scanValidMobile')[0]?.body ?? '')).toEqual({
    openCode: 'b'.repeat(172),
    tabletInfo: [{ comId: '18030501', tabletId: 2 }],
  })
  expect(opened('result').value).toBe(true)

  await submit() // a second tap, while the popup slides away
  expect(to('scanValidMobile')).toHaveLength(1)
})

it('sends a lost activation again, and then lists nothing as activated before', async () => {
  const rows = [{ id: '18030501', community: '晴川苑', tablet_id: 2, tablet_note: 'A 棟' }]
  const tabletInfo = [{ comId: '18030501', tabletId: 2 }]
  let isLost = true
  fakeBackEnd({
    getUserCommunityTablet: () => success(rows),
    // The first call fails without a response. The second lists the household as known, as if the
    // first had taken effect, and `repeatTablet` must still stay empty.
    scanValidMobile() {
      if (!isLost) return success({ tabletInfo })
      isLost = false
      throw new TypeError('Failed to fetch')
    },
  })
  const { opened, startScanner, onRead, communities, chosen, submit, repeatTablet } = useScanActivation()
  startScanner()
  await onRead({ text: 'a'.repeat(172) })
  chosen.value = communities.value.flatMap(({ households }) => households)
  await submit()
  expect([opened('result').value, repeatTablet.value]).toEqual([true, []])
})

it.each([200, 500])(
  'closes the scanner with an error message when the list is refused with HTTP %i',
  async (status) => {
    // Keeps the alert from the run with 200 out of the count for 500.
    vi.clearAllMocks()
    fakeBackEnd({ getUserCommunityTablet: () => refused(500000, status) })
    const { opened, startScanner, onRead } = useScanActivation()
    startScanner()
    await onRead({ text: 'a'.repeat(172) })
    expect([opened('scanner').value, opened('choice').value]).toEqual([false, false])
    expect($errorAlert).toHaveBeenCalledOnce()
  },
)
