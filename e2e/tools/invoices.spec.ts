/*
 * Checks invoices by typed digits and by QR texts entered by hand, first with the winning numbers
 * at hand and then with their request refused. The QR texts are the sandbox's own samples, looked
 * up by words in their description.
 */
import { expect, type Page } from '@playwright/test'
import invoices from '../../sandbox/areas/tools/invoices.area.ts'
import { button, calls, startAs } from '../app.ts'
import { test } from '../test.ts'
import { front, refuse } from './steps.ts'

const checker = '/#/zoduzavo/zoduzavoInvoiceV2'
const lottery = '/TaiwanReceiptLottery/LastTwoStageNumber'

async function enterQrText(page: Page, about: string) {
  // The first sample whose description contains the words is taken, so a new sample with similar
  // words could change what a test enters.
  await page.getByRole('textbox').fill(invoices.codes().find((sample) => sample.about.includes(about))?.code ?? '')
  await page.keyboard.press('Enter')
}

test('three digits and scanned invoices are checked against both terms', async ({ page }) => {
  await startAs(page, 'yijun', checker)
  await expect(page.getByLabel('請輸入發票後3碼')).toBeFocused()
  await page.keyboard.type('111')
  await expect(page.getByText('沒中，再接再厲！')).toBeVisible()
  // Typed without a click or clearing, so the field must keep the focus and begin a new number by
  // itself.
  await page.keyboard.type('358')
  await expect(page.getByText('中獎！請核對期別和其他號碼')).toContainText('總共2項')
  // Both numbers end in the typed 358, which makes the two hits announced above.
  await expect(front(page).locator('.winning-number')).toHaveText(['82461358', '64027358'])
  await button(page, '繼續對獎').click()
  await page.keyboard.type('819')
  await expect(front(page).locator('.winning-number')).toHaveText(['819'])

  await page.getByRole('tab', { name: '掃描對獎' }).click()
  await button(page, '手動輸入代碼').click()
  for (const [about, text] of [
    ['中四獎', '四獎11183916'],
    ['沒中', '沒中，再試一張看看吧！'],
    ['非當期', '非當期發票'],
    ['還沒開獎', '這期還沒開獎'],
  ] as const) {
    await enterQrText(page, about)
    await expect(page.locator('.results')).toContainText(text)
  }

  await button(page, '開獎號碼').click()
  await expect(front(page).locator('.winning-number').first()).toHaveText('38105472')
  // Typing, scanning and the list of numbers all share one request.
  expect(await calls(page, lottery)).toHaveLength(1)
})

test('in English a special prize is still a special prize, and nothing is checked without numbers', async ({
  page,
}) => {
  // Runs before the app's scripts on each page load, so the app already finds the language when it
  // starts.
  await page.addInitScript(() => localStorage.setItem('language', 'en'))
  await refuse(page, lottery)
  await startAs(page, 'visitor', checker)
  await page.getByRole('tab', { name: 'Scan' }).click()
  const retry = page.getByRole('tabpanel', { name: 'Scan' }).getByRole('alert').getByRole('button')
  await expect(retry).toBeVisible()
  await expect(page.locator('.code-scanner')).toHaveCount(0)
  // Lifts the refusal, so that the retry gets real numbers from the sandbox.
  await page.unrouteAll()
  await retry.click()
  await page.locator('.code-scanner .switch button').click()
  await enterQrText(page, '中特別獎')
  await expect(page.locator('.results')).toContainText('Special prize')
})
