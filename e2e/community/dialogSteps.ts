/*
 * Answers the last open dialog by a button's exact name, and checks the current page's title
 * before waiting for it to settle.
 */
import { expect, type Page } from '@playwright/test'
import { currentPage, settled } from '../app.ts'

export const dialog = (page: Page) => page.locator('dialog[open]').last()
export const answer = (page: Page, name: string) => dialog(page).getByRole('button', { name, exact: true }).click()

export async function isOn(page: Page, title: string) {
  await expect(currentPage(page).getByRole('heading', { level: 1 })).toHaveText(title)
  await settled(page)
}
