/*
 * Follows orders after they were placed: paying, choosing a vendor, having things collected,
 * buying again, serial numbers and rating. Most tests open a prepared order by its number with
 * `openOrder`, act on the order page, and switch to the embedded site for the bank and the
 * cashier. Many of them check that a member is never charged twice, so they delay, lose or alter
 * answers of the back end and then look at the page or count the calls that charge. `payElsewhere`
 * changes an order behind the page's back. Handlers have to be in place before the action whose
 * request they catch.
 */
import { expect, type Page } from '@playwright/test'
import { act, calls, inApp, loseResponse, refuse, refuseOnce, returnToApp, startAs } from '../app.ts'
import { answer, isOn, sees, title } from '../settings/steps.ts'
import { holdRequests, openAddress } from '../payments/steps.ts'
import { test } from '../test.ts'
import { field, order, orderButton, payWith, site } from './checkoutSteps.ts'
import {
  addItem,
  agreeAndGoOn,
  arriveAt,
  button,
  dialog,
  draftOf,
  next,
  openStep,
  startCheckout,
  step,
} from './orderSteps.ts'

const openOrder = (page: Page, id: number) => startAs(page, 'yijun', `/#/service/serviceOrderDetail/${id}`)
const content = (page: Page) => page.locator('.page-current')
/**
 * Looks inside the embedded site, not in the app's own page. The name must match exactly, so a
 * longer label that contains it is not taken.
 */
const onSite = (page: Page, name: string) => site(page).getByRole('button', { name, exact: true })

/**
 * Goes as far as the typed code and leaves sending it to the caller, so a test can first change
 * the code or intercept the verification.
 */
async function payWithCard(page: Page) {
  // Matches the button for a first payment as well as the one for a balance, which differ in one
  // character.
  await button(page, /前往[付補]款/).click()
  // The double click stands for an impatient member; the second click must not start a second
  // charge.
  await dialog(page, '信用卡付款').getByRole('button', { name: '確認' }).dblclick()
  await site(page).getByLabel('簡訊密碼').fill('123456')
}

test('an order is paid later with a saved card, and charged once', async ({ page }) => {
  await openOrder(page, 45_501)
  // Acts as a switch: the same call further down turns the notice off again before the real
  // payment.
  await act(page, 'toggleBusyBanks')
  await button(page, '前往付款').click()
  await sees(page, '銀行端可能繁忙中')
  await answer(page, '我知道了')
  await dialog(page, '信用卡付款').getByRole('button', { name: '關閉' }).click()
  await act(page, 'toggleBusyBanks')
  await page.reload()
  await payWithCard(page)
  await onSite(page, '送出').click()
  await expect(title(page, '付款成功')).toBeVisible()
  await page.goBack() // however the result is closed, the order must not be offered for payment again
  await expect(content(page).getByText('信用卡 / 已付款')).toBeVisible()
  await expect(button(page, '前往付款')).toBeHidden()
  // Opening the sheet, closing it, reloading and the double click together must have led to
  // exactly one charge.
  expect(await calls(page, '/v2/Order/PaymentByCardToken')).toHaveLength(1)
})

test('an expired card leads to the cashier', async ({ page }) => {
  await openOrder(page, 45_501)
  await button(page, '前往付款').click()
  // This card has expired. Charging it fails, and the cashier opens so that the member can still
  // pay there.
  await dialog(page, '信用卡付款').getByRole('radio', { name: '0069' }).check()
  await dialog(page, '信用卡付款').getByRole('button', { name: '確認' }).click()
  await sees(page, '信用卡付款失敗')
  await onSite(page, '確認付款').click()
  await expect(title(page, '付款成功')).toBeVisible()
})

