/*
 * Locators and short actions for filling in the checkout, placing the order and paying for it. The
 * locators are built afresh on each call and start from the current step or a named dialog, so
 * they follow the page as it changes. Actions that open a picker finish by waiting for its dialog
 * to go, which keeps the next click from landing on a layer that is still closing. `orders` goes
 * around the page and asks the sandbox what has been stored.
 */
import { expect, type Page } from '@playwright/test'
import { button, dialog, step } from './orderSteps.ts'

export const section = (page: Page, title: string) => step(page).getByRole('group', { name: title }).first()
export const field = (page: Page, title: string, name: string) =>
  section(page, title).getByRole('textbox', { name, exact: true })

export async function pickPlace(page: Page, city: string, area: string) {
  await section(page, '服務位置').getByRole('combobox').click()
  await button(page, city).click()
  await button(page, area).click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
}

/**
 * Pass `street` where the household leads on to the address dialog. Without it, picking the
 * household has to close everything, or the last check fails.
 */
export async function pickHousehold(page: Page, household: RegExp, street?: RegExp) {
  await section(page, '服務位置').getByRole('combobox').click()
  await dialog(page, '選擇社區').getByRole('button', { name: household }).click()
  if (street) await dialog(page, '選擇地址').getByRole('button', { name: street }).click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
}

/** The page in the in-app browser. */
export const site = (page: Page) => page.frameLocator('dialog[open] iframe')

export const payWith = (page: Page, name: string) => step(page).getByRole('radio', { name, exact: true }).check()

export async function chooseCard(page: Page, name: string) {
  await button(page, '晴川銀行 *4242').click()
  await dialog(page, '信用卡付款').getByRole('radio', { name }).check()
  await dialog(page, '信用卡付款').getByRole('button', { name: '確認' }).click()
  await expect(dialog(page, '信用卡付款')).toBeHidden()
}

export const orderButton = (page: Page) => step(page).getByRole('button', { name: /確認訂購|確認諮詢/ })

/**
 * Only places the order; the caller answers or checks whatever dialog comes next.
 */
export async function order(page: Page) {
  await expect(orderButton(page)).toBeEnabled()
  await orderButton(page).click()
}

export async function orderAndPay(page: Page) {
  await order(page)
  await dialog(page, '您的訂單已成立！').getByRole('button', { name: '前往付款' }).click()
}

/** The amount in the footer, such as "$3,160". */
export const total = (page: Page) => step(page).locator('.footer-bar strong').first()

/** Every order of the sandbox, as a line of its number, service, amount, payment and photos. */
export async function orders(page: Page) {
  const answer = await page.request.post('/sandbox/actions/listOrders', { data: {} })
  // Cuts the lines out of the raw text, each from its S number up to a full-width semicolon or a
  // double quote. Without an order `match` gives null, which becomes an empty list.
  return (await answer.text()).match(/S\d+ [^；"]+/g) ?? []
}
