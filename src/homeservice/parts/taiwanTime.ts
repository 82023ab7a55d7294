import { formatAtOffset, parseDate } from '@/base/dates'

/**
 * The time in Taiwan as if it were the device's. Services are booked there, so that what a server sends without a zone
 * compares with this one, also on a phone abroad.
 */
export const taiwanNow = () => parseDate(formatAtOffset(Date.now(), 'YYYY/MM/DD HH:mm:ss')).toDate()
