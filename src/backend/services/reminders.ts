import { replaceReminders } from '@/device/push/localReminders'
import { t } from '@/i18n/messages'

/** In the middle of three months, the first of them between three and four months away. */
export function reminderTimes(now: Date) {
  const first = now.getMonth() + (now.getDate() <= 15 ? 3 : 4)
  return [first, first + 1, first + 2].map((month) => new Date(now.getFullYear(), month, 16, 11))
}

/** Calls people back who don't open the app for months. Every use of the app puts it off. */
export const scheduleReminders = () =>
  replaceReminders(
    reminderTimes(new Date()).map((at) => ({
      title: t('UserActivity.Title'),
      text: t('UserActivity.Content'),
      at,
    })),
  )
