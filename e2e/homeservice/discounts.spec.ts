/*
 * Tests how codes, coupons and points lower the price at the checkout and on a quotation. The
 * person who starts the checkout decides which coupons and points there are, and so the expected
 * amounts; the results are read from the discount list, the payment details and the total in the
 * footer. Slow or failing answers are arranged before the action that sends the request, since a
 * hold or fault set later would miss it. Some tests compare positions on the screen, because a
 * discount that comes or goes must not move what is about to be tapped.
 */
import { expect, type Page } from '@playwright/test'
import { act, loseResponse, refuseOnce, setFault, startAs } from '../app.ts'
import { holdRequests } from '../payments/steps.ts'
import { answer, sees } from '../settings/steps.ts'
import { test } from '../test.ts'
import { doubleTap } from '../ui/touch.ts'
import { order, orders, payWith, section, total } from './checkoutSteps.ts'
import { button, dialog, startCheckout, startStep, step } from './orderSteps.ts'

async function enterCode(page: Page, code: string) {
  await page.getByRole('textbox', { name: '請輸入優惠代碼或推薦碼' }).fill(code)
  await button(page, '確認').click()
}

const list = (page: Page) => step(page).locator('.discount-list')

// The best coupon of $500 is in use from the start. The test swaps it for one of $200, so the
// final sum shows that the choice in the popup counts and not the first one.
test('a code, another coupon and the points each lower the amount to pay', async ({ page }) => {
  await startCheckout(page, 'checkOutCleaning', 'jiahao') // $3,360
  await expect(list(page)).toContainText(/優惠券\s*折抵\$500/)
  await enterCode(page, 'HOME85')
  await expect(list(page)).toContainText(/折扣碼\s*折抵\$504/)

  await button(page, '折抵$500').click() // the whole row leads there
  const popup = dialog(page, '使用優惠券')
  await expect(popup).toContainText('已使用優惠券折抵$500')
  await popup.getByRole('checkbox', { name: '居家清潔 200' }).click()
  await expect(popup.getByRole('status')).toHaveText('折抵$200') // not used before it is confirmed
  await page.goBack()
  await expect(page.getByText('您尚未完成優惠折抵')).toBeVisible()
  // Cancelling the warning stays in the popup with the new choice still ticked, so the
  // confirmation below applies the $200.
  await button(page, '取消').click()
  await popup.getByRole('button', { name: '確定' }).click()

  await page.getByRole('switch', { name: 'Mobbo幣' }).check()
  await expect(list(page)).toContainText('內含企業夥伴點數600點')
  // The code takes 15% of $3,360, which is $504. Less the coupon of $200 and 600 points, $2,056 is
  // left. The payment details checked below join code and coupon into $704 and list the points
  // apart.
  await expect(section(page, '項目明細')).toContainText(
    /滿 500 打 85 折\s*- \$ 504.*- \$ 200\s*使用 600 點折抵 \$600\s*- \$ 600.*總計：\s*\$2,056/,
  )
  await total(page).click()
  await expect(dialog(page, '付款詳情')).toContainText(/\$3,360.*- \$704.*- \$600.*\$2,056/)
})

// The distance is how many pixels of the page stay in view above the discounts: the section is
// scrolled to the top, then the page back by that much. Both cases matter, as removing the coupon
// changes the height at a different place on the screen.
for (const [above, distance] of [
  ["the end of the order's items", 40],
  ['all items and the end of the address', 400],
] as const)
  test(`a double tap that removes the coupon below ${above} neither moves nor changes another discount`, async ({
    page,
  }) => {
    await startCheckout(page, 'checkOutCleaning', 'jiahao')
    await expect(list(page)).toContainText(/優惠券\s*折抵\$500/)
    await section(page, '優惠與推薦').evaluate((area, distance) => {
      area.scrollIntoView()
      area.closest('.page-content')?.scrollBy(0, -distance)
    }, distance)
    const points = page.getByRole('switch', { name: 'Mobbo幣' })
    const before = await points.boundingBox()
    await doubleTap(button(page, '移除優惠券'))
    // Gives a late shift or a popup opened by the second tap time to appear. The checks below
    // would pass at once if they ran before it.
    await page.waitForTimeout(500)
    // Zero digits allow a difference of less than half a pixel. A switch without a box fails the
    // comparison, since nothing is close to NaN.
    expect((await points.boundingBox())?.y).toBeCloseTo(before?.y ?? NaN, 0)
    await expect(points).not.toBeChecked()
    await expect(dialog(page, '使用優惠券')).toBeHidden()
  })

