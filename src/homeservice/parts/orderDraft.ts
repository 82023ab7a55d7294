import { defineStore } from 'pinia'
import { onAppEvent } from '@/base/events'
import type { PackageKind } from '@/backend/endpoints/logistics'
import type { OpenTime, WorkingDay } from '@/backend/endpoints/services'
import type { Id } from '@/backend/http'
import type { Promotion } from '@/backend/records/services'
import type { SavedAddress } from '@/backend/store/session'
import { memberRef } from '@/backend/store/state'
import type { CheckoutSnapshot } from '../checkout/snapshot'
import type { Discount } from './money'
import type { Category } from './selection'

interface OptionData {
  /** The service's categories with what the user chose, followed by the delivery surcharges. */
  category: Category[]
  /** One entry for every promotion of the service, also for those that take nothing off. */
  selectedPromotionData?: (Promotion & Discount)[]
}

/** Hours and minutes are two-digit texts, empty for none. The hour "24" is the end of the day. */
export interface TimeChoice {
  showHour: string[]
  showMinute: string[]
  selectHour: string
  selectMinute: string
}

/** The minutes on offer, by weekday (1 Monday to 7 Sunday) and hour. */
export type TimeRange = Record<number, Record<string, string[]>>

export interface Booking {
  dateArray: (WorkingDay & { isCheck: boolean })[]
  openDateTimeArray: OpenTime[]
  timeRange: TimeRange
  /** Empty for a service that is booked by kind of day, and today for one without a booking step. */
  selectDate: string
  /** 1 morning, 2 afternoon, 4 evening, 7 any, 0 none */
  reservation: number
  /** 1 weekdays, 2 weekends and holidays, 3 either, 0 none */
  weekdayReservation: number
  selectDateTime_start: TimeChoice
  selectDateTime_due: TimeChoice
}

export type Recipient = Record<'name' | 'phone' | 'post_id' | 'city' | 'area' | 'address', string>

/** The order being composed. Each step adds its part when it is left, and restores itself from it. */
export interface OrderData extends Partial<Booking> {
  serviceId: Id
  /** Missing until the options have been loaded. */
  optionData?: OptionData
  /** What has changed in the service since the order that is being repeated. */
  isServiceModify?: Partial<Record<'price' | 'select' | 'note' | 'qa', boolean>> | null
  /** Whom the order that is being repeated was for. */
  formerReceiver?: SavedAddress
  isAgreeTerms?: boolean
  isPlatformConsultation?: boolean
  platformConsultationId?: number
  packageType?: PackageKind | null
  order_contacts?: Recipient[]
  /** The recipient is to be added to the saved ones. */
  isRememberCommon?: boolean
  /** The carrier's answer about the recipient's address. */
  farAddData?: { OutlyingIsland: boolean; FarSend: boolean; SendDays: number } | null
}

/** The order that is being paid with Google Pay. */
interface PlacedOrder {
  serviceId: Id
  orderAmount: number
  orderId: Id
  orderSn: string
  contactFlag: boolean
}

/** The order for the service in the central store's `serviceData`. `clearServiceDataAllData` clears both. */
export const useOrderDraftStore = defineStore('orderDraft', () => {
  const orderData = memberRef<OrderData | null>(null)
  const orderConfirmData = memberRef<CheckoutSnapshot | null>(null)
  const orderDetail = memberRef<PlacedOrder | null>(null)

  onAppEvent('serviceDataCleared', () => {
    orderData.value = null
    orderConfirmData.value = null
    orderDetail.value = null
  })

  return {
    orderData,
    orderConfirmData,
    orderDetail,
    quickAppointment: { date: null as string | null, time: null, serviceTimeOptions: null },
  }
})
