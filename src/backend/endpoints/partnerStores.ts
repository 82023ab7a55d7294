/*
 * Searches partner stores and reads one store's details, all through `member`. The area and
 * category lists supply the ids that narrow a search, and a store's `Id` from the results leads to
 * its details.
 */
import type { SentList } from '@/base/data'
import { receiveRequest } from '../hosts'
import { url, type Id } from '../http'

const { member } = receiveRequest

export interface PartnerStore {
  Id: Id
  Name: string
  Description?: string | null
  ImageUrl?: string | null
  /** In metres. */
  Distance?: number | null
}

export interface PartnerArea {
  AreaId: Id
  AreaName: string
}

export interface PartnerCategory {
  CategoryId: Id
  CategoryName: string
}

export type Weekday = 'Monday' | 'Tuesday' | 'Wednesday' | 'Thursday' | 'Friday' | 'Saturday' | 'Sunday'

export interface PartnerStoreDetail {
  Name: string
  Category?: string | null
  Area?: string | null
  Banner?: SentList<{ ImageUrl: string | null }>
  MemberSpecial?: SentList<{ Name: string; Description: string }>
  Phone?: string | null
  Address?: string | null
  Url?: string | null
  /**
   * The whole object, a single day or a day's text can be missing or null, so check at each level.
   */
  BussinessHours?: Partial<Record<Weekday | 'Default', string | null>> | null
  Location?: { Latitude: number; Longitude: number } | null
}

/**
 * The dotted names are flat keys, not nested objects, hence the quotes. Paging is required and the
 * filters are optional: with `Page.MaxCount` 20, the second page has `Page.Offset` 20.
 */
export interface PartnerStoreQuery {
  KeyWord?: string
  Sort?: Id
  CategoryId?: Id
  AreaId?: Id
  'Location.Latitude'?: number
  'Location.Longitude'?: number
  'Page.Offset': number
  'Page.MaxCount': number
}

/**
 * `Areas` itself can be missing, as can `Categories` below, whereas `Stores` is declared as
 * present.
 */
export const brellanArea = () => member.get<{ Areas?: SentList<PartnerArea> }>('/v3.22/Brellan/Area')
export const brellanCategory = () => member.get<{ Categories?: SentList<PartnerCategory> }>('/v3.22/Brellan/Category')
export const brellanStore = (query: PartnerStoreQuery) =>
  member.get<{ Stores: SentList<PartnerStore> }>('/v3.22/Brellan/Store', query)
export const brellanStoreById = ({ Id }: { Id: Id }) => member.get<PartnerStoreDetail>(url`/v3.22/Brellan/Store/${Id}`)
