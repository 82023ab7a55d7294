import { expect, type Page } from '@playwright/test'

export const current = (page: Page) => page.locator('.view-main .page-current')

export const button = (page: Page, name: string | RegExp) => current(page).getByRole('button', { name })

export const settled = (page: Page) => expect(page.locator('.router-transition')).toHaveCount(0)

export async function switchTo(page: Page, name: string) {
  await button(page, '切換社區').tap()
  await page.getByRole('dialog').getByRole('button', { name }).click()
  await expect(page.getByText(`已成功切換至${name}`).last()).toBeVisible()
}

/** Lets a host refuse with HTTP 200. */
export const refuse = (page: Page, address: string) =>
  page.route(address, (route) => route.fulfill({ json: { Status: 0, Data: null, ErrorMessage: { Code: 400000 } } }))
