/*
 * Finds and taps what the points journeys share: `answer` wants a button's exact name in an open
 * dialog, `press` the current page's first match.
 */
import type { Page } from '@playwright/test'
import { currentPage } from '../app.ts'

export const dialog = (page: Page) => page.locator('dialog[open]')
export const answer = (page: Page, name: string) => dialog(page).getByRole('button', { name, exact: true }).click()
export const press = (page: Page, name: string | RegExp) =>
  currentPage(page).getByRole('button', { name }).first().click()
export const openTab = (page: Page, name: string | RegExp) => currentPage(page).getByRole('tab', { name }).click()
