import type { IncomingHttpHeaders } from 'node:http'
import { Refusal, type Fields, type Host, type Kind, type Route } from './endpoint.ts'

export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

const kinds: Record<Kind, (value: unknown) => boolean> = {
  text: (value) => typeof value === 'string',
  number: (value) => Number.isFinite(value),
  flag: (value) => typeof value === 'boolean',
  list: Array.isArray,
  record: isRecord,
}

const isKind = (word: string): word is Kind => word in kinds

// The hosts take field names in any letter case, and so do their clients.
function pick(record: unknown, path: string[]): unknown {
  const [name, ...rest] = path
  if (name === undefined) return record
  if (!isRecord(record)) return undefined
  const key = Object.keys(record).find((key) => key.toLowerCase() === name.toLowerCase())
  return key === undefined ? undefined : pick(record[key], rest)
}

/** The declared fields of a body or query. Refuses missing, wrong and unknown ones by name. */
export function readFields(fields: Fields, given: Record<string, unknown>, where: string): Record<string, unknown> {
  const known = new Set(Object.keys(fields).map((name) => name.split('.')[0]?.toLowerCase()))
  const stranger = Object.keys(given).find((name) => !known.has(name.toLowerCase()))
  if (stranger !== undefined) throw new Refusal(400000, `The ${where} has an unknown field ${stranger}`)

  return Object.fromEntries(
    Object.entries(fields).map(([name, word]) => {
      const value = pick(given, name.split('.'))
      const kind = word.replace('?', '')
      const empty = value === undefined || value === null || value === ''
      if (empty && word.endsWith('?')) return [name, undefined]
      if (empty) throw new Refusal(400000, `The ${where} lacks the field ${name}`)
      if (!isKind(kind) || !kinds[kind](value)) throw new Refusal(400000, `The field ${name} is not a ${kind}`)
      return [name, value]
    }),
  )
}

/** Names and values of a query or form; a repeated name gives a list, and a dot in a name reaches into a record. */
function readPairs(fields: Fields, pairs: URLSearchParams) {
  const record: Record<string, unknown> = {}
  for (const name of pairs.keys()) {
    const values = pairs.getAll(name)
    const kind = fields[name]?.replace('?', '')
    const [outer = '', inner] = name.split('.')
    if (inner) record[outer] = { ...(isRecord(record[outer]) && record[outer]), [inner]: values[0] }
    else if (kind === 'number' && values[0]) record[name] = Number(values[0])
    else record[name] = kind === 'list' || values.length > 1 ? values : values[0]
  }
  return record
}

export const readQuery = (route: Route, query: URLSearchParams) =>
  readFields(route.query ?? {}, readPairs(route.query ?? {}, query), 'query')

/** The body as it came, after a look at the content type that this host and method call for. */
export function readBody(host: Host | undefined, route: Route, headers: IncomingHttpHeaders, body: string) {
  if (!body) return {}
  const json = host?.patch?.includes(route.method) ? 'application/json-patch+json' : 'application/json'
  const expected = route.form ? 'application/x-www-form-urlencoded' : json
  const type = headers['content-type']?.split(';')[0]?.trim() ?? 'nothing'
  if (type !== expected) throw new Refusal(415000, `The content type must be ${expected}, not ${type}`)
  return route.form ? readPairs(route.body ?? {}, new URLSearchParams(body)) : parse(body)
}

function parse(body: string): Record<string, unknown> {
  let value: unknown
  try {
    value = JSON.parse(body)
  } catch {
    throw new Refusal(400000, 'The body is not JSON')
  }
  if (!isRecord(value)) throw new Refusal(400000, 'The body is not a JSON object')
  return value
}
