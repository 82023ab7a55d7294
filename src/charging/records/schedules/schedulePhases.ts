/** How a schedule, or one of its steps, is coloured. */
type Look = 'success' | 'error' | 'neutral'

/**
 * The keys are the numbers that `scheduleStatus` is given. `as const` keeps each `look` a literal
 * type, so that it fits `tagKind` without a cast.
 */
const statuses = {
  1: { text: 'ChargingScheduleHistory.Status.ScheduleSuccess', look: 'success' },
  2: { text: 'ChargingScheduleHistory.Status.ScheduleFailed', look: 'error' },
  3: { text: 'ChargingScheduleHistory.Status.ScheduleException', look: 'error' },
  4: { text: 'ChargingScheduleHistory.Status.ScheduleCancel', look: 'neutral' },
} as const

/**
 * Steps 7 to 9 also carry an `advice` text; step 10 is an error without one, so a reader of
 * `advice` must allow for its absence.
 */
const phases = {
  1: { text: 'ChargingScheduleHistory.Steps.SettingSchedule', look: 'success' },
  2: { text: 'ChargingScheduleHistory.Steps.StartScheduleCharge', look: 'success' },
  3: { text: 'ChargingScheduleHistory.Steps.StopScheduleCharge', look: 'success' },
  4: { text: 'ChargingScheduleHistory.Steps.StopCharge', look: 'success' },
  5: { text: 'ChargingScheduleHistory.Steps.RemoveCharger', look: 'success' },
  6: { text: 'ChargingScheduleHistory.Steps.CancelScheduleCharge', look: 'neutral' },
  7: {
    text: 'ChargingScheduleHistory.Steps.ScheduleChargeFailed',
    advice: 'ChargingScheduleHistory.Steps.ScheduleChargeFailedDesc',
    look: 'error',
  },
  8: {
    text: 'ChargingScheduleHistory.Steps.StopChargeDueToSchedule',
    advice: 'ChargingScheduleHistory.Steps.StopChargeDueToScheduleDesc',
    look: 'error',
  },
  9: {
    text: 'ChargingScheduleHistory.Steps.EmergencyStop',
    advice: 'ChargingScheduleHistory.Steps.EmergencyStopDesc',
    look: 'error',
  },
  10: { text: 'ChargingScheduleHistory.Steps.ChargerTurnedOff', look: 'error' },
} as const

const tagKinds = { success: 'active', error: 'alert', neutral: 'ended' } as const
/**
 * For example, phase 6 looks `neutral` and gets the tag `ended`.
 */
export const tagKind = (look: Look) => tagKinds[look]

/**
 * The table's type accepts any number as a key, which hides that an entry can be missing; the
 * return type brings that back. Status 5 gives undefined, while phase 5 has an entry.
 */
const find = <Entry>(table: Record<number, Entry>, value: number): Entry | undefined => table[value]

/** Undefined for a status or phase of a later version. */
export const scheduleStatus = (status: number) => find(statuses, status)
export const schedulePhase = (phase: number) => find(phases, phase)
