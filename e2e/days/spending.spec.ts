/*
 * Spends something in the app and cancels it again, checking the balance after both moves. Two
 * tests compare the household's points page around a booking and a meal order; the third compares
 * a checkout total before a coupon is used, after that, and once its order is cancelled. The
 * amounts form a chain inside a test, so a step that is left out or moved changes what the later
 * ones should find. After a look at the points page the test is back where it was and continues
 * from there.
 */
import { expect, type Page } from '@playwright/test'
import { act, button, currentPage, goBack, inApp, scrollToEnd, settled, startAs } from '../app.ts'
import { field, order, orders, payWith, section, total } from '../homeservice/checkoutSteps.ts'
import { dialog, openStep, startCheckout, step } from '../homeservice/orderSteps.ts'
import { openAddress } from '../payments/steps.ts'
import { test } from '../test.ts'

/**
 * Dialogs and sheets can lie on top of one another, so the last match in document order is
 * pressed. The name matches as a substring.
 */
const answer = (page: Page, name: string) =>
  page.locator('dialog[open], .sheet-modal.modal-in').getByRole('button', { name }).last().click()

/** Opens the points page of a household, and goes back. */
async function expectPoints(page: Page, household: number, ...texts: RegExp[]) {
  await openAddress(page, `/communityInfo/communityPoint/${household}/total`)
  for (const text of texts) await expect(currentPage(page)).toContainText(text)
  // Callers go on with the page they were on: the cancel buttons pressed after this are looked up
  // in the current page.
  await goBack(page)
}

test("a booking and its cancellation show on the household's points page", async ({ page }) => {
  // At this hour a booking can still be cancelled.
  await page.clock.install({ time: new Date().setHours(24, 5) })
  // Hour 24 rolls over, so the clock stands at 00:05 of the next day. It has to be installed
  // before the app starts and first reads the time.
  await startAs(page, 'yijun')
  await expectPoints(page, 1203, /一般點數\s*520/)
  await openAddress(page, '/facility/facilityList/18030501')
  await button(page, /KTV/).click()
  await button(page, '我要預約').click()
  await answer(page, '完成')
  await settled(page)
  await button(page, '確定預約').click()
  await answer(page, '不需要')
  await expect(currentPage(page)).toContainText('預約明細')
  // The booking costs 60 points: 520 - 60 = 460.
  await expectPoints(page, 1203, /一般點數\s*460/, /公設預約\s*-60\s*公設使用：KTV 包廂/)
  await currentPage(page)
    .getByRole('article')
    .filter({ hasText: 'KTV' })
    .getByRole('button', { name: '取消此預約' })
    .click()
  await answer(page, '確認')
  await answer(page, '確定')
  // The refund is an entry of its own, and 460 + 60 = 520 restores the first balance. The plus
  // sign is optional in the pattern.
  await expectPoints(page, 1203, /一般點數\s*520/, /取消預約\s*\+?60/)
})

test("a meal and its cancellation show on the household's points page", async ({ page }) => {
  await startAs(page, 'yijun', '/#/orderFood/21090302/A2')
  await button(page, '選購 檸檬塔').click()
  await dialog(page, '檸檬塔').getByRole('button', { name: '新增至購物清單' }).click()
  await expect(dialog(page, '檸檬塔')).toBeHidden()
  await button(page, '下一步').click()
  await button(page, '確認訂購').click()
  await scrollToEnd(page.getByRole('article'))
  await dialog(page, '服務條款').getByRole('button', { name: '同意' }).click()
  await answer(page, '前往我的訂單')
  await expect(currentPage(page).getByRole('button', { name: '取消訂單' }).first()).toBeVisible()
  // The meal costs 80 points. The balance before it isn't read, but 420 + 80 = 500 is expected
  // after the cancellation.
  await expectPoints(page, 307, /一般點數\s*420/, /-80/)
  await currentPage(page).getByRole('button', { name: '取消訂單' }).first().click()
  await answer(page, '取消訂單')
  // Order cards can be in the document without being shown, hence the visible filter before the
  // first one is taken.
  await expect(currentPage(page).locator('.order-card:visible').first()).not.toContainText('檸檬塔')
  await expectPoints(page, 307, /一般點數\s*500/, /\+?80/)
})

test('a coupon that was bought with points lowers the next order, and comes back when that is cancelled', async ({
  page,
}) => {
  await startCheckout(page, 'checkOutCleaning', 'zhihao')
  await expect(total(page)).toHaveText('$3,360')
  await inApp(page, async () => (await import('@/shell/router/screens')).serviceScreenClose())

  // The coupon costs 180 points, so the 200 added here are enough whatever the member had.
  await act(page, 'addMemberPoints', { member: 'zhihao', points: '200' })
  await openAddress(page, '/myBonus/redeemCoupons/31')
  await button(page, '我要兌換').click()
  await button(page, /使用180/).click()
  await answer(page, '確定')
  await answer(page, '前往我的優惠券')
  await expect(currentPage(page)).toContainText('居家清潔 200 元折價券')

  await openStep(page, 'serviceCheckout', 'checkOutCleaning')
  await expect(step(page).locator('.discount-list')).toContainText(/優惠券\s*折抵\$200/)
  // The coupon is applied without being chosen: 3,360 - 200 = 3,160.
  await expect(total(page)).toHaveText('$3,160')

  await section(page, '服務位置').getByRole('checkbox', { name: '同訂購人資料' }).check()
  await field(page, '服務位置', '詳細地址').fill('雙十路二段 15 號')
  await field(page, '發票類型', 'E-mail').fill('zhihao@example.com')
  await payWith(page, '現金')
  await order(page)
  await answer(page, '否') // doesn't save the address
  await expect(dialog(page, '您的訂單已成立！')).toBeVisible()
  const [placed = ''] = await orders(page)
  // The order list writes the amount without the thousands separator that the checkout total has.
  expect(placed).toContain('$3160')
  await inApp(page, async () => (await import('@/shell/router/screens')).serviceScreenClose())
  await startCheckout(page, 'checkOutCleaning', 'zhihao')
  // The full price again: the placed order has used up the coupon.
  await expect(total(page)).toHaveText('$3,360')

  await inApp(page, async () => (await import('@/shell/router/screens')).serviceScreenClose())
  // The order's id is what follows the S and six digits at the start of its text, so S1234567
  // would give 7.
  await openAddress(page, `/service/serviceOrderDetail/${/^S\d{6}(\d+)/.exec(placed)?.[1]}`)
  await button(page, '取消訂單').click()
  await dialog(page, '取消訂單').getByRole('radio', { name: '重複訂單' }).check()
  await answer(page, '確定')
  await expect(currentPage(page)).toContainText('已取消')
  await startCheckout(page, 'checkOutCleaning', 'zhihao')
  await expect(total(page)).toHaveText('$3,160')
})
