/*
 * Covers two notices that take over the whole app: a scheduled maintenance with a start and an
 * end, and an outage that lasts until it is withdrawn. Both are created and removed through
 * sandbox endpoints while the app runs, and Back must not uncover the app beneath.
 */
import { expect, type Page } from '@playwright/test'
import { startAs } from '../app.ts'
import { test } from '../test.ts'

/** Server time in Taipei, so many seconds from now. */
const timeIn = (seconds: number) =>
  new Date(Date.now() + seconds * 1000).toLocaleString('sv', { timeZone: 'Asia/Taipei' })

const home = (page: Page) => page.getByRole('heading', { name: '晴川苑' })

test('a maintenance takes the place of the app, and gives it back at its end', async ({ page, context }) => {
  const maintenance = page.getByRole('dialog', { name: '系統維護通知' })
  // Waits for the app's first question, so that it is answered before a maintenance exists.
  const asked = page.waitForResponse(/GetSystemMaintenance/)
  await startAs(page, 'yijun')
  await asked
  await expect(home(page)).toBeVisible()
  await page.request.post('/sandbox/maintenances', {
    data: { StartTime: timeIn(-60), EndTime: timeIn(8), Title: '系統維護通知', Content: '稍後再回來。\n謝謝。' },
  })
  await expect(maintenance).toHaveCount(0)
  // Nothing shows until the app asks again, which the return of the network makes it do.
  await context.setOffline(true)
  await context.setOffline(false)
  await expect(maintenance).toBeFocused()
  await expect(maintenance).toContainText('謝謝')

  await page.goBack()
  await expect(page).toHaveURL('about:blank')
  await page.goto('/')
  await expect(maintenance).toBeVisible()
  // The maintenance ends 8 seconds after it was posted, so 10 are enough.
  await expect(maintenance).toHaveCount(0, { timeout: 10_000 })
  await expect(home(page)).toBeVisible()
})

test('an announced outage covers the app until it is withdrawn', async ({ page }) => {
  const publish = (title: string) =>
    page.request.post('/sandbox/announcements', { data: { topic: 'System', title, message: '<b>請稍後</b>' } })
  const outage = (name: string) => page.getByRole('dialog', { name })
  await publish('系統維護中')
  await startAs(page, 'yijun')
  await expect(outage('系統維護中').getByText('請稍後')).toBeVisible()
  await page.goBack()
  await page.waitForTimeout(300)
  await expect(outage('系統維護中')).toBeVisible()
  // Publishes anew on each try until the changed title gets through.
  await expect(async () => {
    await publish('維護延長')
    await expect(outage('維護延長')).toBeVisible({ timeout: 500 })
  }).toPass()
  await page.request.delete('/sandbox/announcements')
  await expect(outage('維護延長')).toHaveCount(0)
  await expect(home(page)).toBeVisible()
})
