import { apiRequest, bySignIn } from '../hosts'
import { url, type Id } from '../http'

const { member, device, open } = apiRequest

export interface ImportedService {
  Id: number
  /** 1 built-in tool, 2 advertising tile, 255 a partner's tool */
  CommunityMainServiceType: number
  Name: string
  IconUrl: string
  AdUrl: string
}
export interface UnimportedService {
  CommunityMainPluginTypeId: number
  HopeCount: number
  IsHoped: boolean
  IsRecommend: boolean
  /** Id of the article that introduces the tool. */
  BrickDetailId: Id
}
export interface ResidentService {
  Id: number
  Name: string
  IconUrl: string
  AdUrl: string
  GaEventName: string
  GaValue: string
}
export const communityMainServiceCommunityServices = (query: { ComId?: string } = {}) =>
  bySignIn().get<{
    ImportedServices: ImportedService[]
    UnimportedServices: UnimportedService[]
    ImportedResidentServices: ResidentService[]
  }>('/v4/CommunityMainService/Community/Services', query)
/** Records the member's request for a tool that the community doesn't have. */
export const communityMainServiceCommunityServiceHope = (comId: string, serviceId: number) =>
  member.put(url`/v4/CommunityMainService/Community/${comId}/Service/${serviceId}/Hope`, undefined, { resends: true })

export interface ServiceBadge {
  Id: number
  Count: number
  /** The real number is higher than `Count`. */
  OverLimit: boolean
}
export const communityMainServiceCommunityServiceBadges = (comId: string) =>
  bySignIn().get<{ Services: ServiceBadge[] }>(url`/v4/CommunityMainService/Community/${comId}/ServiceBadges`)
export const communityMainServiceCommunityServiceBadgesByServices = (comId: string, ServiceIds: number[]) =>
  bySignIn().get<{ Services: ServiceBadge[] }>(
    url`/v4/CommunityMainService/Community/${comId}/ServiceBadges/ByServices`,
    { ServiceIds },
  )

export interface CommunityBadge {
  Id: Id
  BadgeTotal: number
  OverLimit: boolean
}
export const communityMainServiceCommunitiesTotalBadge = () =>
  device.get<{ Communities: CommunityBadge[] }>('/v4/CommunityMainService/Communities/TotalBadge')
/** One entry for each community that has the tool. */
export const communityMainServiceCommunitiesServiceBadge = (serviceId: number) =>
  device.get<{ Communities: CommunityBadge[] | null }>(
    url`/v4/CommunityMainService/Communities/Service/${serviceId}/Badge`,
  )

interface OpenService {
  ServiceId: number
  CommunityServices: { ComId: Id; IsCheck: boolean }[]
}
export const communityMainServiceServiceOpenStatus = (query: { ServiceIds: number[] }) =>
  bySignIn().get<{ ServiceOpenStatus: OpenService[] }>('/v4/CommunityMainService/Service/OpenStatus', query)
/** Which communities have a service, by its legacy service type id. */
export const getCommunityService = ({ CommunityServiceTypeId }: { CommunityServiceTypeId: number }) =>
  bySignIn().get<{ CommunityServices: { comId: Id; isCheck: boolean }[] | null }>(
    url`/v3.4/Community/Service/${CommunityServiceTypeId}`,
  )

export interface OpenFeature {
  feature: string
  detail: { comId: Id; isCheck: boolean }[]
}
/** Which communities have which features turned on. */
export const featuresGetCommunityOpenFeatures = () => device.get<OpenFeature[]>('/Features/GetCommunityOpenFeatures')

// One tool's unread counts, by community.
export const communityServiceCommunityBadge = (query: { code: string; CommunityServiceTypeName: string }) =>
  device.get<{ Badges: { ComId: Id; Count: number }[] | null }>('/Community/Service/Community/Badge', query)
/** Unread replies to feedback. */
export const appGetMessageCount = (form: { code: string }) =>
  open.post<{ com_id: string; total: number }[]>('/App/getMessageCount', new URLSearchParams(form), {
    bare: true,
    retryable: true,
  })
/** Parcels that wait to be collected. */
export const appGetPostalCount = (form: { code: string }) =>
  open.post<{ com_id: string; total: number }[]>('/App/getPostalCount', new URLSearchParams(form), {
    bare: true,
    retryable: true,
  })

/** A builder's shortcut on the home page. */
export interface BuilderIcon {
  IconName: string
  IconImageLink: string
  /** "app://" and a page code, "inner://" or "external://" and a URL, or an https URL. */
  IconUrlLink: string
  ActionId: number
  sort_idx: number
}

export interface BuilderTheme {
  /** The builder's id; 0 if the community has no theme. */
  ConstructionMainId: number
  /** Changes when the theme's files change. */
  ConstructionBackgroundImgVersion?: string
  Icons?: BuilderIcon[]
  Edition?: number
  CommunityId?: string
}
/** The builder's theme of a community. */
export const themeCheckTheme = (com_id?: string) => device.get<BuilderTheme>('/Theme/CheckTheme', { com_id })
