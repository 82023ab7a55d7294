/** A host's "2024-05-01 09:30" as "2024/05/01 09:30". */
export const withSlashes = (dateTime?: string | null) => (dateTime ?? '').replaceAll('-', '/')

/** "2024-05-01 09:30:00" as "2024/05/01", without converting between time zones. */
export const dayOf = (dateTime?: string | null) => withSlashes(dateTime).slice(0, 10)

/** Hosts send the pin level as a number or a string. */
export const isPinned = (level?: number | string | null) => [1, 2].includes(Number(level))
