import { Device } from '@capacitor/device'
import { platform } from './platform'

interface DeviceInfo {
  uuid: string
  model: string
  osVersion: string
  /** As the back ends know it: browsers count as the first. */
  platform: 'Android' | 'iOS'
}

export async function getDeviceInfo(): Promise<DeviceInfo> {
  const [{ identifier }, { model, osVersion }] = await Promise.all([Device.getId(), Device.getInfo()])
  return { uuid: identifier, model, osVersion, platform: platform === 'ios' ? 'iOS' : 'Android' }
}

const smallestTablet = 600

export const isTablet = () =>
  Math.min(screen.width, screen.height) >= smallestTablet && matchMedia('(pointer: coarse)').matches
