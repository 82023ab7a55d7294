import { expect, type Page } from '@playwright/test'
import welcome from '../../sandbox/welcome.json' with { type: 'json' }
import { calls, startAs, tab } from '../app.ts'
import { enterPhone, fill, press } from '../member/steps.ts'
import { test } from '../test.ts'
import { swipe } from '../ui/touch.ts'
import { scanBarcodes } from './steps.ts'

test.use({ deviceScaleFactor: 2 })

const showBarcodeSlide = (page: Page) => page.locator('.wallet-sheet .dots button').last().click()

test('a visitor signs in on the wallet tab and finds her points and her barcode', async ({ page }) => {
  await startAs(page, 'visitor', '/#/walletIndex/')
  await page.getByText('＊＊＊').click()
  expect(await calls(page, '/v3.25/Account/GetServiceAccountInfoCount')).toEqual([])
  await enterPhone(page, welcome.phone)
  await page.waitForTimeout(1000)
  await fill(page, '密碼', welcome.password)
  await press(page, '登入')
  await press(page, '取消') // her households stay on her other phone
  await expect(page.locator('#memberlogin-screen')).toBeHidden({ timeout: 15_000 })
  await expect(page.getByText('1,280')).toBeVisible()
  await showBarcodeSlide(page)
  await press(page, '放大條碼 /YJ5.178')
  expect(await scanBarcodes(page, 1, '.full-barcode')).toEqual(['/YJ5.178'])
})

test('the sheet collapses by a swipe down, and its slides swipe afterwards', async ({ page }) => {
  await startAs(page, 'yijun', '/#/walletIndex/')
  const handle = page.getByRole('button', { name: '付款與載具' })
  await expect(page.getByText('1,280')).toBeVisible()
  await swipe(page, [120, 600], [120, 615])
  await expect(handle).toHaveAttribute('aria-expanded', 'true')
  await swipe(page, [120, 600], [120, 700])
  await expect(page.getByText('付款碼')).not.toBeInViewport()
  await handle.tap()
  await expect(page.locator('.wallet-sheet .dots')).toBeInViewport({ ratio: 1 })
  await swipe(page, [340, 680], [40, 680])
  await expect(page.getByRole('button', { name: '放大條碼' })).toBeInViewport()
})

test('the storefront is paid with the wallet after signing in to it', async ({ page }) => {
  await startAs(page, 'yijun', '/#/walletIndex/')
  await press(page, '付款碼')
  await press(page, '登入錢包')
  await page.locator('dialog[open]').getByRole('button', { name: '關閉錢包' }).click()
  await expect.poll(() => calls(page, '/v3.5/FamilyMart/PlusPay/Binding')).toMatchObject([{ status: 200 }])
  await tab(page, '到府服務').click()
  const site = page.frameLocator('dialog[open] iframe')
  await site.getByRole('button', { name: '用全盈+PAY' }).click()
  await press(page, '確認付款')
  await expect(site.getByText('付款完成')).toBeVisible()
})
