import { useAppStore } from '@/backend/store/appStore'
import { readTextZoom, zoomTexts } from '@/device/textZoom'

const largest = 144

/** Texts follow the size that the person has set for the whole phone, as far as the pages can bear it. */
export async function initFontSizeRatio() {
  const zoom = await readTextZoom()
  if (zoom === null) return
  const ratio = Math.min(zoom, largest)
  useAppStore().setFontSizeRatio(ratio)
  await zoomTexts(ratio)
}
