/*
 * Formats the chosen time of an order as one line of text. The type of time decides between a
 * weekday or weekend preference, a calendar day, and a day with clock times. Missing parts drop
 * out.
 */
import { weekdayOf } from '@/base/dates'
import type { OrderData } from '../../parts/orderDraft'
import type { Composition } from '../composition'
import { tList } from '../texts'

/**
 * The position of a reservation code is the position of its label: code 4 gives index 2, the third
 * label. The default 0 gives -1, hence no label.
 */
const slots = [1, 2, 4, 7]
const clockOf = (dateTime: string) => dateTime.slice(11, 16)

/** The booked time, such as "2026/03/05 週四 09:00 - 12:00". Empty for a time type without a booking. */
export function getReservationTime(
  timeType: number,
  { reservation = 0, weekdayReservation = 0 }: Pick<OrderData, 'reservation' | 'weekdayReservation'>,
  { reservation_datetime: date, order_reservation }: Pick<Composition, 'reservation_datetime' | 'order_reservation'>,
) {
  const slot = tList('ServiceCheckout.TimeSlotsOption')[slots.indexOf(reservation)]
  const day = `${date} ${tList('ServiceCheckout.Weekdays')[weekdayOf(date)] ?? ''}`
  const join = (...parts: (string | undefined)[]) => parts.filter(Boolean).join(' ')

  if (timeType === 10) return join(tList('ServiceCheckout.WeekdayOrWeekendOption')[weekdayReservation - 1], slot)
  if (timeType === 1) return join(day, slot)
  if (timeType === 2) return day
  if (!order_reservation) return ''
  const { start_time, due_time } = order_reservation
  return join(day, clockOf(start_time), due_time && `- ${clockOf(due_time)}`)
}