test('an accepted code doesn’t move the switch for the points, which may be tapped next', async ({ page }) => {
  await startCheckout(page, 'checkOutCleaning', 'jiahao')
  const points = page.getByRole('switch', { name: 'Mobbo幣' })
  // Boxes are measured from the viewport, so scrolling between the two measurements would count as
  // a move. The switch is brought into view before the first one.
  await points.scrollIntoViewIfNeeded()
  const before = await points.boundingBox()
  await enterCode(page, 'HI100')
  await expect(list(page)).toContainText(/折扣碼\s*折抵\$100/)
  expect((await points.boundingBox())?.y).toBeCloseTo(before?.y ?? NaN, 0)
})

test('a gift code brings a coupon once, and a failed coupon list changes nothing', async ({ page }) => {
  await startCheckout(page, 'checkOutCleaning', 'zhihao')
  await expect(list(page)).toContainText('尚無Mobbo幣可折抵')
  await enterCode(page, 'BOTH')
  await expect(dialog(page, '獲得專屬好禮！')).toContainText('【生活服務優惠券 1 張】')
  await button(page, '我知道了').click()
  await expect(list(page)).toContainText(/優惠券\s*折抵\$50\s*Mobbo幣\s*折抵\$50/)
  await enterCode(page, 'BOTH')
  await expect(page.getByText('您已經領取過這個優惠，不能再領取囉')).toBeVisible()

  await button(page, '移除優惠券').click()
  await expect(list(page)).toContainText(/Mobbo幣\s*折抵\$50/)
  // The fault comes after the checkout has loaded its discounts, so it meets the request that
  // opening the coupon list sends.
  await setFault(page, 'ecommerce', 'error')
  await page.getByRole('button', { name: '選擇優惠券' }).click()
  await expect(page.getByText('取得優惠券失敗，請稍後再試')).toBeVisible()
  await expect(dialog(page, '使用優惠券')).toBeHidden()
  // The full $3,360 shows that the failed list has neither brought the removed coupon back nor
  // spent the points on offer.
  await expect(total(page)).toContainText('3,360')
})

// The same $50 coupon and $50 of points as in the test above must appear, although the answer that
// announces them is lost.
test('a gift code whose response is lost brings its coupon and points', async ({ page }) => {
  await startCheckout(page, 'checkOutCleaning', 'zhihao')
  await loseResponse(page, '/GetIntegrateDiscountCode')
  await enterCode(page, 'BOTH')
  await expect(page.getByText('這個優惠已存入您的帳戶')).toBeVisible()
  await expect(list(page)).toContainText(/優惠券\s*折抵\$50\s*Mobbo幣\s*折抵\$50/)
})

test('points that fail to load can be loaded again', async ({ page }) => {
  // Aborts the first reading alone, so the one sent by the retry button gets through.
  await page.route('**/GetOrderMaxBonus*', (route) => route.abort(), { times: 1 })
  await startCheckout(page, 'checkOutCleaning')
  await expect(list(page)).toContainText('取得Mobbo幣失敗')
  await list(page).getByRole('button', { name: '再試一次' }).click()
  await expect(list(page)).toContainText(/Mobbo幣\s*折抵\$1,280/)
})

test('a visitor can use enterprise coins, and is asked to sign in for gifts', async ({ page }) => {
  await startCheckout(page, 'checkOutCleaning', 'visitor')
  await enterCode(page, 'STAFF00300')
  // The coins take $300 off $3,360. The next code carries a gift that needs an account, so a
  // visitor is asked to sign in for it.
  await expect(total(page)).toContainText('3,060')
  await enterCode(page, 'MOBBO')
  await expect(page.getByText('若需要領取優惠券或Mobbo幣請先進行登入')).toBeVisible()
})

