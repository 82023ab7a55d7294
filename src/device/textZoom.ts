import { TextZoom } from '@capacitor/text-zoom'
import { isNative } from './platform'

/** How large the person wants texts on this phone, in percent. Browsers see to it themselves. */
export const readTextZoom = async () => (isNative ? (await TextZoom.getPreferred()).value * 100 : null)

export const zoomTexts = (percent: number) => TextZoom.set({ value: percent / 100 })