test('the cards stay in the sheet while the chosen one is checked', async ({ page }) => {
  await openOrder(page, 45_501)
  await button(page, '前往付款').click()
  const sheet = dialog(page, '信用卡付款')
  await expect(sheet.getByRole('radio')).toHaveCount(3)
  // Set up after the cards are shown, so their first loading is not held and what waits here is
  // the check of the chosen card.
  const check = await holdRequests(page, '**/Pay/Cards*')
  await sheet.getByRole('button', { name: '確認' }).click()
  // Makes sure that the check is under way. Otherwise the count below could be taken before
  // anything had a chance to empty the sheet.
  await expect.poll(check.count).toBe(1)
  await expect(sheet.getByRole('radio')).toHaveCount(3)
})

test('the receipt of a balance names what was charged, and a second balance can be paid at once', async ({ page }) => {
  await openOrder(page, 45_505)
  await payWithCard(page)
  await onSite(page, '送出').click()
  // The receipt must name the balance that was charged, not the price of the whole order.
  await sees(page, '付款金額 $400')
  await page.goBack()
  await expect(content(page).getByText('信用卡 / 已付款')).toBeVisible()

  // On the same day, the vendor adds something.
  await page.route('**/GetOrderDetailsInfo*', async (route) => {
    // Takes the real answer and replaces just the payment status and the amount, so the rest of
    // the order stays as the back end has it after the first payment.
    const response = await route.fetch()
    const answer = (await response.json()) as { Data: { CustomerOrders: object } }
    const PaymentStatus = { Id: 1, Name: '待補款', CanPay: true, HasFullPayment: false }
    const CustomerOrders = { ...answer.Data.CustomerOrders, PaymentStatus }
    const Data = { ...answer.Data, CustomerOrders, Payment: { AmountToPay: 300 } }
    await route.fulfill({ response, json: { ...answer, Data } })
  })
  await page.reload()
  await button(page, '前往補款').click()
  // The sheet must open directly. The payment made a moment ago must not make the app take the new
  // balance of 300 for one already paid.
  await expect(dialog(page, '信用卡付款')).toBeVisible()
})

test('an order is not charged twice before the back end has booked it, also after a restart', async ({ page }) => {
  await openOrder(page, 45_503)
  await expect(button(page, '前往付款')).toBeVisible()
  let unpaid: string | undefined
  await page.route('**/GetOrderDetailsInfo*', async (route) => {
    const response = await route.fetch()
    // Keeps the first answer and repeats it for every later reading, so the order looks unpaid
    // whatever has been charged since. This plays a back end that is slow to book.
    await route.fulfill({ response, body: (unpaid ??= await response.text()) })
  })
  await page.reload()
  const pay = async () => {
    await button(page, '前往付款').click()
    await dialog(page, 'Google Pay $2200').getByRole('button', { name: 'Visa •••• 4242' }).click()
  }
  // The answer to the charge gets lost, so the app can't tell whether money was taken. It has to
  // say so rather than report a failure.
  await loseResponse(page, '/AppPayment')
  await pay()
  await sees(page, '可能已經扣款')
  await answer(page, '確定')
  await button(page, '前往付款').click()
  await sees(page, '可能已經付過款')
  // Declining must end the attempt here. The payment sheet may open only after the member has
  // stated that nothing was paid.
  await answer(page, '取消')
  await expect(dialog(page, 'Google Pay $2200')).toBeHidden()

  // From now on the charge succeeds with the order's amount, while the order itself still reads as
  // unpaid.
  await page.route('**/AppPayment', (route) => route.fulfill({ json: { Status: 1, Data: { Amount: 2200 } } }))
  await button(page, '前往付款').click()
  await answer(page, '沒有付款')
  await dialog(page, 'Google Pay $2200').getByRole('button', { name: 'Visa •••• 4242' }).click()
  await expect(title(page, '付款成功')).toBeVisible()
  // After the reload the host still reports an unpaid order, so the pending state can come only
  // from what the app has kept on the device.
  await page.reload()
  await expect(content(page).getByText('付款確認中')).toBeVisible()
  await expect(button(page, '前往付款')).toBeHidden()
})

