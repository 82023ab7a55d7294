/*
 * Checks that a newcomer can accept the terms and reach the navigation while every access to
 * browser storage throws.
 */
import { expect } from '@playwright/test'
import { test } from '../test.ts'

test('the app also starts in a browser that blocks storage', async ({ page }) => {
  await page.addInitScript(() => {
    // The getter itself throws, so merely reading window.localStorage fails, before any method is
    // called on it.
    const blocked = {
      get() {
        throw new DOMException('Access is denied', 'SecurityError')
      },
      configurable: true,
    }
    Object.defineProperties(window, { localStorage: blocked, sessionStorage: blocked, indexedDB: blocked })
  })
  await page.goto('/')
  await expect(page.getByRole('checkbox').first()).toBeVisible()
  for (const terms of await page.getByRole('checkbox').all()) await terms.check()
  await page.getByRole('button', { name: '開始探索Dovrin' }).click()
  await expect(page.getByRole('navigation')).toBeVisible()
})
