/*
 * Drives the checkout in a browser up to the payment and checks afterwards what the buyer sees and
 * which orders exist. The tests start a checkout for cleaning, laundry, parcels or a painting
 * consultation, choose a way to pay, and place the order through helpers from the step modules.
 * Most then read the order's state on the site and count the entries that orders() returns, so
 * that an order placed twice would show up. Failures, lost answers and held requests are set up
 * before the step that triggers them, since a handler registered later would miss the request.
 */
import { expect, type Page } from '@playwright/test'
import { act, inApp, loseResponse, refuseOnce, startAs } from '../app.ts'
import { holdRequests } from '../payments/steps.ts'
import { answer, sees, title } from '../settings/steps.ts'
import { test } from '../test.ts'
import { button, dialog, startCheckout, step } from './orderSteps.ts'
import {
  chooseCard,
  order,
  orderAndPay,
  orderButton,
  orders,
  payWith,
  pickHousehold,
  site,
  total,
} from './checkoutSteps.ts'

const onSite = (page: Page, name: string) => site(page).getByRole('button', { name, exact: true })
const closeCashier = (page: Page) => page.locator('.device-browser').getByRole('button', { name: '關閉' }).click()
const showsOrder = (page: Page, state: string) => expect(site(page).getByText(state, { exact: true })).toBeVisible()

// The coupon code takes 100 off, from $3,160 to $3,060. What the points take off isn't fixed here,
// so the amount is read from the screen and compared with the sheet, the cashier and the stored
// order.
test('a member pays the amount that was shown, after a coupon, a code and points', async ({ page }) => {
  await startCheckout(page, 'checkOutCleaning')
  await expect(total(page)).toHaveText('$3,160')
  await step(page).locator('.discount-input input').fill('HI100')
  await page.keyboard.press('Enter')
  await expect(total(page)).toHaveText('$3,060')
  await step(page).getByRole('switch').check()
  // Waits for the total to change, because innerText() below reads once and doesn't retry; without
  // this it could pick up the amount from before the points.
  await expect(total(page)).not.toHaveText('$3,060')
  const amount = await total(page).innerText()
  await chooseCard(page, '使用其他信用卡')

  await total(page).click()
  const details = page.locator('.sheet-modal.modal-in')
  await expect(details.locator('.line.total')).toContainText(amount)
  // The double click stands for an impatient buyer. The exact list at the end of the test has one
  // entry, so a second order from the second click would fail it.
  await details.getByRole('button', { name: '確認訂購' }).dblclick()
  await expect(dialog(page, '您的訂單已成立！')).toBeVisible()
  await page.keyboard.press('Escape')
  await button(page, '前往付款').click()
  await expect(site(page).getByText(amount)).toBeVisible()
  await onSite(page, '確認付款').click()
  await expect(title(page, '付款成功')).toBeVisible()
  await button(page, '查看訂單').click()
  await showsOrder(page, '已付款')
  await expect(page.locator('#service-screen')).toBeHidden()
  // The stored order is listed without a thousands separator, so an amount such as $2,960 is
  // looked for as $2960.
  expect(await orders(page)).toEqual([expect.stringContaining(`${amount.replace(',', '')} 已付款`)])
})

// Both codes take the same path through the bank's page, and the order exists either way; the code
// decides between a paid and an unpaid one.
for (const [code, result, state] of [
  ['123456', '付款成功', '已付款'],
  ['000000', '付款未完成', '未付款'],
] as const)
  test(`a saved card is verified by the bank: ${result}`, async ({ page }) => {
    await startCheckout(page, 'checkOutCleaning')
    await expect(button(page, '晴川銀行 *4242')).toBeVisible()
    await orderAndPay(page)
    await site(page).getByLabel('簡訊密碼').fill(code)
    await onSite(page, '送出').click()
    await expect(title(page, result)).toBeVisible()
    await button(page, '回首頁').click()
    await expect(page.locator('#service-screen')).toBeHidden()
    expect(await orders(page)).toEqual([expect.stringContaining(state)])
  })