/** As another phone does. */
const payElsewhere = (page: Page) =>
  inApp(page, async () => {
    const { orderAppPayment, orderGetOrderPaySend, orderPaySend } = await import('@/backend/endpoints/orderPayments')
    // The order of the calls matters: the payment request is created first, then the amount due is
    // read, and the request's hash code is fetched to pay with. The page gets no notice of any of
    // this.
    await orderPaySend({ OrderId: 45_501 })
    const { orderGetOrderDetailsInfo } = await import('@/backend/endpoints/orders')
    const amount = (await orderGetOrderDetailsInfo({ orderId: 45_501 })).Data?.Payment?.AmountToPay
    const [request] = (await orderGetOrderPaySend({ OrderId: 45_501 })).Data ?? []
    // The test token carries the amount, so it is read from the order instead of being written
    // down here.
    await orderAppPayment({ HashCode: request?.HashCode ?? '', Prime: `prime-accepted:${amount}` })
  })

test('an order that somebody else has paid is read again before anything is charged', async ({ page }) => {
  await openOrder(page, 45_501)
  await expect(button(page, '前往付款')).toBeVisible()
  await payElsewhere(page)
  // The page still shows the order as unpaid. Tapping the button must read it again first, so the
  // sheet doesn't open for an order that is settled.
  await button(page, '前往付款').click()
  await expect(content(page).getByText('信用卡 / 已付款')).toBeVisible()
  await expect(dialog(page, '信用卡付款')).toBeHidden()
})

test('an order that somebody else pays meanwhile is not charged again', async ({ page }) => {
  await openOrder(page, 45_501)
  await button(page, '前往付款').click()
  await expect(dialog(page, '信用卡付款')).toBeVisible()
  await payElsewhere(page)
  // Here the sheet is already open, and a push message about the order arrives in the foreground.
  // It must refresh the page and close the sheet.
  await inApp(page, async () => {
    const additionalData = { FeatureName: 'serviceOrderDetail', orderId: '45501', foreground: true }
    ;(await import('@/navigation/push/receipt')).pushInfo({ message: '', additionalData })
  })
  await expect(content(page).getByText('信用卡 / 已付款')).toBeVisible()
  await expect(dialog(page, '信用卡付款')).toBeHidden()
  expect(await calls(page, '/v2/Order/PaymentByCardToken')).toEqual([])
})

test('a payment that the back end books only when the order is opened is not asked for again', async ({ page }) => {
  await page.route('**/CheckHasWriteOffData*', async (route) => {
    // Waits until the page shows the order as unpaid, then pays, then lets the check through. The
    // payment thus becomes known only after the first display, and the page has to read the order
    // again.
    await expect(button(page, '前往付款')).toBeVisible()
    await payElsewhere(page)
    await route.continue()
  })
  await openOrder(page, 45_501)
  await expect(content(page).getByText('信用卡 / 已付款')).toBeVisible()
  await expect(button(page, '前往付款')).toBeHidden()
})

test('nothing is charged before the back end has booked what was paid, however long that takes', async ({ page }) => {
  // Holds every check for payments not booked yet until `release` is called below.
  const checks = await holdRequests(page, '**/CheckHasWriteOffData*')
  await openOrder(page, 45_501)
  await button(page, '前往付款').click()
  await dialog(page, '信用卡付款').getByRole('button', { name: '確認' }).click()
  // Confirming the card has led to a check that is still held, so the charge has to wait for it.
  await expect.poll(checks.count).toBe(3)
  await page.waitForTimeout(1500) // the page itself shows the order by then
  // Paid while the checks are held. Once they are let go, the app must find that nothing is due
  // and drop the charge the member had already confirmed.
  await payElsewhere(page)
  checks.release()
  await sees(page, '這筆款項目前不需要付款')
  await expect(content(page).getByText('信用卡 / 已付款')).toBeVisible()
  expect(await calls(page, '/v2/Order/PaymentByCardToken')).toEqual([])
})

