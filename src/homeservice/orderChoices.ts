import { platform } from '@/device/platform'

const timeSlots = [
  { title: '早上', reservation: 1 },
  { title: '下午', reservation: 2 },
  { title: '晚上', reservation: 4 },
  { title: '皆可', reservation: 7 },
]

/** The times of day for a reservation code; all of them if the code is missing or unknown. */
export function $getTimeSlot(reservation?: number) {
  const slots = timeSlots.filter((slot) => slot.reservation === reservation)
  return slots.length ? slots : timeSlots
}

interface PaymentOption {
  PaymentTypeId: number
  MinimumOrderAmountOfEnablePaymentType: number
}

/** Payment methods that exist on one platform only. */
const platformOf: Record<number, typeof platform> = { 7: 'android', 8: 'ios' }

export const $getPaymentOption = <T extends PaymentOption>(amount: number, options: T[], phone = platform) =>
  options.filter(
    ({ PaymentTypeId, MinimumOrderAmountOfEnablePaymentType }) =>
      MinimumOrderAmountOfEnablePaymentType <= amount &&
      (phone === 'web' || (platformOf[PaymentTypeId] ?? phone) === phone),
  )
