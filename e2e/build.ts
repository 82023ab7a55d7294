import { readdirSync, readFileSync } from 'node:fs'
import { build, loadEnv, type Plugin } from 'vite'
import { buildFolder } from './server.ts'

/** The app's modules that journeys import at run time. */
function importedModules() {
  const files = readdirSync('e2e', { recursive: true, encoding: 'utf8' }).filter((file) => file.endsWith('.ts'))
  const sources = files.map((file) => readFileSync(`e2e/${file}`, 'utf8')).join('\n')
  return [...new Set(sources.match(/(?<=\bimport\(\s*')@\/[^']+/g))]
}

/** Adds `window.appModule(path)`, which `inApp` calls in place of `import(path)`. No other build has it. */
const exposeModules: Plugin = {
  name: 'expose-modules',
  transform(code, id) {
    if (!id.endsWith('/src/main.ts')) return undefined
    const loaders = importedModules().map((path) => `'${path}': () => import('${path}')`)
    // A journey may be faster than the app, which reads its records after the first paint.
    return `${code}\nwindow.appModule = (path) => (restoreOnce(), { ${loaders.join(', ')} })[path]()`
  },
}

/** Journeys rarely open these pages, and loading them takes a new phone's first seconds. */
const preloadNothing: Plugin = {
  name: 'preload-nothing',
  load: (id) => (id.endsWith('/src/preloadPages.ts') ? 'export const preloadPages = () => {}' : undefined),
}

/** Builds the app before each run, and hands the local settings to the workers. A mode runs several times in a row. */
export default async function buildForJourneys() {
  if (!process.env.KEEP_BUILD)
    await build({
      mode: 'journeys',
      logLevel: 'error',
      plugins: [exposeModules, preloadNothing],
      build: { outDir: buildFolder, reportCompressedSize: false },
    })
  Object.assign(process.env, loadEnv('production', '.'))
}