test('an order that is paid while the page is left is not shown as unpaid afterwards', async ({ page }) => {
  // The promise's executor runs at once, so `finishCheck` has its real function before anyone can
  // call it; the empty one is just a starting value.
  let finishCheck = () => {}
  const slowCheck = new Promise<void>((resolve) => (finishCheck = resolve))
  // Delays the first check alone, so that it is still open when the page is left. Later checks
  // pass this handler by.
  await page.route('**/CheckHasWriteOffData*', (route) => slowCheck.then(() => route.continue()), { times: 1 })
  await openOrder(page, 45_501)
  await expect(button(page, '前往付款')).toBeVisible()
  await inApp(page, async () => (await import('@/shell/router/views')).openPage('profile'))
  await expect(button(page, '前往付款')).toBeHidden()
  // The wait is set up before the check is let go, or the response could come and go unnoticed.
  const checked = page.waitForResponse('**/CheckHasWriteOffData*')
  finishCheck()
  await checked

  // The payment happens before the second check goes through. Coming back must therefore check and
  // read anew, and not rely on the check that ended while the page was hidden.
  await page.route('**/CheckHasWriteOffData*', (route) => payElsewhere(page).then(() => route.continue()), { times: 1 })
  await page.goBack()
  await expect(content(page).getByText('信用卡 / 已付款')).toBeVisible()
  await expect(button(page, '前往付款')).toBeHidden()
})

test('an order that cannot be read again is not asked for without end', async ({ page }) => {
  await openOrder(page, 45_501)
  // Waits for the order to be shown before the handlers are added, so that the counters begin with
  // the return to the app.
  await expect(button(page, '前往付款')).toBeVisible()
  let checks = 0
  let readings = 0
  await page.route('**/CheckHasWriteOffData*', async (route) => {
    checks++
    // Makes the check later than the first reading, so the two attempts to read don't fall
    // together.
    await page.waitForTimeout(1500)
    await route.continue()
  })
  await page.route('**/GetOrderStatus*', (route) => {
    readings++
    return route.fulfill({ status: 500 })
  })
  await returnToApp(page)
  await expect.poll(() => readings).toBe(3) // at once, after the late check, and once more after that has failed
  // A failed reading must not start another check, as each check leads to a reading and the two
  // would keep each other going.
  expect(checks).toBe(1)
  // The order that was read before stays on the page although all later readings failed.
  await expect(button(page, '前往付款')).toBeVisible()
})

test('a failed verification leaves the order unpaid', async ({ page }) => {
  await openOrder(page, 45_501)
  await payWithCard(page)
  // Overwrites the valid code that `payWithCard` typed, so the bank turns the payment down.
  await site(page).getByLabel('簡訊密碼').fill('000000')
  await onSite(page, '送出').click()
  await expect(title(page, '付款未完成')).toBeVisible()
  await button(page, '查看訂單').click()
  await expect(button(page, '前往付款')).toBeVisible()
})

test('a charge is not offered again when the bank page is closed before it leads back', async ({ page }) => {
  await openOrder(page, 45_501)
  await payWithCard(page)
  await page.route('**/Verify', async (route) => {
    // The verification does reach the bank, so the charge goes through. Only its answer is
    // replaced by an error, which keeps the bank page from leading back.
    await route.fetch()
    await route.fulfill({ status: 504 })
  })
  await onSite(page, '送出').click()
  await page.locator('.device-browser').getByRole('button', { name: '關閉' }).click()
  await answer(page, '確定')
  // Closing the browser looks like giving up, but the order must be read again and turn out to be
  // paid.
  await expect(content(page).getByText('信用卡 / 已付款')).toBeVisible()
  await expect(button(page, '前往付款')).toBeHidden()
})

test("a vendor's badge has one line on a small phone", async ({ page }) => {
  await page.setViewportSize({ width: 360, height: 740 })
  await openOrder(page, 45_201)
  const badge = content(page).getByText('冷氣清洗達人').first()
  await expect(badge).toBeVisible()
  // 21 pixels is the height of one line; a name that wraps would make the badge taller.
  expect((await badge.boundingBox())?.height).toBe(21)
})

