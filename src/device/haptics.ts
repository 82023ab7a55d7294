import { Haptics, ImpactStyle } from '@capacitor/haptics'
import { succeeded } from './platform'

const pause = 220
const impact = (style: ImpactStyle) => void succeeded(Haptics.impact({ style }))

function impacts(first: ImpactStyle, second: ImpactStyle) {
  impact(first)
  setTimeout(() => impact(second), pause)
}

const kinds = {
  light: () => impact(ImpactStyle.Light),
  medium: () => impact(ImpactStyle.Medium),
  heavy: () => impact(ImpactStyle.Heavy),
  success: () => impacts(ImpactStyle.Heavy, ImpactStyle.Light),
  fail: () => impacts(ImpactStyle.Light, ImpactStyle.Heavy),
  vibrate: () => void succeeded(Haptics.vibrate()),
}

/** Haptic feedback: "light" for taps, "medium" for a long press or a finished scan; the others signal a result. */
export const playHaptic = (kind: keyof typeof kinds) => kinds[kind]()
