/*
 * Shared steps for the settings tests: finding rows and switches, checking texts and titles,
 * answering dialogs, and going through the PIN and phone checks. The longer steps are built from
 * the short ones and wait for a visible result where the next step depends on it.
 */
import { expect, type Page } from '@playwright/test'
import { press, sentCodes } from '../member/steps.ts'

/**
 * Limited to the current page, since a row with the same name on another page in the document
 * would make the match ambiguous.
 */
export const row = (page: Page, name: string) => page.locator('.page-current').getByRole('button', { name })
export const toggle = (page: Page, name: string) => page.getByRole('switch', { name })

export const sees = (page: Page, text: string) => expect(page.getByText(text).first()).toBeVisible()
export const isOn = (page: Page, title: string) => expect(page.locator('.page-current h1').last()).toHaveText(title)

/** Presses a button of the topmost dialog, and waits until the dialog has closed. */
export async function answer(page: Page, name: string) {
  // Holds on to this very button. A locator would be looked up again, and could find a button of
  // the same name in the next dialog and wait for the wrong one.
  const button = await page.locator('dialog[open]').last().getByRole('button', { name, exact: true }).elementHandle()
  await button.click()
  await button.waitForElementState('hidden')
}

export const title = (page: Page, name: string) => page.getByRole('heading', { name, exact: true })

export async function enterPin(page: Page, step: string, pin: string) {
  // The pad is chosen by its title, so the digits can't go to the previous step's pad while that
  // is still open.
  const pad = page.locator('dialog[open]', { has: title(page, step) })
  for (const digit of pin) await pad.getByRole('button', { name: digit, exact: true }).click()
}

export async function setNewPin(page: Page, pin: string) {
  await enterPin(page, '設定交易 PIN 碼', pin)
  await enterPin(page, '再次輸入交易 PIN 碼', pin)
  await expect(title(page, '交易 PIN 碼設定成功')).toBeVisible()
  await press(page, '確定')
}

export async function passPhoneCheck(page: Page, phone: string) {
  await page.getByRole('textbox', { name: '手機號碼' }).fill(phone)
  await press(page, '下一步')
  // The number is shown masked: 0987654321 becomes 0987***321. Waiting for this text comes before
  // reading the code.
  await expect(page.getByText(`已發送一封 6 碼的驗證碼簡訊到 ${phone.slice(0, 4)}***${phone.slice(7)}`)).toBeVisible()
  await page.getByRole('textbox', { name: '驗證碼' }).fill((await sentCodes(page)).at(-1) ?? '')
  await press(page, '驗證手機號碼')
}
