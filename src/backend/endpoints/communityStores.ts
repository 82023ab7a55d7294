import type { SentList } from '@/base/data'
import { apiRequest } from '../hosts'
import type { Id } from '../http'

const { device } = apiRequest

/** A store near a community. */
export interface CommunityStore {
  id: Id
  name: string
  title_image: string | null
  score_count: number
  average_score: number
  subtitle?: string | null
  /** In metres; missing or 0 if it isn't known. */
  distance?: number | null
  /** It has a contract with the community. */
  special: boolean
}

/** The period of a store's contract with the community: dates for comparing, and as texts for showing. */
export interface StoreContract {
  start?: string | null
  due?: string | null
  startC?: string | null
  dueC?: string | null
  note?: string | null
}

export interface CommunityStoreDetail {
  name: string
  average_score?: number | null
  title_image?: string | null
  StoreSpecialList: SentList<StoreContract>
  StoreContactList: SentList<{ phone?: string | null }>
  city?: string | null
  area?: string | null
  address?: string | null
  link_name?: string | null
  link_uri?: string | null
  StoreImageList1: SentList<{ uri: string | null }>
  StoreImageList2: SentList<{ uri: string | null }>
  discount?: string | null
  subtitle?: string | null
  content?: string | null
}

interface StoreQuery {
  com_id: string
  latitude: number
  longitude: number
  /** 0 by distance, 1 by rating */
  order_by: 0 | 1
  type?: Id[]
}

interface Rating {
  stores_id: Id
  device_sn: string
}

type Latest = { com_id: string; days: number }

export const storesFilterOrigLocationStoreList = (query: StoreQuery) =>
  device.get<CommunityStore[]>('/Stores/FilterOrigLocationStoreList', query)
/** The kinds of stores that a community has. */
export const storesFilterStoreTypeByHasStores = (query: { com_id: string }) =>
  device.get<{ id: Id; name: string }[]>('/Stores/FilterStoreTypeByHasStores', query)
/** The first file is the community's cover picture. */
export const storesVipCommunityFile = (query: { com_id: string }) =>
  device.get<{ Url: string }[]>('/Stores/VipCommunityFile', query)
export const storesNotificationNewStores = (query: Latest) =>
  device.get<{ id: Id }[]>('/Stores/NotificationNewStores', query)
export const storesNotificationNewSpecial = (query: Latest) =>
  device.get<{ id: Id }[]>('/Stores/NotificationNewSpecial', query)

export const storesStoreDetail = (query: { StoresId: Id }) =>
  device.get<CommunityStoreDetail>('/Stores/StoreDetail', query)
/** Counts a visit to the store's page. */
export const storesUpdateClickThrough = (query: { StoresId: Id }) => device.get('/Stores/UpdateClickThrough', query)

/** This device's ratings of a store. Insert and update, below, return an empty list if they are refused. */
export const storesFilterStoreScore = (query: Rating) =>
  device.get<{ id: Id; score: number | string }[]>('/Stores/FilterStoreScore', query)
export const storesInsertStoreScore = (body: Rating & { score: number }) =>
  device.post<{ id: Id }[]>('/Stores/InsertStoreScore', body)
export const storesUpdateStoreScore = (body: Rating & { score_id: Id; score: number }) =>
  device.post<unknown[]>('/Stores/UpdateStoreScore', body)
