/*
 * Turns the query and the body of a call into the fields that its route declares, or refuses the
 * call. Queries, URL-encoded forms and the text parts of multipart forms pass through readPairs,
 * which builds a record like the one JSON gives. All of these records end in readFields, which
 * checks names, presence and kinds. A refusal is a WrongCall that names what didn't fit.
 */
import type { IncomingMessage } from 'node:http'
import { buffer } from 'node:stream/consumers'
import { WrongCall, type Fields, type Host, type Kind, type Route } from './endpoint.ts'
import { isStoredFile, type StoredFile } from './files.ts'

/**
 * Null and arrays are ruled out by hand, because typeof calls both of them objects.
 */
export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/**
 * These only check and never convert: an id sent as "12" passes and stays a text.
 */
const kinds: Record<Kind, (value: unknown) => boolean> = {
  text: (value) => typeof value === 'string',
  // A query value such as "abc" has become NaN in readPairs and fails here, since NaN isn't
  // finite.
  number: (value) => Number.isFinite(value),
  id: (value) => Number.isInteger(value) || (typeof value === 'string' && /^\d+$/.test(value)),
  flag: (value) => typeof value === 'boolean',
  list: Array.isArray,
  record: isRecord,
  file: isStoredFile,
}

/**
 * Narrows a plain string to a Kind, which readFields needs after it has cut off the question mark.
 */
const isKind = (word: string): word is Kind => word in kinds

// The hosts take field names in any letter case, and so do their clients.
function pick(record: unknown, path: string[]): unknown {
  // Follows one part of the path per call: for 'phoneParam.password' it finds phoneParam, then
  // looks for password inside it.
  const [name, ...rest] = path
  if (name === undefined) return record
  // A text or list where a record was declared counts as absent, so the field is reported as
  // lacking unless it is optional.
  if (!isRecord(record)) return undefined
  const key = Object.keys(record).find((key) => key.toLowerCase() === name.toLowerCase())
  return key === undefined ? undefined : pick(record[key], rest)
}

/** The declared fields of a body or query. Refuses missing, wrong and unknown ones by name. */
export function readFields(fields: Fields, given: Record<string, unknown>, where: string): Record<string, unknown> {
  // Only the part before the dot counts: 'phoneParam.password' makes 'phoneparam' known, and names
  // inside that record aren't checked.
  const known = new Set(Object.keys(fields).map((name) => name.split('.')[0]?.toLowerCase()))
  const stranger = Object.keys(given).find((name) => !known.has(name.toLowerCase()))
  if (stranger !== undefined) throw new WrongCall(400000, `The ${where} has an unknown field ${stranger}`)

  // The result uses the declared names, dots included, whatever letter case the client sent.
  return Object.fromEntries(
    Object.entries(fields).map(([name, word]) => {
      const value = pick(given, name.split('.'))
      const kind = word.replace('?', '')
      // Zero, false and an empty list are values, not gaps, and go on to the check of their kind.
      const empty = value === undefined || value === null || value === ''
      if (empty && word.endsWith('?')) return [name, undefined]
      if (empty) throw new WrongCall(400000, `The ${where} lacks the field ${name}`)
      if (!isKind(kind) || !kinds[kind](value)) throw new WrongCall(400000, `The field ${name} is not a ${kind}`)
      return [name, value]
    }),
  )
}

/** Names and values of a query or form; a repeated name gives a list, and a dot in a name reaches into a record. */
function readPairs(fields: Fields, pairs: URLSearchParams) {
  const record: Record<string, unknown> = {}
  for (const name of pairs.keys()) {
    // A repeated name is visited more than once, each time with the same full list, so the result
    // stays the same.
    const values = pairs.getAll(name)
    // An undeclared name has no kind and is kept as it came, so that readFields can refuse it by
    // name.
    const kind = fields[name]?.replace('?', '')
    const [outer = '', inner] = name.split('.')
    // Adds to what earlier pairs put there: 'a.x=1&a.y=2' gives a record a with x "1" and y "2".
    // Spreading false adds nothing.
    if (inner) record[outer] = { ...(isRecord(record[outer]) && record[outer]), [inner]: values[0] }
    else if (kind === 'number' && values[0]) record[name] = Number(values[0])
    else record[name] = kind === 'list' || values.length > 1 ? values : values[0]
  }
  return record
}

/**
 * A route that declares no query refuses every query name.
 */
export const readQuery = (route: Route, query: URLSearchParams) =>
  readFields(route.query ?? {}, readPairs(route.query ?? {}, query), 'query')

const multipart = 'multipart/form-data'

function expectedType(host: Host | undefined, route: Route) {
  // The prefix covers 'file' and 'file?'. A body declared as 'number' is taken apart into letters
  // here, none of which match.
  if (Object.values(route.body ?? {}).some((kind) => kind.startsWith('file'))) return multipart
  if (route.form) return 'application/x-www-form-urlencoded'
  // The route's own type wins over the host's patch list.
  return route.contentType ?? (host?.patch?.includes(route.method) ? 'application/json-patch+json' : 'application/json')
}

/** The declared fields of a body. Refuses a content type that this host and route don't take. */
export async function readBody(host: Host | undefined, route: Route, call: IncomingMessage) {
  // A bare number is wrapped in a record under the name body, so that readFields can check it like
  // any other field.
  const fields: Fields = route.body === 'number' ? { body: 'number' } : (route.body ?? {})
  const bytes = await buffer(call)
  // An empty body needs no content type. It passes if each declared field is optional, and
  // otherwise the first required one is named.
  if (!bytes.length) return readFields(fields, {}, 'body')

  const contentType = call.headers['content-type'] ?? 'nothing'
  // Drops additions such as '; charset=utf-8'. The full header is still passed to parseMultipart,
  // which needs its boundary.
  const type = contentType.split(';')[0]?.trim()
  const expected = expectedType(host, route)
  if (type !== expected) throw new WrongCall(415000, `The content type must be ${expected}, not ${type}`)
  if (type === multipart) return readFields(fields, await parseMultipart(fields, bytes, contentType), 'body')

  const text = bytes.toString()
  const value = route.form ? readPairs(fields, new URLSearchParams(text)) : parseJson(text)
  const given = route.body === 'number' ? { body: value } : value
  if (!isRecord(given)) throw new WrongCall(400000, 'The body is not a JSON object')
  return readFields(fields, given, 'body')
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    throw new WrongCall(400000, 'The body is not JSON')
  }
}

async function parseMultipart(fields: Fields, bytes: Buffer, contentType: string) {
  // The platform's Response does the parsing, and finds the boundary in the content type.
  const body = new Response(new Uint8Array(bytes), { headers: { 'content-type': contentType } })
  const form = await body.formData().catch(() => {
    throw new WrongCall(400000, 'The body is not a multipart form')
  })
  // Text parts are gathered as pairs, so that dots, numbers and repeated names work as they do in
  // a form.
  const texts = new URLSearchParams()
  const files: Record<string, StoredFile> = {}
  for (const [name, part] of form) {
    if (typeof part === 'string') texts.append(name, part)
    else if (!part.size) throw new WrongCall(400000, `The file ${name} is empty`)
    else files[name] = { name: part.name, type: part.type, body: Buffer.from(await part.arrayBuffer()) }
  }
  // Files come last, so a file wins over a text of the same name.
  return { ...readPairs(fields, texts), ...files }
}
