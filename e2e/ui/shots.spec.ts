/*
 * Saves screenshots of a few pages under /tmp for someone to look at, and compares them with
 * nothing. Each test opens a page, waits a fixed time for it to settle and then takes the picture.
 * The loop makes one test per table row, with a picture of the top and one of the end.
 */
import { expect } from '@playwright/test'
import { startAs, inApp } from '../app.ts'
import { test } from '../test.ts'
test.use({ viewport: { width: 360, height: 740 } })
for (const [name, who, address] of [
  ['postal', 'yijun', '/#/postal/18030501'],
  ['bills', 'yijun', '/#/billList/'],
  ['records', 'yijun', '/#/visitorRecord/18030501'],
] as const)
  test(`shot ${name}`, async ({ page }) => {
    await startAs(page, who, address)
    await page.waitForTimeout(2500)
    await page.screenshot({ path: `/tmp/shot-${name}.png` })
    await page.locator('.page-current .page-content').evaluate((e) => e.scrollTo(0, 1e6))
    await page.waitForTimeout(1200)
    await page.screenshot({ path: `/tmp/shot-${name}-end.png` })
  })
test('shot offline', async ({ page, context }) => {
  await startAs(page, 'yijun', '/')
  await page.waitForTimeout(2500)
  await context.setOffline(true)
  await page.waitForTimeout(1000)
  await page.screenshot({ path: `/tmp/shot-offline.png` })
  await inApp(page, async () => (await import('@/i18n/messages')).switchLanguage('en'))
  // The connection returns for half a second and drops again, so the second picture follows a new
  // loss of connection, now in English.
  await context.setOffline(false)
  await page.waitForTimeout(500)
  await context.setOffline(true)
  await page.waitForTimeout(1000)
  await page.screenshot({ path: `/tmp/shot-offline-en.png` })
})
test('shot form', async ({ page }) => {
  await startAs(page, 'yijun', '/#/invoiceSetting')
  await page.waitForTimeout(1500)
  await page.goto('/#/guideline/input')
  await page.waitForTimeout(1500)
  await page.screenshot({ path: `/tmp/shot-form.png` })
})
