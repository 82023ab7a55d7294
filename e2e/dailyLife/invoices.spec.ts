/*
 * Checks invoices against the winning numbers in three ways: by their last three digits, by the
 * text of a QR code typed in, and through a simulated camera. The sample codes come from the
 * sandbox's own invoice area, so they fit the numbers it serves. The checker and the page of
 * winning numbers share the chosen term and the loaded numbers, and several tests move between the
 * two to prove it.
 */
import { expect, type Page } from '@playwright/test'
import invoices from '../../sandbox/areas/dailyLife/invoices.area.ts'
import { button, calls, currentPage, refuse, startAs } from '../app.ts'
import { test } from '../test.ts'
import { swipe } from '../ui/touch.ts'
import { fakeCamera } from '../media/camera.ts'

const checker = '/#/zoduzavo/zoduzavoInvoiceV2'
const lottery = '/TaiwanReceiptLottery/LastTwoStageNumber'

/**
 * The first sample whose description contains the words is taken, so the words must be specific
 * enough to pick the right one.
 */
const qrText = (about: string) => invoices.codes().find((sample) => sample.about.includes(about))?.code ?? ''
const numbers = (page: Page) => currentPage(page).locator('.winning-number')

async function chooseTerm(page: Page, position: number) {
  // The position counts from 0 in the order of the dialog, and the choice is confirmed with the
  // button.
  await currentPage(page).locator('.term-selector button').click()
  await page.getByRole('dialog', { name: '請選擇發票期別' }).getByRole('radio').nth(position).check()
  await button(page, '完成').click()
}

async function enterQrText(page: Page, about: string) {
  await page.getByRole('textbox').fill(qrText(about))
  await page.keyboard.press('Enter')
}

test('three digits and scanned invoices are checked against both terms', async ({ page }) => {
  await startAs(page, 'yijun', checker)
  await expect(page.getByLabel('請輸入發票後3碼')).toBeFocused()
  // The keyboard types into whatever has the focus, so the check above is also a precondition:
  // without it the digits could go nowhere.
  await page.keyboard.type('111')
  await expect(page.getByText('沒中，再接再厲！')).toBeVisible()
  // Nothing is cleared in between. After a complete group of three the next digit starts a new
  // one, so 111 followed by 358 is checked as 358 and not as 111358. Two numbers end in 358, hence
  // two hits.
  await page.keyboard.type('358')
  await expect(page.getByText('中獎！請核對期別和其他號碼')).toContainText('總共2項')
  await expect(numbers(page)).toHaveText(['82461358', '64027358'])
  await button(page, '繼續對獎').click()
  await expect(page.getByLabel('請輸入發票後3碼')).toBeInViewport({ ratio: 1 })
  await page.keyboard.type('819')
  await expect(numbers(page)).toHaveText(['819'])
  // The special prize needs all eight digits, but the additional number wins in any case.
  await button(page, '繼續對獎').click()
  await page.keyboard.type('184')
  await expect(numbers(page)).toHaveText(['50672184', '184'])

  await page.getByRole('tab', { name: '掃描對獎' }).click()
  await button(page, '手動輸入代碼').click()
  for (const [about, text] of [
    ['中四獎', '四獎11183916'],
    ['沒中', '沒中，再試一張看看吧！'],
    ['非當期', '非當期發票'],
    ['還沒開獎', '這期還沒開獎'],
  ] as const) {
    // The same text field serves every sample: fill replaces the previous code, and the result has
    // to follow it.
    await enterQrText(page, about)
    await expect(page.locator('.results')).toContainText(text)
  }

  await page.getByRole('textbox').fill('QC38105472')
  await page.keyboard.press('Enter')
  await expect(page.locator('.results')).toHaveText('這不是電子發票左邊QRcode的內容')

  await button(page, '開獎號碼').click()
  await expect(numbers(page).first()).toHaveText('38105472')
  // The checker and the list of winning numbers have both been shown by now, but the numbers were
  // requested only once.
  expect(await calls(page, lottery)).toHaveLength(1)
})

test('in English a special prize is still a special prize, and nothing is checked without numbers', async ({
  page,
}) => {
  // An init script runs before the page's own scripts, so the app already finds the language when
  // it starts.
  await page.addInitScript(() => localStorage.setItem('language', 'en'))
  await refuse(page, lottery)
  await startAs(page, 'visitor', checker)
  await page.getByRole('tab', { name: 'Scan' }).click()
  const retry = page.getByRole('tabpanel', { name: 'Scan' }).getByRole('alert').getByRole('button')
  await expect(retry).toBeVisible()
  // Without numbers there is nothing to compare with, so the scanner must not even be there until
  // the retry succeeds.
  await expect(page.locator('.code-scanner')).toHaveCount(0)
  await page.unrouteAll()
  await retry.click()
  await page.locator('.code-scanner .switch button').click()
  await enterQrText(page, '中特別獎')
  await expect(page.locator('.results')).toContainText('Special prize')
})

test('the outcome always belongs to the digits and the terms that are shown', async ({ page }) => {
  await startAs(page, 'yijun', checker)
  const status = currentPage(page).locator('.status')
  await expect(status).toBeVisible()
  await chooseTerm(page, 1)
  await page.keyboard.type('916')
  await expect(status).toHaveText('沒中，再接再厲！')

  await button(page, '開獎號碼').click()
  await expect(currentPage(page).getByRole('heading', { name: '開獎號碼' })).toBeVisible()
  // The term is changed on the other page while 916 stays in the field. Back on the checker, the
  // same digits must now be judged by term 0, where 20583916 ends in 916, although they lost in
  // term 1.
  await chooseTerm(page, 0)
  await expect(numbers(page).first()).toHaveText('50672184')
  await page.goBack()
  await expect(status).toContainText('中獎！')
  await expect(numbers(page)).toHaveText(['20583916'])

  // End puts the caret behind the last digit, so Backspace turns 916 into 91. Two digits have no
  // outcome: the status empties and the full list of ten numbers returns.
  await page.getByLabel('請輸入發票後3碼').press('End')
  await page.keyboard.press('Backspace')
  await expect(status).toBeEmpty()
  await expect(numbers(page)).toHaveCount(10)
})

test("the camera reads one invoice after another, also when it is aimed at the invoice's right QR code", async ({
  page,
}) => {
  await startAs(page, 'yijun', checker)
  const show = await fakeCamera(page)
  await show(qrText('沒中'))
  await expect(page.getByLabel('請輸入發票後3碼')).toBeFocused()
  // The swipe to the left leads from the digits to the scanner, which then reads the code that is
  // already before the camera.
  await swipe(page, [340, 700], [60, 700])
  await expect(page.locator('.results')).toContainText('沒中', { timeout: 15_000 })
  // Both codes are in the picture at once. The right one, starting with two asterisks, lists only
  // goods, so the result has to come from the left one and replace the earlier loss.
  await show('**:鮮奶:1:95:吐司:1:45', qrText('中四獎'))
  await expect(page.locator('.results')).toContainText('四獎11183916')
})

// Registers one test for each page; the name in the title keeps the two apart.
for (const name of ['zoduzavoInvoiceAward', 'zoduzavoInvoice'])
  test(`${name} offers a retry when the numbers are refused`, async ({ page }) => {
    await refuse(page, lottery)
    await startAs(page, 'visitor', `/#/zoduzavo/${name}`)
    const retry = currentPage(page).getByRole('alert').getByRole('button')
    await expect(retry).toBeVisible()
    await page.unrouteAll()
    await retry.click()
    await expect(numbers(page).first()).toHaveText('38105472')
  })