test('the member chooses among the vendors that were found', async ({ page }) => {
  await openOrder(page, 45_201)
  await expect(content(page).getByText('媒合倒數')).toBeVisible()
  await content(page).getByRole('button', { name: '黃國彬' }).click()
  await expect(dialog(page, '黃國彬').getByText('技師評價')).toBeVisible()
  // Closes the vendor's sheet and must not leave the order.
  await page.goBack()
  await expect(dialog(page, '黃國彬')).toBeHidden()

  await content(page).getByRole('button', { name: '第2頁' }).click()
  await button(page, '點我換一批 (2)').click()
  await answer(page, '確定')
  await expect(content(page).getByText('游振宇')).toBeVisible()
  // The first choice is refused, which must leave the vendors available. The double click that
  // follows must then lead to one confirmed vendor and no error.
  await refuseOnce(page, '/AcceptOrderMatchResult')
  await button(page, '選擇此服務人員').first().click()
  await sees(page, '系統忙碌中，請稍後再嘗試')
  await button(page, '選擇此服務人員').first().dblclick()
  await expect(title(page, '服務人員已確認')).toBeVisible()
  await expect(content(page).getByText('媒合倒數')).toBeHidden()
})

test("an order opens although the vendors that were found can't be read, and then shows them", async ({ page }) => {
  // Kept in a constant because `unroute` needs the same pattern to take the fault away before the
  // retry.
  const fault = '**/Vendor/Info*'
  await page.route(fault, (route) => route.fulfill({ status: 500 }))
  await openOrder(page, 45_201)
  await expect(button(page, '取消訂單')).toBeVisible()
  await page.unroute(fault)
  await button(page, '再試一次').click()
  await expect(button(page, '選擇此服務人員').first()).toBeVisible()
  await expect(button(page, '再試一次')).toBeHidden()
})

// A sign for each direction: -2 puts the phone's clock 172,800,000 milliseconds behind, and 2 puts
// it as far ahead.
for (const [fault, days] of Object.entries({ slow: -2, fast: 2 }))
  test(`the member can choose as long as the host says on a phone whose clock is two days ${fault}`, async ({
    page,
  }) => {
    // Installed before the app starts, so the app never sees the right time. The countdown has to
    // rest on what the host says.
    await page.clock.install({ time: Date.now() + days * 86_400_000 })
    await openOrder(page, 45_201)
    // Asks for exactly two digits before the colon with something other than a digit in front, so
    // a remainder such as 2880:00 would not match.
    await expect(content(page).locator('.match-countdown')).toContainText(/\D\d\d:\d\d/)
    await expect(button(page, '選擇此服務人員').first()).toBeVisible()
  })

test('the vendor that the member looks at stays in front when the app returns, also without a network', async ({
  page,
}) => {
  await openOrder(page, 45_201)
  const second = content(page).getByRole('button', { name: '第2頁' })
  await second.click()
  await expect(second).toHaveAttribute('aria-current', 'true')
  await page.waitForTimeout(1000) // the app notices returns from a moment after its start
  // The first round refreshes the vendors normally; in the second one the request is cut off.
  // Neither may jump back to the first vendor.
  for (const isLost of [false, true]) {
    if (isLost) await page.route('**/OrderMatchResult*', (route) => route.abort())
    // Waits for the request and returns to the app side by side, since the request could otherwise
    // be sent before anyone listens.
    await Promise.all([page.waitForRequest('**/OrderMatchResult*'), returnToApp(page)])
    // Leaves time for the answer, or its failure, to reach the page. Checked at once, the old
    // state would pass even if it were about to be reset.
    await page.waitForTimeout(1000)
    await expect(second).toHaveAttribute('aria-current', 'true')
  }
})

