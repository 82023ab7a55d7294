import type { BrowserContext, Page } from '@playwright/test'
import { currentPage } from '../app.ts'

/** Puts the phone at 晴川苑. */
export async function atHome(context: BrowserContext) {
  await context.grantPermissions(['geolocation'])
  await context.setGeolocation({ latitude: 25.0238, longitude: 121.4683 })
}

/** The names of the listed stores. */
export const names = (page: Page) => currentPage(page).locator('.store-row .text-title3')
