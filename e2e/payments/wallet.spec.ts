/*
 * Runs the wallet tab through a browser, from signing in to paying a storefront. Tests start the
 * app as a visitor or a member at the wallet address, act through visible controls, and check what
 * the page shows or which requests it made. Where no control serves, they change the running app's
 * store or call its modules through `inApp`. Waiting for the balance or barcode first proves that
 * data was loaded before a test takes it away.
 */
import { expect, type Page } from '@playwright/test'
import welcome from '../../sandbox/welcome.json' with { type: 'json' }
import { calls, inApp, startAs, tab } from '../app.ts'
import { enterPhone, fill, press } from '../member/steps.ts'
import { test } from '../test.ts'
import { swipe } from '../ui/touch.ts'
import { fakeBrightness, scanBarcodes } from './steps.ts'

// Screenshots get two pixels per CSS pixel, which gives the barcode decoder finer bars to read.
test.use({ deviceScaleFactor: 2 })

const balance = (page: Page) => page.locator('.point-card .balance')
const showBarcodeSlide = (page: Page) => page.locator('.wallet-sheet .dots button').last().click()

/**
 * Returns once the login screen is hidden, so callers can check the wallet right away. The
 * password is the same for every phone number passed in.
 */
async function signIn(page: Page, phone: string) {
  await enterPhone(page, phone)
  await page.waitForTimeout(1000)
  await fill(page, '密碼', welcome.password)
  await press(page, '登入')
  await press(page, '取消') // the member's households stay on the other phone
  await expect(page.locator('#memberlogin-screen')).toBeHidden({ timeout: 15_000 })
}

test('a visitor signs in on the wallet tab and finds her points and her barcode', async ({ page }) => {
  await startAs(page, 'visitor', '/#/walletIndex/')
  await page.getByText('＊＊＊').click()
  // Checked before signing in, and without retrying: neither the start nor the tap may have asked
  // for points.
  expect(await calls(page, '/v3.25/Account/GetServiceAccountInfoCount')).toEqual([])
  await signIn(page, welcome.phone)
  await expect(balance(page)).toHaveText('1,280')
  await showBarcodeSlide(page)
  await press(page, '放大條碼 /YJ5.178')
  // `scanBarcodes` returns the caption only after the drawn bars decode to the same text, so this
  // checks both.
  expect(await scanBarcodes(page, 1, '.full-barcode')).toEqual(['/YJ5.178'])
})

test('the full-screen barcode brightens the screen until it is swiped away', async ({ page }) => {
  // Must come before `startAs`, because an init script only reaches documents loaded after it was
  // added.
  const levels = await fakeBrightness(page)
  await startAs(page, 'yijun', '/#/walletIndex/')
  await showBarcodeSlide(page)
  await press(page, '放大條碼 /YJ5.178')
  await expect(page.locator('.full-barcode')).toBeInViewport({ ratio: 1 })
  await expect.poll(levels).toEqual([1])
  await page.locator('.full-barcode').tap({ trial: true }) // waits until the popup takes touches
  await swipe(page, [200, 300], [200, 500])
  // The fake reports 0.4 until a level is set, and 1 after that. Ending at 0.4 therefore means the
  // app read the old level before brightening.
  await expect.poll(levels).toEqual([1, 0.4])
  // The swipe closes the popup alone; the sheet beneath stays open.
  await expect(page.getByRole('button', { name: '付款與載具' })).toHaveAttribute('aria-expanded', 'true')
})

