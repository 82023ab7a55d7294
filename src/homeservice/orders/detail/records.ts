import type { LaundryProgress, LogisticsRecord, Parcel } from '@/backend/endpoints/logistics'
import type { OrderScore, ScorePicture } from '@/backend/endpoints/ratings'
import type { AcceptanceSummary, OrderDetail, OrderStage, Quotation } from '@/backend/records/orders'
import type { Service } from '@/backend/records/services'
import type { ServicePhotos } from '../servicePhotos'
import type { MatchRecords } from './matching/loadMatching'
import type { OrderCodes } from './serialNumbers/loadCodes'

/** The order itself, which tells what else there is to read. */
export interface OrderHead {
  orderId: string
  orderDetailData: OrderDetail
}

export interface LoadedOrder extends OrderHead {
  introData: Service
}

/**
 * Whether the carrier has been asked to collect the parcel: not yet; asked; accepted; failed; without a result; or
 * in a state that isn't known. Null for an order without a carrier.
 */
type PickUpState = 'notyet' | 'inLine' | 'complete' | 'finish' | 'error' | ''

export interface ParcelRecords {
  pickUpStatus: PickUpState | null
  /** Of an order with one parcel. */
  logistics: Partial<LogisticsRecord> | null
  multiplePackageList: Parcel[]
  packageProgressOverview: { ServiceProgress: string; Quantity: number | null; failMessage?: string | null }[]
}

export interface LaundryRecords {
  laundryProgressOverview: LaundryProgress['ProgressOverviews']
  laundryProgressData: LaundryProgress['ProgressBars']
}

export interface RatingRecords {
  /** The member's latest rating. */
  orderScore: (OrderScore & { photoList: ScorePicture[] }) | null
  /** After a rating: whether to ask the NPS question before the result is shown. */
  asksForNps: boolean | null
}

/** Everything that the page knows about the order. A reload replaces it as a whole. */
export interface OrderRecords extends LoadedOrder, ParcelRecords, LaundryRecords, RatingRecords, ServicePhotos {
  /** The stages of the order, the oldest first. */
  orderStatus: OrderStage[]
  acceptanceFormList: AcceptanceSummary[]
  orderQuotation: Quotation | null
  matching: MatchRecords
  codes: OrderCodes
  hasRecommendOffer: boolean
  hasRecommendOfferBonus: boolean
}
