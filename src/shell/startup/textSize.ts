import { useAppStore } from '@/backend/store/appStore'
import { readTextZoom, zoomTexts } from '@/device/textZoom'

const largest = 144

/** Applies the system text size, capped at what the layouts support. */
export async function initFontSizeRatio() {
  const zoom = await readTextZoom()
  if (zoom === null) return
  const ratio = Math.min(zoom, largest)
  useAppStore().fontSizeRatio = ratio
  await zoomTexts(ratio)
}
