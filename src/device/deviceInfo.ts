import { Device } from '@capacitor/device'
import { platform } from './platform'

interface DeviceInfo {
  uuid: string
  manufacturer?: string
  model: string
  osVersion: string
  /** As the back ends expect it; browsers report "Android". */
  platform: 'Android' | 'iOS'
}

async function readDeviceInfo(): Promise<DeviceInfo> {
  const [{ identifier }, { manufacturer, model, osVersion }] = await Promise.all([Device.getId(), Device.getInfo()])
  return { uuid: identifier, manufacturer, model, osVersion, platform: platform === 'ios' ? 'iOS' : 'Android' }
}

let known: Promise<DeviceInfo> | undefined

/** Cached, because every navigation needs it and it never changes. After a failure the next call retries. */
export const getDeviceInfo = () =>
  (known ??= readDeviceInfo().catch((failure: unknown) => {
    known = undefined
    throw failure
  }))

const smallestTablet = 600

export const isTablet = () =>
  Math.min(screen.width, screen.height) >= smallestTablet && matchMedia('(pointer: coarse)').matches
