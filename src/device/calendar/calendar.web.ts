import type { ScriptPart } from '../platform'
import { downloadFile } from '../sharing/download'
import { simulatedSetting } from '../simulatedPhone'
import type { CalendarPlugin, PhoneEvent } from './calendar'
import { toICalendar } from './iCalendar'

/** A browser can't see the user's calendar, so it only knows what it has downloaded since the app started. */
const downloaded: PhoneEvent[] = []

/** The sandbox can make a step fail, as a phone does without access to its calendar. */
async function failIfSimulated(step: keyof CalendarPlugin) {
  const setting = await simulatedSetting('calendar')
  if (setting?.failingStep === step) throw new Error('Calendar access denied')
}

/** The calendar app that opens the downloaded file is the editor, and asks which calendar to use. */
export const calendar: ScriptPart<CalendarPlugin> = {
  async listCalendars() {
    await failIfSimulated('listCalendars')
    return { calendars: [] }
  },
  async createCalendar({ name }) {
    await failIfSimulated('createCalendar')
    return { id: name }
  },
  listEvents: () => ({ events: downloaded }),
  async createEvent({ event }) {
    await failIfSimulated('createEvent')
    downloadFile(new File([toICalendar(event, Date.now())], `${event.title}.ics`, { type: 'text/calendar' }))
    downloaded.push({ ...event })
    return { isSaved: true }
  },
}
