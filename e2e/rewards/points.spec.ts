/*
 * Plays the points journeys of a member in a browser: buying coupons, reading the records, and
 * meeting lost answers, changed offers or no network. A test starts the app as a person, walks to
 * an offer or a list, and then changes the sandbox or the network just before the tap that should
 * meet the change. The outcome is read from the page, and where money could be spent twice or by
 * mistake, also from the purchase requests that `calls` returns. Routes and lost answers must be
 * set before the request they concern.
 */
import { expect, type Page } from '@playwright/test'
import { act, button, calls, currentPage, loseResponse, refuse, settled, startAs, startWithPushes } from '../app.ts'
import { test } from '../test.ts'
import { answer, dialog, openTab, press } from './steps.ts'

const rows = (page: Page) => currentPage(page).getByRole('article')
/**
 * Stops at the confirmation, which the caller answers. The name carries the price, so a wrong
 * total fails here, before anything is bought.
 */
const buy = async (page: Page, name: RegExp) => {
  await button(page, '我要兌換').click()
  await button(page, name).click()
}

test('coupons are bought once, however often the confirmation is tapped, and the records show it', async ({ page }) => {
  await startAs(page, 'yijun')
  await button(page, /1,280/).click()
  await expect(currentPage(page)).toContainText('300 點即將於')
  await press(page, /1,280/)
  // The three parts add up to the balance on the button: 300 + 600 + 380 = 1,280.
  await expect(currentPage(page).getByRole('definition')).toHaveText(['300', '600', '380'])

  await openTab(page, '兌換優惠券')
  await rows(page).filter({ hasText: '換季洗衣組' }).getByRole('button').click()
  await expect(currentPage(page)).toContainText('您即將兌換以下優惠券')
  await press(page, '我要兌換')
  await button(page, '增加').click()
  // Two sets are the limit here, at 220 each, which makes the 440 of the next button.
  await expect(button(page, '增加')).toBeDisabled()
  await button(page, '使用440Mobbo幣 兌換 2 份').click()
  // The second tap of the double click could send a second purchase. The single recorded call
  // below shows that it does not.
  await dialog(page).getByRole('button', { name: '確定' }).dblclick()
  await answer(page, '查看Mobbo幣紀錄')
  await expect(rows(page).first()).toContainText('-440')
  expect(await calls(page, '/Bonus/BuyTicket')).toHaveLength(1)

  await press(page, '返回')
  // 1,280 - 440 = 840, so the balance on the page before is brought up to date too.
  await expect(button(page, /840/)).toBeVisible()
})

test('a set is bought without a question if the host lists its coupons in another order each time', async ({
  page,
}) => {
  let isReversed = false
  await page.route('**/Ticket/ExchangeDetail*', async (route) => {
    const response = await route.fetch()
    const answer = (await response.json()) as { Data: { Tickets: unknown[] } }
    // Turns round every second answer: the first reading comes in the host's order, the second
    // reversed, the third as the first. Comparing the lists by position would take that for a
    // changed offer and ask the member.
    if (isReversed) answer.Data.Tickets.reverse()
    isReversed = !isReversed
    await route.fulfill({ response, json: answer })
  })
  await startAs(page, 'yijun', '/#/myBonus/redeemCoupons/32')
  await buy(page, /使用220/)
  await answer(page, '確定')
  await expect(button(page, '查看Mobbo幣紀錄')).toBeVisible()
})

test('when others were faster, a member can buy what is left', async ({ page }) => {
  await startAs(page, 'yijun', '/#/myBonus/redeemCoupons/36')
  await button(page, '我要兌換').click()
  await button(page, '增加').click()
  await expect(page.getByText('優惠券只剩這些了')).toBeVisible()
  // Comes after two sets were chosen, so the page still offers both for 180 and learns only on
  // confirming that one is left.
  await act(page, 'sellOutOffer')
  await button(page, /使用180/).click()
  await answer(page, '確定')
  await answer(page, '兌換1張')
  await answer(page, '前往我的優惠券')
  await expect(currentPage(page)).toContainText(/生活服務3\s*張/)
})

test('a look at a push does not change how many sets were chosen', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/myBonus/redeemCoupons/36')
  await button(page, '我要兌換').click()
  await button(page, '增加').click()
  await expect(button(page, /使用180Mobbo幣 兌換 2/)).toBeVisible()
  const push = { title: '包裹通知', message: '包裹到了', additionalData: { FeatureName: 'postal' } }
  await page.request.post('/sandbox/pushes', { data: push })
  await page.getByRole('status').getByRole('button', { name: push.message }).click()
  await expect(currentPage(page)).toContainText('社區選擇')
  await settled(page)
  // The wait has to begin before going back, or a quick response would be missed. Without waiting
  // for it, the last check could pass on the old view, before the new reading had a chance to
  // reset the number.
  const reading = page.waitForResponse('**/Ticket/ExchangeDetail*')
  await page.goBack()
  await reading
  await expect(button(page, /使用180Mobbo幣 兌換 2/)).toBeVisible()
})

test('an offer that ends while it is shown is not bought', async ({ page }) => {
  await startAs(page, 'yijun', '/#/myBonus')
  await openTab(page, '兌換優惠券')
  await rows(page).first().getByRole('button').click()
  await expect(currentPage(page)).toContainText('您即將兌換以下優惠券')
  await act(page, 'endOffer')
  await buy(page, /使用180/)
  await answer(page, '確定')
  await expect(dialog(page)).toContainText('已不提供兌換')
  await answer(page, '確定')
  await expect(button(page, '輸入代碼')).toBeVisible()
  // The balance is still the full 1,280, so nothing was paid for the ended offer.
  await expect(button(page, /1,280/)).toBeVisible()
})

