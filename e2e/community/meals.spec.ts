/*
 * Drives community meal ordering end to end: filling a cart, paying with points or a top-up,
 * following orders, and recovering when something fails or changes midway. The helpers carry the
 * usual path, from adding a dish through reading and agreeing to the terms to checking the
 * balance. Between those steps the tests change the host's state with act, or intercept requests,
 * so the order in which a change and a tap happen is usually the very thing under test. Sums are
 * in points, and the expected texts depend on the sandbox's starting balances and prices.
 */
import { expect, type Page } from '@playwright/test'
import {
  act,
  calls,
  currentPage,
  failAfterwards,
  inApp,
  loseResponse,
  refuse,
  scrollToEnd,
  settled,
  startAs,
  tab,
} from '../app.ts'
import { test } from '../test.ts'
import { answer, dialog, isOn } from './dialogSteps.ts'
import { button } from './hubSteps.ts'

const sheet = (page: Page, name: string) => page.getByRole('dialog', { name })
/**
 * Cards that are in the page but hidden are left out, so first(), last() and the counts refer to
 * what is on show.
 */
const orders = (page: Page) => currentPage(page).locator('.order-card:visible')
const total = (page: Page) => button(page, /總額/)

/**
 * The sheet starts at a quantity of one, so a quantity of 4 takes three taps on the plus button.
 * Waiting for the sheet to close keeps the next step from meeting a page that is still covered.
 */
async function addDish(page: Page, name: string, quantity = 1, options: string[] = []) {
  await button(page, `選購 ${name}`).click()
  for (const option of options) await sheet(page, name).getByRole('radio', { name: option }).click()
  for (let count = 1; count < quantity; count++) await sheet(page, name).getByRole('button', { name: '增加' }).click()
  await sheet(page, name).getByRole('button', { name: '新增至購物清單' }).click()
  await expect(sheet(page, name)).toBeHidden()
}

/**
 * The agree button is locked until the article has been scrolled to its end. The callback runs
 * between reading and agreeing, so a test can let something change at that moment, such as the
 * clock.
 */
async function agreeToTerms(page: Page, whileReading = async () => {}) {
  await button(page, '確認訂購').click()
  const terms = sheet(page, '服務條款')
  await expect(terms.getByRole('button', { name: '請先閱讀至最後' })).toBeDisabled()
  await scrollToEnd(page.getByRole('article'))
  await whileReading()
  // Two quick taps must still send one order; the tests that count calls to the order address rely
  // on this.
  await terms.getByRole('button', { name: '同意' }).dblclick()
}

/**
 * The sheet is closed again, so the caller finds the page as it was before.
 */
async function expectBalance(page: Page, text: string) {
  await total(page).click()
  await expect(sheet(page, '訂單總額')).toContainText(`目前點數${text}`)
  await sheet(page, '訂單總額').getByRole('button', { name: '關閉' }).click()
}

async function goBackTo(page: Page, title: string) {
  await settled(page)
  await button(page, '返回').click()
  await isOn(page, title)
}

