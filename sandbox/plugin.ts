import { join } from 'node:path'
import { normalizePath, runnerImport, type Plugin, type PreviewServer, type ViteDevServer } from 'vite'
import { keysFrom } from './keys.ts'

const folder = import.meta.dirname

async function play({ config, middlewares, httpServer }: ViteDevServer | PreviewServer) {
  // Loaded through Vite, since Node itself can't import the areas' TypeScript files that are found at run time.
  const { module } = await runnerImport<typeof import('./server.ts')>(join(folder, 'server.ts'))
  const hosts = module.createSandbox({ keys: keysFrom(config.env), memory: join(config.cacheDir, 'sandbox.json') })
  middlewares.use(hosts.answer)
  httpServer?.on('upgrade', hosts.connect)
}

/** Plays every back-end host on the port of the development and preview servers. */
export const sandbox = (): Plugin => ({
  name: 'sandbox',
  apply: (_, { mode }) => mode !== 'test',
  async configureServer(server) {
    await play(server)
    server.watcher.on('all', (_, file) => {
      if (normalizePath(file).startsWith(`${normalizePath(folder)}/`)) void server.restart()
    })
  },
  configurePreviewServer: play,
})
