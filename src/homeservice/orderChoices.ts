import { platform } from '@/device/platform'

const timeSlots = [
  { title: '早上', reservation: 1 },
  { title: '下午', reservation: 2 },
  { title: '晚上', reservation: 4 },
  { title: '皆可', reservation: 7 },
]

/** The parts of a day that a code stands for; all of them for an unknown code or none. */
export function $getTimeSlot(reservation?: number) {
  const slots = timeSlots.filter((slot) => slot.reservation === reservation)
  return slots.length ? slots : timeSlots
}

interface PaymentOption {
  PaymentTypeId: number
  MinimumOrderAmountOfEnablePaymentType: number
}

/** Ways to pay that only one kind of phone has. */
const platformOf: Record<number, typeof platform> = { 7: 'android', 8: 'ios' }

export const $getPaymentOption = <T extends PaymentOption>(amount: number, options: T[], phone = platform) =>
  options.filter(
    ({ PaymentTypeId, MinimumOrderAmountOfEnablePaymentType }) =>
      MinimumOrderAmountOfEnablePaymentType <= amount &&
      (phone === 'web' || (platformOf[PaymentTypeId] ?? phone) === phone),
  )
