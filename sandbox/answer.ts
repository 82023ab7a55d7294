/*
 * Takes one HTTP call through the steps that lead to an answer: find the route, check the auth
 * header, read the fields, run the route and wrap its result. The owners of the token and the
 * merged fields meet in a request object, through which the route reads its input. A failed step
 * throws, so the later ones don't run.
 */
import type { IncomingHttpHeaders, IncomingMessage } from 'node:http'
import { kindOf, readAuth } from './auth.ts'
import { findRoute, Refusal, WrongCall, type Host, type Request, type Route } from './endpoint.ts'
import { readBody, readQuery } from './fields.ts'
import { addUpload, isStoredFile } from './files.ts'
import type { State } from './state.ts'
import { findDevice, findPerson } from './world/world.ts'

/** The owners of the call's token. Refuses a call whose auth header isn't the one that the route asks for. */
function authorise({ world, tokens, keys }: State, host: Host | undefined, route: Route, headers: IncomingHttpHeaders) {
  // A route may name one scheme, several or none. An `undefined` in this list means that a call
  // without an auth header is accepted.
  const wanted = [route.scheme].flat()
  const given = readAuth(headers)
  if (!given && wanted.includes(undefined)) return {}
  const scheme = wanted.find((scheme) => scheme === given?.scheme)
  if (!scheme || !given) {
    const schemes = wanted.map((scheme) => scheme ?? 'no auth header')
    throw new WrongCall(401000, `${route.path} takes ${schemes.join(' or ')}`)
  }
  const kind = kindOf(scheme)
  if (kind === 'signature') return {}
  // On a host with a key, that key decides, even if the scheme is of another kind. A key scheme on
  // a host without one is refused.
  if (host?.key || kind === 'key') {
    if (!host?.key || given.token !== keys[host.key]) throw new Refusal(401000, 'The key is wrong')
    return {}
  }
  const token = tokens.check(kind, given.token, { lapsed: route.lapsed })
  const device = findDevice(world, token?.device)
  const member = findPerson(world, token?.member)
  // A token may belong to a device alone, and `member` then stays undefined. If it names a member,
  // that person must exist.
  if (!device || (token?.member && !member)) throw new Refusal(401000, `The ${kind} token is unknown or has run out`)
  return { device, member }
}

/**
 * Throws a plain Error, not a Refusal, because the route's declaration is at fault and not the
 * call.
 */
function owned<T>(owner: T | undefined, name: string) {
  if (!owner) throw new Error(`The scheme of this route gives no ${name}`)
  return owner
}

function buildRequest(
  state: State,
  { device, member }: ReturnType<typeof authorise>,
  fields: Record<string, unknown>,
  headers: IncomingHttpHeaders,
): Request {
  const value = (name: string) => {
    // A declared field may be undefined; a name that isn't among the fields at all is an error.
    if (!(name in fields)) throw new Error(`This route declares no field ${name}`)
    return fields[name]
  }
  const fileUrl = (path: string) => `http://${headers.host}/hosts/files${path}`
  return {
    ...state,
    // Getters let a route without an owner run as long as it doesn't ask for one. Spreading this
    // object would read both, and throw if either is missing.
    get device() {
      return owned(device, 'device')
    },
    get member() {
      return owned(member, 'member')
    },
    value,
    values: (...names) => Object.fromEntries(names.map((name) => [name, value(name)])),
    text: (name) => {
      const text = value(name)
      return typeof text === 'string' ? text : ''
    },
    number: (name) => Number(value(name) ?? 0),
    header: (name) => String(headers[name.toLowerCase()] ?? ''),
    fileUrl,
    saveFile(name) {
      const file = value(name)
      return isStoredFile(file) ? fileUrl(addUpload(state.world, file)) : ''
    },
  }
}

/** Checks a call against its route, from the method to the last field, and answers it. */
export async function answerCall(state: State, host: Host | undefined, address: string, call: IncomingMessage) {
  const { method = '', headers } = call
  const [path = '', query] = address.split('?')
  const { route, values } = findRoute(host, method, path)
  const owners = authorise(state, host, route, headers)
  if (!host?.versionless && !headers['x-app-version'])
    throw new WrongCall(400000, 'The header x-app-version is missing')
  const body = await readBody(host, route, call)
  // Later spreads win: a body field replaces a query field of the same name, which replaces a path
  // value.
  const fields = {
    ...values,
    ...readQuery(route, new URLSearchParams(query)),
    ...body,
  }
  const data = route.answer(buildRequest(state, owners, fields, headers))
  // A route that returns nothing gives `Data: null` in the envelope; a bare route's result goes
  // out unwrapped.
  return route.bare ? data : { Status: 1, Data: data ?? null, ErrorMessage: null }
}
