import type { Id } from '../http'
import type { FeeOption } from './services'

// Each endpoint sends a household in its own shape.

/** From `tabletGetUserCommunityTablet`: this phone's households. */
export interface HouseholdTablet {
  id: string
  community: string
  city: string
  tablet_id: Id
  tablet_note: string
}

/** From `validGetApiServiceAccountTabletByExternalMap`: the member's households that this phone doesn't have yet. */
export interface RestorableHousehold {
  com_id: string
  community: string
  tablet_id: Id
  tablet_note: string
}

/** From `readCommunityInfo`: this phone's households with their service addresses. */
export interface CommunityInfo {
  Id: Id
  Community: string
  TabletId: Id
  TabletNote: string
  City: string
  Area: string
  Address: string
  PostalCode: string
  /** The management office can't hold parcels, so the courier must meet the resident. */
  HasContactFlag: boolean
  /** Meeting the courier costs the fees of `ContactFlagPriceOptionList`. */
  PayForContactFlag: boolean
  ContactFlagPriceOptionList: FeeOption[] | null
  /** The entrances of a community that lies on several streets. */
  CommunityAddressList: { City: string; Area: string; Road: string }[] | null
}

/** From `profileGetProfileInfo`. */
export interface ProfileHousehold {
  com_id: Id
  community: string
  address: string
  tel: string
  latitude?: number | null
  longitude?: number | null
  tablet_id: Id
  tablet_note: string
  mobile_count: number
  carrier_count: number
}

/** The account signed in on this device, and its households. */
export interface ProfileInfo {
  pinfo?: {
    a_uid?: Id | null
    /** The `LoginType` that the back end has on record for this device. */
    a_type?: Id | null
  }
  plist?: ProfileHousehold[] | null
}

/** From `tabletPointGetTabletPoint`. */
export interface HouseholdPoints {
  Com_id: Id
  Tablet_id: Id
  Tablet_note: string
  PointDetail: { pt_id: number; point_name: string; point: number }[]
}
