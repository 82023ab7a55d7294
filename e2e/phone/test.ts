/*
 * Extends the shared test with a server and a fake phone, both made anew for each test that uses
 * them. The options platform and hostsApart decide how they are made.
 */
import type { Page } from '@playwright/test'
import { startServer } from '../server.ts'
import { test as base } from '../test.ts'
import { createPhone, type FakePhone } from './fakePhone.ts'
import type { Platform } from './pluginHeaders.ts'

export const test = base.extend<{ platform: Platform; hostsApart: boolean; phone: FakePhone }>({
  platform: ['android', { option: true }],
  /** For web pages, which the app refuses to open on its own host. */
  hostsApart: [false, { option: true }],
  // `use` returns when the test is over, and only then does the server stop.
  baseURL: async ({ hostsApart }, use) => {
    const server = await startServer({ hostsApart })
    await use(server.address)
    server.stop()
  },
  phone: async ({ page, platform }, use) => use(await createPhone(page, platform)),
})

/** Declares a journey for each platform. */
export function onPhones(title: string, journey: (phone: FakePhone, page: Page) => Promise<void>) {
  // test.use applies to a whole group, so each platform gets its own describe and one journey
  // becomes two tests.
  for (const platform of ['android', 'ios'] as const)
    test.describe(platform, () => {
      test.use({ platform })
      test(title, ({ phone, page }) => journey(phone, page))
    })
}
