/*
 * Replaces the global fetch with a function that passes calls straight to the sandbox's hosts.
 * Each connection has its own state, which the caller receives and can change between calls.
 * `signInAs` then fills the browser storage from a session in that state.
 */
import type { IncomingMessage } from 'node:http'
import { Readable } from 'node:stream'
import { vi } from 'vitest'
import { useAppStore } from '../src/backend/store/appStore.ts'
import { transformLocastorageToAES256 } from '../src/base/storage.ts'
import { answerCall } from './answer.ts'
import { Refusal } from './endpoint.ts'
import { hosts } from './hosts/hosts.ts'
import { openSession } from './session.ts'
import { createState, type State } from './state.ts'

// For unit tests that run the app's own code against the hosts, without a server.

async function answer(state: State, address: string, { method, headers, body }: RequestInit) {
  // An address with /hosts/core/api/x?y=1 gives the name core and the path /api/x?y=1.
  const [, name = '', path = ''] = /\/hosts\/([^/]+)(.*)/.exec(address) ?? []
  const stream = Readable.from(typeof body === 'string' ? [body] : [])
  const small = Array.from(new Headers(headers), ([name, value]) => [name.toLowerCase(), value])
  // The body stream gets just the fields of a Node request assigned here, with lower-case header
  // names as Node has them.
  const call = Object.assign(stream, { method, headers: Object.fromEntries(small) })
  try {
    return new Response(JSON.stringify(await answerCall(state, hosts[name], path, call as unknown as IncomingMessage)))
  } catch (error) {
    // Errors other than refusals are rethrown, so a bug in a host fails the test.
    if (!(error instanceof Refusal)) throw error
    const { code, message, data } = error
    const refusal = { Status: 0, Data: data, ErrorMessage: { Code: code, Description: message } }
    // The code's first three digits are the HTTP status: 404009 gives 404.
    return new Response(JSON.stringify(refusal), { status: Math.floor(code / 1000) })
  }
}

export function signInAs(state: State, person: string) {
  // Clearing first removes the previous person's entries. The login status is set last, once
  // storage is filled and converted.
  localStorage.clear()
  for (const [key, value] of Object.entries(openSession(state, person).localStorage)) localStorage.setItem(key, value)
  transformLocastorageToAES256()
  useAppStore().setLoginStatus()
}

/** Starts a fresh sandbox and lets it answer `fetch`. */
export function connectSandbox() {
  const state = createState({ maintenance: '', events: '', pushVendor: '' })
  vi.stubGlobal('fetch', (address: string, call: RequestInit) => answer(state, address, call))
  return state
}