test('an order from a table is topped up, charged once, and refunded when cancelled', async ({ page }) => {
  await startAs(page, 'yijun', '/#/orderFood/21090302/A2')
  await expect(currentPage(page)).toContainText('內用 A2')
  await addDish(page, '椒麻雞腿飯', 4, ['少飯', '小辣'])

  // Swapping one option for another edits the dish in place: four portions at 160 points stay 640.
  await total(page).click()
  await sheet(page, '購物清單').getByRole('button', { name: '少飯，小辣' }).click()
  await sheet(page, '椒麻雞腿飯').getByRole('radio', { name: '不辣' }).click()
  await page.getByRole('button', { name: '更新至購物清單' }).click()
  await expect(sheet(page, '購物清單')).toContainText(/少飯，不辣.*640 點/)
  await sheet(page, '購物清單').getByRole('button', { name: '下一步' }).click()

  await expect(total(page)).toContainText('點數不足')
  await expect(button(page, '確認訂購')).toBeDisabled()
  // The household has 500 points, so an order of 640 is short by 140. Until this box is ticked the
  // order cannot be confirmed.
  await page.getByRole('checkbox', { name: '補足 140 點' }).check()
  await agreeToTerms(page)
  await answer(page, '確認補足')
  await expect(page.getByText('[青禾居] 餐點訂單通知')).toBeAttached()
  await answer(page, '前往我的訂單')
  await expect(orders(page).first()).toContainText(/等待接單.*內用 A2.*一般點數 640.*椒麻雞腿飯（少飯、不辣）：4/)
  // An order with a top-up goes to this address, while one paid from the balance goes to
  // Order/Single.
  expect(await calls(page, '/v3/TableFood/21090302/Form/Order/Mode')).toHaveLength(1)

  await goBackTo(page, '社區點餐')
  await addDish(page, '檸檬塔')
  await button(page, '下一步').click()
  // The 500 points and the 140 topped up have all gone into the order of 640.
  await expectBalance(page, '一般點數 0 點')
  await expect(currentPage(page)).toContainText('可用餘額：660')

  await button(page, '我的訂單').click()
  // The host reports an error although the cancellation has taken effect, so the list has to show
  // the order's real state and not the failed response.
  await failAfterwards(page, '/Cancelled', 500)
  await orders(page).first().getByRole('button', { name: '取消訂單' }).click()
  await answer(page, '取消訂單')
  await expect(orders(page).first()).not.toContainText('640')
  // The next page starts after the rows that are left, so no order is skipped.
  await orders(page).last().scrollIntoViewIfNeeded()
  await expect(orders(page)).toHaveCount(12)
  await page.getByRole('tab', { name: '歷史訂單' }).click()
  await expect(orders(page).first()).toContainText(/640.*住戶取消/)
  await goBackTo(page, '社區點餐')
  // The balance is back at 500 and not 640, so cancelling undoes the top-up as well and does not
  // turn it into points.
  await expectBalance(page, '一般點數 500 點')
})

test('the cart survives a visit to the counter, and is dropped only after a question', async ({ page }) => {
  await startAs(page, 'yijun', '/#/orderFood/21090302')
  await addDish(page, '檸檬塔', 2)
  await button(page, '我的訂單').click()
  await isOn(page, '我的訂單')
  await button(page, '櫃檯掃碼取餐').click()
  await expect(currentPage(page).locator('.code-drawing').first()).toBeVisible()
  await goBackTo(page, '我的訂單')
  await goBackTo(page, '社區點餐')
  // Two tarts at 80 points each are still in the cart after two pages were opened on top and
  // closed again.
  await expect(total(page)).toContainText('160 點')

  await button(page, '一般點數').click()
  await sheet(page, '使用點數類型').getByRole('button', { name: '現金點數' }).click()
  await answer(page, '確定')
  await addDish(page, '炭烤肋眼牛排')
  // This total is the mark for the rest of the test: it has to reappear after the second ordering
  // page opens and after the question about leaving is declined.
  await expect(total(page)).toContainText('480 點')

  // A table's code opens a second ordering page, which goes on with the same cart. One step back leaves both.
  await button(page, '我的訂單').click()
  await isOn(page, '我的訂單')
  await inApp(page, async () => {
    const { openPage } = await import('@/shell/router/views')
    await openPage('orderFood', { comId: '21090302', tableNo: '包廂' }, { reloadCurrent: true })
  })
  await expect(currentPage(page)).toContainText('內用 包廂')
  await expect(total(page)).toContainText('480 點')

  // The code of a table in another community asks first.
  await page.evaluate(() => void (location.hash = 'redezedavared://orderFood?comId=18030501;tableNo=A1'))
  await expect(dialog(page)).toContainText('離開後將不保留')
  await answer(page, '取消')
  await expect(total(page)).toContainText('480 點')
  await button(page, '返回').click()
  await expect(dialog(page)).toContainText('離開後將不保留')
  await answer(page, '確定')
  // Hidden headings count too, so an ordering page left underneath another page would be found
  // here.
  await expect(page.getByRole('heading', { name: '社區點餐', includeHidden: true })).toHaveCount(0)
})