test('an expired card leads to the cashier; leaving it asks first, and the one order stays unpaid', async ({
  page,
}) => {
  await startCheckout(page, 'checkOutCleaning')
  await chooseCard(page, '0069')
  await orderAndPay(page)
  await sees(page, '信用卡付款失敗')
  await expect(onSite(page, '確認付款')).toBeVisible()
  // The order exists already while the cashier is open, so the button that would place another one
  // has to be disabled.
  await expect(step(page).locator('.app-button', { hasText: '確認訂購' }).first()).toBeDisabled()

  // Leaving is tried in three ways: a link on the cashier's page, the Escape key and the close
  // button. The first two are cancelled, and the cashier has to be still there for the next; the
  // third is confirmed and ends at the order list.
  await site(page).getByRole('link', { name: '讓登入逾時' }).click()
  await sees(page, '您尚未完成付款，是否離開付款頁')
  await answer(page, '取消')
  await expect(onSite(page, '確認付款')).toBeVisible()

  await page.keyboard.press('Escape')
  await sees(page, '訂單已成立，您尚未完成付款')
  await answer(page, '取消')
  await closeCashier(page)
  await answer(page, '確定')
  await expect(site(page).getByRole('listitem').first()).toHaveText(/居家清潔.*未付款/)
  expect(await orders(page)).toHaveLength(1)
})

test('a card that was deleted meanwhile is not charged, and one that the bank refuses is not paid', async ({
  page,
}) => {
  await startCheckout(page, 'checkOutCleaning')
  // The card has to be on the screen before it is removed on the server. Otherwise the checkout
  // might load without it, and the outdated choice would not be tested.
  await expect(button(page, '晴川銀行 *4242')).toBeVisible()
  await act(page, 'removeSavedCard', { card: '4242' })
  await order(page)
  await sees(page, '你選擇的信用卡不存在')
  await answer(page, '確定')
  // The refused attempt leaves no order behind, which is why the second attempt below ends with
  // exactly one.
  expect(await orders(page)).toEqual([])
  await orderAndPay(page)
  await onSite(page, '讓銀行拒絕這張卡').click()
  await expect(title(page, '付款未完成')).toBeVisible()
  await page.goBack()
  await expect(page.locator('#service-screen')).toBeHidden()
  expect(await orders(page)).toEqual([expect.stringContaining('未付款')])
})

// The first two rows tap the same card and differ only in whether the request to /AppPayment is
// refused. The third gets no card from the sheet at all. An unpaid order remains in both failing
// cases.
for (const [choice, isRefused, result, state] of [
  ['Visa •••• 4242', false, '付款成功', '已付款'],
  ['Visa •••• 4242', true, '付款未完成', '未付款'],
  ['這支手機不支援', false, '此裝置不支援 google pay', '未付款'],
] as const)
  test(`Google Pay: ${result}`, async ({ page }) => {
    await startCheckout(page, 'checkOutCleaning')
    // Registered before the order is placed, so that the refusal is in place when the sheet's card
    // is sent.
    if (isRefused) await refuseOnce(page, '/AppPayment')
    await payWith(page, 'Google Pay')
    await orderAndPay(page)
    await dialog(page, 'Google Pay $3160').getByRole('button', { name: choice }).click()
    await sees(page, result)
    await button(page, '查看訂單').click()
    await showsOrder(page, state)
  })

test('whoever closes the sheet of Google Pay gets to the unpaid order, and hears of no failure', async ({ page }) => {
  await startCheckout(page, 'checkOutCleaning')
  await payWith(page, 'Google Pay')
  await orderAndPay(page)
  await dialog(page, 'Google Pay $3160').getByRole('button', { name: '取消' }).click()
  await showsOrder(page, '未付款')
  // A count of zero is met at once if the result is merely late, so this comes after the order has
  // appeared.
  await expect(title(page, '付款未完成')).toHaveCount(0)
})

