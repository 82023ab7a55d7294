import { test as base, expect } from '@playwright/test'
import { adPopupClosed } from '../sandbox/ads.ts'
import { startServer } from './server.ts'

/** Going offline in a test also cuts off the app's own files, which a phone has installed. */
const isChunkLoadError = (message: string) => /Failed to fetch dynamically imported|Unable to preload CSS/.test(message)

/** Every journey gets a sandbox of its own on a free port, and fails on an uncaught error in the app. */
export const test = base.extend<{ uncaughtErrors: string[] }>({
  baseURL: async ({}, use) => {
    const server = await startServer()
    await use(server.address)
    server.stop()
  },
  // Also for journeys that begin on a new phone. A journey about the ad popup stores a record of its own.
  context: async ({ context }, use) => {
    await context.addInitScript((record) => {
      if (window === top && location.protocol === 'http:' && !localStorage.getItem('adModalStatus'))
        localStorage.setItem('adModalStatus', record)
    }, JSON.stringify(adPopupClosed))
    await use(context)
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
