import { apiRequest } from '../hosts'
import { url, type Id } from '../http'

const { device } = apiRequest

/** A compartment with parcels of the household. */
export interface LockerParcels {
  Name: string
  PostalCount: number
  PostalNumberList: Id[]
}

/** The compartments that opened, and those that didn't. */
export interface LockerResult {
  Success?: LockerParcels[] | null
  Fail?: LockerParcels[] | null
}

interface InCommunity {
  CommunityId: string
}

interface LockerParcel extends InCommunity {
  PostalDetailId: Id
  TabletId: Id
}

interface StorageInfo {
  SupplierName: string
  /** Parcels in lockers, by household. */
  TabletStorageCountDictionary: Record<string, number> | null
  /** By parcel id: 1 waiting for a locker, 2 in a locker. */
  PostalStorageStatusDictionary: Record<string, number> | null
}

export interface ApplyStorageRecord {
  StatusId: number
  CreatedAt: string
  Note: string
}

interface StorageRecords {
  ApplyStorageRecordList: ApplyStorageRecord[] | null
  TotalApplyStorage: number
}

export const smartLockerContractInfo = ({ CommunityId }: InCommunity) =>
  device.get<{ CurrentContract: { EndTime: string } | null }>(url`/v3.46/SmartLocker/${CommunityId}/ContractInfo`)
/** The features that a community's lockers support. */
export const smartLockerGetCommunityFunctionMenu = (query: InCommunity) =>
  device.get<{ CommunityFunctionMenuList: { MenuName: string; Enable: boolean }[] }>(
    '/v3.46/SmartLocker/GetCommunityFunctionMenu',
    query,
  )
export const smartLockerGetTabletStorageInfo = (query: InCommunity) =>
  device.get<StorageInfo>('/v3.46/SmartLocker/GetTabletStorageInfo', query)

/** Opens the compartments that hold parcels of the household. */
export const smartLockerPostalReceived = (body: InCommunity & { TabletId: Id; DeviceNo: string }) =>
  device.post<LockerResult>('/v3.46/SmartLocker/PostalReceived', body)
export const smartLockerGetPickUpQRCode = (query: LockerParcel) =>
  device.get<{ QRCode: string; QRCodeExpireAt?: string }>('/v3.46/SmartLocker/GetPickUpQRCode', query)
/** Says that the parcel has been taken out of its compartment. */
export const smartLockerCounterReceive = (
  { id, counterId }: { id: Id; counterId: Id },
  body: InCommunity & { Name: string },
) => device.post(url`/v3.40/SmartLocker/${id}/Counter/${counterId}/Receive`, body)

/** Asks the office to put the parcel into a locker. */
export const smartLockerCreateApplyStorage = (body: LockerParcel) =>
  device.post('/v3.46/SmartLocker/CreateApplyStorage', body)
export const smartLockerCancelApplyStorage = (body: LockerParcel) =>
  device.put('/v3.46/SmartLocker/CancelApplyStorage', body)
export const smartLockerGetApplyStorageRecord = (query: InCommunity & { PostalDetailId: Id }) =>
  device.get<StorageRecords>('/v3.46/SmartLocker/GetApplyStorageRecord', query)
