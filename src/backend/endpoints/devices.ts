import { getDeviceInfo } from '@/device/deviceInfo'
import { apiRequest } from '../hosts'

const { device, open } = apiRequest

/** For what only the hosts want to know about this phone: no page shows it. */
const report = { retryable: true }

interface Registration {
  uuid: string
  /** The push token. */
  fcmPushSn: string
  /** The OS version. */
  version: string
  model: string
}

/** Registers this phone, and returns its device code. */
export const validValidDevice = (body: Registration & { device: string }) =>
  open.post<{ DeviceSn: string }>('/v3.46/Valid/ValidDevice', body)
/** Registers the same device with a new push token. */
export const validRegisterDevicePlugin = (body: Registration & { old_uuid: string }) =>
  device.post('/v3.46/Valid/RegisterDevicePlugin', body)
/** Moves the households of the previous device code to the current one. */
export const validSynchronizeTablet = (body: { OriginalDeviceCode: string }) =>
  device.post('/v3.33/Valid/synchronizeTablet', body)
/** Updates the phone's model, versions and network codes. */
export const validDeviceInfo = (body: {
  Model: string
  Version: string
  AppVersion: string
  MobileCountryCode: string
  MobileNetworkCode: string
}) => device.put<boolean>('/v3.2/Valid/DeviceInfo', body, report)
export const deviceUpdateUserLoginDate = () => device.put('/Device/UpdateUserLoginDate', undefined, report)
export const deviceAdvertisingId = (AdvertisingId: string) =>
  device.put('/v4/Device/AdvertisingId', { Platform: 2, AdvertisingId }, report)

/** Requests a test push and returns the token for confirming its delivery. */
export const deviceNotificationCheck = () => device.get<string>('/Device/NotificationCheck')
export const deviceNotificationSuccessCallback = (body: { Token: string; ValidToken: string }) =>
  open.put('/Device/NotificationSuccessCallback', body, report)
export const deviceNotificationFailCallback = (body: { Token: string; UUID: string; Model: string; Pushsn: string }) =>
  open.put('/Device/NotificationFailCallback', body, report)
/** The URL of the help page on enabling push notifications for this phone model. */
export async function deviceGetFaqInfo() {
  const { model, platform } = await getDeviceInfo()
  return device.get<string>('/Device/getFaqInfo', { model, device: platform })
}

export interface SystemMaintenanceEntry {
  StartTime: string
  EndTime: string
  Title: string | null
  Content: string | null
}
export const appGetSystemMaintenance = () =>
  open.post<{ SystemMaintenances: SystemMaintenanceEntry[] | null }>('/App/GetSystemMaintenance', undefined, {
    retryable: true,
  })