test('a refused pick-up order says why, and keeps the cart', async ({ page }) => {
  await startAs(page, 'yijun')
  await tab(page, '社區').click()
  await button(page, '社區點餐').dispatchEvent('click') // on a later slide of tiles
  await isOn(page, '社區點餐')
  await addDish(page, '鮮蝦餛飩麵', 2)
  await button(page, '下一步').click()
  // The order of the two matters: the first household may not order, and the loop has to end on
  // the one that may, because the rest of the test orders with it.
  for (const [household, isEnabled] of [
    ['A 棟 8 樓之 1', false],
    ['B 棟 12 樓之 3', true],
  ] as const) {
    await page.getByRole('combobox', { name: '訂購戶別' }).click()
    await dialog(page).getByRole('radio', { name: household }).check()
    await answer(page, '選擇')
    await expect(button(page, '確認訂購')).toBeEnabled({ enabled: isEnabled })
  }

  // Without a chosen pick-up time, this tap opens the sheet for the way of dining before any terms
  // are shown. Dining in is locked, since the page was reached without a table.
  await button(page, '確認訂購').click()
  await expect(page.getByRole('tab', { name: '內用' })).toBeDisabled()
  await page.getByRole('combobox', { name: '取餐日期' }).click()
  // The last day on offer; at the end of a month or year it is on the last row of each wheel.
  for (const wheel of await dialog(page).getByRole('listbox').all()) {
    await wheel.getByRole('option').last().click()
    await expect(wheel.getByRole('option').last()).toHaveAttribute('aria-selected', 'true')
  }
  await answer(page, '完成')
  await page.getByRole('combobox', { name: '取餐時間' }).click()
  // The times have to be there before the picker is confirmed, or nothing would be selected.
  await expect(dialog(page).getByRole('option').first()).toBeAttached()
  await answer(page, '完成')
  await sheet(page, '用餐方式').getByRole('button', { name: '確認' }).click()
  await expect(page.getByRole('combobox', { name: '用餐方式' })).toContainText(/預約自取 \d\d\/\d\d \d\d:\d\d/)

  // Each refusal must leave the cart alone: two bowls at 110 points make the 220 that is checked
  // after closing the message.
  async function expectRefusal(text: string, close = '確定') {
    await expect(dialog(page)).toContainText(text)
    await answer(page, close)
    await expect(total(page)).toContainText('220 點')
  }
  // A success status without any order data proves nothing either way, so the page has to treat
  // the order as possibly placed. The answer is given once and the request never reaches the host.
  await page.route('**/Order/Single', (route) => route.fulfill({ json: { Status: 1, Data: {} } }), { times: 1 })
  await agreeToTerms(page)
  await expectRefusal('可能已經成功', '返回')
  await act(page, 'failNextMealOrder')
  await agreeToTerms(page)
  // The outcome of the previous try is unknown, so the page asks before it sends another order.
  await answer(page, '仍要送出')
  await expectRefusal('沒有成功處理')
  await act(page, 'setClubhouseHours', { schedule: 'closed' })
  await agreeToTerms(page)
  await expectRefusal('非營業時間')
  await act(page, 'setClubhouseHours', { schedule: 'allDay' })
  // This leaves 120 points, so the order of 220 is short by the 100 named in the last refusal.
  await act(page, 'spendAtClubhouse', { household: '1203', points: '400' })
  // Without the new balance the shortfall is unknown, and must not read as 0.
  let tries = 0
  await page.route('**/GetTabletPoint', (route) => {
    tries++
    return route.abort()
  })
  await agreeToTerms(page)
  await expectRefusal('您的點數不足，請至櫃檯')
  // Lifting the block before the third try would let a late read succeed, and the next refusal
  // would no longer start from an unknown balance.
  await expect.poll(() => tries).toBe(3) // the page has given up reading it
  await page.unroute('**/GetTabletPoint')
  await agreeToTerms(page)
  await expectRefusal('您的一般點數不足100點')
  // With the new balance known, the page itself sees that the points do not suffice.
  await expect(button(page, '確認訂購')).toBeDisabled()
})

