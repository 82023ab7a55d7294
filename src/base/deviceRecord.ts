import { $setLocalStorage, readStored } from './storage'

const emptyRecord = {
  register: '',
  code: '',
  uuid: '',
  com_count: '',
  time: '',
  token: '',
  device: '',
  Ver: '',
  AuthorizationToken: '',
  SQLite_version: '',
  idfaV2: '',
  fcmToken: '',
  model: '',
  modelVersion: '',
  mcc: '',
  mnc: '',
}

/** Identifies this installation to the back ends. Fields that aren't known yet are empty strings. */
export type DeviceRecord = typeof emptyRecord

const read = (): DeviceRecord => ({ ...emptyRecord, ...readStored<Partial<DeviceRecord>>('control') })

export const hasDeviceRecord = () => readStored('control') !== null

export const $getLocalStorageControl = (field: keyof DeviceRecord) => read()[field]

/** Updates several fields in one atomic write. */
export const updateDeviceRecord = (change: Partial<DeviceRecord>) =>
  $setLocalStorage('control', JSON.stringify({ ...read(), ...change }))

export const $setLocalStorageControl = (field: keyof DeviceRecord, value: string) =>
  updateDeviceRecord({ [field]: value })
