/*
 * Checks what the app answers in a plain browser.
 */
import { expect, it, vi } from 'vitest'

// Must come before the imports in the test, because `cardSheet` reads it while loading.
vi.stubEnv('VITE_PHONE_STAND_INS', '')

it('has no payment sheet and no other apps in a browser without the sandbox', async () => {
  const [{ askForCard }, { launchApp }] = await Promise.all([import('./cardSheet'), import('../otherApps/otherApps')])
  expect(await askForCard('1680')).toEqual({ outcome: 'unavailable' })
  expect(await launchApp({ package: 'com.esunbank' })).toEqual({ outcome: 'notInstalled' })
})
