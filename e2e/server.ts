import { once } from 'node:events'
import { readFile } from 'node:fs/promises'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { extname, join } from 'node:path'
import { keysFrom } from '../sandbox/keys.ts'
import { createSandbox } from '../sandbox/server.ts'

export const buildFolder = '.cache/journeys'

const contentTypes: Record<string, string> = {
  '.html': 'text/html',
  '.js': 'text/javascript',
  '.css': 'text/css',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
}

async function serveBuild({ url = '' }: IncomingMessage, response: ServerResponse) {
  const { pathname } = new URL(`http://localhost${url}`)
  const file = join(buildFolder, pathname === '/' ? 'index.html' : pathname)
  const content = await readFile(file).catch(() => undefined)
  const headers = {
    'content-type': contentTypes[extname(file)] ?? 'application/octet-stream',
    'cache-control': pathname.startsWith('/assets/') ? 'max-age=3600' : 'no-cache',
  }
  if (content) response.writeHead(200, headers).end(content)
  else response.writeHead(404).end()
}

/** Serves the built app and a sandbox on a free port. */
export async function startServer() {
  const createFreshSandbox = () => createSandbox({ keys: keysFrom(process.env) })
  let sandbox = createFreshSandbox()
  const server = createServer((call, response) => sandbox.answer(call, response, () => void serveBuild(call, response)))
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
