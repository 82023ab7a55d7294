/*
 * Locates unread marks, answers the open dialog by its button's exact name, and scrolls a list to
 * its end.
 */
import { expect, type Page } from '@playwright/test'
import { currentPage } from '../app.ts'

export const dots = (page: Page) => currentPage(page).getByRole('img', { name: '有未讀項目' })

export const answer = (page: Page, name: string) =>
  page.locator('dialog[open]').getByRole('button', { name, exact: true }).click()

/** Scrolls the list until it has loaded its last page. */
export const scrollToEnd = (page: Page) =>
  expect(async () => {
    // Each attempt scrolls anew, since rows loaded meanwhile move the end further down.
    await currentPage(page)
      .locator('.page-content')
      .evaluate((list) => list.scrollTo(0, list.scrollHeight))
    await expect(currentPage(page).getByText('噢不！沒有更多了').filter({ visible: true })).toBeVisible({
      timeout: 500,
    })
  }).toPass()
