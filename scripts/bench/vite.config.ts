import { defineConfig } from 'vite'
import { framework7Styles } from '../framework7Styles.ts'

export default defineConfig({
  plugins: [framework7Styles({ allComponents: true })], // the reference must not change with the app's own styles
  build: { outDir: '../../.cache/bare', emptyOutDir: true },
})
