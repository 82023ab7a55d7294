/*
 * Connects the app's calendar interface to the phone's calendar through the Capacitor plugin,
 * translating field names both ways. Listing the calendars asks for full access, so it has to come
 * before creating a calendar or an event. An event is either written directly or passed to the
 * phone's editor, where the result is worked out by counting events before and after.
 */
import { CalendarPermissionScope, CapacitorCalendar } from '@ebarooni/capacitor-calendar'
import type { ScriptPart } from '../platform'
import type { CalendarPlugin, PhoneEvent } from './calendar'

const week = 7 * 86_400_000

async function listEvents({ start, end }: Pick<PhoneEvent, 'start' | 'end'>) {
  const { result } = await CapacitorCalendar.listEventsInRange({ from: start, to: end })
  return result.map(({ title, location, description, startDate, endDate }) => ({
    title,
    location: location ?? '',
    notes: description ?? '',
    start: startDate,
    end: endDate,
  }))
}

/** The phone's editor doesn't tell whether the user saved the event, so look for a new one. */
async function editEvent(event: object, { start, end }: PhoneEvent) {
  // The range is a week wider on both sides, so an event that the user moves by three days in the
  // editor is still counted.
  const countEvents = async () => (await listEvents({ start: start - week, end: end + week })).length
  const before = await countEvents()
  await CapacitorCalendar.createEventWithPrompt(event)
  // With 4 events before, 5 afterwards means saved, and 4 means the editor was cancelled.
  return { isSaved: (await countEvents()) > before }
}

export const calendar: ScriptPart<CalendarPlugin> = {
  async listCalendars() {
    const access = await CapacitorCalendar.requestFullCalendarAccess()
    if (access.result !== 'granted') throw new Error('Calendar access denied')
    const { result } = await CapacitorCalendar.listCalendars()
    return { calendars: result.map(({ id, title }) => ({ id, name: title ?? '' })) }
  },

  createCalendar: ({ name, color }) =>
    CapacitorCalendar.createCalendar({ title: name, color, accountName: 'Dovrin', ownerAccount: 'Dovrin' }),

  /** Fails instead of asking for access, which the user may give when adding an event. */
  async listEvents(range) {
    const access = await CapacitorCalendar.checkPermission({ scope: CalendarPermissionScope.READ_CALENDAR })
    if (access.result !== 'granted') throw new Error('No access to the calendar')
    return { events: await listEvents(range) }
  },

  async createEvent({ event, calendarId, withEditor }) {
    const { title, location, notes, start, end } = event
    const entry = { title, location, description: notes, startDate: start, endDate: end, calendarId }
    if (withEditor) return editEvent(entry, event)
    await CapacitorCalendar.createEvent(entry)
    // A failed creation rejects above, so getting here means the event was written.
    return { isSaved: true }
  },
}
