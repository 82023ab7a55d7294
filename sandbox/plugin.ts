import { join } from 'node:path'
import type { Plugin, PreviewServer, ViteDevServer } from 'vite'
import { createSandbox } from './server.ts'
import { keysFrom } from './state.ts'

/** Plays every back-end host on the port of the development and preview servers. */
export function sandbox(): Plugin {
  let hosts: ReturnType<typeof createSandbox>
  function play({ middlewares, httpServer }: ViteDevServer | PreviewServer) {
    middlewares.use(hosts.answer)
    httpServer?.on('upgrade', hosts.connect)
  }
  return {
    name: 'sandbox',
    configResolved({ env, cacheDir }) {
      hosts = createSandbox({ keys: keysFrom(env), memory: join(cacheDir, 'sandbox.json') })
    },
    configureServer: play,
    configurePreviewServer: play,
  }
}
