import { joinTexts, recordsOf } from '@/base/data'
import { formatAtOffset } from '@/base/dates'
import type { DiningOption, MealOrderForm } from '@/backend/endpoints/meals'
import type { Id } from '@/backend/http'
import { t } from '../texts'

/** The counter calls a long number by its 5th to 8th and its last 4 characters. */
export function formatOrderId(id: Id | null) {
  const text = String(id ?? '')
  return text.length < 8 ? text : text.slice(4, 8) + text.slice(-4)
}

/** In Taiwan's time. A time without a zone is UTC. */
export const formatDateTime = (time: string | null) => formatAtOffset(time, 'YYYY/MM/DD HH:mm')

export const formatItems = (items: MealOrderForm['Items']) =>
  recordsOf(items)
    .map(
      ({ GroupName, ItemName, Quantity }) =>
        (GroupName ? t('OrderFood.ItemGroup', { name: GroupName }) : '') +
        joinTexts([ItemName, Quantity], t('General.Colon')),
    )
    .join(t('General.ListSeparator'))

export function formatDining(dining: DiningOption | null) {
  if (!dining) return ''
  if (dining.DiningOption === 1) return `${t('OrderFood.DineIn')} ${dining.TableNo ?? ''}`.trim()
  if (dining.DiningOption === 2) return t('OrderFood.Takeout')
  return `${t('OrderFood.Pickup')} ${formatDateTime(dining.ReservationAtUtc)}`
}
