import type { Service } from '@/backend/records/services'
import { isVendorConsultation } from '../serviceRecord'
import type { Leave } from '../winBack/regainData'

export type LeaveKind = NonNullable<Leave['type']>

export interface Visit {
  everClickAddButLeave: boolean
  isReviewDeep: boolean
  isStayLong: boolean
  everEnterServiceCheckout: boolean
  /** How often the user has lately left this page of this service type through each kind of offer. */
  leaves: Record<LeaveKind, number>
}

export interface MemberHistory {
  ServiceTypeHasOrder: boolean
  ServiceTypeByPlatformConsultation: boolean
  /** The service has a win-back gift that the member doesn't hold yet. */
  isGiftFree: boolean
}

const offersPerKind = 3

export const hasWinBack = (service: Service) =>
  Boolean(service.RetainSetting?.ServiceIsRetain) && !isVendorConsultation(service)

/** What to offer somebody who is leaving a service with win-back; null for nothing. A visitor has no history. */
export function winBackOffer(service: Service, visit: Visit, history: MemberHistory | null) {
  if (history?.ServiceTypeHasOrder) return null
  if (visit.everClickAddButLeave && history?.isGiftFree && !history.ServiceTypeByPlatformConsultation) {
    return visit.leaves.ReceiveGift < offersPerKind ? 'gift' : null
  }
  const isInterested = visit.isReviewDeep || visit.isStayLong || visit.everEnterServiceCheckout
  if (!isInterested || visit.leaves.Consultation >= offersPerKind) return null
  return service.is_platform_consultation && history ? 'consultation' : 'line'
}

/** The list fits the screen, or is scrolled past its half. */
export function isReviewDeep(list: Pick<Element, 'scrollTop' | 'scrollHeight' | 'clientHeight'>) {
  const range = list.scrollHeight - list.clientHeight
  return range <= 0 || Math.round((list.scrollTop / range) * 100) > 50
}
