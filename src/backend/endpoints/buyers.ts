/*
 * Serves shop buyers: community and address lookups use the device client, while the phone checks
 * and SMS verification use the open one. Sending a code returns a `Jwt`, which goes back with the
 * code and phone number to be verified.
 */
import { keepCommunityInfo } from '../community/communityList'
import { ecRequest } from '../hosts'
import type { SavedAddress } from '../store/session'

const { device, open } = ecRequest

export const consumerGetCommunityInfo = () => keepCommunityInfo(device.get('/Consumer/GetCommunityInfo'))

export const consumerGetAddress = () =>
  device.get<{ ServiceAccountAddressReply: SavedAddress[] }>('/Consumer/GetAddress')

// Buyers without an account verify their phone number with an SMS code.

export const accountCheckIsHarvoMemberByPhone = (query: { Phone: string }) =>
  open.get<boolean>('/Account/CheckIsHarvoMemberByPhone', query)

export const accountCheckIsDeletedHarvoMemberByPhone = (query: { Phone: string }) =>
  open.get<boolean>('/Account/CheckIsDeletedHarvoMemberByPhone', query)

export const verificationSendSMSAuthenticateForGuest = (body: { Phone: string }) =>
  open.post<{ Jwt: string }>('/Verification/SendSMSAuthenticateForGuest', body, { retryable: true })

interface GuestCode {
  Code: string
  Jwt: string
  Phone: string
  Source: string
}
/**
 * A wrong code can be reported in a normal answer, so check `Success` rather than relying on a
 * rejected request. When `Jwt` is present, use it in place of the previous one.
 */
interface GuestCodeResult {
  Success: boolean
  FailCount: number
  /** For ordering without an account. */
  VerificationCode?: string
  /** Token for the next attempt. */
  Jwt?: string
}
export const verificationSMSAuthenticateForGuest = (body: GuestCode) =>
  open.post<GuestCodeResult>('/Verification/SMSAuthenticateForGuest', body)
