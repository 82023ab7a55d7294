import { watch } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import { getBrightness, setBrightness } from '@/device/brightness'
import { onResume } from '@/device/lifeCycle'
import { usePageEvents } from './usePageEvents'

/** Number of barcodes on screen; a page and a sheet above it can each show one. */
let codes = 0

async function brighten() {
  if (codes++) return
  useAppStore().brightnessVal = await getBrightness()
  if (codes) await setBrightness(1)
}

function restore() {
  const { brightnessVal } = useAppStore()
  if (!--codes && brightnessVal !== null) void setBrightness(brightnessVal)
}

/** Sets full brightness while the current page shows a barcode or QR code, so that scanners can read it. */
export function useBrightScreen(showsCode: () => boolean) {
  const { isInFront } = usePageEvents()
  watch(
    () => isInFront.value && showsCode(),
    (isShown, _, onCleanup) => {
      if (!isShown) return
      void brighten()
      onCleanup(restore)
      onCleanup(onResume(() => void setBrightness(1))) // the system resets the brightness while the app is away
    },
  )
}