for (const [choice, isPaid] of [
  ['確認付款', true],
  ['付款失敗', false],
] as const)
  test(`the wallet leads to the laundry notice only when it has paid: ${choice}`, async ({ page }) => {
    // An init script runs before the page's own scripts on every load, so the wallet account is
    // already stored when the app starts. The test below that has to sign in leaves this out.
    await page.addInitScript(() => localStorage.setItem('sandboxWalletAccount', 'PP0912345678'))
    await startCheckout(page, 'checkOutLaundry')
    await pickHousehold(page, /晴川苑.*12/, /文化路/)
    await payWith(page, '全盈+PAY')
    await orderAndPay(page)
    await answer(page, choice)
    // Only the paid case passes a result page with the notice about the laundry bag. After a
    // failed payment the order is expected directly, without a tap on a button.
    if (isPaid) {
      await sees(page, '付款成功')
      await sees(page, '請在您的衣物袋寫下')
      await button(page, '查看訂單').click()
    }
    await showsOrder(page, isPaid ? '已付款' : '未付款')
  })

test('whoever has to sign in to the wallet first finds the unpaid order below it', async ({ page }) => {
  await startCheckout(page, 'checkOutLaundry')
  await pickHousehold(page, /晴川苑.*12/, /文化路/)
  await payWith(page, '全盈+PAY')
  await orderAndPay(page)
  await answer(page, '前往登入')
  await showsOrder(page, '未付款')
  await button(page, '登入錢包').click()
  await button(page, '關閉錢包').click()
  // Playwright clicks only where the element itself would receive the pointer, so this click fails
  // if a layer of the wallet is left over the order.
  await site(page).getByText('未付款', { exact: true }).click() // nothing covers it
})

// Each row brings its own way of leaving, as a function that the test calls once the order exists.
// The second one restores the network before it returns, because the test then taps the same
// button again and needs the order to load.
for (const [reason, leave] of [
  ['follows a link', (page) => page.evaluate(() => (location.hash = 'redezedavared://mCard'))],
  [
    'has no network',
    async (page) => {
      await page.context().setOffline(true)
      await button(page, '前往付款').click()
      await sees(page, '網路狀態異常')
      await answer(page, '查看訂單') // in vain, so it asks again
      await page.waitForTimeout(500) // a quicker second tap opens no page
      await page.context().setOffline(false)
    },
  ],
] satisfies [string, (page: Page) => Promise<unknown>][])
  test(`whoever ${reason} instead of paying a new order is told that it exists`, async ({ page }) => {
    await startCheckout(page, 'checkOutCleaning')
    await order(page)
    // The question has to be open before the buyer leaves; a link followed earlier would interrupt
    // the ordering instead.
    await expect(button(page, '前往付款')).toBeVisible()
    await leave(page)
    await dialog(page, '您的訂單已成立！').getByRole('button', { name: '查看訂單' }).click()
    await showsOrder(page, '未付款')
    expect(await orders(page)).toHaveLength(1)
  })

test('a push about the new order opens it, without a question above', async ({ page }) => {
  // The wait is registered together with the start, not after it, since the app's first request
  // for pushes may be answered while the checkout is still opening.
  await Promise.all([page.waitForResponse('**/sandbox/pushes?*'), startCheckout(page, 'checkOutCleaning')])
  const answered = page.waitForResponse('**/SetOrder')
  await order(page)
  // The id comes from the answer to the order itself, so that the push names exactly the order
  // just placed.
  const { Data } = (await (await answered).json()) as { Data: { orders: { order_id: string } } }
  await expect(button(page, '前往付款')).toBeVisible()
  const additionalData = { FeatureName: 'serviceOrderDetail', Details: { orderId: Data.orders.order_id } }
  await page.request.post('/sandbox/pushes', { data: { title: '訂單', message: '訂單已成立', additionalData } })
  // The button's name ends with the message of the push, so the pattern is anchored at the end
  // only and allows other text before it.
  await button(page, /訂單已成立$/).click()
  await showsOrder(page, '未付款')
  await page.waitForTimeout(1000) // a question would have come
  await expect(dialog(page, '您的訂單已成立！')).toHaveCount(0)
})

