import { $setLocalStorage } from '@/base/storage'
import type { CommunityInfo } from '../communityList'
import { ecRequest } from '../hosts'
import type { SavedAddress } from '../store/session'

const { device, open } = ecRequest

/** Loads and stores this phone's households, as they are stored with the list of communities. */
export async function consumerGetCommunityInfo() {
  const answer = await device.get<CommunityInfo[]>('/Consumer/GetCommunityInfo')
  const { Status, Data } = answer.data
  if (Status === 1 && Data) $setLocalStorage('communityInfo', JSON.stringify(Data))
  return answer
}

export const consumerGetAddress = () =>
  device.get<{ ServiceAccountAddressReply: SavedAddress[] }>('/Consumer/GetAddress')

// Buyers without an account prove their phone number by an SMS code.

export const accountCheckIsHarvoMemberByPhone = (query: { Phone: string }) =>
  open.get<boolean>('/Account/CheckIsHarvoMemberByPhone', query)

export const accountCheckIsDeletedHarvoMemberByPhone = (query: { Phone: string }) =>
  open.get<boolean>('/Account/CheckIsDeletedHarvoMemberByPhone', query)

export const verificationSendSMSAuthenticateForGuest = (body: { Phone: string }) =>
  open.post<{ Jwt: string }>('/Verification/SendSMSAuthenticateForGuest', body)

interface GuestCode {
  Code: string
  Jwt: string
  Phone: string
  Source: string
}
interface GuestCodeResult {
  Success: boolean
  FailCount: number
  /** For ordering without an account. */
  VerificationCode?: string
  /** For the next try. */
  Jwt?: string
}
export const verificationSMSAuthenticateForGuest = (body: GuestCode) =>
  open.post<GuestCodeResult>('/Verification/SMSAuthenticateForGuest', body)
