import { Refusal } from '../../endpoint.ts'
import type { SampleService } from '../../world/services.ts'

/** "2026/03/01" */
export const slashedDate = (time: number | Date) => new Date(time).toLocaleDateString('sv').replaceAll('-', '/')

/** Open hours by weekday, from Monday to Sunday. A weekday is closed with "". */
const everyDay = (hours: string) => Array<string>(7).fill(hours)
const usualHours = [...everyDay('09:00-12:00 12:00-18:00').slice(1), '']

const hoursById: Partial<Record<number, string[]>> = {
  103: everyDay('08:00-12:00 13:00-18:00'),
  202: everyDay('09:45-17:30'),
  // Closed on Wednesdays, although its calendar lists them as working days.
  401: ['09:00-12:00 13:30-20:00', '09:00-20:00', '', '09:00-20:00', '09:00-20:00', '10:00-16:00', ''],
  402: everyDay('10:10-19:40'),
  701: everyDay('07:00-11:00 12:00-16:00 17:00-24:00'),
}

/** Too short for any time to be offered. */
const shortHours = everyDay('09:10-09:20')

export const openTimesOf = ({ id }: SampleService, isShort = false) =>
  (isShort ? shortHours : (hoursById[id] ?? usualHours)).flatMap((hours, index) =>
    [...hours.matchAll(/(\S+)-(\S+)/g)].map(([, from, to]) => ({
      ServiceId: id,
      Days: index + 1,
      StartTime: `${from}:00`,
      DueTime: `${to}:00`,
    })),
  )

/** Thirty days from `first`. Nobody works on Sundays, and every ninth day is fully booked. */
export function workingDaysFrom(first: string) {
  const start = new Date(`${first} 12:00`)
  if (!/^\d{4}\/\d\d\/\d\d$/.test(first) || Number.isNaN(start.getTime())) {
    throw new Refusal(400000, 'Date must be written as yyyy/MM/dd')
  }
  return Array.from({ length: 30 }, (_, index) => {
    const day = new Date(start.getFullYear(), start.getMonth(), start.getDate() + index)
    return { FeatureDate: slashedDate(day), IsWork: day.getDay() !== 0 && index % 9 !== 3 }
  })
}
