import { apiRequest } from '../hosts'
import type { Id } from '../http'

const { member, open } = apiRequest

export interface GasStation {
  CompanyName: string
  StationName: string
  Image: string
  Type: string
  Km: number | null
  City: string
  Area: string
  Address: string
  OpenStart: string
  OpenDue: string
  Diesel: boolean
  Oil92: boolean
  Oil95: boolean
  Oil98: boolean
  CreditDiy: boolean
  WashCar: boolean
  Etag: boolean
  Latitude: number
  Longitude: number
}

export interface OilPrices {
  /** CPC, then Formosa. */
  CompanyOils: { Company: string; Price92: number; Price95: number; Price98: number; PriceDiesel: number }[]
  CreateDate: string
  /** The forecast price change for next week. */
  OilPrediction: { Oil: number; Diesel: number; PredictionDate: string } | null
}

/** A daily-life tool. */
export interface Resource {
  id: number
  /** Id of its type; 1 is the member's shortcuts. */
  type: number
  title: string
  name: string
  img: string
  /** 0 a web page, 1 a page of the app or an article, 2 the bank's payment site */
  link_type: number
  link: string | null
  bd_id: string
  label_color: string
  text_color: string
  text: string
  note: string
  sort_id: number
  check_date: string
}

/** The winning numbers of a two-month term: special, grand, three first prizes, then additional ones. */
export interface StageInfo {
  /** 113年01-02月 */
  Stage: string
  NumberInfo: { Number: string; NumberType: string }[]
  ReceiveDate: string
}

interface StationQuery {
  City: string
  Area: string
  Lon: number | string
  Lat: number | string
  Km: number | string
}

export const oilGetOilPrice = () => open.get<OilPrices>('/Oil/GetOilPrice')
export const appGetOilStation = (body: StationQuery) =>
  open.post<GasStation[]>('/App/GetOilStation', body, { retryable: true })

export const resourceGetResourceType = () => open.get<{ id: number; name: string }[]>('/Resource/GetResourceType')
export const resourceGetResource = () => open.get<Resource[]>('/Resource/GetResource')
/** Recommended tools. */
export const resourcePromote = () =>
  open.get<{ promote_type_name: string; promotes: Resource[] }[]>('/v3.1/Resource/Promote')
/** The member's shortcuts, newest first; at most ten are kept. */
export const resourceGetResourceKeep = () => member.get<Resource[]>('/Resource/GetResourceKeep')
/** Saves the member's shortcuts. */
export const resourceCUResourceKeep = (body: { idList: Id[] }) =>
  member.post('/Resource/CUResourceKeep', body, { resends: true })

export const taiwanReceiptLotteryLastTwoStageNumber = () =>
  open.get<{ NewInfo: StageInfo; LastInfo: StageInfo }>('/TaiwanReceiptLottery/LastTwoStageNumber')
