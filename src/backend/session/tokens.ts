import { $firebaseLogEvent, $firebaseSetUserProperty } from '@/base/analytics'
import { logCrashMessage } from '@/base/crashLog'
import { $getLocalStorageControl, updateDeviceRecord } from '@/base/deviceRecord'
import { EnvConfig } from '@/base/env'
import { raiseAppEvent } from '@/base/events'
import { timeOf } from '@/base/formats'
import { getDeviceInfo } from '@/device/deviceInfo'
import { isOnline } from '@/device/network'
import { withTabLock } from '@/device/storage/tabLock'
import type { TokenSource } from '../client'
import { errorCode, sendRequest } from '../http'
import { memberId, memberRecord, readMembership, storeMembership, type MemberTokens } from './membership'
import { endExpiredSession } from './signOut'
import { useAppStore } from '../store/appStore'

/** A token counts as due this long before it expires. */
const margin = 30_000

export function isMemberTokenExpiring() {
  const record = readMembership()
  if (!record?.loginType) return false
  const { accessTokenCheckVersion, clientCreateDate, clientExpireDate } = record
  if (!accessTokenCheckVersion || !clientCreateDate || !clientExpireDate) return true
  const now = Date.now()
  // Before the time of writing: the clock has been set back, and the dates mean nothing.
  return now >= clientExpireDate - margin || now < clientCreateDate
}

export function isDeviceTokenExpired() {
  const expiry = timeOf($getLocalStorageControl('time'))
  return Number.isNaN(expiry) || expiry - margin < Date.now()
}

/** Tokens are asked for without a look at the tokens at hand. */
const requestTokens = <T>(path: string, body: object, headers?: Record<string, string>) =>
  sendRequest<T>({
    method: 'POST',
    base: EnvConfig.DovrinCoreAPI,
    path,
    body,
    headers: { 'Content-Type': 'application/json-patch+json', 'x-app-version': useAppStore().version, ...headers },
    timeout: 20_000,
  })

class SessionEnded extends Error {}

const readRefreshToken = () => readMembership()?.RefreshToken

let refreshing: Promise<void> | null = null

/** Ends when the refresh has ended, successful or not; calls made meanwhile wait for the same one. */
export function refreshMemberToken() {
  if (!isOnline()) return Promise.resolve()
  return (refreshing ??= withTabLock(readRefreshToken, refresh).finally(() => (refreshing = null)))
}

async function refresh(due?: string) {
  const before = readMembership()
  if (before?.RefreshToken && before.RefreshToken !== due) return // another tab was quicker
  const isStillCurrent = () => readRefreshToken() === before?.RefreshToken
  try {
    const tokens = await requestMemberTokens(before?.AccessToken, before?.RefreshToken)
    // Somebody may have signed out, or in, while the answer was on its way.
    if (!before || !isStillCurrent()) return
    const { loginType = 3, personalInfo } = readMembership() ?? before
    storeMembership(memberRecord(tokens, { loginType, personalInfo, version: useAppStore().version }))
  } catch (failure) {
    if (!isStillCurrent()) return
    if (failure instanceof SessionEnded || [401000, 500000].includes(errorCode(failure) ?? 0)) endExpiredSession()
    raiseAppEvent('memberTokenRefreshFailed')
  }
}

async function requestMemberTokens(accessToken?: string, refreshToken?: string) {
  if (!accessToken || !refreshToken) throw new SessionEnded()
  const { data } = await requestTokens<MemberTokens>(
    '/Authentication/RefreshToken',
    { accessToken, refreshToken },
    { HarvoAuth: `CommunityUserToken ${accessToken}` },
  )
  if (data.Status !== 1 || !data.Data) throw new SessionEnded()
  return data.Data
}

let fetching: Promise<void> | null = null

/** Gets this phone's own token for its device code. Callers that only want it tried ignore the rejection. */
export async function fetchDeviceToken() {
  if (fetching) return fetching
  const code = $getLocalStorageControl('code').trim()
  if (!code) {
    const { uuid, model, osVersion } = await getDeviceInfo()
    void $firebaseLogEvent('getCommunityUserAccessTokenError', `${uuid}-${model}-${osVersion}`)
    logCrashMessage('[register debug] NoCode')
    raiseAppEvent('deviceCodeMissing')
    throw new Error('NoCode')
  }
  return (fetching ??= requestDeviceToken(code).finally(() => (fetching = null)))
}

async function requestDeviceToken(DeviceCode: string): Promise<void> {
  try {
    const path = '/v3/Valid/CommunityUserAccessToken'
    const { data } = await requestTokens<{ Token: string; ExpiredAt: string }>(path, { DeviceCode })
    if (!data.Data?.Token) throw new Error('response data is Empty')
    if ($getLocalStorageControl('code').trim() !== DeviceCode) throw new Error('The device has a new code')
    updateDeviceRecord({ time: data.Data.ExpiredAt, AuthorizationToken: data.Data.Token })
    logCrashMessage('[register debug] getCommunityUserAccessToken success')
    setDeviceCodeUserProperty('getCommunityUserAccessToken', DeviceCode)
  } catch (failure) {
    logCrashMessage('[register debug] getCommunityUserAccessToken fail', failure)
    throw failure
  }
}

export const memberToken: TokenSource = {
  read() {
    const token = readMembership()?.AccessToken
    if (!token) throw new Error('Nobody is signed in')
    return token
  },
  isDue: isMemberTokenExpiring,
  renew: refreshMemberToken,
  owner: memberId,
}

export const deviceToken: TokenSource = {
  read: () => $getLocalStorageControl('AuthorizationToken'),
  isDue: isDeviceTokenExpired,
  renew: fetchDeviceToken,
}

/** Tells analytics which device this is; the property holds 36 characters at most. */
export function setDeviceCodeUserProperty(source: string, deviceCode = $getLocalStorageControl('code')) {
  const code = deviceCode.trim()
  if (!code) {
    logCrashMessage('[GA identity] skip device_code, no device code', `source=${source}`)
    return false
  }
  if (code.length > 36) {
    logCrashMessage('[GA identity] device code truncated', `source=${source}`, `length=${deviceCode.length}`)
  }
  void $firebaseSetUserProperty('device_code', code.slice(0, 36))
  return true
}
