import { apiRequest, bySignIn } from '../hosts'
import { url, type Id } from '../http'
import type { MemberComponent } from '../serverDriven'
import type { CommunityEntry } from '../store/communities'

const { open } = apiRequest

interface AppUserData {
  UserCommunityList: CommunityEntry[]
  GPS?: { Latitude: number; Longitude: number }
  LanguageCultureName: 'zh-TW'
  DeviceCode: string
}

/** The home page's layout and content. */
export const componentGetHome = (body: AppUserData) =>
  open.post<MemberComponent>('/v3.4/Component/GetHome', body, { retryable: true })

/** Which of the home page's community tools have a badge. */
export const informationPatchCommunityTools = () =>
  bySignIn().post<{ Badges: { Name: string; HasBadge: boolean }[] }>('/v4/InformationPatch/CommunityTools', undefined, {
    retryable: true,
  })

export interface Article {
  BdId: Id
  Title: string
  StartDate: string
  DueDate: string
  /** HTML, or HTML encoded as a JSON string. */
  Content: string
  /** -1 not found, 0 withdrawn, above 0 published */
  IsCheck: number
  Discussion?: { Id: Id; Enabled: boolean } | null
  Links?: { n: string; link_type: Id | null; link: string | null }[]
}
/** An article of the app's editors, not an ad. */
export const appGetAdDetail = (adId: Id) =>
  open.post<Article>(url`/App/GetAdDetail?BdId=${adId}`, undefined, { retryable: true })