// The remark typed into the consultation has to come back as the buyer's own bubble in the chat.
// The room's id ends with the same name that the checkout was started with.
test("a push of a new consultation's chat opens it with what was asked, without a question above", async ({ page }) => {
  await Promise.all([page.waitForResponse('**/sandbox/pushes?*'), startCheckout(page, 'checkOutPainting', 'zhihao')])
  await step(page).getByRole('textbox', { name: '備註' }).fill('家裡有小孩')
  await order(page)
  await expect(button(page, '前往聊天室')).toBeVisible()
  const Details = { roomId: 'vendor-403-zhihao', Service: 'EcConsultation' }
  const additionalData = { FeatureName: 'ChatRoom', Details }
  await page.request.post('/sandbox/pushes', {
    data: { title: '聊天室', message: '您好，想漆哪裡呢？', additionalData },
  })
  await button(page, /您好，想漆哪裡呢？$/).click()
  await expect(page.locator('.message-bubble.own')).toContainText('家裡有小孩')
  await page.waitForTimeout(1000) // a question would have come
  await expect(dialog(page, '您的諮詢已成立！')).toHaveCount(0)
})

test('a link that is followed during a payment asks, and closes the wallet', async ({ page }) => {
  await page.addInitScript(() => localStorage.setItem('sandboxWalletAccount', 'PP0912345678'))
  await startCheckout(page, 'checkOutLaundry')
  await pickHousehold(page, /晴川苑.*12/, /文化路/)
  await payWith(page, '全盈+PAY')
  await orderAndPay(page)
  // The wallet's pay button serves as the sign that the wallet is open. The locator is resolved
  // anew at each use, so it can also prove at the end that the wallet is gone.
  const wallet = button(page, '確認付款')
  await expect(wallet).toBeVisible()
  await page.evaluate(() => (location.hash = 'redezedavared://mCard'))
  await dialog(page, '要離開付款嗎？').getByRole('button', { name: '離開' }).click()
  await expect(page.getByRole('heading', { name: '行動卡夾' })).toBeVisible()
  await expect(wallet).toHaveCount(0)
})

// The bank's page is held back for three seconds, which leaves time to follow the link while the
// browser layer is open but still empty. After the cancelled question the page must finish
// loading.
test("a link that is followed while the bank's page loads asks first", async ({ page }) => {
  await page.route('**/card-bank/verify?*', async (route) => {
    await page.waitForTimeout(3000)
    await route.continue()
  })
  await startCheckout(page, 'checkOutCleaning')
  await orderAndPay(page)
  await expect(page.locator('.device-browser')).toBeVisible()
  await page.evaluate(() => (location.hash = 'redezedavared://mCard'))
  await sees(page, '確定離開信用卡3D驗證頁面')
  await answer(page, '取消')
  await expect(site(page).getByLabel('簡訊密碼')).toBeVisible()
})

