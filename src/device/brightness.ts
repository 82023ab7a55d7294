import { ScreenBrightness } from '@capacitor-community/screen-brightness'
import { succeeded } from './platform'

/** From 0 to 1, below 0 when the phone sets it by itself, or null where the app can't read it. */
export const getBrightness = (): Promise<number | null> =>
  ScreenBrightness.getBrightness().then(
    ({ brightness }) => brightness,
    () => null,
  )

export const setBrightness = (brightness: number) => succeeded(ScreenBrightness.setBrightness({ brightness }))
