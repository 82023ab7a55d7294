import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import icons from 'unplugin-icons/vite'
import type { Plugin } from 'vite'
import { defineConfig } from 'vitest/config'
import { sandbox } from './sandbox/plugin.ts'
import { framework7Colors } from './scripts/framework7Colors.ts'

// What is built for other people brings its own addresses and keys, never those of the sandbox.
if ((process.env.VITE_MODE ?? 'local') !== 'local') {
  const missing = ['VITE_HOSTS', 'VITE_SECURE_KEY', 'VITE_MAINTENANCE_KEY'].filter((name) => !process.env[name])
  if (missing.length) throw new Error(`Please set ${missing.join(', ')} for this build.`)
}

/** Tells Chrome to compile what every start runs while it loads, instead of function by function. */
const compileEagerly: Plugin = {
  name: 'compile-eagerly',
  generateBundle: {
    order: 'post',
    handler(_, files) {
      for (const file of Object.values(files))
        if (file.type === 'chunk' && (file.isEntry || file.name === 'vendor'))
          file.code = `//# allFunctionsCalledOnLoad\n${file.code}`
    },
  },
}

export default defineConfig({
  plugins: [vue(), icons({ compiler: 'vue3', scale: 1 }), framework7Colors(), sandbox(), compileEagerly],
  resolve: { alias: { '@': fileURLToPath(new URL('src', import.meta.url)) } },
  cacheDir: process.env.CACHE_DIR ?? 'node_modules/.vite',
  server: { port: 5173 },
  build: {
    rolldownOptions: {
      output: {
        codeSplitting: {
          groups: [
            { name: 'vendor', test: /node_modules/, tags: ['$initial'] },
            { name: 'start', tags: ['$initial'] },
          ],
        },
      },
    },
  },
  test: { environment: 'happy-dom', include: ['{src,sandbox,scripts}/**/*.test.ts'] },
})
