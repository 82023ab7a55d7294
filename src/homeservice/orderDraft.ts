import { onAppEvent } from '@/base/events'
import type { PackageKind } from '@/backend/endpoints/logistics'
import type { Id } from '@/backend/http'
import type { OptionCategory } from '@/backend/records/services'
import { memberState, shared } from '@/backend/store/state'

interface TimeOfDay {
  selectHour: string
  selectMinute: string
}

/** The order being composed. Each step adds its part when it is left, and restores itself from it. */
interface OrderData {
  serviceId: Id
  optionData: { category: OptionCategory[] }
  /** What has changed in the service since the order that is being repeated. */
  isServiceModify?: Record<'price' | 'select' | 'note' | 'qa', boolean> | null
  isAgreeTerms?: boolean
  isPlatformConsultation?: boolean
  platformConsultationId?: number
  packageType?: PackageKind | null
  selectDate?: string
  /** 1 morning, 2 afternoon, 4 evening, 7 any, 0 none */
  reservation?: number
  /** 1 weekdays, 2 weekends and holidays, 3 either, 0 none */
  weekdayReservation?: number
  selectDateTime_start?: TimeOfDay
  selectDateTime_due?: TimeOfDay
  order_contacts?: Record<'name' | 'phone' | 'post_id' | 'city' | 'area' | 'address', string>[]
}

/** What the checkout restores when the user comes back to it. */
interface CheckoutSnapshot {
  OrderTax: Record<'post_id' | 'city' | 'area' | 'carrier_id' | 'id_number' | 'npoban', string>
  discountCode: { input: string }
  priceTotal: number
}

/** The order that is being paid. */
interface PlacedOrder {
  serviceId: Id
  orderAmount: number
  orderId: Id
  orderSn: string
  contactFlag: boolean
}

/**
 * The order for the service in the central store's `serviceData`. `clearServiceDataAllData` clears both.
 * @public
 */
export const useOrderDraftStore = shared(() => {
  const [orderData, setServiceDataOrderData] = memberState<OrderData | null>(null)
  const [orderConfirmData, setServiceDataOrderConfirmData] = memberState<CheckoutSnapshot | null>(null)
  const [orderDetail, setServiceDataOrderDetail] = memberState<PlacedOrder | null>(null)

  onAppEvent('serviceDataCleared', () => {
    setServiceDataOrderData(null)
    setServiceDataOrderConfirmData(null)
    setServiceDataOrderDetail(null)
  })

  return {
    orderData,
    setServiceDataOrderData,
    orderConfirmData,
    setServiceDataOrderConfirmData,
    orderDetail,
    setServiceDataOrderDetail,
    quickAppointment: { date: null, time: null, serviceTimeOptions: null },
  }
})
