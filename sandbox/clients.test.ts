/// <reference types="vite/client" />
import { beforeEach, expect, it, vi } from 'vitest'
import { useAppStore } from '../src/backend/store/appStore.ts'
import { transformLocastorageToAES256 } from '../src/base/storage.ts'
import { readAuth, type Scheme } from './auth.ts'
import { findRoute, type Route } from './endpoint.ts'
import { hosts } from './hosts/hosts.ts'
import { openSession } from './session.ts'
import { createState } from './state.ts'

// Some answers are held back for the eye; nobody looks here.
vi.mock(import('../src/base/data.ts'), async (load) => ({ ...(await load()), $sleep: () => Promise.resolve() }))

// One test awaits every wrapper in turn, which takes longer than a usual test.
vi.setConfig({ testTimeout: 30_000 })

type Wrapper = (...values: unknown[]) => unknown

/** What the app can call, by its own names. */
const modules = import.meta.glob<Record<string, unknown>>([
  '../src/backend/endpoints/*.ts',
  '../src/backend/{community/communityList,hosts,live/stationUnread,session/tokens}.ts',
  '!**/*.test.ts',
])

/**
 * Its characters split or end parts of an address, so a wrapper that puts it into a path without
 * encoding it calls a different path.
 */
const hostile = 'a/b?c=1&d#e%'
/** Stands for every value that a wrapper may want: the hostile text, or a record that has it under every name. */
const anything = new Proxy(
  {},
  {
    // Turning the proxy into text asks for Symbol.toPrimitive, which has to be a function. Other
    // symbols stay undefined. Even then is a plain text here, so a promise takes the proxy for a
    // value and does not wait for it.
    get(_, name) {
      if (name === Symbol.toPrimitive || name === 'toString') return () => hostile
      return typeof name === 'symbol' ? undefined : hostile
    },
  },
)

/**
 * Filled by problemOf for both persons and read by the test for unused routes, which therefore
 * needs the tests before it to have run.
 */
const called = new Set<Route>()

/**
 * Returns a text when something is wrong, and something falsy when the host understands the call.
 */
function problemOf(address: string, { method = 'GET', headers }: RequestInit) {
  const [, name = '', path = ''] = /\/hosts\/([^/]+)([^?#]*)/.exec(address) ?? []
  try {
    const { route, values } = findRoute(hosts[name], method, path)
    // Noted before the scheme is checked, so a call with the wrong scheme still counts as made.
    called.add(route)
    const small = Array.from(new Headers(headers), ([name, value]) => [name.toLowerCase(), value])
    const scheme = readAuth(Object.fromEntries(small))?.scheme
    // A route without a scheme expects a call without one, hence the list with undefined.
    const wanted: (Scheme | undefined)[] = route.scheme ? [route.scheme].flat() : [undefined]
    if (!wanted.includes(scheme)) return `is called as ${scheme}, not as ${wanted.join(' or ')}`
    // A path value must arrive as the hostile text, unless it is all digits, as when a wrapper
    // fills in a number of its own.
    const changed = Object.values(values).find((value) => value !== hostile && !/^\d+$/.test(value))
    return changed && `gets ${changed} for ${hostile}`
  } catch (error) {
    return String(error)
  }
}

/** Calls everything once, and tells what the hosts would not have understood. */
async function callEverything() {
  const problems: string[] = []
  // Names the wrapper in a problem. This works because each wrapper is awaited before the next
  // name is set.
  let current = ''
  vi.stubGlobal('fetch', (address: string, call: RequestInit) => {
    const problem = problemOf(address, call)
    if (problem) problems.push(`${current} ${problem}`)
    // Chat rooms can only be asked for with a token of their own.
    const answer = address.endsWith('/Chat/Token') ? { Status: 1, Data: { Token: 'chat' } } : { Status: 0 }
    return Promise.resolve(new Response(JSON.stringify(answer)))
  })
  for (const load of Object.values(modules)) {
    for (const [name, wrapper] of Object.entries(await load())) {
      if (typeof wrapper !== 'function') continue
      current = name
      // length leaves out parameters from the first default value on, so those keep their
      // defaults.
      const values = Array.from({ length: wrapper.length }, () => anything)
      // Starting inside then turns a direct throw into a rejection. Both are dropped, because only
      // the request counts, not what a wrapper makes of the bare answer.
      await Promise.resolve()
        .then(() => (wrapper as Wrapper)(...values))
        .catch(() => undefined)
    }
  }
  return problems
}

beforeEach(() => localStorage.clear())

it.each(['yijun', 'visitor'])('every call of the app is one that its hosts know: %s', async (person) => {
  const session = openSession(createState({ maintenance: '', events: '', pushVendor: '' }), person)
  // The two calls below take no arguments, so the session has to be in localStorage before them.
  for (const [key, value] of Object.entries(session.localStorage)) localStorage.setItem(key, value)
  transformLocastorageToAES256()
  useAppStore().setLoginStatus()
  expect(await callEverything()).toEqual([])
})

it('the hosts know no call that the app never makes', () => {
  const unused = Object.entries(hosts)
    .filter(([, host]) => !host.isSite) // web sites make calls of their own
    .flatMap(([host, { routes }]) =>
      routes
        .filter((route) => !called.has(route) && !route.serverDriven)
        .map(({ method, path }) => `${host} ${method} ${path}`),
    )
  expect(unused).toEqual([])
})

it('what journeys have accepted is about endpoints that exist', () => {
  const accepted = import.meta.glob<object>('../e2e/modes/*.json', { eager: true, import: 'default' })
  const known = Object.entries(hosts).flatMap(([host, { routes }]) =>
    routes.map(({ method, path }) => `${method} ${host} ${path}`),
  )
  const endpoints = Object.values(accepted).flatMap((file) => Object.keys(file))
  // Without this, a pattern that matches no files would leave an empty list and let the next check
  // pass.
  expect(endpoints.length).toBeGreaterThan(100)
  expect(endpoints.filter((endpoint) => !known.includes(endpoint))).toEqual([])
})