test("the next member never sees the former one's points or barcode, even if the loads fail", async ({ page }) => {
  await startAs(page, 'yijun', '/#/walletIndex/')
  await expect(balance(page)).toHaveText('1,280')
  await expect(page.getByText('/YJ5.178').first()).toBeAttached()
  // Added after the first member's data has loaded, so only later loads get the reply without
  // data.
  await page.route(/InfoCount|Invoice\/List/, (route) => route.fulfill({ json: { Status: 0 } }))
  await inApp(page, async () => (await import('@/shell/logout')).logout())
  await tab(page, '錢包').click()
  await page.getByText('＊＊＊').click()
  await signIn(page, '0918091001')
  await expect(balance(page)).toHaveText('–')
  await showBarcodeSlide(page)
  // Waiting for the retry button comes first: a count of 0 would also hold while the load is still
  // running.
  await expect(page.getByRole('button', { name: '再試一次' })).toBeInViewport()
  await expect(page.getByText('/YJ5.178')).toHaveCount(0)
})

test('the barcode is loaded again after the invoice settings were dropped from the store', async ({ page }) => {
  await startAs(page, 'yijun', '/#/walletIndex/')
  const barcode = page.locator('.mobile-barcode .code')
  await expect(barcode).toBeAttached()
  await inApp(page, async () => ((await import('@/backend/store/appStore')).useAppStore().invoiceInfo = null))
  await expect(barcode).toBeAttached()
})

test("the navbar takes a builder's colours, except under builder 7", async ({ page }) => {
  await startAs(page, 'yijun', '/#/walletIndex/')
  const bar = page.locator('.page-current > header')
  // The id is passed as an argument because the callback runs in the browser, where this
  // function's variables don't exist.
  const setBuilder = (id: number) =>
    inApp(
      page,
      async (constructionMainId) => {
        const { useAppStore } = await import('@/backend/store/appStore')
        Object.assign(useAppStore(), { isCooperationTheme: true, constructionMainId })
      },
      id,
    )
  await expect(balance(page)).toHaveText('1,280')
  await setBuilder(12)
  await expect(bar).not.toHaveCSS('background-color', 'rgba(0, 0, 0, 0)')
  // Builder 12 goes first to show that the theme colours the bar; otherwise a transparent bar
  // could just mean no theme was applied.
  await setBuilder(7)
  await expect(bar).toHaveCSS('background-color', 'rgba(0, 0, 0, 0)')
})

test('the sheet collapses by a swipe down, and its slides swipe afterwards', async ({ page }) => {
  await startAs(page, 'yijun', '/#/walletIndex/')
  const handle = page.getByRole('button', { name: '付款與載具' })
  await expect(balance(page)).toHaveText('1,280')
  // A drag of 15 pixels leaves the sheet open, while the 100 pixels below collapse it.
  await swipe(page, [120, 600], [120, 615])
  await expect(handle).toHaveAttribute('aria-expanded', 'true')
  await swipe(page, [120, 600], [120, 700])
  await expect(page.getByText('付款碼')).not.toBeInViewport()
  // A tap soon after a swipe is taken for half a double tap.
  await expect(async () => {
    await handle.tap()
    // The short timeout lets `toPass` tap again soon if a tap was lost.
    await expect(handle).toHaveAttribute('aria-expanded', 'true', { timeout: 1000 })
  }).toPass()
  await expect(page.locator('.wallet-sheet .dots')).toBeInViewport({ ratio: 1 })
  await swipe(page, [340, 680], [40, 680])
  await expect(page.getByRole('button', { name: '放大條碼' })).toBeInViewport()
})

test('the storefront is paid with the wallet after signing in to it', async ({ page }) => {
  await startAs(page, 'yijun', '/#/walletIndex/')
  await press(page, '付款碼')
  await press(page, '登入錢包')
  await page.locator('dialog[open]').getByRole('button', { name: '關閉錢包' }).click()
  // The array must match in length too, so exactly one successful binding is expected.
  await expect.poll(() => calls(page, '/v3.5/FamilyMart/PlusPay/Binding')).toMatchObject([{ status: 200 }])
  await tab(page, '到府服務').click()
  const site = page.frameLocator('dialog[open] iframe')
  await site.getByRole('button', { name: '用全盈+PAY' }).click()
  // Confirmed in the app's own page, outside the storefront's frame, which then reports the
  // payment.
  await press(page, '確認付款')
  await expect(site.getByText('付款完成')).toBeVisible()
})
