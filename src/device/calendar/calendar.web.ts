import type { ScriptPart } from '../platform'
import { downloadFile } from '../sharing/download'
import type { CalendarPlugin, PhoneEvent } from './calendar'
import { toICalendar } from './iCalendar'

/** A browser can't see the user's calendar, so it only knows what it has downloaded since the app started. */
const downloaded: PhoneEvent[] = []

/** The calendar app that opens the downloaded file is the editor, and asks which calendar to use. */
export const calendar: ScriptPart<CalendarPlugin> = {
  listCalendars: () => ({ calendars: [] }),
  createCalendar: ({ name }) => ({ id: name }),
  listEvents: () => ({ events: downloaded }),
  createEvent({ event }) {
    downloadFile(new File([toICalendar(event, Date.now())], `${event.title}.ics`, { type: 'text/calendar' }))
    downloaded.push({ ...event })
    return { isSaved: true }
  },
}