test('a parcel is collected, and its steps can be followed', async ({ page }) => {
  await openOrder(page, 45_001)
  await button(page, '通知物流取件').click()
  await answer(page, '確定')
  // An intermediate state: the carrier is being told, and the dialog about the success follows
  // without another tap.
  await expect(content(page).getByText('正在通知物流')).toBeVisible()
  await expect(dialog(page, '通知物流成功')).toBeVisible()
  await answer(page, '確定')
  await expect(button(page, '通知物流取件')).toBeHidden()
  await button(page, '查看').click()
  await expect(dialog(page, '服務資訊').getByText('待取件')).toBeVisible()
})

test('a parcel order that another phone cancels is never reported as collected', async ({ page }) => {
  await openOrder(page, 45_001)
  await button(page, '通知物流取件').click()
  await answer(page, '確定')
  // The cancellation has to fall into this waiting time, when the page is still watching for the
  // carrier's answer.
  await expect(content(page).getByText('正在通知物流')).toBeVisible()
  await inApp(page, async () => {
    const { orderIntegrationCancelOrder } = await import('@/backend/endpoints/orders')
    await orderIntegrationCancelOrder({ OrderId: 45_001, Note: '不寄了' })
  })
  await expect(content(page).getByText('已取消').first()).toBeVisible()
  // Checked after the order shows as cancelled, so the end of the waiting has been handled and a
  // success message would be wrong.
  await expect(dialog(page, '通知物流成功')).toHaveCount(0)
})

test('the laundry is asked to collect the bag on a day', async ({ page }) => {
  await openOrder(page, 45_102)
  await expect(button(page, '取消訂單')).toBeVisible()
  await button(page, '送洗須知').click()
  await sees(page, '請在您的衣物袋寫下')
  await page.goBack()
  await button(page, '通知廠商取件').click()
  const popup = dialog(page, '通知廠商取件')
  // The last day on offer is refused with a message, and the popup stays open behind it so another
  // day can be picked.
  await popup.locator('.date-strip button:enabled').last().click()
  await popup.getByRole('button', { name: '確定' }).click()
  await answer(page, '確定')
  await sees(page, '取件時間錯誤')
  await answer(page, '確定')
  await popup.locator('.date-strip button:enabled').nth(1).click()
  await popup.getByRole('button', { name: '確定' }).click()
  await answer(page, '確定')
  await expect(dialog(page, '通知廠商成功！')).toBeVisible()
  await answer(page, '確定')
  await expect(popup).toBeHidden()
  // Once the laundry has been told, the order can be neither collected again nor cancelled.
  await expect(button(page, '通知廠商取件')).toBeHidden()
  await expect(button(page, '取消訂單')).toBeHidden()
})

test('an order is placed again with its old quantities and answers, and then gives way to the new one', async ({
  page,
}) => {
  await startAs(page, 'yijun', '/#/service/serviceOrderList/')
  await sees(page, '45501')
  // Two orders are opened after the list. When the new order is finished at the end, the member
  // must arrive at the list and not at one of these old pages.
  await openAddress(page, '/service/serviceOrderDetail/45502')
  await openAddress(page, '/service/serviceOrderDetail/45501')
  await button(page, '更多功能').click()
  await button(page, '再買一次').click()
  await expect(step(page).getByText('已選擇數量：2')).toBeVisible()
  await expect(step(page).getByRole('radio', { name: '有貓或狗' })).toBeChecked()
  await expect(step(page).getByRole('checkbox', { name: '廚房' })).toBeChecked()
  await expect(step(page).getByRole('textbox').last()).toHaveValue('貓咪會躲在臥室。')

  await agreeAndGoOn(page)
  await arriveAt(page, '期望服務日期')
  await next(page)
  await arriveAt(page, '訂購人資料')
  await payWith(page, '現金')
  await order(page)
  await dialog(page, '您的訂單已成立！').getByRole('button', { name: '查看訂單' }).click()
  await expect(site(page).getByText('訂單詳情')).toBeVisible()
  await button(page, '完成').click()
  await isOn(page, '我的訂單')
})

