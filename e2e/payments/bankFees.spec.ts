/*
 * Follows bank fees from the push or the list to their payment pages. A fee can be settled at the
 * host while the app shows an older state, and the tests check that returning to the app or
 * loading a newer list brings the open pages up to date. The brightness levels are recorded from
 * the start of the first test, so they tell which page changed the screen.
 */
import { expect } from '@playwright/test'
import { act, currentPage, goBack, returnToApp, startAs } from '../app.ts'
import { test } from '../test.ts'
import { fakeBrightness, heading, openAddress, payBy, scanBarcodes } from './steps.ts'

test.use({ viewport: { width: 360, height: 780 }, deviceScaleFactor: 2 })

test('a push opens the bank fees; only an open one can be paid, and only its barcodes brighten the screen', async ({
  page,
}) => {
  const levels = await fakeBrightness(page)
  await startAs(page, 'wenhua')
  const banner = page.getByText('本期管理費可以繳費了。').first()
  // One reminder might be sent before the app listens for pushes, so it is repeated until a banner
  // shows within a second. Several banners may result, hence the first one is used.
  await expect(async () => {
    await act(page, 'remindOfBankFee')
    await expect(banner).toBeVisible({ timeout: 1000 })
  }).toPass()
  await banner.click()
  await page.getByText('已完成繳費').click()
  await expect(page.getByText('項目明細')).toBeVisible()
  await expect(page.getByRole('button', { name: '前往繳費' })).toHaveCount(0)
  await goBack(page)
  await expect(page.getByText('項目明細')).toHaveCount(0)
  await currentPage(page).locator('.list-row').first().click()
  await payBy(page, '超商繳費')
  await scanBarcodes(page, 3)
  // The record only grows: 1 when the barcodes open, then 0.4 when they are left. It is unchanged
  // after the ATM page, so that page leaves the brightness alone.
  await expect.poll(levels).toEqual([1])
  await page.goBack()
  await expect.poll(levels).toEqual([1, 0.4])
  await payBy(page, 'ATM繳費')
  await expect(page.getByText('812 (台新銀行)')).toBeVisible()
  await expect(page.getByText('95512002103003', { exact: true })).toBeVisible()
  expect(levels()).toEqual([1, 0.4])
})

test('the barcodes of a fee close if it was paid while the app was away', async ({ page }) => {
  await startAs(page, 'wenhua', '/#/paymentList/18091001')
  await page.getByText('已逾期').click()
  await payBy(page, '超商繳費')
  await expect(page.getByRole('dialog', { name: '超商繳費' })).toBeVisible()
  // This changes the fee at the host; the open barcodes notice it when the app comes back to the
  // front.
  await act(page, 'settleBankFees')
  await returnToApp(page)
  await expect(page.getByRole('dialog', { name: '超商繳費' })).toBeHidden()
  await expect(currentPage(page).getByText('已繳金額').first()).toBeVisible()
})

test('the page of a fee that is not in the list closes', async ({ page }) => {
  await startAs(page, 'wenhua', '/#/paymentList/18091001')
  await page.getByText('已逾期').click()
  await expect(page.getByText('項目明細')).toBeVisible()
  await openAddress(page, '/paymentDetail/4004')
  await expect(currentPage(page).getByText('已逾期')).toBeVisible()
  // The page has to be gone altogether, with none left over beside the list.
  await expect(page.locator('.view-main > .page-next')).toHaveCount(0)
})

test('a fee that a newer list shows as paid can no longer be paid on its old page', async ({ page }) => {
  await startAs(page, 'wenhua', '/#/paymentList/18091001')
  await page.getByText('已逾期').click()
  await expect(page.getByRole('button', { name: '前往繳費' })).toBeVisible()
  await act(page, 'settleBankFees')
  // The second list lies above the old fee page. Loading it must also update the page below, which
  // is what going back reveals.
  await openAddress(page, '/paymentList/18091001')
  await expect(currentPage(page).getByText('已完成繳費')).toHaveCount(3)
  await goBack(page)
  await expect(heading(page, '管理費明細')).toBeVisible()
  await expect(currentPage(page).getByText('已繳金額')).toBeVisible()
  await expect(page.getByRole('button', { name: '前往繳費' })).toHaveCount(0)
})
