/** What a page has posted: its fields hold whatever the page liked. */
export type PageMessage = Partial<Record<string, unknown>>

export const recordOf = (value: unknown): PageMessage =>
  typeof value === 'object' && value !== null ? { ...value } : {}

export const textOf = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? String(value).trim() : ''

/** A record's texts and numbers, as texts. */
export const textsOf = (value: unknown): Partial<Record<string, string>> =>
  Object.fromEntries(Object.entries(recordOf(value)).map(([name, field]) => [name, textOf(field)]))
