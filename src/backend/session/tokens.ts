import { $firebaseLogEvent, $firebaseSetUserProperty } from '@/base/analytics'
import { logCrashMessage } from '@/base/crashLog'
import { $getLocalStorageControl, updateDeviceRecord } from '@/base/deviceRecord'
import { EnvConfig } from '@/base/env'
import { $sleep } from '@/base/data'
import { nextAppEvent, raiseAppEvent } from '@/base/events'
import { timeOf } from '@/base/dates'
import { getDeviceInfo } from '@/device/deviceInfo'
import { isOnline } from '@/device/network'
import { withTabLock } from '@/device/storage/tabLock'
import type { TokenSource } from '../client'
import { ApiFailure, askHost, errorCode, sendRequest, type ApiResponse, type HttpRequest } from '../http'
import {
  memberId,
  memberRecord,
  readMembership,
  storeMembership,
  type Membership,
  type MemberTokens,
} from './membership'
import { endExpiredSession } from './signOut'
import { useAppStore } from '../store/appStore'

/** Tokens are refreshed this many milliseconds before they expire. */
const margin = 30_000

export function isMemberTokenExpiring() {
  const record = readMembership()
  if (!record?.loginType) return false
  const { accessTokenCheckVersion, clientCreateDate, clientExpireDate } = record
  if (!accessTokenCheckVersion || !clientCreateDate || !clientExpireDate) return true
  const now = Date.now()
  // If now is before the creation time, the clock was set back and the dates can't be trusted.
  return now >= clientExpireDate - margin || now < clientCreateDate
}

export function isDeviceTokenExpired() {
  const expiry = timeOf($getLocalStorageControl('time'))
  return Number.isNaN(expiry) || expiry - margin < Date.now()
}

/** Token requests bypass the client, which would try to refresh the current token first. */
const requestTokens = <T>(path: string, body: object, options?: Partial<HttpRequest>) =>
  sendRequest<T>({
    method: 'POST',
    base: EnvConfig.DovrinCoreAPI,
    path,
    body,
    timeout: 20_000,
    ...options,
    headers: {
      'Content-Type': 'application/json-patch+json',
      'x-app-version': useAppStore().version,
      ...options?.headers,
    },
  })

const readRefreshToken = () => readMembership()?.RefreshToken

/** What a refresh has shown of the member's session. */
type Session = 'continues' | 'ended' | 'unknown'

let refreshing: Promise<Session> | null = null

/**
 * Resolves when the refresh is over, successful or not. Concurrent calls share one refresh. If it fails, the user is told,
 * and asked for a new sign-in if the session has ended. A caller that `signsOut` does that by itself.
 */
export function refreshMemberToken({ signsOut = false } = {}): Promise<Session> {
  if (!isOnline()) return Promise.resolve('unknown')
  const start = (due?: string) => refresh(due, signsOut)
  return (refreshing ??= withTabLock(readRefreshToken, start).finally(() => (refreshing = null)))
}

async function refresh(due: string | undefined, signsOut: boolean): Promise<Session> {
  const before = readMembership() ?? {}
  if (before.RefreshToken !== due) return before.RefreshToken ? 'continues' : 'ended' // another tab was faster
  const answer = await requestMemberTokens(before)
  const now = readMembership() ?? {}
  if (now.RefreshToken !== before.RefreshToken) return 'unknown' // the member has signed out or changed meanwhile
  if (typeof answer === 'object') {
    const { loginType = 3, personalInfo } = now
    storeMembership(memberRecord(answer, { loginType, personalInfo, version: useAppStore().version }))
    return 'continues'
  }
  if (signsOut) return answer
  if (answer === 'ended') endExpiredSession()
  raiseAppEvent(answer === 'ended' ? 'sessionExpired' : 'memberTokenRefreshFailed')
  return answer
}

/**
 * Sends a request that ends the member's session, such as a sign-out. Resolves to false if it had ended before. A 401000
 * alone doesn't prove that, as the access token may just have run out: the host must refuse to renew it, too.
 */
export async function endSessionBy(send: () => Promise<ApiResponse<unknown>>) {
  try {
    await send()
  } catch (failure) {
    if (errorCode(failure) !== 401000) throw failure
    const session = await refreshMemberToken({ signsOut: true })
    if (session === 'ended') return false
    if (session === 'unknown') throw new Error('The session may have ended', { cause: failure })
    await send()
  }
  return true
}

async function requestMemberTokens({
  AccessToken: accessToken,
  RefreshToken: refreshToken,
}: Membership): Promise<MemberTokens | Exclude<Session, 'continues'>> {
  if (!accessToken || !refreshToken) return 'ended'
  const body = { accessToken, refreshToken }
  const headers = { HarvoAuth: `CommunityUserToken ${accessToken}` }
  return askHost(requestTokens<MemberTokens>('/Authentication/RefreshToken', body, { headers, resends: true }), {
    yes({ Data }) {
      if (!Data) return 'ended'
      return Data.AccessToken && Data.RefreshToken ? Data : 'unknown'
    },
    no: (refusal) => (refusal.status === 200 || errorCode(refusal) === 401000 ? 'ended' : 'unknown'),
    unknown: () => 'unknown',
  })
}

let fetching: Promise<void> | null = null

/** Exchanges the device code for a device token. Rejects on failure. */
export const fetchDeviceToken = () =>
  (fetching ??= readDeviceCode()
    .then(requestDeviceToken)
    .finally(() => (fetching = null)))

const storedCode = () => $getLocalStorageControl('code').trim()

/** The push token can take ten seconds to come, and the device registers with it. */
const longestRegistration = 15_000

/** Waits for the registration if the phone is a new one. */
async function readDeviceCode() {
  if (storedCode()) return storedCode()
  const { uuid, model, osVersion } = await getDeviceInfo()
  void $firebaseLogEvent('getCommunityUserAccessTokenError', `${uuid}-${model}-${osVersion}`)
  logCrashMessage('[register debug] NoCode')
  const registration = nextAppEvent('registrationEnded')
  if (raiseAppEvent('deviceCodeMissing') && isOnline()) await Promise.race([registration, $sleep(longestRegistration)])
  if (!storedCode()) throw new Error('NoCode')
  return storedCode()
}

interface DeviceToken {
  Token: string
  ExpiredAt: string
}

/** For the device token, the envelope's `Status` means nothing: it is there or not. */
function tokenDespiteStatus(failure: unknown) {
  if (failure instanceof ApiFailure && failure.status === 200) return { Data: failure.data.Data as DeviceToken | null }
  throw failure
}

async function requestDeviceToken(DeviceCode: string): Promise<void> {
  try {
    const path = '/v3/Valid/CommunityUserAccessToken'
    const { Data } = await requestTokens<DeviceToken>(path, { DeviceCode }).catch(tokenDespiteStatus)
    if (!Data?.Token) throw new Error('response data is Empty')
    if (storedCode() !== DeviceCode) throw new Error('The device has a new code')
    updateDeviceRecord({ time: Data.ExpiredAt, AuthorizationToken: Data.Token })
    logCrashMessage('[register debug] getCommunityUserAccessToken success')
    setDeviceCodeUserProperty('getCommunityUserAccessToken', DeviceCode)
  } catch (failure) {
    logCrashMessage('[register debug] getCommunityUserAccessToken fail', failure)
    if (errorCode(failure) === 401000) raiseAppEvent('deviceCodeUnknown')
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

/** Sets the device code as an analytics user property, which is limited to 36 characters. */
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