// The checkbox adds 50 to the total, from $260 to $310. The first order is made to fail, and the
// second still comes to $310 rather than $360, so the fee isn't added again on the retry.
test('a parcel pays its contact fee once, and gets its tracking number late', async ({ page }) => {
  await startCheckout(page, 'checkOutParcels')
  // The plan for the tracking number is set before the order, because it decides what happens
  // after the payment.
  await act(page, 'planTracking', { plan: 'late' })
  await pickHousehold(page, /晴川苑.*12/, /文化路/)
  await expect(total(page)).toHaveText('$260')
  await step(page)
    .getByRole('checkbox', { name: /我不想要寄放包裹/ })
    .check()
  await expect(total(page)).toHaveText('$310')
  await act(page, 'failNextOrder')
  await order(page)
  await sees(page, '您的預約未成立')
  await answer(page, '確定')
  await orderAndPay(page)
  await onSite(page, '送出').click()
  await expect(page.getByRole('timer')).toContainText('秒內我們會持續嘗試', { timeout: 10_000 })
  await expect(page.getByText(/嘉里快遞 - \d+ - \[收件人姓名]/)).toBeVisible({ timeout: 10_000 })
  await sees(page, '司機抵達前會來電')
  expect(await orders(page)).toEqual([expect.stringContaining('$310 已付款')])
})

test('a parcel that gets no tracking number is refunded, and can be paid again at once', async ({ page }) => {
  await startCheckout(page, 'checkOutParcels')
  await act(page, 'planTracking', { plan: 'refunded' })
  await pickHousehold(page, /晴川苑.*12/, /文化路/)
  await orderAndPay(page)
  await onSite(page, '送出').click()
  await sees(page, '已為您執行立即退款')
  await button(page, '查看訂單').click()
  await showsOrder(page, '退款中')

  // The plan is changed before the second payment, or that one would be refunded too. The list at
  // the end holds one paid entry of $260, so the same order was paid again and no new one was
  // placed.
  await act(page, 'planTracking', { plan: 'late' })
  await site(page).getByRole('link', { name: '在 App 查看訂單' }).click()
  await button(page, '前往付款').click()
  await dialog(page, '信用卡付款').getByRole('button', { name: '確認' }).click()
  await onSite(page, '送出').click()
  await expect(page.getByText(/嘉里快遞 - \d+ - \[收件人姓名]/)).toBeVisible({ timeout: 20_000 })
  expect(await orders(page)).toEqual([expect.stringContaining('$260 已付款')])
})

test('after a lost answer the buyer can see that the order exists, before ordering again', async ({ page }) => {
  await startCheckout(page, 'checkOutCleaning')
  // The server still handles the order and only its answer gets lost. The app can't know the
  // outcome, so it has to offer a look at the orders, where the order is found.
  await loseResponse(page, '/SetOrder')
  await order(page)
  await dialog(page, '無法確認是否成功').getByRole('button', { name: '查看訂單' }).click()
  await expect(site(page).getByRole('listitem').first()).toHaveText(/居家清潔.*未付款/)
})

test('if the app ends before it has shown the new order, the next start says that it exists', async ({ page }) => {
  await startCheckout(page, 'checkOutCleaning')
  // The handler's promise never settles, so the request hangs. The reload then hits the app after
  // the order was placed but before it could be shown.
  await page.route('**/Order/PaySend', () => new Promise(() => {}))
  const payment = page.waitForRequest('**/Order/PaySend')
  await order(page)
  await payment
  await page.reload()
  await sees(page, '您剛才訂購的「居家清潔」已成立')
  await dialog(page, '居家清潔').getByRole('button', { name: '查看' }).click()
  await expect(page.locator('.order-card').first()).toContainText('居家清潔')
  expect(await orders(page)).toHaveLength(1)
})

// The payment request hangs when the app ends, so its outcome is unknown. Another account has to
// hear nothing of it, whereas the buyer is warned twice: at the next start and again before
// paying.
test('if the app ends while an order is being paid, it leads to the order, which asks; others are told nothing', async ({
  page,
}) => {
  await startCheckout(page, 'checkOutCleaning')
  await payWith(page, 'Google Pay')
  // Set up before the order like the wait below it; the test goes on only when the payment request
  // has really left the app.
  await page.route('**/AppPayment', () => new Promise(() => {}))
  const payment = page.waitForRequest('**/AppPayment')
  await orderAndPay(page)
  await dialog(page, 'Google Pay $3160').getByRole('button', { name: 'Visa •••• 4242' }).click()
  await payment
  await startAs(page, 'zhihao')
  await expect(page.getByText('到府服務').first()).toBeVisible()
  await page.waitForTimeout(3000) // the notice comes when the app is idle
  await expect(dialog(page, '居家清潔')).toHaveCount(0)

  await startAs(page, 'yijun')
  await sees(page, '可能已經扣款')
  await answer(page, '查看')
  await button(page, '前往付款').click()
  await sees(page, '可能已經付過款')
  await answer(page, '取消')
  await expect(dialog(page, 'Google Pay $3160')).toHaveCount(0)
})

