import { once } from 'node:events'
import { readFile } from 'node:fs/promises'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { extname, join } from 'node:path'
import { keysFrom } from '../sandbox/keys.ts'
import { createSandbox } from '../sandbox/server.ts'

/** A mode has its own, so that other journeys can run meanwhile. */
export const buildFolder = ['.cache/journeys', process.env.JOURNEY_MODE].filter(Boolean).join('-')

const contentTypes: Record<string, string> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
}

async function serveBuild({ url = '' }: IncomingMessage, response: ServerResponse, hosts: string) {
  const { pathname } = new URL(`http://localhost${url}`)
  const file = join(buildFolder, pathname === '/' ? 'index.html' : pathname)
  let content = await readFile(file).catch(() => undefined)
  if (hosts && file.endsWith('.js')) content = Buffer.from(String(content).replaceAll(/(?<=["'`])\/hosts\//g, hosts))
  const headers = {
    'content-type': contentTypes[extname(file)] ?? 'application/octet-stream',
    'cache-control': pathname.startsWith('/assets/') ? 'max-age=3600' : 'no-cache',
  }
  if (content) response.writeHead(200, headers).end(content)
  else response.writeHead(404).end()
}

/** Lets pages from other hosts call this one. Tells whether that was all they asked. */
function allowOrigin({ method, headers }: IncomingMessage, response: ServerResponse) {
  const { origin, 'access-control-request-headers': asked } = headers
  if (!origin || new URL(origin).host === headers.host) return false
  response.setHeader('access-control-allow-origin', origin)
  if (method !== 'OPTIONS') return false
  response.writeHead(204, { 'access-control-allow-headers': asked, 'access-control-allow-methods': '*' }).end()
  return true
}

/**
 * Serves the built app and a sandbox on a free port. With `hostsApart`, the sandbox's hosts have another host name
 * than the app, as on a phone.
 */
export async function startServer({ hostsApart = false } = {}) {
  const createFreshSandbox = () => createSandbox({ keys: keysFrom(process.env) })
  let sandbox = createFreshSandbox()
  const server = createServer((call, response) => {
    if (hostsApart && allowOrigin(call, response)) return
    const hosts = hostsApart ? `http://hosts.${call.headers.host}/hosts/` : ''
    sandbox.answer(call, response, () => void serveBuild(call, response, hosts))
  })
  server.on('upgrade', (...call) => sandbox.connect(...call))
  server.keepAliveTimeout = 0 // a connection that closes while a request is on its way would fail the test
  await once(server.listen(0, '127.0.0.1'), 'listening')
  return {
    address: `http://localhost:${(server.address() as AddressInfo).port}`,
    renewSandbox: () => (sandbox = createFreshSandbox()),
    stop() {
      server.close()
      server.closeAllConnections()
    },
  }
}
