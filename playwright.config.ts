import { defineConfig } from '@playwright/test'
import { findChromium } from './scripts/chromium.mjs'
import { startTestTime } from './scripts/testTime.ts'

process.env.TZ = 'Asia/Taipei' // for the sandbox, which runs in the workers and writes local times
startTestTime() // also for what journeys compute while they load

/**
 * A worker's browser has compiled the app before, but would do it again while the scripts stream in. Chromium heeds
 * only the last list of features, so this one repeats what matters of Playwright's own.
 */
const disabledFeatures = [
  'ScriptStreaming',
  'AvoidCorsURLLoaderRestartOnRedirect',
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'HttpsUpgrades',
  'PaintHolding',
  'ThirdPartyStoragePartitioning',
]

/** Journeys about things that move, or about the frame, where a tap or a link may come during a transition. */
const inMotion = /e2e\/(media|navigation|shell|ui)\/.*\.spec/

export default defineConfig({
  testDir: 'e2e',
  globalSetup: './e2e/build.ts',
  fullyParallel: true,
  workers: '100%', // they wait more than they compute
  retries: 1, // the machine may be busy; `npm test` reports journeys that needed a retry
  timeout: 60_000,
  expect: { timeout: 10_000 },
  forbidOnly: Boolean(process.env.CI),
  use: {
    reuseContext: true,
    viewport: { width: 390, height: 844 },
    hasTouch: true,
    locale: 'zh-TW',
    timezoneId: process.env.TEST_ZONE ?? 'Asia/Taipei',
    launchOptions: { executablePath: findChromium(), args: [`--disable-features=${disabledFeatures.join()}`] },
    screenshot: 'only-on-failure',
    trace: 'on-first-retry',
  },
  projects: [
    { name: 'in motion', testMatch: inMotion },
    // A tenth faster, since the machine draws no transitions
    { name: 'areas', testIgnore: inMotion, use: { contextOptions: { reducedMotion: 'reduce' } } },
  ],
})
