import type { Service } from '@/backend/records/services'
import { useAppStore } from '@/backend/store/appStore'
import type { OrderedService } from '@/backend/store/handOver'
import { noBooking, timeTypeOf } from '../serviceRecord'
import { useOrderDraftStore, type OrderData } from './orderDraft'

// What the option, booking and contact pages share.

/** The service being ordered, or null while only its id is known. */
export function orderedService() {
  const { introData } = useAppStore().serviceData
  return introData?.type_id ? (introData as Service) : null
}

/** Whether this is still the service being ordered. A new order of the same service is another one. */
export function isStillOrdered(service: OrderedService) {
  const current: OrderedService | null = orderedService()
  return current?.service_id === service.service_id && current.orderKey === service.orderKey
}

/** Adds a step's part to the draft, unless the order has been dropped or replaced meanwhile. */
export function saveToDraft(service: Service | null, part: Partial<OrderData>) {
  if (!service || !isStillOrdered(service)) return
  const draft = useOrderDraftStore()
  draft.orderData = { ...draft.orderData, serviceId: service.service_id, ...part }
}

export type Carrier = 'KTJLogistic' | 'TCatLogistic'

/** The carrier of a parcel service, or of an order of it. Null for any other. */
export function carrierOf(service: Pick<Service, 'ServiceProcessMode'> | null): Carrier | null {
  const mode = service?.ServiceProcessMode?.Mode
  return mode === 'KTJLogistic' || mode === 'TCatLogistic' ? mode : null
}

export const hasBookingStep = (service: Service) => timeTypeOf(service) !== noBooking

/** Somebody other than the buyer receives the order. */
export const hasRecipient = (service: Service) => [2, 3].includes(service.serviceMultipContact?.id ?? 0)

export function pageAfterOptions(service: Service, isPlatformConsultation: boolean) {
  if (isPlatformConsultation) return 'serviceCheckout'
  if (hasBookingStep(service)) return 'serviceBooking'
  return hasRecipient(service) ? 'serviceContact' : 'serviceCheckout'
}

export const pageAfterBooking = (service: Service) =>
  service.serviceMultipContact?.id === 2 ? 'serviceContact' : 'serviceCheckout'