test('an order that is paid on another phone right after it was placed asks for nothing more', async ({ page }) => {
  await startCheckout(page, 'checkOutCleaning')
  await payWith(page, 'Google Pay')
  const requests = page.waitForResponse('**/GetOrderPaySend*')
  await order(page)
  const { Data } = (await (await requests).json()) as { Data: { HashCode: string }[] }
  await expect(dialog(page, '您的訂單已成立！')).toBeVisible()
  // Plays the other phone by calling the payment endpoint directly, past the screen, which
  // therefore still believes that the order is unpaid. The hash code is handed over as an argument
  // because the function runs in the browser and can't see the test's variables.
  await inApp(
    page,
    async (HashCode) => {
      const { orderAppPayment } = await import('@/backend/endpoints/orderPayments')
      await orderAppPayment({ HashCode, Prime: 'prime-accepted:3160' })
    },
    Data[0]?.HashCode,
  )
  await button(page, '前往付款').click()
  await sees(page, '這筆款項目前不需要付款')
  await answer(page, '確定')
  await showsOrder(page, '已付款')
})

test('an order whose payment request fails is not placed a second time', async ({ page }) => {
  await startCheckout(page, 'checkOutCleaning')
  // The outage begins before the order, so the order succeeds and only the request for its payment
  // fails.
  await act(page, 'togglePaymentOutage')
  await order(page)
  await sees(page, '此筆訂單已成立')
  await expect(orderButton(page)).toBeDisabled()
  await answer(page, '確定')
  await expect(site(page).getByRole('listitem').first()).toHaveText(/未付款/)
  expect(await orders(page)).toHaveLength(1)
})

// The same steps run for an order and a charge, which differ in the request that is held. Here
// title is the label of the button to tap and hides the imported helper of that name.
for (const [place, start, title] of [
  ['an order', '/#/service/serviceOrderDetail/45503', '前往付款'],
  ['a charge', '/#/chargingStation/chargingRecordInfo/7114', '前往繳費'],
] as const)
  test(`the result of paying ${place} stays until it is closed, also if a push was tapped meanwhile`, async ({
    page,
  }) => {
    await startAs(page, 'yijun', start)
    if (place === 'a charge') await page.getByText('Google Pay').click()
    await button(page, title).click()
    // Holding starts before the card is tapped. The poll below makes sure that the payment is
    // under way when the other page opens, and the answer is released only after that.
    const payment = await holdRequests(page, place === 'a charge' ? '**/Bill/Pay' : '**/AppPayment')
    await button(page, /4242/).click()
    await expect.poll(payment.count).toBe(1)
    await inApp(page, async () => {
      const { openInMainView } = await import('@/shell/router/screens')
      const { openPage } = await import('@/shell/router/views')
      void openInMainView(() => openPage('setting'))
    })
    payment.release()
    const result = page.getByRole('heading', { name: '付款成功' })
    await expect(result).toBeVisible({ timeout: 15_000 })
    await page.waitForTimeout(2500) // longer than a toast gets
    await expect(result).toBeVisible()
    // Closing the result uncovers the settings page, which shows that the page opened meanwhile
    // was waiting underneath and not lost.
    await page.keyboard.press('Escape')
    await expect(page.getByRole('heading', { name: '設定', exact: true })).toBeVisible()
  })
