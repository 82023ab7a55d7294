import { $sleep } from '@/base/data'
import { $getLocalStorageControl } from '@/base/deviceRecord'
import { EnvConfig } from '@/base/env'
import { sendRequest, type HttpRequest, type Query } from './http'
import { readMembership } from './membership'
import { useAppStore } from './store/appStore'

/** Whose token a call carries: the member's, the member's or nobody's, or this phone's. */
export type AuthScheme = 'CommunityUserToken' | 'CommunityUserTokenOrAnonymous' | 'CommunityUser'

export interface MainRequest {
  /** `RECEIVE_GET` is a GET of the receive host. */
  method: HttpRequest['method'] | 'RECEIVE_GET'
  path: string
  scheme?: AuthScheme
  /** The query of a GET, the body of everything else. */
  data?: Query | object | string
  headers?: Record<string, string>
  /** A successful answer comes no earlier than this many milliseconds after `startTime`. */
  handleMs?: number
  startTime?: number
}

/** Paths of an older generation, which take URL-encoded forms. */
const legacyFormPaths = [
  '/App/getAnnouncementDetailInfo',
  '/App/getGasMainList',
  '/App/editGasValue',
  '/App/getAnnouncementCount',
  '/App/getMessageCount',
  '/App/cancelPrivacyPostalTag',
  '/App/getUserCommunityTabletList',
  '/App/getPostalCount',
]

function contentType(method: string, path: string) {
  if (method === 'POST' && legacyFormPaths.includes(path)) return 'application/x-www-form-urlencoded'
  return method === 'POST' || method === 'DELETE' ? 'application/json-patch+json' : 'application/json'
}

function timeoutOf(method: string, path: string) {
  if (['POST', 'PUT'].includes(method) && path.includes('/Invoice/Carrier')) return 65_000
  return method === 'POST' && path.includes('/EvCharging/Orders') ? 50_000 : 20_000
}

function tokenOf(scheme: AuthScheme) {
  if (scheme === 'CommunityUser') return $getLocalStorageControl('AuthorizationToken')
  const token = readMembership()?.AccessToken
  if (!token) throw new Error('Nobody is signed in')
  return token
}

/** Sends one request to the main back end with the tokens as they are stored now. */
export async function sendToMain<T>({ method, path, scheme, data, headers, handleMs, startTime }: MainRequest) {
  const isGet = method === 'GET' || method === 'RECEIVE_GET'
  const response = await sendRequest<T>({
    method: method === 'RECEIVE_GET' ? 'GET' : method,
    base: method === 'RECEIVE_GET' ? EnvConfig.ReceiveUrl : EnvConfig.DovrinCoreAPI,
    path,
    ...(isGet ? { query: data as Query } : { body: data }),
    headers: {
      ...(!isGet && { 'Content-Type': contentType(method, path) }),
      ...headers,
      ...(handleMs && { handleMs: String(handleMs), startTime: String(startTime) }),
      ...(scheme && { HarvoAuth: `${scheme} ${tokenOf(scheme)}` }),
      'x-app-version': useAppStore().version,
    },
    timeout: timeoutOf(method, path),
  })
  if (handleMs && startTime) await $sleep(handleMs - (Date.now() - startTime))
  return response
}
