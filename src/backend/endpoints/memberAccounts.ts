import { getDeviceInfo } from '@/device/deviceInfo'
import { memberAccountRequest } from '../hosts'
import type { MemberTokens } from '../session/membership'
import type { StepHeaders } from './signIn'

const { member, device } = memberAccountRequest

interface ThisPhone {
  device: string
  model: string
  uuid: string
}
type RegisteredPhone = ThisPhone & { deviceCode: string }

export async function thisPhone(): Promise<ThisPhone> {
  const { platform: device, model, uuid } = await getDeviceInfo()
  return { device, model, uuid }
}

/** A Google or Facebook identity. */
interface SocialAccount {
  loginType: 'GooglePlus' | 'FB'
  externalParam: Record<'userId' | 'idToken' | 'displayName' | 'email' | 'imageUrl' | 'gender', string>
  originalAccount: string
}

// Phone accounts

/** Guests send the SMS code that they have just verified as their password. */
interface PhoneAccount {
  loginType: 'Harvo'
  phoneParam: { phoneAccount: string; password: string }
}
export const serviceAccountSetLogin = (
  body: ThisPhone & (PhoneAccount | SocialAccount),
  { retryable = true }: { retryable?: boolean } = {},
) => device.post<MemberTokens>('/ServiceAccountSet/Login', body, { retryable })

interface NewAccount extends RegisteredPhone {
  password: string
  userName: string
  recipientName: string
  /** yyyy-MM-dd */
  birthday: string
  gender: string
}
export const serviceAccountSetCreateNewPhone = (body: NewAccount, headers: StepHeaders) =>
  device.post<MemberTokens>('/ServiceAccountSet/CreateNewPhone', body, { headers })

// Upgrade from a social account to a phone account. Each way returns the phone account's tokens.

interface PhoneIdentity {
  IsHarvoAccount: boolean
  /** The phone number is already verified for the social account. */
  IsExternalBasicPhoneValidationPhone: boolean
  /** The phone account already has a social account of this kind. */
  IsExternalTypeHasBind: boolean
  IsGuestMember: boolean
}
export const serviceAccountSetCheckInputPhoneInfo = (body: { inputPhone: string }) =>
  member.post<PhoneIdentity>('/ServiceAccountSet/CheckInputPhoneInfo', body, { retryable: true })

export const serviceAccountSetServiceAccountTransferToHasPhone = (
  body: RegisteredPhone & { phone: string; password: string },
) => member.post<MemberTokens>('/ServiceAccountSet/ServiceAccountTransferToHasPhone', body)

export const serviceAccountSetServiceAccountTransferToGuestNoPassword = (body: RegisteredPhone & { phone: string }) =>
  member.post<MemberTokens>('/ServiceAccountSet/ServiceAccountTransferToGuestNoPassword', body)

export const serviceAccountSetServiceAccountCreateNewPhoneTransfer = (
  body: RegisteredPhone & { password: string },
  headers: StepHeaders,
) => member.post<MemberTokens>('/ServiceAccountSet/ServiceAccountCreateNewPhoneTransfer', body, { headers })

export const serviceAccountSetServiceAccountCreateByExternalValidationPhoneTransfer = (
  body: RegisteredPhone & { phone: string; password: string },
) => member.post<MemberTokens>('/ServiceAccountSet/ServiceAccountCreateByExternalValidationPhoneTransfer', body)

export const serviceAccountSetReNewPassword = (body: ThisPhone & { password: string }, headers: StepHeaders) =>
  member.post<MemberTokens>('/ServiceAccountSet/ReNewPassword', body, { headers })

export interface AboutMember {
  userName: string
  /** yyyy-MM-dd */
  birthday: string
  gender: string
  height?: string
}
/** Saves the member's profile; the first call also completes the upgrade. */
export const serviceAccountSetUpdateServiceAccountTransferEndByAccountData = (body: AboutMember) =>
  member.post('/ServiceAccountSet/UpdateServiceAccountTransferEndByAccountData', body, { resends: true })

/** The id of the gift for completing the upgrade. */
export const serviceAccountSetGetServiceAccountTransferGiftGuid = () =>
  member.get<string>('/ServiceAccountSet/GetServiceAccountTransferGiftGuid')

// Linked social accounts and the progress of their data transfer

export const serviceAccountSetGetPhoneServiceAccountExternalMapList = () =>
  member.get<{ ServiceAccountAType: number; ExternalServiceAccountId: string }[]>(
    '/ServiceAccountSet/GetPhoneServiceAccountExternalMapList',
  )

export const serviceAccountSetServiceAccountPhoneBindExternal = (body: ThisPhone & SocialAccount) =>
  member.post('/ServiceAccountSet/ServiceAccountPhoneBindExternal', body)

export const serviceAccountSetDeleteServiceAccountExternalMap = (body: { externalServiceAccountId: string }) =>
  member.post('/ServiceAccountSet/DeleteServiceAccountExternalMap', body)

export interface TransferRecord {
  ServiceAccountTypeName: string
  ServiceAccountEMail: string
  TransferData: {
    TransferTitleName: string
    /** 1 transferred, 0 in progress, -1 failed */
    TransferDataList: { TransferScheduleName: string; TransferStatus: 1 | 0 | -1 }[]
  }[]
}
export const serviceAccountSetGetServiceAccountTransferList = () =>
  member.get<TransferRecord[]>('/ServiceAccountSet/GetServiceAccountTransferList')

/** Retries the failed transfers. */
export const serviceAccountSetServiceAccountTransferReStart = () =>
  member.post<TransferRecord[]>('/ServiceAccountSet/ServiceAccountTransferReStart')
