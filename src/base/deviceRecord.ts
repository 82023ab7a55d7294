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

/** What describes this installation towards the back ends; a field not yet known is the empty text. */
export type DeviceRecord = typeof emptyRecord

const read = (): DeviceRecord => ({ ...emptyRecord, ...readStored<Partial<DeviceRecord>>('control') })

export const hasDeviceRecord = () => readStored('control') !== null

export const $getLocalStorageControl = (field: keyof DeviceRecord) => read()[field]

/** Changes several fields at once: all of them are kept, or none. */
export const updateDeviceRecord = (change: Partial<DeviceRecord>) =>
  $setLocalStorage('control', JSON.stringify({ ...read(), ...change }))

export const $setLocalStorageControl = (field: keyof DeviceRecord, value: string) =>
  updateDeviceRecord({ [field]: value })
