import { readFileSync } from 'node:fs'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { setTimeout as wait } from 'node:timers/promises'
import { answerCall } from './answer.ts'
import { connectApp, controlHost, createDesk, logCall, type Desk } from './control.ts'
import { pathOn, Refusal, type Host } from './endpoint.ts'
import { findHost } from './hosts/hosts.ts'
import { openMemory } from './memory.ts'
import { createState } from './state.ts'

const readPage = (name: string) => readFileSync(new URL(name, import.meta.url), 'utf8')

/** The sandbox's own page, and small stand-ins for the web sites that the app opens. */
const pages = new Map([
  ['/sandbox/', readPage('page.html')],
  ['/hosts/storefront/home/', readPage('storefront.html')],
])

function send(response: ServerResponse, status: number, body: string, type = 'application/json') {
  response.writeHead(status, { 'content-type': `${type}; charset=utf-8`, 'cache-control': 'no-store' }).end(body)
}

function refuse(response: ServerResponse, error: unknown) {
  const { code, message, data } = error instanceof Refusal ? error : new Refusal(500001, String(error))
  const envelope = { Status: 0, Data: data ?? null, ErrorMessage: { Code: code, Description: message } }
  send(response, Math.floor(code / 1000), JSON.stringify(envelope))
}

/** Misbehaves as the desk says. Tells whether the call is over. */
async function misbehave({ faults }: Desk, host: string, { socket }: IncomingMessage, response: ServerResponse) {
  const { fault, ms } = faults.get(host) ?? faults.get('*') ?? {}
  if (fault === 'slow') await wait(ms)
  if (fault === 'error') refuse(response, new Refusal(500001, '系統忙碌中'))
  if (fault === 'offline') socket.destroy()
  if (fault === 'nonsense') send(response, 200, '{"Status":1,"Data":{"Li')
  if (fault === 'html') send(response, 200, '<!doctype html><title>502</title><h1>Bad gateway</h1>', 'text/html')
  if (fault === 'empty') send(response, 200, '')
  return fault !== undefined && fault !== 'slow'
}

/** Plays every host under /hosts/, and the sandbox's own page and calls under /sandbox/. */
export function createSandbox({ apiKey, memory }: { apiKey: string; memory?: string }) {
  const state = createState(apiKey)
  const remember = memory && openMemory(memory, state)
  const desk = createDesk(state)
  const control = controlHost(desk)

  async function serve(host: Host | undefined, address: string, call: IncomingMessage, response: ServerResponse) {
    try {
      send(response, 200, JSON.stringify(await answerCall(state, host, address, call)))
    } catch (error) {
      refuse(response, error)
    }
    if (remember) remember(state)
  }

  async function serveHost(name: string, address: string, call: IncomingMessage, response: ServerResponse) {
    const host = findHost(name)
    const logged = logCall(desk, name, (host && pathOn(host, address)) ?? address, call)
    response.on('finish', () => (logged.status = response.statusCode))
    if (!(await misbehave(desk, name, call, response))) await serve(host, address, call, response)
  }

  return (call: IncomingMessage, response: ServerResponse, next: () => void) => {
    const { method, url = '' } = call
    const page = pages.get(url.split('?')[0] ?? '')
    const [, name, address] = /^\/hosts\/([^/?]+)(.*)$/.exec(url) ?? []
    if (page) send(response, 200, page, 'text/html')
    else if (name !== undefined && address !== undefined) void serveHost(name, address, call, response)
    else if (url === '/sandbox') response.writeHead(302, { location: '/sandbox/' }).end()
    else if (url === '/sandbox/pushes' && method === 'GET') connectApp(desk, response)
    else if (url.startsWith('/sandbox/')) void serve(control, url, call, response)
    else next()
  }
}
