import { test as base, expect } from '@playwright/test'
import { adPopupClosed } from '../sandbox/ads.ts'
import { moveDate, startTestTime } from '../scripts/testTime.ts'
import { tapTwice } from './modes/doubleTaps.ts'
import { failRequests, loseOneResponse } from './modes/failures.ts'
import { mode } from './modes/records.ts'
import { journeysWithRestart } from './modes/restarts.ts'
import { startServer } from './server.ts'

/** Going offline in a test also cuts off the app's own files, which a phone has installed. */
const isChunkLoadError = (message: string) => /Failed to fetch dynamically imported|Unable to preload CSS/.test(message)

const startMode = {
  'lost-responses': loseOneResponse,
  'server-errors': failRequests,
  'double-taps': tapTwice,
}[mode]

type Server = Awaited<ReturnType<typeof startServer>>

/**
 * Every journey gets a fresh sandbox, and fails on an uncaught error in the app. A worker keeps its address and its
 * browser context, which Playwright empties between journeys: that way Chromium needn't compile the app each time.
 */
const journeys = base.extend<{ uncaughtErrors: string[]; timeOffset: number }, { server: Server }>({
  server: [
    async ({}, use) => {
      const server = await startServer()
      await use(server)
      server.stop()
    },
    { scope: 'worker' },
  ],
  /** Each journey begins at TEST_TIME, if that is set. */
  timeOffset: [({}, use) => use(startTestTime()), { auto: true }],
  baseURL: ({ server }, use) => use(server.address),
  context: async ({ context, server, timeOffset, permissions, offline, geolocation }, use, info) => {
    server.renewSandbox()
    if (timeOffset) await context.addInitScript(moveDate, timeOffset)
    // What Playwright doesn't reset
    await context.setOffline(offline)
    await context.clearPermissions()
    await context.grantPermissions(permissions ?? [])
    await context.setGeolocation(geolocation ?? null)
    for (const page of context.pages()) {
      const devTools = await context.newCDPSession(page)
      await devTools.send('Page.resetNavigationHistory')
      await devTools.detach()
    }
    // Also for journeys that begin on a new phone. A journey about the ad popup stores a record of its own.
    await context.addInitScript((record) => {
      if (window === top && location.protocol === 'http:' && !localStorage.getItem('adModalStatus'))
        localStorage.setItem('adModalStatus', record)
    }, JSON.stringify(adPopupClosed))
    if (startMode) info.skip(info.file.includes('/walk/'), 'The walk only looks')
    const endMode = await startMode?.(context, info)
    await use(context)
    await endMode?.()
  },
  /** A dialog that has just come ignores taps and the back key. Playwright waits only before a tap. */
  page: async ({ page }, use) => {
    const isReady = () =>
      [...document.querySelectorAll('.device-modal[open] > :nth-last-child(1 of :not([popover]))')].every(
        (content) => getComputedStyle(content).pointerEvents !== 'none',
      )
    const goBack = page.goBack.bind(page)
    page.goBack = (options) => page.waitForFunction(isReady).then(() => goBack(options))
    const press = page.keyboard.press.bind(page.keyboard)
    page.keyboard.press = async (key, options) => {
      if (key === 'Escape') await page.waitForFunction(isReady)
      await press(key, options)
    }
    await use(page)
  },
  /** A test that expects an error takes it out of this list. */
  uncaughtErrors: [
    async ({ context }, use) => {
      const errors: string[] = []
      context.on('weberror', (event) => errors.push(event.error().message))
      await use(errors)
      expect(
        errors.filter((message) => !isChunkLoadError(message)),
        'uncaught errors',
      ).toEqual([])
    },
    { auto: true },
  ],
})

export const test = mode === 'restarts' ? journeysWithRestart(journeys) : journeys
