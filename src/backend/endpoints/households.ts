import { apiRequest } from '../hosts'
import { url, type Id, type Page } from '../http'
import type { HouseholdPoints, HouseholdTablet, RestorableHousehold } from '../records/households'

const { member, device, open } = apiRequest

/** A dwelling unit, which the back end calls a tablet. */
interface Household {
  ComId: string
  TabletId: Id
}

interface NamedHousehold extends Household {
  Community: string
  TabletNote: string
}

export const tabletGetUserCommunityTablet = () => device.get<HouseholdTablet[]>('/Tablet/getUserCommunityTablet')
export const appGetUserCommunityTabletList = (form: { code: string }) =>
  open.post<HouseholdTablet[]>('/App/getUserCommunityTabletList', new URLSearchParams(form), {
    bare: true,
    retryable: true,
  })

// Creates a serial that activates the household on the device where it is entered.
export const validDeviceCreateSN = (body: Household) =>
  device.post<{ Serial: string }>('/Valid/deviceCreateSN', body, { retryable: true })
/** The household that a serial activates. */
export const validSerialSnLoginCheckTablet = (serial: string) =>
  device.get<{ Community: string; TabletNote: string }>(url`/Valid/serialSnLoginCheckTablet?Sn=${serial}`)
/** Activates the household on this phone. */
export const validSerialSnLogin = (serial: string) =>
  device.post<NamedHousehold>(url`/Valid/serialSnLogin?Sn=${serial}`)

interface ScannedPhone {
  openCode: string
  tabletInfo: { comId: string; tabletId: Id }[]
}
/** Activates households on the device whose code was scanned, and returns those that it already had. */
export const validScanValidMobile = (body: ScannedPhone) =>
  device.post<{ tabletInfo: ScannedPhone['tabletInfo'] }>('/Valid/scanValidMobile', body)

/** The member's households that this phone doesn't have yet. */
export const validGetApiServiceAccountTabletByExternalMap = () =>
  member.get<RestorableHousehold[]>('/Valid/GetApiServiceAccountTabletByExternalMap')
/** Restores them on this phone. */
export const validApiLoginTabletReturn = (body: { val: { comId: string; tabletId: Id }[] }) =>
  device.post('/Valid/apiLoginTabletReturn', body, { resends: true })

/** Requests the removal of a household from this device. The confirmation token arrives by push. */
export const validSendRemoveTabletValid = (body: {
  comId: Id
  tabletId: Id
  device: string
  model: string
  uuid: string
}) => device.post<boolean>('/Valid/sendRemoveTabletValid', body, { retryable: true })
export const validRemoveTabletValid = (body: { token: string }) =>
  open.delete<boolean>('/Valid/removeTabletValid', body)

export interface ProfileDevice {
  /** "this" for this phone, empty for others. */
  code: string
  model: string
  name: string
  install_date: string | null
}
/** The phones on which the household is activated. */
export const profileGetProfileDevice = (household: { com_id: Id; tablet_id: Id }) =>
  device.get<ProfileDevice[]>('/Profile/getProfileDevice', household)

export interface PointRecord {
  TransferName: string
  TransferDate: string
  TransferPoint: number
  /** 1 for a credit. */
  Pn: number
  PointName: string
  /** "0" for common points. */
  PtId: string
  PfName?: string | null
  Note?: string | null
  ReceiptRecord?: string | null
  CarrierId?: string | null
  UserId?: string | null
}
export const tabletPointGetTabletPoint = () => device.get<HouseholdPoints[]>('/TabletPoint/GetTabletPoint')
export const tabletPointTabletPointRecord = ({ comID, tabletID }: { comID: Id; tabletID: Id }) =>
  device.get<{ TabletPointReceiptRecordForList: PointRecord[] }>('/v4/TabletPoint/TabletPointRecord', {
    ComID: comID,
    TabletID: tabletID,
  })
export const tabletPointPointTypeList = (comId: string) =>
  device.get<{ pt_id: number; pointName: string }[]>('/v3/TabletPoint/PointTypeList', { comId })

/** 0 off, 1 at home, 2 outside, 3 sleep */
export type GuardMode = 0 | 1 | 2 | 3
export const tabletGuardStatus = ({ ComId, TabletId }: Household) =>
  device.get<{ Mode: GuardMode }>(url`/Tablet/GuardStatus/${ComId}/${TabletId}`)
export const tabletGuardSetting = (body: Household & { GuardType: GuardMode }) =>
  device.post('/Tablet/GuardSetting', body, { failsLate: true })
export const tabletGetGuardSettingLogList = (query: Household & Page) =>
  device.get<{ LogData: { Model: string; UserName: string; ActionTime: string; GuardType: GuardMode }[] }>(
    '/Tablet/GetGuardSettingLogList',
    query,
  )