test('an order that the kitchen has accepted is not cancelled', async ({ page }) => {
  await startAs(page, 'yijun', '/#/orderFood/21090302/myOrders')
  await orders(page).first().getByRole('button', { name: '取消訂單' }).click()
  // The kitchen accepts while the question is already open, and no push tells the page, so the
  // host's refusal is the first it hears of it.
  await act(page, 'moveMealOrder', { state: 'accepted', push: 'no' })
  await answer(page, '取消訂單')
  await expect(dialog(page)).toContainText('取消失敗，餐廳已接單')
  await expect(orders(page).first()).toContainText('接單成功')
})

test('my orders open on the history once the kitchen has refused them all', async ({ page }) => {
  // The loop has to finish before the app starts, so that no open order is left when the page
  // chooses its tab.
  for (let count = 0; count < 12; count++) await act(page, 'moveMealOrder', { state: 'rejected', push: 'no' })
  await startAs(page, 'yijun', '/#/orderFood/21090302/myOrders')
  await expect(orders(page).first()).toContainText(/接單拒絕.*食材已售完/)
})

test('an order whose response is lost leads to my orders instead of a second try', async ({ page }) => {
  await startAs(page, 'yijun', '/#/orderFood/21090302/A2')
  await addDish(page, '檸檬塔')
  await button(page, '下一步').click()
  // Set up before the terms are agreed to, because agreeing sends the order at once.
  await loseResponse(page, '/Order/Single')
  await agreeToTerms(page)
  await expect(dialog(page)).toContainText('可能已經成功')
  await answer(page, '返回')
  // The balance fell from 500 to 420, which shows that the order of 80 was placed although no
  // response arrived.
  await expectBalance(page, '一般點數 420 點')

  await agreeToTerms(page)
  await expect(dialog(page)).toContainText('上一次可能已經成功')
  await answer(page, '取消')
  // Declining the question must not send anything, so the first try is still the only call.
  expect(await calls(page, '/v3/TableFood/21090302/Form/Order/Single')).toHaveLength(1)

  await act(page, 'failNextMealOrder', { fault: 'timeout' })
  await agreeToTerms(page)
  await answer(page, '仍要送出')
  await answer(page, '前往我的訂單')
  // One is the order whose response was lost, the other the one sent after the question.
  await expect(orders(page).filter({ hasText: '一般點數 80' })).toHaveCount(2)
})

test('an order that the kitchen says it has not processed is sent again unasked', async ({ page }) => {
  await startAs(page, 'yijun', '/#/orderFood/21090302/A2')
  await addDish(page, '檸檬塔')
  await button(page, '下一步').click()
  // Here the host states that nothing was processed. Unlike after a lost response, a second try
  // cannot double the order, so no question comes in between.
  await act(page, 'failNextMealOrder')
  await agreeToTerms(page)
  await expect(dialog(page)).toContainText('沒有成功處理')
  await answer(page, '確定')
  await agreeToTerms(page)
  await answer(page, '前往我的訂單')
  // A single order of 80 shows that the failed try left none behind.
  await expect(orders(page).filter({ hasText: '一般點數 80' })).toHaveCount(1)
})

test('a top-up names what is missing after the family has spent points', async ({ page }) => {
  await startAs(page, 'yijun', '/#/orderFood/21090302/A2')
  await addDish(page, '椒麻雞腿飯', 4, ['少飯', '小辣'])
  await button(page, '下一步').click()
  await page.getByRole('checkbox', { name: '補足 140 點' }).check()
  // The points go after the box for 140 has been ticked: 400 remain of 500, so 640 now needs a
  // top-up of 240.
  await act(page, 'spendAtClubhouse', { household: '307', points: '100' })
  await agreeToTerms(page)
  await expect(dialog(page)).toContainText('240 點')
})

