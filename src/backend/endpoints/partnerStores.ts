import { receiveRequest } from '../hosts'
import { url, type Id } from '../http'

const { member } = receiveRequest

export interface PartnerStore {
  Id: Id
  Name: string
  Description: string
  ImageUrl: string
  /** In metres. */
  Distance: number
}

type Weekday = 'Monday' | 'Tuesday' | 'Wednesday' | 'Thursday' | 'Friday' | 'Saturday' | 'Sunday'

export interface PartnerStoreDetail {
  Name: string
  Category: string
  Area: string
  Banner: { ImageUrl: string }[]
  MemberSpecial: { Name: string; Description: string }[]
  Phone: string
  Address: string
  Url: string
  BussinessHours: Partial<Record<Weekday | 'Default', string>>
  Location: { Latitude: number; Longitude: number }
}

interface StoreQuery {
  KeyWord?: string
  Sort?: Id
  CategoryId?: Id
  AreaId?: Id
  'Location.Latitude'?: number
  'Location.Longitude'?: number
  'Page.Offset': number
  'Page.MaxCount': number
}

export const brellanArea = () => member.get<{ Areas: { AreaId: Id; AreaName: string }[] }>('/v3.22/Brellan/Area')
export const brellanCategory = () =>
  member.get<{ Categories: { CategoryId: Id; CategoryName: string }[] }>('/v3.22/Brellan/Category')
export const brellanStore = (query: StoreQuery) => member.get<{ Stores: PartnerStore[] }>('/v3.22/Brellan/Store', query)
export const brellanStoreById = ({ Id }: { Id: Id }) => member.get<PartnerStoreDetail>(url`/v3.22/Brellan/Store/${Id}`)
