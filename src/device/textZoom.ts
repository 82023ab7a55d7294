import { TextZoom } from '@capacitor/text-zoom'
import { isNative } from './platform'

/** The system text size in percent. Browsers apply it themselves. */
export const readTextZoom = async () => (isNative ? (await TextZoom.getPreferred()).value * 100 : null)

export const zoomTexts = (percent: number) => TextZoom.set({ value: percent / 100 })
