import { expect, type Page } from '@playwright/test'
import { button, current, settled } from '../community/hubSteps.ts'

export const dots = (page: Page) => current(page).getByRole('img', { name: '有未讀項目' })

export const answer = (page: Page, name: string) =>
  page.locator('dialog[open]').getByRole('button', { name, exact: true }).click()

export async function goBack(page: Page) {
  await settled(page)
  await button(page, '返回').click()
  await settled(page)
}

/** Scrolls the list until it has loaded its last page. */
export const scrollToEnd = (page: Page) =>
  expect(async () => {
    await current(page)
      .locator('.page-content')
      .evaluate((list) => list.scrollTo(0, list.scrollHeight))
    await expect(current(page).getByText('噢不！沒有更多了').filter({ visible: true })).toBeVisible({ timeout: 500 })
  }).toPass()

/** Makes the next request to this address fail with HTTP 200. */
export const refuseOnce = (page: Page, address: string) =>
  page.route(address, (route) => route.fulfill({ json: { Status: 0 } }), { times: 1 })
