import { availableParallelism } from 'node:os'
import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import icons from 'unplugin-icons/vite'
import type { Plugin } from 'vite'
import { defineConfig } from 'vitest/config'
import { sandbox } from './sandbox/plugin.ts'
import { framework7Styles } from './scripts/framework7Styles.ts'

process.env.TZ = 'Asia/Taipei' // where the sandbox's hosts are

// What is built for other people brings its own addresses and keys, never those of the sandbox.
if ((process.env.VITE_MODE ?? 'local') !== 'local') {
  const required = ['HOSTS', 'SECURE_KEY', 'MAINTENANCE_KEY', 'EVENTS_KEY', 'HOUSEHOLD_GIFT', 'PRIZE_LINE']
  const ofRailway = ['TRANSPORT_API', 'TRANSPORT_ID', 'TRANSPORT_KEY', 'RAILWAY_URL']
  const ofPushVendor = ['PUSH_VENDOR_API', 'PUSH_VENDOR_KEY', 'PUSH_VENDOR_CODE']
  const outsidePages = [
    'FORMS_URL',
    'FEATURE_WISH_FORM',
    'PRODUCT_WISH_FORM',
    'LINE_ADD_FRIEND',
    'MAP_SEARCH',
    'IOS_STORE',
    'PARTNER_REPORT_FORM',
  ]
  const missing = [...required, ...ofRailway, ...ofPushVendor, ...outsidePages]
    .map((name) => `VITE_${name}`)
    .filter((name) => !process.env[name])
  if (missing.length) throw new Error(`Please set ${missing.join(', ')} for this build.`)
  const standIns = ['PUSH_STREAM', 'PUSH_VENDOR_SDK', 'SOCIAL_ACCOUNTS', 'PHONE_STAND_INS', 'AD_UNITS']
  const samples = ['DEMO_SERIAL', 'LINE_ACCOUNT', 'LINE_ACCOUNT_5', 'LINE_ACCOUNT_199']
  const socialSignIn = ['GOOGLE_WEB_CLIENT', 'FACEBOOK_APP', 'FACEBOOK_CLIENT_TOKEN']
  for (const name of [...standIns, ...samples, ...socialSignIn]) process.env[`VITE_${name}`] ??= ''
}

/** The check above can't see .env files: a mode set there would keep the sandbox's keys and stand-ins. */
const requireModeInEnvironment: Plugin = {
  name: 'require-mode-in-environment',
  configResolved({ env }) {
    if (env.VITE_MODE !== (process.env.VITE_MODE ?? 'local'))
      throw new Error('Please set VITE_MODE in the environment, not in a .env file.')
  },
}

/** What every start runs, and the pages of `preloadPages.ts` with what they share with others. */
const compiledEarly =
  /^(vue|vendor|start|shared|layers|community|homeservice|chat|(CommunityMain|ChatDetail|ServiceOrderDetail|ServiceCheckout)Page)$/

/** Tells Chrome to compile these files at once instead of function by function. Journeys call too few of them. */
const compileEagerly: Plugin = {
  name: 'compile-eagerly',
  apply: (_, { mode }) => mode !== 'journeys',
  generateBundle: {
    order: 'post',
    handler(_, files) {
      for (const file of Object.values(files))
        if (file.type === 'chunk' && (file.isEntry || compiledEarly.test(file.name)))
          file.code = `//# allFunctionsCalledOnLoad\n${file.code}`
    },
  },
}

/** Lets tests use stores without `main.ts`. `vi.resetModules()` reloads Pinia too, so that a restarted app has new stores. */
const activatePinia: Plugin = {
  name: 'activate-pinia',
  apply: () => Boolean(process.env.VITEST),
  transform: {
    filter: { id: /node_modules\/pinia\// },
    handler: (code) => `${code}\nsetActivePinia(createPinia())`,
  },
}

const allTests = ['{src,sandbox,scripts}/**/*.test.ts']
/** Tests that need Node's own globals (MessageChannel, error classes), which a VM context lacks, or change the time zone. */
const processTests = [
  'sandbox/sandbox.test.ts',
  'src/device/inAppBrowser/*.test.ts',
  'src/base/dates.test.ts',
  'src/abroad.test.ts',
]

export default defineConfig({
  plugins: [
    vue(),
    icons({ compiler: 'vue3', scale: 1 }),
    framework7Styles(),
    sandbox(),
    requireModeInEnvironment,
    compileEagerly,
    activatePinia,
  ],
  resolve: { alias: { '@': fileURLToPath(new URL('src', import.meta.url)) } },
  server: { port: 5173, watch: { ignored: ['**/.cache/**'] } },
  optimizeDeps: { exclude: ['@sqlite.org/sqlite-wasm'] }, // it finds its engine beside itself
  worker: { format: 'es', rolldownOptions: { checks: { bundlerTimings: false } } },
  build: {
    modulePreload: { polyfill: false }, // it would only preload files that lie on the phone
    rolldownOptions: {
      checks: {
        circularDependency: true, // many times faster than the lint rule
        bundlerTimings: false,
      },
      onLog(level, log, handler) {
        if (log.code === 'CIRCULAR_DEPENDENCY') throw new Error(log.message)
        handler(level, log)
      },
      output: {
        codeSplitting: {
          groups: [
            // Two files, because a browser compiles them at the same time.
            { name: 'vue', test: /node_modules\/(@vue|vue|@noble|@capacitor)\//, tags: ['$initial'] },
            { name: 'vendor', test: /node_modules.*(?<!\.css)$/, tags: ['$initial'] },
            { name: 'frame', tags: ['$initial'] },
            // Every start loads these and their imports. As separate chunks they would be some 80 requests.
            {
              name: 'start',
              test: /\/src\/(start\.ts|(home\/HomeContent|shell\/(portal\/GlobalPortal|frame\/FrontOverlays))\.vue)/,
            },
            // Loaded by carousels with several pictures, and by the photo viewer.
            { name: 'swiper', test: /\/src\/ui\/carousel\/swiper\.ts/ },
            // Left to itself, a page would be up to a hundred small files, which load one by one on a phone.
            { name: 'shared', minShareCount: 12 },
            { name: 'layers', test: /~icons|\/src\/(backend|base|device|navigation|shell|ui)\//, minShareCount: 2 },
            { name: 'plugins', test: /@capacitor.*\/definitions\.js/ },
            // What plugins do in a browser. A phone loads none of it: what it needs, too, is in the groups above.
            { name: 'web', test: /@capacitor.*\/web\.js|\.web\.ts/ },
            { name: (id) => /\/src\/(\w+)\//.exec(id)?.[1] ?? null, minShareCount: 2 },
          ],
        },
      },
    },
  },
  test: {
    maxWorkers: Math.max(2, availableParallelism() - 1), // a single worker would share mocks between test files
    environment: 'happy-dom',
    setupFiles: ['scripts/unitTestSetup.mjs'],
    server: { deps: { inline: ['pinia'] } }, // for `activatePinia`
    testTimeout: 15_000, // loading an area takes long on a busy machine
    env: { VITE_FORMS_URL: 'https://docs.google.com/forms/' }, // the tests of lookalike addresses need the real one
    environmentOptions: { happyDOM: { settings: { handleDisabledFileLoadingAsSuccess: true } } },
    projects: [
      { extends: true, test: { name: 'fast', pool: 'vmThreads', include: allTests, exclude: processTests } },
      { extends: true, test: { name: 'process', include: processTests } },
    ],
  },
})
