import { LocalNotifications } from '@capacitor/local-notifications'
import { isNative } from '../platform'

interface Reminder {
  title: string
  text: string
  at: Date
}

/** Schedules local notifications, which show even while the app is closed. Replaces all earlier ones. */
export async function replaceReminders(reminders: Reminder[]) {
  // in a browser the page would have to stay open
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
