import { mainGetMainDetail, serviceRedirectionGetList } from '@/backend/endpoints/services'
import { type Id } from '@/backend/http'
import type { Service } from '@/backend/records/services'
import { isWeb, parseAddress } from '@/device/openAddress'

/** Null if there is no such service. */
export async function readService(service_id: Id) {
  const service = (await mainGetMainDetail({ service_id })).Data
  // These orders can't name promotions, so the buyer would be charged without them.
  if (service?.ServiceProcessMode?.Mode === 'TCatLogistic') service.has_promotion = false
  return service
}

type OrderMode = Pick<Service, 'order_mode_id'>

export const isBooking = ({ order_mode_id }: OrderMode) => order_mode_id === 1
/** The service is ordered on a web page elsewhere. */
export const isRedirected = ({ order_mode_id }: OrderMode) => order_mode_id === 2
/** The buyer talks to the vendor first. */
export const isVendorConsultation = ({ order_mode_id }: OrderMode) => order_mode_id === 3

/** Null for a service that is ordered here. */
export const readRedirection = async (service: Service) =>
  isRedirected(service) ? (await serviceRedirectionGetList({ service_id: service.service_id })).Data : null

type Availability = Partial<Pick<Service, 'is_check' | 'is_app'>> | null | undefined

export const serviceIsNotAvaliable = (service: Availability) => service?.is_check !== 1

/** A service that is hidden in the app can still be ordered through a link, but not shared or saved. */
export const serviceIsNotOnShelf = (service: Availability) => serviceIsNotAvaliable(service) || !service?.is_app

/** A copy whose times of day are one sum, as the booking steps expect. */
export const setReservationFormat = (service: Service) => ({
  ...service,
  reservation: Array.isArray(service.reservation) ? service.reservation.reduce((sum, slot) => sum + slot, 0) : 0,
})

export const noBooking = 9

/** How the buyer chooses the time. Without a time type there is nothing to book. */
export const timeTypeOf = ({ serviceTimeType }: Pick<Service, 'serviceTimeType'>) => serviceTimeType?.id ?? noBooking

/** The address of a redirection, if it is one of a web page. */
export function webAddressOf(uri?: string | null) {
  const address = parseAddress(uri ?? '')
  return address && isWeb(address) ? address.href : undefined
}
