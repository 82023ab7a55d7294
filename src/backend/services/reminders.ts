import { replaceReminders } from '@/device/push/localReminders'
import { t } from '@/i18n/messages'

/** The 16th of three consecutive months, at 11:00. The first is three to four months from now. */
export function reminderTimes(now: Date) {
  const first = now.getMonth() + (now.getDate() <= 15 ? 3 : 4)
  return [first, first + 1, first + 2].map((month) => new Date(now.getFullYear(), month, 16, 11))
}

/** Schedules re-engagement notifications for users who stay away for months. Every use of the app postpones them. */
export const scheduleReminders = () =>
  replaceReminders(
    reminderTimes(new Date()).map((at) => ({
      title: t('UserActivity.Title'),
      text: t('UserActivity.Content'),
      at,
    })),
  )
