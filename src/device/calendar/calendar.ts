import { ownPlugin } from '../platform'

/** Times are in milliseconds. */
export interface PhoneEvent {
  title: string
  location: string
  notes: string
  start: number
  end: number
}

interface PhoneCalendar {
  name: string
  color: string
}

export interface CalendarPlugin {
  listCalendars(): Promise<{ calendars: { id: string; name: string }[] }>
  createCalendar(calendar: PhoneCalendar): Promise<{ id: string }>
  listEvents(range: { start: number; end: number }): Promise<{ events: PhoneEvent[] }>
  createEvent(options: { event: PhoneEvent; calendarId: string; withEditor: boolean }): Promise<{ isSaved: boolean }>
}

const Calendar = ownPlugin<CalendarPlugin>(
  'Calendar',
  async () => (await import('./calendar.web')).calendar,
  async () => (await import('./calendar.phone')).calendar,
)

const fields = ['title', 'location', 'notes', 'start', 'end'] as const

/** Looks for an event with the same title, location, notes and times in all of the phone's calendars. */
export async function findInCalendar(event: PhoneEvent): Promise<{ outcome: 'found' | 'missing' | 'failed' }> {
  try {
    const { events } = await Calendar.listEvents({ start: event.start, end: event.end })
    const isFound = events.some((other) => fields.every((field) => other[field] === event[field]))
    return { outcome: isFound ? 'found' : 'missing' }
  } catch {
    return { outcome: 'failed' }
  }
}

type Step = 'listCalendars' | 'createCalendar' | 'createEvent'
type Added = { outcome: 'added' | 'cancelled' } | { outcome: 'failed'; step: Step; message: string }

/**
 * Adds an event to the phone's calendar of that name, which is created the first time. `withEditor` lets the user check
 * the event first. A browser downloads it as an iCalendar file.
 */
export async function addToCalendar(
  event: PhoneEvent,
  { calendar, withEditor = false }: { calendar: PhoneCalendar; withEditor?: boolean },
): Promise<Added> {
  let step: Step = 'listCalendars'
  try {
    const { calendars } = await Calendar.listCalendars()
    step = 'createCalendar'
    const { id } = calendars.find(({ name }) => name === calendar.name) ?? (await Calendar.createCalendar(calendar))
    step = 'createEvent'
    const { isSaved } = await Calendar.createEvent({ event, calendarId: id, withEditor })
    return { outcome: isSaved ? 'added' : 'cancelled' }
  } catch (error) {
    return { outcome: 'failed', step, message: error instanceof Error ? error.message : String(error) }
  }
}
