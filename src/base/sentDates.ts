// Dates as their server wrote them, for display: unlike `formatDate`, these never convert between time zones.

/** "2026-03-01T09:30:00" as "2026/03/01 09:30:00". */
export const sentTime = (text?: string | null) =>
  (text ?? '').replace(/^(\d+)-(\d+)-(\d+)/, '$1/$2/$3').replace(/(\d)T(\d)/, '$1 $2')

/** "2026-03-01T09:30:00" as "2026/03/01 09:30". */
export const sentMinute = (text?: string | null) => sentTime(text).replace(/(\d\d:\d\d):\d\d.*/, '$1')

/** "2026-03-01T09:30:00" as "2026/03/01". */
export const sentDay = (text?: string | null) => sentTime(text).replace(/ .*/, '')