test('a push reloads my orders without losing the tab or a cancellation under way', async ({ page }) => {
  await startAs(page, 'yijun', '/#/orderFood/21090302/myOrders')
  // The question belongs to the second order, while the push that follows changes the first. The
  // reload must neither close the question nor make it cancel another order.
  await button(page, '取消訂單').nth(1).click()
  await act(page, 'moveMealOrder', { state: 'ready' })
  await expect(orders(page).first()).toContainText('等待取餐')
  await answer(page, '取消訂單')
  await expect(currentPage(page)).not.toContainText('等待接單')

  await page.getByRole('tab', { name: '歷史訂單' }).click()
  await expect(orders(page).first()).toContainText('住戶取消')
  await act(page, 'moveMealOrder', { state: 'voided' })
  // The order cancelled above now stands between two voided ones, so the list was reloaded while
  // the history tab stayed selected.
  await expect(currentPage(page)).toContainText(/已作廢.*住戶取消.*已作廢/)
  await expect(page.getByRole('tab', { name: '歷史訂單' })).toHaveAttribute('aria-selected', 'true')
})

test('the retry after a failed load brings the balances and the top-up too', async ({ page }) => {
  // Menu, balances and opening state all fail at the first load, so a retry that fetched the menu
  // alone would leave the top-up unusable.
  for (const address of ['**/Clubhouse-And-Menu', '**/GetTabletPoint', '**/OpenStatus?*']) await refuse(page, address)
  await startAs(page, 'yijun', '/#/orderFood/21090302')
  await expect(button(page, '再試一次')).toBeVisible()
  await page.unrouteAll()
  await button(page, '再試一次').click()
  await addDish(page, '鮮蝦餛飩麵', 5)
  await button(page, '下一步').click()
  // Five bowls at 110 points make 550, which is 50 more than the balance of 500.
  await expect(page.getByRole('checkbox', { name: '補足 50 點' })).toBeEnabled()
})

test('points that the office adds during the order count at the next step', async ({ page }) => {
  // 50 points remain, too few for a tart at 80. The 100 added later bring the balance to 150,
  // which has to be read again on the second visit to the next step.
  await act(page, 'spendAtClubhouse', { household: '307', points: '450' })
  await startAs(page, 'yijun', '/#/orderFood/21090302')
  await addDish(page, '檸檬塔')
  await button(page, '下一步').click()
  await expect(button(page, '確認訂購')).toBeDisabled()
  await act(page, 'addHouseholdPoints', { household: '307', points: '100' })
  await button(page, '返回').click()
  await button(page, '下一步').click()
  await expect(button(page, '確認訂購')).toBeEnabled()
})

test('the total shows no balance while it is unknown', async ({ page }) => {
  await refuse(page, '**/GetTabletPoint')
  await startAs(page, 'yijun', '/#/orderFood/21090302')
  await addDish(page, '檸檬塔')
  await button(page, '下一步').click()
  await expect(button(page, '確認訂購')).toBeDisabled()
  await total(page).click()
  await expect(sheet(page, '訂單總額')).toContainText('小計80 點')
  // The subtotal is known and shown, but an unread balance must be left out and not appear as 0.
  await expect(sheet(page, '訂單總額')).not.toContainText('目前點數')
})

