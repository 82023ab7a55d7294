/** A message posted by a web page. Its fields are untrusted. */
export type PageMessage = Partial<Record<string, unknown>>

export const recordOf = (value: unknown): PageMessage =>
  typeof value === 'object' && value !== null ? { ...value } : {}

export const textOf = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? String(value).trim() : ''

/** An object's string and number fields, as strings. */
export const textsOf = (value: unknown): Partial<Record<string, string>> =>
  Object.fromEntries(Object.entries(recordOf(value)).map(([name, field]) => [name, textOf(field)]))
