import type { Page } from '@playwright/test'
import { test as base } from '../test.ts'
import { createPhone, type FakePhone } from './fakePhone.ts'
import type { Platform } from './pluginHeaders.ts'

const test = base.extend<{ platform: Platform; phone: FakePhone }>({
  platform: ['android', { option: true }],
  phone: async ({ page, platform }, use) => use(await createPhone(page, platform)),
})

/** Declares a journey for each platform. */
export function onPhones(title: string, journey: (phone: FakePhone, page: Page) => Promise<void>) {
  for (const platform of ['android', 'ios'] as const)
    test.describe(platform, () => {
      test.use({ platform })
      test(title, ({ phone, page }) => journey(phone, page))
    })
}
