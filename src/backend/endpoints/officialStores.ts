/*
 * Lists shops near a position or newly added, reads the details of one, and keeps the member's
 * rating of it. Browsing and click counts go through `device`; just the rating calls go through
 * `member`. A `StoreId` from a list leads to the details, and the rating and click calls take it
 * as `StoresId`.
 */
import type { SentList } from '@/base/data'
import { apiRequest } from '../hosts'
import type { Id } from '../http'

const { member, device } = apiRequest

export interface OfficialStore {
  StoreId: Id
  Name: string
  IconImage: string | null
  ScoreCount: number
  AverageScore?: number | null
  Subtitle?: string | null
  /** In metres; missing or 0 if it isn't known. */
  Distance?: number | null
  special: boolean
  new: boolean
}

export interface OfficialStoreDetail {
  Name: string
  /**
   * May arrive as a string here, unlike in the lists. Convert it before calculating: "4.5" + 1
   * gives "4.51", not 5.5.
   */
  AverageScore?: number | string | null
  BannerImage?: string | null
  /** 市話, 手機 or 連結 */
  ContactWayList: SentList<{ TypeName: string; Content: string }>
  Address?: string | null
  StoreImageList: SentList<{ Url: string | null }>
  StoreImageList2: SentList<{ uri: string | null }>
  StoreSpecialList: SentList<{ note?: string | null }>
  discount?: string | null
  Subtitle?: string | null
  Content?: string | null
}

/** Paging: `Range` rows, starting at `Offset`. */
interface Rows {
  /**
   * With a `Range` of 20, the first page has `Offset` 0 and the next one 20.
   */
  Offset: number
  Range: number
}

interface AroundQuery extends Rows {
  Latitude: number
  Longitude: number
  OrderBy: 'Distance' | 'Score'
  Type?: Id[]
  SearchRangeLeftLimit: number
  SearchRangeRightLimit: number
}

type Stores = { StoreList: OfficialStore[] }

export const officialStoresType = () => device.get<{ Types: { Id: Id; Name: string }[] }>('/v3.1/OfficialStores/type')
export const officialStoresAroundStores = (query: AroundQuery) =>
  device.get<Stores>('/v3.1/OfficialStores/AroundStores', query)
/**
 * The position is called `lat` and `lon` here, but `Latitude` and `Longitude` in `AroundQuery`, so
 * the two queries can't share an object.
 */
export const officialStoresNewStores = (query: Rows & { Day: number; lat: number; lon: number }) =>
  device.get<Stores>('/v3.1/OfficialStores/NewStores', query)
export const getOfficialStores = (query: { StoreId: Id; lat: number; lon: number }) =>
  device.get<OfficialStoreDetail>('/v3.1/OfficialStores', query)
export const officialStoresAddClick = (body: { StoresId: Id }) => device.post('/v3.1/OfficialStores/AddClick', body)

/**
 * `Score` can be missing, so handle undefined before choosing between the two functions below.
 */
export const getOfficialStoresScoreRecord = (query: { StoresId: Id }) =>
  member.get<{ Score?: number }>('/v3.1/OfficialStores/ScoreRecord', query)
/** Creates the member's first rating of a store; the next function updates it. */
export const putOfficialStoresScoreRecord = (body: { StoresId: Id; Score: number }) =>
  member.put('/v3.1/OfficialStores/ScoreRecord', body)
/**
 * PUT creates and POST updates here, against the usual habit. Don't swap them.
 */
export const postOfficialStoresScoreRecord = (body: { StoresId: Id; Score: number }) =>
  member.post('/v3.1/OfficialStores/ScoreRecord', body)
