import { errorCode, type ApiResponse } from './http'
import { sendToMain, type MainRequest } from './mainClient'
import { memberId } from './membership'
import { useAppStore } from './store/appStore'
import { fetchDeviceToken, isDeviceTokenExpired, isMemberTokenExpiring, refreshMemberToken } from './tokens'

const settled = (promise: Promise<void>) => promise.catch(() => undefined)

/**
 * One call to the main back end, with a fresh token of its scheme. What a member asked for is no answer for the next
 * one: it fails when another account is signed in by the time it comes.
 */
export async function apiRequest<T>(request: MainRequest): Promise<ApiResponse<T>> {
  const send = () => sendToMain<T>(call)
  const call = { ...request, startTime: Date.now() }
  const member = memberId()
  if (call.scheme === 'CommunityUser') {
    if (isDeviceTokenExpired()) await settled(fetchDeviceToken())
    try {
      return await send()
    } catch (failure) {
      if (errorCode(failure) !== 401000) throw failure
      await settled(fetchDeviceToken())
    }
  } else if (call.scheme) {
    if (isMemberTokenExpiring()) await refreshMemberToken()
    const answer = await send()
    if (memberId() !== member) throw new Error('The member has signed out')
    return answer
  }
  return send()
}

type Options = Omit<MainRequest, 'method' | 'path'>

const method =
  (name: MainRequest['method']) =>
  <T>(path: string, options: Options = {}) =>
    apiRequest<T>({ method: name, path, ...options })

export const main = {
  get: method('GET'),
  post: method('POST'),
  put: method('PUT'),
  patch: method('PATCH'),
  delete: method('DELETE'),
  receive: method('RECEIVE_GET'),
}

export const versionedPath = (path: string, version?: string | number) => (version ? `/v${version}${path}` : path)

/** A request that server content describes. */
export interface ServerDrivenRequest {
  HttpMethod: MainRequest['method']
  Path: string
  data?: MainRequest['data']
  Headers?: Record<string, string>
}

export function callServerDrivenApi<T>({ HttpMethod, Path, data, Headers }: ServerDrivenRequest) {
  const request = { method: HttpMethod, path: Path, data, headers: Headers }
  if (/GetQuizzes|CommunityTools/.test(Path) && useAppStore().loginStatus) {
    return apiRequest<T>({ ...request, scheme: 'CommunityUserTokenOrAnonymous' })
  }
  return apiRequest<T>(Path.includes('GetCampaignBanners') ? { ...request, scheme: 'CommunityUser' } : request)
}