test("a link's code is applied, and a transfer below its minimum gives way only to the buyer's choice", async ({
  page,
}) => {
  await startCheckout(page, 'checkOutWithCode')
  await expect(total(page)).toHaveText('$2,656') // 3,360 less 15% and a coupon of 200
  await payWith(page, 'ATM轉帳')
  await enterCode(page, 'FREE')
  await expect(page.getByText('當前的優惠券或Mobbo幣將無法繼續適用')).toBeVisible() // the coupon needs a larger order
  // With the new code $3,000 comes off the $3,360, and the coupon of $200 no longer counts. The
  // amount is checked before and after the notice is closed, so closing it must not change the
  // price.
  await expect(total(page)).toHaveText('$360')
  await button(page, '確定').click()
  await expect(total(page)).toHaveText('$360')
  await expect(section(page, '付款方式')).toContainText('訂單總額未滿 $1,000')
  // $360 is below the transfer's minimum of $1,000. The transfer is unticked and nothing is ticked
  // in its place, so the buyer has to choose.
  await expect(section(page, '付款方式').getByRole('radio', { checked: true })).toHaveCount(0)
  await order(page)
  await expect(page.getByText('訂單總額未滿 $1,000')).toHaveCount(2) // in the top tip, too
  expect(await orders(page)).toEqual([])

  await payWith(page, '現金')
  await order(page)
  await expect(dialog(page, '您的訂單已成立！')).toContainText('查看訂單')
  // A single order of $360 shows that the attempt without a payment method left nothing behind.
  expect(await orders(page)).toEqual([expect.stringContaining('$360')])
})

test('a coupon that is chosen by itself pushes down nothing that shows already', async ({ page }) => {
  const coupons = await holdRequests(page, '**/TicketAvailableForService*')
  await startStep(page, 'serviceCheckout', 'checkOutCleaning', 'jiahao')
  // Waits until the coupon request is being held. Before that, a hidden list would say nothing
  // about how the page behaves while it waits.
  await expect.poll(coupons.count).toBe(1)
  await expect(section(page, '訂購人資料')).toBeVisible()
  await expect(list(page)).toBeHidden()
  coupons.release()
  await list(page).waitFor()
  // Reads the text once, without retrying: the coupon must be there when the list first shows. A
  // retrying check would also accept a list that fills up later and pushes the page down.
  expect(await list(page).innerText()).toMatch(/優惠券\s*折抵\$500/)
})

test('nobody is said to have no points before they have been read', async ({ page }) => {
  const points = await holdRequests(page, '**/GetOrderMaxBonus*')
  await startStep(page, 'serviceCheckout', 'checkOutCleaning', 'yijun')
  await expect(list(page)).toContainText('取得Mobbo幣中')
  points.release()
  await expect(list(page)).toContainText(/Mobbo幣\s*折抵\$1,280/)

  // The quotation reads its points through another request, so failure and retry are tried there
  // as well.
  await refuseOnce(page, '/GetPromotionDataByServiceId', 500_001)
  await startAs(page, 'yijun', '/#/service/serviceOrderQuotationDetail/46001')
  const discounts = page.locator('.page-current .discount-list')
  await expect(discounts).toContainText('取得Mobbo幣失敗')
  await discounts.getByRole('button', { name: '再試一次' }).click()
  await expect(discounts).toContainText(/Mobbo幣\s*折抵\$1,280/)
})

test('a quotation shows at once, and its price once the coupons are known', async ({ page }) => {
  const coupons = await holdRequests(page, '**/CanUseTickets*')
  await startAs(page, 'yijun', '/#/service/serviceOrderQuotationDetail/46001')
  await expect(page.getByText('陶瓷閥芯水龍頭 x 1')).toBeVisible()
  await expect.poll(coupons.count).toBe(1)
  // A count of zero passes at once. It means something here because the coupon request is known to
  // be waiting, so the page has had to leave the price open.
  await expect(page.getByText('$2,740')).toHaveCount(0)
  coupons.release()
  await expect(page.getByText('$2,740')).toHaveCount(2)
})

test('a quotation can be rejected before its price stands', async ({ page }) => {
  // These requests are held and not released in this test, so the rejection has to work without
  // the promotion data.
  await holdRequests(page, '**/GetPromotionDataByServiceId*')
  await startAs(page, 'yijun', '/#/service/serviceOrderQuotationDetail/46001')
  await button(page, '不接受報價').click()
  // The quotation changes while the question is open, from $2,840 to twice that. Confirming must
  // then show both totals and ask again before the rejection goes through.
  await act(page, 'quoteAgain', { order: '46001' })
  await button(page, '確定').click()
  await sees(page, '訂單總額 原本 $2,840 現在 $5,680')
  await answer(page, '確定')
  await sees(page, '已不接受報價')
})
