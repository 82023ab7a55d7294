import { defineConfig } from 'vite'
import { framework7Colors } from '../framework7Colors.ts'

export default defineConfig({
  plugins: [framework7Colors()],
  build: { outDir: '../../.cache/bare', emptyOutDir: true },
})
