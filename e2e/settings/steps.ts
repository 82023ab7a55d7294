import { expect, type Page } from '@playwright/test'

export const row = (page: Page, name: string) => page.locator('.page-current').getByRole('button', { name })
export const toggle = (page: Page, name: string) => page.getByRole('switch', { name })

export const sees = (page: Page, text: string) => expect(page.getByText(text).first()).toBeVisible()
export const isOn = (page: Page, title: string) => expect(page.locator('.page-current h1').last()).toHaveText(title)

/** Presses a button of the topmost dialog, and waits until the dialog has closed. */
export async function answer(page: Page, name: string) {
  const button = await page.locator('dialog[open]').last().getByRole('button', { name, exact: true }).elementHandle()
  await button.click()
  await button.waitForElementState('hidden')
}

/** The host refuses the next request to this path, with HTTP 200. */
export const refuseOnce = (page: Page, path: string, Code = 500000) =>
  page.route(`**${path}`, (route) => route.fulfill({ json: { Status: 0, ErrorMessage: { Code } } }), { times: 1 })
