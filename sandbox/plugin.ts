import { join } from 'node:path'
import type { Plugin } from 'vite'
import { createSandbox } from './server.ts'

/** Plays every back-end host on the port of the development and preview servers. */
export function sandbox(): Plugin {
  let handle: ReturnType<typeof createSandbox>
  return {
    name: 'sandbox',
    configResolved({ env, cacheDir }) {
      handle = createSandbox({ apiKey: String(env.VITE_MAINTENANCE_KEY), memory: join(cacheDir, 'sandbox.json') })
    },
    configureServer: ({ middlewares }) => void middlewares.use(handle),
    configurePreviewServer: ({ middlewares }) => void middlewares.use(handle),
  }
}