/**
 * The keys are the labels of the checkout's fields, so the same object serves to fill them in and
 * to check them later.
 */
const mother = { 姓名: '王媽媽', 電話: '0229601234', 詳細地址: '媽媽路 9 號' }

/** Ends on the page of the order. */
async function orderForMother(page: Page, person: string) {
  await startCheckout(page, 'checkOutCleaning', person)
  for (const [name, value] of Object.entries(mother)) await field(page, '服務位置', name).fill(value)
  // This member has to type an e-mail address for the invoice before the order can be placed.
  if (person === 'zhihao') await field(page, '發票類型', 'E-mail').fill('zhihao@example.com')
  await payWith(page, '現金')
  await order(page)
  await answer(page, '否')
  await dialog(page, '您的訂單已成立！').getByRole('button', { name: '查看訂單' }).click()
  await site(page).getByRole('link', { name: '在 App 查看訂單' }).click()
}

// The last value is what the address field holds in an order that is not a repetition: nothing, or
// the start of the member's own address.
for (const [person, book, own] of [
  ['zhihao', 'without a default address', ''],
  ['yijun', 'with one', /^文化路/],
] as const)
  test(`an order that is placed again goes to its recipient, for a member ${book}`, async ({ page }) => {
    await orderForMother(page, person)
    await button(page, '更多功能').click()
    await button(page, '再買一次').click()
    await addItem(page, '3 小時小坪數')
    await agreeAndGoOn(page)
    await arriveAt(page, '期望服務日期')
    await next(page)
    await arriveAt(page, '訂購人資料')
    // The recipient of the old order wins over the member's own data, with or without a default
    // address.
    for (const [name, value] of Object.entries(mother)) await expect(field(page, '服務位置', name)).toHaveValue(value)

    // Starts an unrelated checkout in the same session. The recipient of the repeated order must
    // not carry over into it.
    await openStep(page, 'serviceCheckout', 'checkOutCleaning')
    // Waits until the checkout is ready. For the member without an address, an empty field would
    // otherwise match before anything had been filled in.
    await expect(orderButton(page)).toBeEnabled()
    await expect(field(page, '服務位置', '詳細地址')).toHaveValue(own)
  })

test('an order that is placed again has the number of whoever is called by now', async ({ page }) => {
  async function buyAgain() {
    await button(page, '更多功能').click()
    await button(page, '再買一次').click()
    await arriveAt(page, '清潔方案')
    return draftOf(page)
  }
  await orderForMother(page, 'yijun')
  // Changes the address on the placed order to the first saved one. The repetition must take the
  // recipient from the order as it stands now, not as it was placed.
  await button(page, '更改').first().click()
  await dialog(page, '常用地址').getByRole('radio').first().check()
  await dialog(page, '常用地址').getByRole('button', { name: '確定' }).click()
  await answer(page, '確定')
  expect(await buyAgain()).toMatchObject({ formerReceiver: { Name: '林怡君', Phone: '0912345678' } })

  await openOrder(page, 47_010) // has a contact with two numbers
  expect(await buyAgain()).toMatchObject({ formerReceiver: { Name: '張志豪', Phone: '0912345679' } })
})

test('a parcel that is sent again goes to the same recipient', async ({ page }) => {
  await openOrder(page, 45_001)
  await expect(content(page)).toContainText(/收件人\s*林志明\s*0911222333\s*臺中市西區公益路 68 號 9 樓/)
  await button(page, '更多功能').click()
  await button(page, '再買一次').click()
  await page.getByRole('combobox', { name: '寄送包裹種類' }).click()
  await button(page, '文件').click()
  await agreeAndGoOn(page)
  await arriveAt(page, '配達資訊')
  await expect(page.getByRole('textbox', { name: '收件人姓名' })).toHaveValue('林志明')
  await expect(page.getByRole('textbox', { name: '收件人電話' })).toHaveValue('0911222333')
  // The old order has the address in one piece, while this form splits it: the region goes into
  // the list along with its postcode, and the rest into the text field. The checkout joins them
  // again.
  await expect(page.getByRole('combobox', { name: '收件人地址' })).toHaveText('403 臺中市 西區')
  await expect(page.getByPlaceholder('請輸入鄉里名稱')).toHaveValue('公益路 68 號 9 樓')
  await next(page)
  await arriveAt(page, '訂購人資料')
  await expect(step(page).getByText('臺中市西區公益路 68 號 9 樓')).toBeVisible()
})

