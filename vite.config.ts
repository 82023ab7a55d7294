import { fileURLToPath } from 'node:url'
import vue from '@vitejs/plugin-vue'
import icons from 'unplugin-icons/vite'
import { defineConfig } from 'vitest/config'
import { sandbox } from './sandbox/plugin.ts'
import { framework7Colors } from './scripts/framework7Colors.ts'

export default defineConfig({
  plugins: [vue(), icons({ compiler: 'vue3', scale: 1 }), framework7Colors('#0a746b'), sandbox()],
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
