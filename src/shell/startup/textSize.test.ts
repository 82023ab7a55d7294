/*
 * Checks that a zoom of 130 is applied unchanged, while 200 is cut to the cap of 144.
 */
import { expect, it, vi } from 'vitest'
import { readTextZoom, zoomTexts } from '@/device/textZoom'
import { initFontSizeRatio } from './textSize'

vi.mock('@/device/textZoom')

it('gives texts the size that is set for the phone, as far as pages can bear it', async () => {
  for (const zoom of [130, 200]) {
    vi.mocked(readTextZoom).mockResolvedValue(zoom)
    await initFontSizeRatio()
  }
  expect(vi.mocked(zoomTexts).mock.calls).toEqual([[130], [144]])
})
