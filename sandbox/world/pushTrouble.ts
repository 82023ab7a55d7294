import { defineData } from '../area.ts'
import type { Device } from './devices.ts'
import type { World } from './world.ts'

/**
 * Why test pushes and removal tokens don't reach a phone. A stale token is repaired by sending the push token again;
 * for a stale device that is refused, and only a new device code helps.
 */
export const pushTroubleIn = defineData(() => ({
  areAllLost: false,
  byDevice: new Map<string, 'staleToken' | 'staleDevice'>(),
}))

export function receivesTokenPushes(world: World, { code }: Device) {
  const { areAllLost, byDevice } = pushTroubleIn(world)
  return !areAllLost && !byDevice.has(code)
}
