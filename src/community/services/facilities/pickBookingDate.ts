import { formatDate, parseDate } from '@/base/dates'
import type { FacilityEntry } from '@/backend/endpoints/facilities'
import { pickDate } from '@/device/dialogs/pickers'
import { $alert } from '@/shell/dialogs/dialogs'
import { dateRefusal } from './facilityRules'
import { t } from './texts'

/** Resolves to "YYYY-MM-DD", or to null if the picker is cancelled or the date is refused with an alert. */
export async function pickBookingDate(facility: FacilityEntry, current?: string) {
  const today = parseDate(Date.now()).startOf('day')
  const lastDay = parseDate(facility.res_allowTime)
  const date = await pickDate({
    mode: 'date',
    date: parseDate(current ?? today).toDate(),
    min: today.toDate(),
    max: lastDay.isValid() ? new Date(Math.max(lastDay.valueOf(), today.valueOf())) : undefined,
    title: t('FacilityReservation.Date'),
    done: t('General.Finish'),
  })
  if (!date) return null
  const refusal = dateRefusal(facility, date, new Date())
  if (refusal) $alert(refusal)
  return refusal ? null : formatDate(date, 'YYYY-MM-DD')
}
