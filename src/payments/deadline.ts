import { timeOf } from '@/base/formats'

const day = 86_400_000

/** The last moment of a deadline. A date without a time, or with midnight, includes that day. */
export function deadlineOf(date?: string | null) {
  const time = timeOf(date)
  return new Date(time).toTimeString().startsWith('00:00:00') ? time + day - 1 : time
}
