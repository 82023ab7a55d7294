/*
 * Sorts incoming HTTP requests and WebSocket upgrades, and lets simulated hosts answer them from
 * one shared state. A call to a host is logged, then may be hit by a fault set in the controls,
 * and only then reaches `serve`, where the host takes over the response or `answerCall` produces
 * the JSON. The sandbox's own calls go straight to `serve`, so a fault on `*` can't lock anyone
 * out of the controls. Requests outside both paths are handed on with `next`.
 */
import { readFileSync } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import type { Duplex } from 'node:stream'
import { setTimeout as wait } from 'node:timers/promises'
import { answerCall } from './answer.ts'
import { controlHost, createControls, logCall, type SandboxControls } from './control.ts'
import { pathOn, Refusal, refusalBody, WrongCall, type Host } from './endpoint.ts'
import { findHost } from './hosts/hosts.ts'
import type { Keys } from './keys.ts'
import { openMemory } from './memory.ts'
import { createState } from './state.ts'

const ownPage = readFileSync(`${import.meta.dirname}/page.html`, 'utf8')

function send(response: ServerResponse, status: number, body: string, type = 'application/json') {
  response.writeHead(status, { 'content-type': `${type}; charset=utf-8`, 'cache-control': 'no-store' }).end(body)
}

function refuse(response: ServerResponse, error: unknown, host?: Host) {
  // The thousands of a code are the HTTP status: 400000 is sent as 400, and 500001, which stands
  // in for an error that is no Refusal, as 500.
  const refusal = error instanceof Refusal ? error : new Refusal(500001, String(error))
  send(response, Math.floor(refusal.code / 1000), refusalBody(refusal, host))
}

/** Name of the host and the address there; empty for what is no host's. */
function readAddress(url = '') {
  // `/hosts/files/a.png?x=1` gives the name `files` and the address `/a.png?x=1`, with the query
  // still on it.
  const [, name = '', address = ''] = /^\/hosts\/([^/?]+)(.*)$/.exec(url) ?? []
  return { name, address }
}

const faultOf = ({ faults }: SandboxControls, host: string) => faults.get(host) ?? faults.get('*')

/** Misbehaves as the controls says. Tells whether the call is over. */
async function misbehave(
  controls: SandboxControls,
  host: string,
  { socket }: IncomingMessage,
  response: ServerResponse,
) {
  const { fault, ms } = faultOf(controls, host) ?? {}
  if (fault === 'slow') await wait(ms)
  if (fault === 'error') refuse(response, new Refusal(500001, '系統忙碌中'))
  if (fault === 'offline') socket.destroy()
  if (fault === 'nonsense') send(response, 200, '{"Status":1,"Data":{"Li')
  if (fault === 'html') send(response, 200, '<!doctype html><title>502</title><h1>Bad gateway</h1>', 'text/html')
  if (fault === 'empty') send(response, 200, '')
  // A slow call has only waited so far and must still be served. After the other faults the
  // response is written or the socket gone, so serving would answer twice.
  return fault !== undefined && fault !== 'slow'
}

/** Plays every host under /hosts/, and the sandbox's own page and calls under /sandbox/. */
export function createSandbox({ keys, memory }: { keys: Keys; memory?: string }) {
  const state = createState(keys)
  const remember = memory && openMemory(memory, state)
  const controls = createControls(state)
  const control = controlHost(controls)

  async function serve(host: Host | undefined, address: string, call: IncomingMessage, response: ServerResponse) {
    try {
      // A host that returns true has dealt with the response itself. The return also skips
      // `remember` below.
      if (host?.take?.(state, address, call, response)) return
      send(response, 200, JSON.stringify(await answerCall(state, host, address, call)))
    } catch (error) {
      if (error instanceof WrongCall)
        console.warn(`[sandbox] ${call.method} ${address.split('?')[0]}: ${error.message}`)
      refuse(response, error, host)
    }
    // Reached after a refusal too, because the catch block doesn't rethrow.
    if (remember) remember(state)
  }

  async function serveHost(name: string, address: string, call: IncomingMessage, response: ServerResponse) {
    const host = findHost(name)
    const logged = logCall(controls, name, (host && pathOn(host, address)) ?? address, call)
    // The status is known only once the response is out, so the log entry is completed later. A
    // destroyed socket never gets there.
    response.on('finish', () => (logged.status = response.statusCode))
    if (!(await misbehave(controls, name, call, response))) await serve(host, address, call, response)
  }

  function answer(call: IncomingMessage, response: ServerResponse, next: () => void) {
    const { method, url = '' } = call
    const { name, address } = readAddress(url)
    // The order of the tests matters: the page and the push stream also start with `/sandbox/` and
    // would otherwise end up at the controls.
    if (url.split('?')[0] === '/sandbox/') send(response, 200, ownPage, 'text/html')
    else if (name) void serveHost(name, address, call, response)
    else if (url === '/sandbox') response.writeHead(302, { location: '/sandbox/' }).end()
    else if (url.startsWith('/sandbox/pushes?') && method === 'GET')
      state.pushes.connect(response, url.split('=')[1] ?? '')
    else if (url.startsWith('/sandbox/')) void serve(control, url, call, response)
    else next()
  }

  /** Takes the WebSockets of the hosts. Others, such as the development server's own, pass by. */
  function connect(call: IncomingMessage, connection: Duplex, head: Buffer) {
    const { name, address } = readAddress(call.url)
    if (!name) return
    const accept = findHost(name)?.connect
    // No fault counts as `slow` here, and both let the socket open without delay. Any other fault
    // cuts the connection, as does a host that takes no WebSockets.
    if (!accept || (faultOf(controls, name)?.fault ?? 'slow') !== 'slow') connection.destroy()
    else state.connections.addWebSocket(call, connection, head, (socket) => accept(state, address, socket))
  }

  return { answer, connect }
}
