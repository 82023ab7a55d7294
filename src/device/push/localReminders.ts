import { LocalNotifications } from '@capacitor/local-notifications'
import { isNative } from '../platform'

interface Reminder {
  title: string
  text: string
  at: Date
}

/** Phones show these by themselves, also while the app doesn't run. They take the place of all earlier ones. */
export async function replaceReminders(reminders: Reminder[]) {
  // a browser would need the page to stay open until then
  if (!isNative) return
  const pending = await LocalNotifications.getPending()
  if (pending.notifications.length) await LocalNotifications.cancel(pending)
  await LocalNotifications.schedule({
    notifications: reminders.map(({ title, text, at }, index) => ({
      id: index + 1,
      title,
      body: text,
      schedule: { at },
    })),
  })
}
