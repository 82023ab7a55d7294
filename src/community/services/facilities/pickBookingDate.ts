/*
 * Lets the user pick a day between today and the facility's last day, turns down days that
 * `dateRefusal` rules out, and formats the choice.
 */
import { formatDate, startOfDay, timeOf } from '@/base/dates'
import type { FacilityEntry } from '@/backend/endpoints/facilities'
import { pickDate } from '@/device/dialogs/pickers'
import { $alert } from '@/shell/dialogs/dialogs'
import { dateRefusal } from './facilityRules'
import { t } from './texts'

/** Resolves to "YYYY-MM-DD", or to null if the picker is cancelled. */
export async function pickBookingDate(facility: FacilityEntry, current?: string) {
  const today = startOfDay(Date.now())
  // Without a usable limit this is falsy and the picker gets no maximum. A last day already past
  // is raised to today, so `max` doesn't fall before `min`.
  const lastDay = timeOf(facility.res_allowTime)
  const date = await pickDate({
    mode: 'date',
    date: new Date(timeOf(current ?? today)),
    min: new Date(today),
    max: lastDay ? new Date(Math.max(lastDay, today)) : undefined,
    title: t('FacilityReservation.Date'),
    done: t('General.Finish'),
    // The bounds can't exclude closed weekdays, so the picked day is checked as well.
    accept(picked) {
      const refusal = dateRefusal(facility, picked, Date.now())
      if (refusal) $alert(refusal)
      return !refusal
    },
  })
  return date && formatDate(date, 'YYYY-MM-DD')
}
