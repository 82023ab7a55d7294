import { t } from '@/i18n/messages'
import { orderDate } from '../orderDate'

/** A date with the word for "week" in the user's language. */
export const weekDate = (date: string | number | null | undefined, { time = false } = {}) =>
  orderDate(date, { time, week: t('General.Week') })
