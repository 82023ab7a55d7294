import { TextZoom } from '@capacitor/text-zoom'
import { isNative } from './platform'

/** How large the person wants texts on this phone, in percent. Browsers see to it themselves. */
export const readTextZoom = async () => (isNative ? (await TextZoom.getPreferred()).value * 100 : null)

/** The page's own sizes follow the zoom, so the web view must not enlarge its texts once more. */
export const keepTextSize = () => TextZoom.set({ value: 1 })
