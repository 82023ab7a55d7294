/*
 * Checks how the app works with an intercom app, shortcuts and the calendar of the phone. The
 * tests set answers for the plugins, tap a row of the media page, change an answer and tap again;
 * the outcome is read from the same row.
 */
import { expect, type Page } from '@playwright/test'
import { currentPage, startAs } from '../app.ts'
import { onPhones } from './test.ts'

const row = (page: Page, title: string) => page.locator('.list-row', { hasText: title })

onPhones('the intercom app opens once it is installed, and home screen shortcuts lead on', async (phone, page) => {
  let isInstalled = false
  // A function is asked at each call and so sees the new value of isInstalled; a plain object
  // would go on saying false.
  Object.assign(phone.answers, {
    'AppLauncher.canOpenUrl': () => ({ value: isInstalled }),
    'AppLauncher.openUrl': { completed: true },
  })
  await startAs(page, 'yijun', '/#/guideline/Media')
  await row(page, '開啟對講機App').click()
  await expect(row(page, '開啟對講機App')).toContainText('notInstalled')
  isInstalled = true
  await row(page, '開啟對講機App').click()
  await expect(row(page, '開啟對講機App')).toContainText('launched')
  const name = phone.platform === 'android' ? 'com.zqt.intercom' : 'zqtintercomapp://'
  // Two equal calls: the second tap asks again instead of relying on the first answer.
  expect(phone.calls('AppLauncher.canOpenUrl')).toEqual([{ url: name }, { url: name }])

  await phone.emit('AppShortcuts.click', { shortcutId: 'memberCards' })
  await expect(currentPage(page).getByRole('heading', { name: '行動卡夾' })).toBeVisible()
})

onPhones('an event is added once the user has given access and saved it', async (phone, page) => {
  const events: object[] = []
  Object.assign(phone.answers, {
    'CapacitorCalendar.requestFullCalendarAccess': { result: 'denied' },
    'CapacitorCalendar.listCalendars': { result: [{ id: '1', title: '個人' }] },
    'CapacitorCalendar.createCalendar': { id: '2' },
    'CapacitorCalendar.createEventWithPrompt': { id: null },
    'CapacitorCalendar.listEventsInRange': () => ({ result: events }),
  })
  await startAs(page, 'yijun', '/#/guideline/Media')
  const add = async (outcome: string) => {
    await row(page, '加入行事曆').click()
    await expect(row(page, '加入行事曆')).toContainText(outcome)
  }
  await add('failed')
  phone.answers['CapacitorCalendar.requestFullCalendarAccess'] = { result: 'granted' }
  await add('cancelled')
  // Records the event and returns nothing. It then turns up in listEventsInRange, whose empty list
  // went with the outcome 'cancelled' before.
  phone.answers['CapacitorCalendar.createEventWithPrompt'] = (event: object) => void events.push(event)
  await add('added')
  // '2' is the id from createCalendar, so the event is not put into the user's existing calendar
  // '1'.
  expect(events).toMatchObject([{ calendarId: '2' }])
})
