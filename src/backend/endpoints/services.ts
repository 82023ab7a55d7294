import { ecRequest } from '../hosts'
import { url, type Id, type Page } from '../http'
import type {
  ConsultationQuestion,
  Delivery,
  DeliveryQuestion,
  FavoriteService,
  FeeOption,
  OptionGroup,
  Promotion,
  Service,
  ServiceCategory,
  ServiceScore,
} from '../records/services'

const { device, open } = ecRequest

// The catalogue

/** The home services of a region, by category. */
export const mainGetMainByRegionV2 = (query: { RegionId?: Id; DefaultCommunityId: string | null; IsApp: true }) =>
  open.get<ServiceCategory[]>('/v2/Main/GetMainByRegionV2', query)

export interface ServiceOfMode {
  ServiceMainProcessModeServiceId: number
  ServiceProcessModeName: string
  ServiceTitle: string
}
export const mainGetServiceIdByProcessMode = (query: { ServiceProcessMode: string[] }) =>
  open.get<ServiceOfMode[]>('/v2/Main/GetServiceIdByProcessMode', query)

// One service

export const mainGetMainDetail = (query: { service_id: Id }) => open.get<Service>('/v2/Main/GetMainDetail', query)

/** The options of a service, with their prices and promotions. */
export const mainGetGroupDetailByHasPromotionTag = (query: { id: Id }) =>
  open.get<OptionGroup>('/Main/GetGroupDetailByHasPromotionTag', query)

export const mainGetPlatformConsultationQuestionInfo = (query: { ServiceId: Id }) =>
  open.get<{ questionInfo: ConsultationQuestion[] }>('/Main/GetPlatformConsultationQuestionInfo', query)

export const promotionGetPromotionDataByServiceId = (query: { service_id: Id }) =>
  open.get<{ PromotionDataList: Promotion[] }>('/Promotion/GetPromotionDataByServiceId', query)

/** The reward for recommending a service; empty without one. */
export const recommendOfferGetRecommendOfferDataByServiceId = (query: { ServiceId: Id }) =>
  device.get<{ RecommendBonus: number }[]>('/RecommendOffer/GetRecommendOfferDataByServiceId', query)

/** The web page that replaces a service's own pages, if there is one. */
export const serviceRedirectionGetList = (query: { service_id: Id }) =>
  open.get<{ uri: string }>('/ServiceRedirection/GetList', query)

export const mainScoreStatistic = ({ serviceId }: { serviceId: Id }) =>
  open.get<{ SameSubcategory: { AverageScore: number | null; Count: number | null } | null }>(
    url`/Main/${serviceId}/Score/Statistic`,
  )

export const mainGetScores = (query: Page & { service_id: Id }) =>
  open.get<{ scores: ServiceScore[] }>('/v2/Main/GetScores', query)

// Dates, time slots and delivery fees

export interface WorkingDay {
  FeatureDate: string
  IsWork: boolean
}
/** `Date` is the first day, as yyyy/MM/dd. */
export const serviceCustomDatesGet30WorkingDays = (query: { ServiceId: Id; Date: string }) =>
  open.get<WorkingDay[]>('/v2/ServiceCustomDates/Get30WorkingDays', query)

export interface OpenTime {
  ServiceId: number
  /** The weekday: 1 Monday to 7 Sunday. */
  Days: number
  StartTime: string
  DueTime: string
}
export const mainGetServiceTimes = (query: { serviceId: Id }) =>
  device.get<OpenTime[]>('/v2/Main/GetServiceTimes', query)

export const mainContactPickupFee = ({ serviceId }: { serviceId: Id }) =>
  device.get<FeeOption>(url`/Main/${serviceId}/ContactPickupFee`)

/** Whether an address is delivered to, how long that takes and what it costs extra. */
export const mainGetRegionFarSend = (query: DeliveryQuestion) => device.get<Delivery>('/Main/GetRegionFarSend', query)

// The member's favourites and gifts

export const accountGetAccountFavoriteService = () =>
  device.get<FavoriteService[]>('/v2/Account/GetAccountFavoriteService')

export const accountUpdateAccountFavoriteService = (body: { ServiceId: Id; IsCheck: boolean }) =>
  device.post('/v2/Account/UpdateAccountFavoriteService', body, { resends: true })

/** Whether the member has used such a service before. If not, an offer may hold them back. */
export const harvoAccountGetServiceAccountRetainCondition = (query: { ServiceTypeId: Id }) =>
  device.get<{ ServiceTypeHasOrder: boolean; ServiceTypeByPlatformConsultation: boolean }>(
    '/HarvoAccount/GetServiceAccountRetainCondition',
    query,
  )

/** Returns `Data` if the member already has the gift. */
export const giftCheckServiceAccountHasSpecifyGift = (query: { GiftGuid: string }) =>
  device.get('/Gift/CheckServiceAccountHasSpecifyGift', query)
