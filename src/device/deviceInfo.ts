import { Device } from '@capacitor/device'
import { platform } from './platform'

interface DeviceInfo {
  uuid: string
  model: string
  osVersion: string
  /** As the back ends know it: browsers count as the first. */
  platform: 'Android' | 'iOS'
}

async function readDeviceInfo(): Promise<DeviceInfo> {
  const [{ identifier }, { model, osVersion }] = await Promise.all([Device.getId(), Device.getInfo()])
  return { uuid: identifier, model, osVersion, platform: platform === 'ios' ? 'iOS' : 'Android' }
}

let known: Promise<DeviceInfo> | undefined

/** Every change of page asks, and nothing of it changes while the app runs. After a failure the next call tries again. */
export const getDeviceInfo = () =>
  (known ??= readDeviceInfo().catch((failure: unknown) => {
    known = undefined
    throw failure
  }))

const smallestTablet = 600

export const isTablet = () =>
  Math.min(screen.width, screen.height) >= smallestTablet && matchMedia('(pointer: coarse)').matches
