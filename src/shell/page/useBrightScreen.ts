import { ref, watch } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import { getBrightness, setBrightness } from '@/device/brightness'
import { usePageEvents } from './usePageEvents'

/** Codes on the screen now; a page and a sheet above it may show one each. */
let codes = 0

async function brighten() {
  if (codes++) return
  useAppStore().setBrightnessVal(await getBrightness())
  if (codes) await setBrightness(1)
}

function restore() {
  const { brightnessVal } = useAppStore()
  if (!--codes && brightnessVal !== null) void setBrightness(brightnessVal)
}

/** Full brightness while the page in front shows a barcode or QR code, so that any scanner can read it. */
export function useBrightScreen(showsCode: () => boolean) {
  const isInFront = ref(true)
  usePageEvents({
    pageAfterIn: () => (isInFront.value = true),
    pageBeforeOut: () => (isInFront.value = false),
  })
  watch(
    () => isInFront.value && showsCode(),
    (isShown, _, onCleanup) => {
      if (!isShown) return
      void brighten()
      onCleanup(restore)
    },
    { immediate: true },
  )
}