test.describe('on a phone in another time zone', () => {
  test.use({ timezoneId: 'America/Los_Angeles' })

  test("hours and pick-up times follow the clubhouse's clock", async ({ page }) => {
    // The times are given in the clubhouse's zone. At 14:00 there, the phone's own clock says
    // 22:00 on the day before, so hours or dates taken from the phone would be wrong. A fixed time
    // stands still while timers go on running.
    const setTime = (time: string) => page.clock.setFixedTime(`2026-03-04T${time}:00+08:00`)
    await act(page, 'setClubhouseHours', { schedule: 'mealTimes' })
    await startAs(page, 'yijun', '/#/orderFood/18030501')
    await addDish(page, '檸檬塔')
    await setTime('14:00')
    await button(page, '下一步').click()
    // Lunch ends at 14:00, and that minute already counts as closed.
    await expect(dialog(page)).toContainText('本日營業時間：11:00~14:00、17:00~20:00')
    await answer(page, '確定')

    async function pick(field: string) {
      await page.getByRole('combobox', { name: field }).click()
      await expect(dialog(page).getByRole('option').first()).toBeAttached()
      await answer(page, '完成')
    }
    await setTime('13:50')
    await button(page, '下一步').click()
    await button(page, '確認訂購').click()
    await pick('取餐日期')
    const hours = dialog(page).getByRole('listbox', { name: '時' }).getByRole('option')
    const time = page.getByRole('combobox', { name: '取餐時間' })
    await time.click() // too late for lunch
    // Ten minutes before lunch ends, none of its times is offered any more. Dinner ends at 20:00,
    // so 19 is the last hour.
    await expect(hours).toHaveText(['17', '18', '19'])
    await answer(page, '取消')
    await setTime('20:05')
    await time.click()
    // After the last meal of the day, the next opening is on the following date.
    await expect(dialog(page)).toContainText('下個營業時間為3/5 11:00')
    await answer(page, '確定')

    await setTime('12:20')
    await time.click()
    // 15:00 lies between the two meals. The wheel offers it, but confirming is refused and the
    // picker stays open for another choice.
    await hours.getByText('15').click()
    await answer(page, '完成')
    await expect(dialog(page)).toContainText('當日營業時間為11:00 ~ 14:00、17:00 ~ 20:00')
    await answer(page, '確定')
    await hours.getByText('12').click()
    await dialog(page).getByRole('option', { name: '30' }).click()
    await answer(page, '完成')
    await sheet(page, '用餐方式').getByRole('button', { name: '確認' }).click()
    await expect(page.getByRole('combobox', { name: '用餐方式' })).toContainText('預約自取 03/04 12:30')

    // The chosen 12:30 passes while the terms are being read, so the time has to be checked again
    // after agreement.
    await agreeToTerms(page, () => setTime('12:31'))
    await expect(dialog(page)).toContainText('所選時間已過')
    await answer(page, '確定')
    await sheet(page, '用餐方式').getByRole('button', { name: '確認' }).click()
    await expect(dialog(page)).toContainText('所選時間已過')
    await answer(page, '確定')
    await expect(sheet(page, '用餐方式')).toBeVisible()
    // Going back closes the sheet with the outdated time still chosen, and confirming the order
    // must refuse it once more.
    await page.goBack()
    await button(page, '確認訂購').click()
    await expect(dialog(page)).toContainText('所選時間已過')
  })
})

test('a meal at a higher price is ordered only after a question with both totals', async ({ page }) => {
  await startAs(page, 'yijun', '/#/orderFood/21090302/A2')
  await addDish(page, '椒麻雞腿飯', 1, ['少飯', '小辣'])
  await button(page, '下一步').click()
  await expect(total(page)).toContainText('160 點')
  // The price changes after the dish is in the cart, so the page can notice it only by reading the
  // menu again before it sends the order.
  await page.route('**/Clubhouse-And-Menu', async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, body: (await response.text()).replaceAll('"UnitPrice":160', '"UnitPrice":185') })
  })
  await agreeToTerms(page)
  await expect(dialog(page)).toContainText(/訂單總額\s*原本 160 點\s*現在 185 點/)
  await answer(page, '取消')
  // The new price stays in the cart even though the question was declined.
  await expect(total(page)).toContainText('185 點')
  expect(await calls(page, '/v3/TableFood/21090302/Form/Order/Single')).toEqual([])
})

test('a top-up that has grown during its question is taken only after another one', async ({ page }) => {
  await startAs(page, 'yijun', '/#/orderFood/21090302/A2')
  await addDish(page, '椒麻雞腿飯', 4, ['少飯', '小辣'])
  await button(page, '下一步').click()
  await page.getByRole('checkbox', { name: '補足 140 點' }).check()
  await agreeToTerms(page)
  await expect(dialog(page)).toContainText('140 點')
  // The question about 140 is already open when the balance drops to 400, so agreeing to it must
  // not cover the 240 that are now needed.
  await act(page, 'spendAtClubhouse', { household: '307', points: '100' })
  await answer(page, '確認補足')
  await expect(dialog(page)).toContainText(/訂單餘額補足\s*原本 140 點\s*現在 240 點/)
  await answer(page, '取消')
  expect(await calls(page, '/v3/TableFood/21090302/Form/Order/Mode')).toEqual([])

  // Without a balance the top-up cannot be worked out, so the page asks for another try and names
  // no sum.
  await refuse(page, '**/GetTabletPoint')
  await agreeToTerms(page)
  await expect(dialog(page)).toContainText('請再試一次')
})
