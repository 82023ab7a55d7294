import { useAppStore } from '@/backend/store/appStore'
import { keepTextSize, readTextZoom } from '@/device/textZoom'

const largest = 144

/** Texts follow the size that the person has set for the whole phone, as far as the pages can bear it. */
export async function initFontSizeRatio() {
  const zoom = await readTextZoom()
  if (zoom === null) return
  const ratio = Math.min(zoom, largest)
  useAppStore().setFontSizeRatio(ratio)
  document.documentElement.style.fontSize = `${(16 * ratio) / 106}px`
  await keepTextSize()
}
