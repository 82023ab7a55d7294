import { formatPhoneTime, phoneTimeOf } from '@/base/dates'

/** Money and energy: "1,234.5", with up to three decimals. */
export const displayAmount = (amount?: number | null) =>
  (amount ?? 0).toLocaleString('en-US', { maximumFractionDigits: 3 })

/** Energy without separators: "1234.5". */
export const displayChargingKHW = (energy?: number | null) =>
  (energy ?? 0).toLocaleString('en-US', { maximumFractionDigits: 3, useGrouping: false })

/** The charging service goes by the phone's clock. Its years can have a leading zero too many: "02024-05-01 10:00:00". */
export const chargingTime = (text?: string | null) => phoneTimeOf(text?.replace(/^\d(?=\d{4}\D)/, ''))

export const formateDate = (text?: string | null) => formatPhoneTime(chargingTime(text), 'YYYY/MM/DD HH:mm')

export const twoDigits = (value: number) => String(value).padStart(2, '0')

/** "01時 05分"; without a start, an end or a full minute "0分". */
export function displayDuration(
  from: string | undefined,
  to: string | undefined,
  units: { hour: string; minute: string },
) {
  const minutes = Math.floor((chargingTime(to) - chargingTime(from)) / 60_000)
  if (!(minutes > 0)) return `0${units.minute}`
  return `${twoDigits(Math.floor(minutes / 60))}${units.hour} ${twoDigits(minutes % 60)}${units.minute}`
}
