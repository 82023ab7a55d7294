import { ScreenBrightness } from '@capacitor-community/screen-brightness'
import { succeeded } from './platform'

/** 0 to 1; negative for automatic brightness; null if it can't be read. */
export const getBrightness = (): Promise<number | null> =>
  ScreenBrightness.getBrightness().then(
    ({ brightness }) => brightness,
    () => null,
  )

export const setBrightness = (brightness: number) => succeeded(ScreenBrightness.setBrightness({ brightness }))
