import type { SentList } from '@/base/data'
import { $getLocalStorageControl } from '@/base/deviceRecord'
import type { Call } from './client'
import { apiRequest, receiveRequest } from './hosts'
import type { Id } from './http'
import { useAppStore } from './store/appStore'

/** A request that server content describes. */
export interface ServerDrivenRequest {
  HttpMethod: Call['method'] | 'RECEIVE_GET'
  Path: string
  data?: object
  Headers?: Record<string, string>
}

/** What a tap on server content does. */
export interface Reaction {
  Path?: string | null
  GoogleAnalytics?: { Event?: string; Value?: string | number | null }
  WebHooks?: ServerDrivenRequest[]
}

/** A block of server content: the home layout, one of its sections or items, or an ad. */
export interface MemberComponent extends Partial<Pick<ServerDrivenRequest, 'HttpMethod' | 'Path'>> {
  ComponentId?: Id
  /** The first word of `Name` selects how the block is drawn. */
  Style?: { Name?: string; BlockBackgroundColor?: string }
  Title?: string
  SubTitle?: string
  /** Depends on the style: amounts, or records as JSON text. */
  Description?: SentList<string | object>
  /** `MediaType` 0 is a picture, 2 a video. */
  Medias?: { MediaType: number; Path: string }[]
  /** The block's links. */
  Operations?: SentList<MemberComponent>
  /** Missing until the request that `HttpMethod` and `Path` name has loaded them. */
  SubComponents?: SentList<MemberComponent>
  Reaction?: Reaction
  Additional?: {
    Flag?: unknown
    Ad?: { AdType?: number }
    Start?: { DateTime: string }
    End?: { DateTime: string }
    DynamicData?: { Subtitle?: string; IsTop?: boolean; Sort?: number; AdTag?: string }
  }
}

export const appUserData = () => ({
  UserCommunityList: useAppStore().comInfo ?? [],
  LanguageCultureName: 'zh-TW',
  DeviceCode: $getLocalStorageControl('code'),
})

/** The user context sent with server-driven requests: their communities, or their position if they have none. */
export function personContext() {
  const { comInfo, GPSPosition } = useAppStore()
  const isElsewhere = !comInfo?.length && GPSPosition
  return { ...appUserData(), ...(isElsewhere && { GPS: { Latitude: GPSPosition.lat, Longitude: GPSPosition.lon } }) }
}

function callerOf(path: string) {
  if (/GetQuizzes|CommunityTools/.test(path) && useAppStore().loginStatus) return 'memberOrAnonymous'
  return path.includes('GetCampaignBanners') ? 'device' : 'open'
}

export function callServerDrivenApi<T>({ HttpMethod, Path, data, Headers }: ServerDrivenRequest) {
  const host = HttpMethod === 'RECEIVE_GET' ? receiveRequest : apiRequest
  const method = HttpMethod === 'RECEIVE_GET' ? 'GET' : HttpMethod
  const content = method === 'GET' ? { query: data } : { body: data }
  return host[callerOf(Path)].send<T>({ method, path: Path, headers: Headers, ...content })
}
