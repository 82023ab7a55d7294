import { expect, type Page } from '@playwright/test'
import { inApp, startAs } from '../app.ts'
import { test } from '../test.ts'
import { button, dialog, setFault, step } from './orderSteps.ts'

/** `sample` is a function of `checkout.samples.ts`. */
async function openCheckout(page: Page, sample: string, person: string) {
  await startAs(page, person)
  await page.locator('#service-screen').waitFor({ state: 'attached' })
  await page.locator('.builder-splash').waitFor({ state: 'detached' })
  await inApp(
    page,
    async (name) => {
      await (await import('@/sampleAddresses')).prepareSample(name)
      await (await import('@/shell/router/screens')).serviceScreenOpen('serviceCheckout')
    },
    sample,
  )
}

async function enterCode(page: Page, code: string) {
  await page.getByRole('textbox', { name: '請輸入優惠代碼或推薦碼' }).fill(code)
  await button(page, '確認').click()
}

const list = (page: Page) => step(page).locator('.discount-list')
const footer = (page: Page) => step(page).locator('.footer-bar:visible')

test('a code, another coupon and the points each lower the amount to pay', async ({ page }) => {
  await openCheckout(page, 'checkOutCleaning', 'jiahao') // $3,360
  await expect(list(page)).toContainText(/優惠券\s*折抵\$500/)
  await enterCode(page, 'HOME85')
  await expect(list(page)).toContainText(/折扣碼\s*折抵\$504/)

  await button(page, '移除優惠券').click()
  await page.getByRole('button', { name: '選擇優惠券' }).click()
  const popup = dialog(page, '使用優惠券')
  await popup.getByRole('checkbox', { name: '居家清潔 200' }).click()
  await popup.getByRole('button', { name: '返回' }).click()
  await expect(page.getByText('您尚未完成優惠折抵')).toBeVisible()
  await button(page, '取消').click()
  await popup.getByRole('button', { name: '確定' }).click()

  await page.getByRole('switch', { name: 'Mobbo幣' }).check()
  await expect(list(page)).toContainText('內含企業夥伴點數600點')
  await expect(footer(page)).toContainText('2,056')
})

test('a gift code brings a coupon once, and a failed coupon list changes nothing', async ({ page }) => {
  await openCheckout(page, 'checkOutCleaning', 'zhihao')
  await expect(list(page)).toContainText('尚無Mobbo幣可折抵')
  await enterCode(page, 'BOTH')
  await expect(dialog(page, '獲得專屬好禮！')).toContainText('【生活服務優惠券 1 張】')
  await button(page, '我知道了').click()
  await expect(list(page)).toContainText(/優惠券\s*折抵\$50\s*Mobbo幣\s*折抵\$50/)
  await enterCode(page, 'BOTH')
  await expect(page.getByText('您已經領取過這個優惠，不能再領取囉')).toBeVisible()

  await button(page, '移除優惠券').click()
  await expect(list(page)).toContainText(/Mobbo幣\s*折抵\$50/)
  await setFault(page, 'ecommerce', 'error')
  await page.getByRole('button', { name: '選擇優惠券' }).click()
  await expect(page.getByText('取得優惠券失敗，請稍後再試')).toBeVisible()
  await expect(dialog(page, '使用優惠券')).toBeHidden()
  await expect(footer(page)).toContainText('3,360')
})

test('a visitor can use enterprise coins, and is asked to sign in for gifts', async ({ page }) => {
  await openCheckout(page, 'checkOutCleaning', 'visitor')
  await enterCode(page, 'STAFF00300')
  await expect(footer(page)).toContainText('3,060')
  await enterCode(page, 'MOBBO')
  await expect(page.getByText('若需要領取優惠券或Mobbo幣請先進行登入')).toBeVisible()
})
