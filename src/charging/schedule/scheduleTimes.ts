/*
 * Sets the limits of the time picker and checks what was picked, for the start and the stop of a
 * scheduled charge. Both steps work on millisecond timestamps and take the present time as an
 * argument, so the caller passes a fresh `now` to each.
 */
import type { KeyOf } from '@/i18n/messages'
import type { t } from '../texts'

const minute = 60_000
const shortest = 5 * minute
const longest = 24 * 60 * minute

/** Times are timestamps. */
export interface ScheduleTimes {
  start?: number
  stop?: number
}

const minuteOf = (time: number) => Math.floor(time / minute)

/** What the picker offers. */
export function pickableTimes(field: keyof ScheduleTimes, { start = 0 }: ScheduleTimes, now: number) {
  const min = field === 'start' ? now : Math.max(start + shortest, now)
  // Without the outer `Math.max`, a start more than a day ago would put the latest stop before the
  // earliest.
  const max = field === 'start' ? now + 365 * longest : Math.max(start + longest, min)
  return { min: new Date(min), max: new Date(max) }
}

/** Why a picked time can't be taken, if so. Only a picked stop limits the length of the charge. */
export function timeProblem(
  field: keyof ScheduleTimes,
  picked: number,
  { start, stop }: ScheduleTimes,
  now: number,
): KeyOf<typeof t> | undefined {
  if (field === 'start') {
    // At 10:00:40 a picked 10:00:00 passes, being in the same minute; 09:59:59 doesn't.
    if (picked < now && minuteOf(picked) !== minuteOf(now)) return 'ChargingSettingSchedule.PastTimeAlert'
    if (stop === undefined) return undefined
    if (picked > stop) return 'ChargingSettingSchedule.StartAfterEndAlert'
    return stop - picked < shortest ? 'ChargingSettingSchedule.MinimumFiveMinutesAlert' : undefined
  }
  if (start === undefined) return undefined
  if (picked < start) return 'ChargingSettingSchedule.EndBeforeStartAlert'
  if (picked - start < shortest) return 'ChargingSettingSchedule.MinimumFiveMinutesAlert'
  return picked - start > longest ? 'ChargingSettingSchedule.TimeLimitAlert' : undefined
}