test('serial numbers are shown one by one, and copied, also after a failure', async ({ page, context }) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  // The plural with a query is the list, whereas the pattern below with a digit matches a single
  // number. The two can thus fail independently.
  const isList = /\/SerialNumbers\?/
  await refuse(page, isList, { code: 500_001 })
  await openOrder(page, 45_301)
  await expect(content(page).getByText('序號資訊')).toBeVisible()
  await page.unroute(isList)
  await button(page, '再試一次').click()
  // The first attempt to show a number fails and the message is dismissed. The button must still
  // be there to try again.
  await refuseOnce(page, /\/SerialNumber\/\d/)
  await button(page, '顯示').first().click()
  await answer(page, '取消')
  await button(page, '顯示').first().click()
  await button(page, '複製').first().click()
  await sees(page, '複製成功')
  expect(await page.evaluate(() => navigator.clipboard.readText())).toMatch(/^FRUIT-\d+-\d+$/)
})

test('after a rating, the member is asked whether they would recommend the service', async ({ page, context }) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await startAs(page, 'yijun')
  // The order page is opened from inside the app, so the start has to be over first.
  await page.locator('.builder-splash').waitFor({ state: 'detached' })
  await inApp(page, async () => {
    ;(await import('@/backend/store/appStore')).useAppStore().checkIsNPSPopupOpen = 46_102
    // The flag set just before holds the number of this same order and makes the page ask the
    // question. `void` leaves the navigation to run without waiting for it.
    void (await import('@/shell/router/views')).openPage('serviceOrderDetail', { orderId: 46_102 })
  })
  const question = dialog(page, '您有多願意跟其他人推薦這次的服務？')
  await expect(question.getByRole('button', { name: '送出' })).toBeDisabled()
  await question.getByRole('radio', { name: '9' }).click()
  await refuseOnce(page, '/UpdateOrderNpsScore')
  await question.getByRole('button', { name: '送出' }).click()
  await answer(page, '取消')
  // Sends again without picking a score, so the choice must have survived the refusal.
  await question.getByRole('button', { name: '送出' }).click()
  await expect(title(page, '您已獲得 50 點 Mobbo幣！')).toBeVisible()
  await button(page, '分享我的推薦碼！').click()
  await sees(page, '複製成功')
})

test('an order that was withdrawn at the cashier is not reported as a failed card', async ({ page }) => {
  await openOrder(page, 45_501)
  await button(page, '前往付款').click()
  // Skips the saved cards and leads to the cashier, where the order is then withdrawn. The message
  // must speak of a changed or cancelled order, since no card has failed.
  await dialog(page, '信用卡付款').getByRole('radio', { name: '使用其他信用卡' }).check()
  await dialog(page, '信用卡付款').getByRole('button', { name: '確認' }).click()
  await onSite(page, '讓訂單不能再付款').click()
  await sees(page, '您的此訂單金額可能有異動或已取消')
})

test('a partner store plan is shown once it is active', async ({ page }) => {
  await openOrder(page, 45_506)
  await payWithCard(page)
  await onSite(page, '送出').click()
  const popup = dialog(page, '特約商店')
  // The plan becomes active some time after the payment, so the popup gets up to 15 seconds to
  // appear.
  await expect(popup.getByText('方案期間')).toBeVisible({ timeout: 15_000 })
  await popup.getByRole('button', { name: '訂單詳情' }).click()
  await expect(button(page, '前往付款')).toBeHidden()
})