test('an offer that has become dearer is bought only after a question with both prices', async ({ page }) => {
  await startAs(page, 'yijun', '/#/myBonus/redeemCoupons/36')
  await button(page, '我要兌換').click()
  await button(page, '增加').click()
  // Set only after the offer is on the page, so that the member has seen the old price. Two sets
  // then cost 2 × 150 = 300 instead of 2 × 90 = 180.
  await page.route('**/Ticket/ExchangeDetail*', async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, body: (await response.text()).replace('"Point":90', '"Point":150') })
  })
  await button(page, /使用180/).click()
  await answer(page, '確定')
  await expect(dialog(page)).toContainText('原本 180 現在 300')
  await answer(page, '取消')
  await button(page, '我要兌換').click()
  // After the refusal the page has taken over the new price but kept the two chosen sets.
  await expect(button(page, /使用300Mobbo幣 兌換 2/)).toBeVisible()
  expect(await calls(page, '/Bonus/BuyTicket')).toEqual([])
})

test('after a lost answer the member can look before redeeming again', async ({ page }) => {
  await startAs(page, 'yijun', '/#/myBonus')
  await openTab(page, '兌換優惠券')
  await rows(page).first().getByRole('button').click()
  await expect(currentPage(page)).toContainText('您即將兌換以下優惠券')
  await loseResponse(page, '/Bonus/BuyTicket')
  await buy(page, /使用180/)
  await answer(page, '確定')
  await answer(page, '返回')
  await buy(page, /使用180/)
  await answer(page, '確定')
  await expect(page.getByText('上一次可能已經成功')).toBeVisible()
  await answer(page, '取消')
  // Still one request: the warning comes before the second purchase is sent, and declining it
  // sends nothing.
  expect(await calls(page, '/Bonus/BuyTicket')).toHaveLength(1)
  await loseResponse(page, '/Bonus/BuyTicket')
  await buy(page, /使用180/)
  await answer(page, '確定')
  await answer(page, '仍要送出')
  await answer(page, '查看Mobbo幣紀錄')
  await expect(currentPage(page)).toContainText(/-\s*180/)
})

test('the records go back to the first one, past the months without any', async ({ page }) => {
  await startAs(page, 'yijun', '/#/myBonus/1')
  await expect(rows(page)).toHaveCount(2)
  await expect(rows(page).last()).toContainText('交易取消')
  await press(page, '顯示前3個月的紀錄')
  await expect(currentPage(page)).toContainText('噢不！沒有更多了')
  // The button was tapped once, yet four requests have been made by now, counting those of the
  // first load. The app itself goes on past the empty months.
  expect(await calls(page, '/Bonus/UseBonus/Records')).toHaveLength(4)
  await expect(rows(page).filter({ hasText: '+20' })).toHaveCount(1)
  await openTab(page, '企業點數')
  await expect(currentPage(page)).toContainText('+120.5')
})

test('without a network the points pages leave together', async ({ page, context }) => {
  await startAs(page, 'yijun')
  await button(page, /1,280/).click()
  await press(page, '使用與獲得紀錄')
  const lastRequest = page.waitForResponse('**/EnterpriseCoin/Records*') // one that is cut off leaves at once
  await expect(rows(page).first()).toBeVisible()
  await lastRequest
  await context.setOffline(true)
  await press(page, '顯示前3個月的紀錄')
  await expect(page.getByText('網路狀態異常')).toBeVisible()
  await expect(page.getByRole('navigation')).toBeVisible()
  // One page left in the main view means that the records and the points page beneath them have
  // both gone.
  await expect(page.locator('.view-main > .page')).toHaveCount(1)
})

test('without a network, the points page leads home also if the app has started on it', async ({ page, context }) => {
  await startAs(page, 'yijun', '/#/myBonus/0')
  await expect(rows(page).first()).toBeVisible()
  await context.setOffline(true)
  // The app was opened on this page, so there is no earlier one to return to and home has to take
  // its place.
  await rows(page).getByRole('button', { name: '我要兌換' }).first().click()
  await expect(currentPage(page).getByText('Dovrin', { exact: true })).toBeVisible()
})

test('a failed first load is no empty page, and points are not 0 before they are known', async ({ page }) => {
  // Both refusals must stand before the start, because the first load happens during it.
  await refuse(page, '**/Bonus/**')
  await page.route('**/Ticket/BonusBuyableTicket*', (route) => route.fulfill({ status: 502, body: '<html>' }))
  await startAs(page, 'yijun', '/#/myBonus/0')
  await expect(currentPage(page)).toContainText('再試一次')
  // Checked after the retry text has appeared. Earlier, the absence of the empty message would
  // prove nothing, as the load might still be running.
  await expect(currentPage(page)).not.toContainText('尚無可兌換優惠券')
  await expect(currentPage(page).getByText('–', { exact: true })).toBeVisible()
  await page.unroute('**/Bonus/**')
  await page.unroute('**/Ticket/BonusBuyableTicket*')
  await currentPage(page).getByRole('tabpanel').getByRole('button', { name: '再試一次' }).click()
  await expect(rows(page).first()).toBeVisible()
})
