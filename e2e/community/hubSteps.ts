/*
 * Finds buttons on the current page by accessible name, and switches community through a dialog,
 * ending when the success message is visible.
 */
import { expect, type Page } from '@playwright/test'
import { currentPage } from '../app.ts'

export const button = (page: Page, name: string | RegExp) => currentPage(page).getByRole('button', { name })

export async function switchTo(page: Page, name: string) {
  await button(page, '切換社區').tap()
  await page.getByRole('dialog').getByRole('button', { name }).click()
  await expect(page.getByText(`已成功切換至${name}`).last()).toBeVisible()
}
