import { platform } from '@/device/platform'
import { t } from './booking/texts'

const slotCodes = [1, 2, 4, 7] as const

/** The times of day for a reservation code; all of them if the code is missing or unknown. */
export function $getTimeSlot(reservation?: number) {
  const codes = slotCodes.filter((code) => code === reservation)
  return (codes.length ? codes : slotCodes).map((code) => ({
    title: t(`ServiceBooking.Slot.${code}`),
    reservation: code,
  }))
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
