import { timeOf } from '@/base/dates'
import { $setLocalStorage, parseRecord, readStored } from '@/base/storage'

/** The member's profile, as the server returns it. */
export interface PersonalInfo {
  Phone?: string
  Name?: string
  PhoneAccount?: string
  Email?: string
  CountryCode?: string
  Birthday?: string
  Gender?: string | number
  /** In centimetres. */
  Height?: number | string | null
  IsPrivacy?: boolean
  ReferralCode?: string
  IsReceivedGift?: boolean
  TransactionPinStatus?: number
  Pic?: string
  MailNotify?: boolean | null
  PostalName?: string
  HasValidationPhone?: boolean
  IsServiceAccountTransferEnd?: boolean
}

/** The response of a sign-in or a token refresh. */
export interface MemberTokens {
  AccessToken: string
  RefreshToken: string
  CreateDate: string
  AccessTokenExpireDate: string
  RefreshTokenExpireDate: string
}

/** 0 visitor, 1 Google, 2 Facebook, 3 phone member, 4 Apple */
export type LoginType = 0 | 1 | 2 | 3 | 4

/** The sign-in record. A visitor's holds only `loginType` 0. */
export interface Membership extends Partial<MemberTokens> {
  loginType?: LoginType
  accessTokenCheckVersion?: string
  /** Both are timestamps of the device's clock, so that a skewed server clock doesn't matter. */
  clientCreateDate?: number
  clientExpireDate?: number
  personalInfo?: PersonalInfo | null
}

/** What couldn't be stored, as when the storage is full. Known until the app ends. */
let unstored: Membership | null = null

export const readMembership = () => unstored ?? readStored<Membership>('Membership')

/** Doesn't decrypt the record: a visitor's is short, while a member's holds tokens. */
export const looksSignedIn = () => (localStorage.getItem('Membership')?.length ?? 0) > 100

export function storeMembership(record: Membership) {
  // The cached profile belongs to the previous sign-in.
  if (record.loginType !== readMembership()?.loginType) localStorage.removeItem('profileInfo')
  unstored = $setLocalStorage('Membership', JSON.stringify(record)) ? null : record
}

export function removeMembership() {
  unstored = null
  localStorage.removeItem('Membership')
}

/** True for a signed-in member, false for a visitor and without a record. */
export const $checkMembership = () => Boolean(readMembership()?.loginType)

/** The signed-in account's id, read from its access token. It stays the same across token refreshes. */
export function memberId(record = readMembership()) {
  const payload = record?.AccessToken?.split('.')[1] ?? ''
  try {
    const claims = atob(payload.replaceAll('-', '+').replaceAll('_', '/'))
    return parseRecord<{ ServiceAccountAId?: string | number }>(claims)?.ServiceAccountAId ?? null
  } catch {
    return null
  }
}

/**
 * How far the phone's clock is ahead of the host's, in ms, as the last sign-in or token refresh has shown. Less than a
 * day counts as none: that could also be the time zone in which the host writes.
 */
export function clockError() {
  const { CreateDate, clientCreateDate = NaN } = readMembership() ?? {}
  const error = clientCreateDate - timeOf(CreateDate)
  return Math.abs(error) > 86_400_000 ? error : 0
}

export function memberRecord(
  tokens: MemberTokens,
  {
    loginType,
    personalInfo = null,
    version,
    receivedAt = Date.now(),
  }: { loginType: LoginType; personalInfo?: PersonalInfo | null; version: string; receivedAt?: number },
): Membership {
  const lifetime = timeOf(tokens.AccessTokenExpireDate) - timeOf(tokens.CreateDate)
  return {
    ...tokens,
    loginType,
    personalInfo,
    accessTokenCheckVersion: version,
    clientCreateDate: receivedAt,
    clientExpireDate: receivedAt + lifetime,
  }
}
