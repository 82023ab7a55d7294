/*
 * Gives people and tests a host of their own under /sandbox, from which they steer the other
 * hosts. One controls object ties it together: it holds the state, the fault set for each host and
 * a log of recent requests. A call reaches a route, which reads or changes that object or the
 * state that came with the request. Faults are only stored and listed here, and log entries are
 * made by logCall, outside of the routes. Routes of other modules are joined to the same list, so
 * that one base path serves them all.
 */
import type { IncomingMessage } from 'node:http'
import { adRoute } from './ads.ts'
import { areaRoutes } from './areaControls.ts'
import { phoneRoutes } from './areas/phone/standIns.ts'
import { readAuth } from './auth.ts'
import { Refusal, type Host, type Request } from './endpoint.ts'
import { hosts } from './hosts/hosts.ts'
import { vendorRoutes } from './hosts/pushVendor.ts'
import { liveRoutes } from './live.ts'
import { openSession } from './session.ts'
import { socialAccountRoute } from './socialAccounts.ts'
import { resetState, type State } from './state.ts'
import type { TokenKind } from './tokens.ts'

/**
 * The Fault type is derived from this list, so a new word added here is accepted by setFault and
 * known to the type at once.
 */
const faults = ['slow', 'error', 'offline', 'nonsense', 'html', 'empty'] as const
type Fault = (typeof faults)[number]

const tokenKinds: TokenKind[] = ['device', 'member', 'refresh', 'chat']

interface LoggedRequest {
  host: string
  method: string
  path: string
  /** The word of the auth header; never a token. */
  scheme: string
  /** 0 until it is answered. */
  status: number
}

/** What people and tests steer from outside: faults and the list of requests. */
export interface SandboxControls {
  state: State
  /**
   * The key is a host's name or '*'. A host without an entry has no fault of its own.
   */
  faults: Map<string, { fault: Fault; ms: number }>
  requests: LoggedRequest[]
}

export const createControls = (state: State): SandboxControls => ({ state, faults: new Map(), requests: [] })

/** Notes a call to a host: which one, never what it carried. */
export function logCall(
  controls: SandboxControls,
  host: string,
  path: string,
  { method = '', headers }: IncomingMessage,
) {
  // The path is cut at its first question mark, as a query may carry personal values:
  // '/orders?phone=1' is logged as '/orders'.
  const logged = { host, method, path: path.replace(/\?.*/, ''), scheme: readAuth(headers)?.scheme ?? '', status: 0 }
  // Keeps the last 500 calls, so the 501st pushes out the oldest. The list holds the very object
  // that is returned, which lets the caller fill in the status later.
  controls.requests = [...controls.requests, logged].slice(-500)
  return logged
}

function choice<T extends string>(name: string, words: readonly T[], word: string) {
  // Returning the match from the list, not the given word, gives the result its narrow type
  // without a cast.
  const found = words.find((known) => known === word)
  if (!found) throw new Refusal(400000, `${name} must be one of ${words.join(', ')}`)
  return found
}

function setFault(controls: SandboxControls, { text, number }: Request) {
  const host = choice('host', ['*', ...Object.keys(hosts)], text('host'))
  // A call without a fault takes one away: '*' empties the whole map, while a host's name removes
  // just that entry and leaves one under '*' in place.
  if (!text('fault')) {
    if (host === '*') controls.faults.clear()
    else controls.faults.delete(host)
  } else {
    // A new fault replaces the earlier one of the same host. An absent or zero ms becomes 3000.
    controls.faults.set(host, { fault: choice('fault', faults, text('fault')), ms: number('ms') || 3000 })
  }
}

/** The sandbox's own calls, in the form of a host. */
export const controlHost = (controls: SandboxControls): Host => ({
  base: '/sandbox',
  versionless: true,
  routes: [
    {
      method: 'GET',
      path: '/people',
      bare: true,
      // Picks three fields, because a person also holds a password and other data that this list
      // shouldn't show.
      answer: ({ world }) => world.people.map(({ id, name, about }) => ({ id, name, about })),
    },
    { method: 'GET', path: '/codes', bare: true, answer: ({ codes }) => codes.sent },
    { method: 'GET', path: '/requests', bare: true, answer: () => controls.requests },
    { method: 'DELETE', path: '/requests', answer: () => void (controls.requests = []) },
    {
      method: 'GET',
      path: '/faults',
      bare: true,
      // A Map turns into an empty object in JSON, so its entries are copied into a plain one.
      answer: () => ({ hosts: Object.keys(hosts), active: Object.fromEntries(controls.faults) }),
    },
    {
      method: 'POST',
      path: '/faults',
      body: { host: 'text', fault: 'text?', ms: 'number?' },
      answer: (request) => setFault(controls, request),
    },
    {
      method: 'POST',
      path: '/pushes',
      bare: true,
      body: { title: 'text?', subtitle: 'text?', message: 'text?', additionalData: 'record?' },
      answer: ({ pushes, values }) => ({ apps: pushes.send(values('title', 'subtitle', 'message', 'additionalData')) }),
    },
    {
      method: 'POST',
      path: '/pushes/tapped',
      body: { title: 'text?', subtitle: 'text?', message: 'text?', additionalData: 'record?' },
      // An absent additionalData becomes an empty record. The foreground flag comes last, so a
      // value sent in the body can't override it.
      answer: ({ pushes, values, value }) =>
        pushes.startApp({
          ...values('title', 'subtitle', 'message'),
          additionalData: { ...Object(value('additionalData')), foreground: false },
        }),
    },
    {
      method: 'POST',
      path: '/tokens',
      body: { expire: 'text' },
      answer: ({ tokens, text }) => tokens.expire(choice('expire', tokenKinds, text('expire'))),
    },
    {
      method: 'POST',
      path: '/session',
      bare: true,
      body: { person: 'text' },
      answer: ({ text }) => openSession(controls.state, text('person')),
    },
    {
      method: 'POST',
      path: '/maintenances',
      body: { StartTime: 'text', EndTime: 'text', Title: 'text', Content: 'text' },
      // The push would return the new length of the list; void drops it, so that the answer is
      // empty.
      answer: ({ world, values }) => void world.maintenances.push(values('StartTime', 'EndTime', 'Title', 'Content')),
    },
    { method: 'DELETE', path: '/maintenances', answer: ({ world }) => void (world.maintenances = []) },
    { method: 'POST', path: '/reset', answer: () => reset(controls) },
    adRoute,
    ...areaRoutes(controls.state),
    ...liveRoutes,
    ...vendorRoutes,
    socialAccountRoute,
    ...phoneRoutes,
  ],
})

/**
 * The state is reset in place, since its result isn't used and areaRoutes was handed the same
 * object when the host was built. An entry that logCall returned before the reset is no longer in
 * the list.
 */
function reset(controls: SandboxControls) {
  resetState(controls.state)
  controls.faults.clear()
  controls.requests = []
}
