/*
 * Checks adding and finding events through the browser's calendar, with the download mocked, and
 * the iCalendar text by itself. Spies on the plugin's methods play the phone's part where a
 * browser has no such case, such as an existing calendar or a cancelled editor.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { downloadFile } from '../sharing/download'
import { addToCalendar, findInCalendar } from './calendar'
import { calendar as phone } from './calendar.web'
import { toICalendar } from './iCalendar'

vi.mock('../sharing/download')
vi.stubEnv('VITE_PHONE_STAND_INS', '')
afterEach(() => vi.restoreAllMocks())

const start = Date.parse('2027-03-05T19:30+08:00')
const event = { title: '管委會例會', location: '交誼廳', notes: '', start, end: start + 3_600_000 }
const calendar = { name: 'Dovrin_社區事務', color: '#15beae' }
const plugin = phone as Required<typeof phone>

it('downloads the event in a browser, and then finds that event only', async () => {
  // Has to run before the event is added, since the browser's list of downloads lasts as long as
  // the module.
  expect(await findInCalendar(event)).toEqual({ outcome: 'missing' })
  expect(await addToCalendar(event, { calendar })).toEqual({ outcome: 'added' })
  const file = vi.mocked(downloadFile).mock.lastCall?.[0]
  // 19:30 at +08:00 is 11:30 in UTC, and the event lasts an hour.
  expect(await file?.text()).toContain('DTSTART:20270305T113000Z\r\nDTEND:20270305T123000Z\r\nSUMMARY:管委會例會\r\n')
  expect(await findInCalendar(event)).toEqual({ outcome: 'found' })
  expect(await findInCalendar({ ...event, notes: '改期' })).toEqual({ outcome: 'missing' })
})

it('uses the existing calendar, and reports a cancelled editor', async () => {
  vi.spyOn(plugin, 'listCalendars').mockReturnValue({ calendars: [{ id: '7', name: calendar.name }] })
  const createCalendar = vi.spyOn(plugin, 'createCalendar')
  const createEvent = vi.spyOn(plugin, 'createEvent').mockReturnValue({ isSaved: false })
  expect(await addToCalendar(event, { calendar, withEditor: true })).toEqual({ outcome: 'cancelled' })
  expect(createCalendar).not.toHaveBeenCalled()
  expect(createEvent).toHaveBeenCalledWith({ event, calendarId: '7', withEditor: true })
})

it.each(['listCalendars', 'createCalendar', 'createEvent'] as const)('reports a failure of %s', async (step) => {
  // The browser lists no calendars, so a run that isn't stopped earlier goes through all three
  // steps.
  vi.spyOn(plugin, step).mockRejectedValue(new Error('No access'))
  expect(await addToCalendar(event, { calendar })).toEqual({ outcome: 'failed', step, message: 'No access' })
})

it("escapes a server's text and folds lines at 75 bytes", () => {
  // One repeat has 22 bytes, six characters of 3 and an emoji of 4, so twelve make 264 and need
  // several folds.
  const notes = `a;b,c\\\r\nEND:VEVENT\r${'歡迎住戶列席🙂'.repeat(12)}`
  const file = toICalendar({ ...event, notes }, start)
  expect(Math.max(...file.split('\r\n').map((line) => new TextEncoder().encode(line).length))).toBeLessThanOrEqual(75)
  // Unfolds the lines first. The line breaks in the notes must come out as \n, or END:VEVENT would
  // stand on a line of its own and end the event early.
  expect(file.replaceAll('\r\n ', '')).toContain(
    `\r\nDESCRIPTION:a\\;b\\,c\\\\\\nEND:VEVENT\\n${'歡迎住戶列席🙂'.repeat(12)}\r\n`,
  )
})
