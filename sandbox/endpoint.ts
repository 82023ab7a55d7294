import type { IncomingMessage, ServerResponse } from 'node:http'
import type { WebSocket } from 'ws'
import type { Scheme } from './auth.ts'
import type { State } from './state.ts'
import type { Device } from './world/devices.ts'
import type { Person } from './world/people.ts'

type Method = 'GET' | 'POST' | 'PUT' | 'PATCH' | 'DELETE'

/** An "id" is a whole number that may be sent as a text. */
export type Kind = 'text' | 'number' | 'id' | 'flag' | 'list' | 'record' | 'file'

/** Names and kinds of fields; a dot reaches into a record, a question mark allows a field to be absent or empty. */
export type Fields = Record<string, Kind | `${Kind}?`>

/** One endpoint of a host. */
export interface Route {
  method: Method
  /** Names in braces are values: `text('id')` reads the one of `/Orders/{id}`. */
  path: string
  /** The auth header that the call must carry, none for an open call; several where the client chooses by sign-in. */
  scheme?: Scheme | (Scheme | undefined)[]
  /** Accepts a token that has run out. */
  lapsed?: boolean
  query?: Fields
  /** With a field of the kind "file" it is a multipart form. "number" is a bare JSON number: `number('body')`. */
  body?: Fields | 'number'
  /** Content type of a JSON body, where it isn't the host's usual one for this method. */
  contentType?: string
  /** The body is an URL-encoded form. */
  form?: boolean
  /** The answer goes out as it is, without the envelope. */
  bare?: boolean
  /** The app has no wrapper for it: server content names the path. */
  serverDriven?: boolean
  answer: (request: Request) => unknown
}

export interface Host {
  /** Path between the host's address and the paths of its routes. */
  base: string
  /** Methods whose JSON bodies travel as "application/json-patch+json". */
  patch?: Method[]
  /** Calls carry the app's key for this service instead of a token. */
  key?: keyof State['keys']
  /** Calls come without the app's version. */
  versionless?: boolean
  /** A web site: its own pages call its routes, not the app. */
  isSite?: boolean
  routes: Route[]
  /** The body of an error answer, for a host without the usual envelope. */
  refusal?: (refusal: Refusal) => unknown
  /** Takes calls that are none to a route, such as event streams. Tells whether this was one. */
  take?: (state: State, address: string, call: IncomingMessage, response: ServerResponse) => boolean
  /** Takes WebSockets. */
  connect?: (state: State, address: string, socket: WebSocket) => void
}

/** What an answer may read. `device` and `member` are the owners of the token that came with the call. */
export interface Request extends State {
  device: Device
  member: Person
  /** A declared field of path, query or body; empty when it is absent. */
  text: (name: string) => string
  number: (name: string) => number
  value: (name: string) => unknown
  /** Several fields under their own names. */
  values: (...names: string[]) => Record<string, unknown>
  header: (name: string) => string
  /** Stores the uploaded file of a field on the file host, and returns its URL. Empty when the field is absent. */
  saveFile: (name: string) => string
  /** The absolute URL of a path on the file host. */
  fileUrl: (path: string) => string
}

/** A refusal in the hosts' own form. The first three digits of the code are the HTTP status. */
export class Refusal extends Error {
  constructor(
    readonly code: number,
    description: string,
    readonly data?: unknown,
  ) {
    super(description)
  }
}

const usualRefusal = ({ code, message, data }: Refusal) => ({
  Status: 0,
  Data: data ?? null,
  ErrorMessage: { Code: code, Description: message },
})

/** The body of an error response, as this host writes it. */
export const refusalBody = (refusal: Refusal, host?: Host) => JSON.stringify((host?.refusal ?? usualRefusal)(refusal))

/** A call that doesn't fit any route, such as one with an unknown field. The terminal names it. */
export class WrongCall extends Refusal {}

const patterns = new Map<string, RegExp>()

function patternOf(path: string) {
  let pattern = patterns.get(path)
  if (!pattern) {
    const source = path.replace(/[.+*?^$()[\]|\\]/g, '\\$&').replace(/\{(\w+)\}/g, '(?<$1>[^/]+)')
    patterns.set(path, (pattern = new RegExp(`^${source}$`)))
  }
  return pattern
}

/** The part of an address that the routes of a host name; none for an address outside of its base. */
export const pathOn = ({ base }: Host, address: string) =>
  address.startsWith(`${base}/`) ? address.slice(base.length) : undefined

/** The route for a call, with the values of its path. A path without values wins over one with values. */
export function findRoute(host: Host | undefined, method: string, address: string) {
  if (!host) throw new WrongCall(404000, 'There is no such host')
  const path = pathOn(host, address)
  if (path === undefined) throw new WrongCall(404000, `The addresses of this host begin with ${host.base}/`)
  const matches = host.routes
    .map((route) => ({ route, match: patternOf(route.path).exec(path) }))
    .filter(({ match }) => match)
    .sort((a, b) => Number(a.route.path.includes('{')) - Number(b.route.path.includes('{')))
  const found = matches.find(({ route }) => route.method === method)
  if (!matches.length) throw new WrongCall(404000, `This host has no path ${path}`)
  if (!found) throw new WrongCall(405000, `${path} takes ${matches.map(({ route }) => route.method).join(', ')}`)
  const values: Record<string, string> = {}
  for (const [name, value] of Object.entries(found.match?.groups ?? {})) values[name] = decode(value)
  return { route: found.route, values }
}

function decode(value: string) {
  try {
    return decodeURIComponent(value)
  } catch {
    throw new WrongCall(400000, 'The path has a broken percent sign')
  }
}
