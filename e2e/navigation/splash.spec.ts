/*
 * A gift link opens the app while a stored builder record makes it show a splash, and the gift may
 * appear only after that.
 */
import { expect } from '@playwright/test'
import { startAs } from '../app.ts'
import { test } from '../test.ts'

test('a link that starts the app leads on once the splash has gone', async ({ page }) => {
  await startAs(page, 'yijun', '/sandbox/')
  const builder = { ConstructionMainId: 12, ConstructionBackgroundImgVersion: '1' }
  await page.evaluate((record) => localStorage.setItem('residenceBuilder', record), JSON.stringify(builder))
  await page.goto('/#redezedavared://Ticket_GET?Guid=5f0c7a10-2b8e-4c64-9d31-6b1d5a3e0003', { waitUntil: 'commit' })

  const splash = page.locator('.builder-splash')
  const gift = page.getByRole('dialog', { name: '拆禮物！' })
  await page.waitForFunction(() => document.querySelector('.builder-splash')) // unlike `expect`, doesn't wait for tap covers
  await page.waitForTimeout(1000)
  // The order matters: one second in, the gift must still be absent, and only then does the next
  // check wait for it to appear.
  await expect(gift).toHaveCount(0)
  await expect(gift).toBeVisible()
  await expect(splash).toHaveCount(0)
})
