import { defineConfig } from '@playwright/test'
import { findChromium } from './scripts/chromium.mjs'

/** A server on a free port, which it prints; the port then stands in the environment. Its sandbox starts afresh. */
const server = (name: string, command: string) => ({
  command,
  env: { FORCE_COLOR: '0', CACHE_DIR: `test-results/${name}` },
  wait: { stdout: new RegExp(`localhost:(?<${name}_port>\\d+)`) },
})

const project = (name: string) => ({
  name,
  workers: 1,
  use: { baseURL: `http://localhost:${process.env[`${name.toUpperCase()}_PORT`] ?? ''}` },
})

export default defineConfig({
  testDir: 'e2e',
  workers: 2,
  retries: 1, // a machine may be busy; what needed a second try is told
  forbidOnly: Boolean(process.env.CI),
  webServer: [server('built', 'vite preview'), server('source', 'vite')],
  use: {
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    locale: 'zh-TW',
    timezoneId: 'Asia/Taipei',
    launchOptions: { executablePath: findChromium() },
    screenshot: 'only-on-failure',
    trace: 'retain-on-failure',
  },
  projects: [
    { ...project('built'), testIgnore: '*.source.spec.ts' },
    { ...project('source'), testMatch: '*.source.spec.ts' },
  ],
})
