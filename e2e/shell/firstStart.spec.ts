/*
 * Walks through a first start in order: terms, skipped sign-in, tour, and a later start without
 * the tour. The two reloads in between show that consent and the finished tour are remembered.
 */
import { expect } from '@playwright/test'
import { tab } from '../app.ts'
import { test } from '../test.ts'

test('a newcomer agrees to the terms, skips the sign-in and sees the tour of the home page once', async ({ page }) => {
  await page.clock.install({ time: '2026-10-01T09:00' }) // the tour ends with October
  await page.goto('/')
  const start = page.getByRole('button', { name: '開始探索Dovrin' })
  await expect(start).toBeDisabled()

  await page.getByRole('dialog').getByRole('link', { name: '服務條款' }).click()
  await expect(page.getByRole('dialog', { name: '服務條款', exact: true })).toBeVisible()
  await page.goBack()
  // Nobody ticked this box: opening the terms and coming back has done it. The start button still
  // waits for the other two.
  await expect(page.getByRole('checkbox', { name: '服務條款' })).toBeChecked()
  await page.getByRole('checkbox', { name: '隱私權政策' }).check()
  await expect(start).toBeDisabled()
  await page.getByRole('checkbox', { name: '個人資料使用授權說明' }).check()
  await start.click()
  await page.reload()
  await page.getByText('略過').click()

  const tour = page.getByRole('dialog')
  for (const text of ['先看見您的家', '窗亮了', '家事交給我們', '鈴鐺']) {
    await expect(tour.getByRole('status')).toContainText(text)
    await page.goBack() // leads nowhere here
    await tour.getByRole('button', { name: '下一步' }).click()
  }
  await tour.getByRole('button', { name: '完成教學' }).click()
  await expect(tour).toHaveCount(0)

  await page.reload()
  await expect(tab(page, '首頁')).toBeVisible()
  // A check for absence passes at once, so the tour first gets time to appear.
  await page.waitForTimeout(500)
  await expect(tour).toHaveCount(0)
})
