import { ownPlugin, worked } from './platform'

interface BrightnessPlugin {
  get(): Promise<{ value: number }>
  set(options: { value: number }): Promise<void>
}

const Brightness = ownPlugin<BrightnessPlugin>('Brightness')

/** From 0 to 1, or null where the app can't read it. */
export const getBrightness = (): Promise<number | null> =>
  Brightness.get().then(
    ({ value }) => value,
    () => null,
  )

export const setBrightness = (value: number) => worked(Brightness.set({ value }))
