import { defineConfig } from 'vite'
import { framework7Styles } from '../framework7Styles.ts'

export default defineConfig({
  plugins: [framework7Styles()],
  build: { outDir: '../../.cache/bare', emptyOutDir: true },
})
