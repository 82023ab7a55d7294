/*
 * Checks that an order, a payment, a quotation or an invoice goes through only on the terms that
 * the member has seen. The tests follow one pattern: wait until the old value is on the screen,
 * change the host's records with act, a call from inside the app or a rewritten answer, then tap
 * and expect a question or a message. Cancelling must leave nothing ordered, charged or
 * overwritten, and agreeing goes on with the new value. The wait for the old value matters, as
 * otherwise the page might load the new one and have nothing to ask.
 */
import { expect, type Page } from '@playwright/test'
import { act, calls, inApp, returnToApp, startAs } from '../app.ts'
import { answer, sees } from '../settings/steps.ts'
import { test } from '../test.ts'
import { field, order, orders, payWith, pickHousehold, site, total as orderTotal } from './checkoutSteps.ts'
import { button, dialog, startCheckout, step } from './orderSteps.ts'

// Somebody else changes the host's records after they were shown. What is on the screen at the tap counts.

const total = (page: Page) => page.locator('.page-current .footer-bar strong')

/** Another phone of the family pays the order. */
const payElsewhere = (page: Page, OrderId: string) =>
  inApp(
    page,
    async (OrderId) => {
      // The modules are imported inside the callback because it runs in the app, where these paths
      // resolve. The steps depend on each other: orderPaySend comes before the request whose
      // HashCode the payment needs, and Prime carries the cost just read, so a cost of 5200 gives
      // prime-accepted:5200.
      const { orderAppPayment, orderGetOrderPaySend, orderPaySend } = await import('@/backend/endpoints/orderPayments')
      const { orderGetOrderDetailsInfo } = await import('@/backend/endpoints/orders')
      const detail = await orderGetOrderDetailsInfo({ orderId: OrderId })
      await orderPaySend({ OrderId })
      const [request] = (await orderGetOrderPaySend({ OrderId })).Data ?? []
      const Prime = `prime-accepted:${detail.Data?.CustomerOrders.cost}`
      await orderAppPayment({ HashCode: request?.HashCode ?? '', Prime })
    },
    OrderId,
  )

test('a new quotation is accepted only after a question with both totals', async ({ page }) => {
  await startAs(page, 'yijun', '/#/service/serviceOrderQuotationDetail/46001')
  await expect(total(page)).toHaveText('$2,740')
  // In these tests a new quotation doubles the total and adds 100: 2,740 becomes 5,580, and that
  // becomes 11,260.
  await act(page, 'quoteAgain', { order: '46001' })
  await button(page, '確認預約').click()
  await sees(page, '訂單總額 原本 $2,740 現在 $5,580')
  await answer(page, '取消')
  // Cancelling refuses the acceptance, not the news. The page now shows the new total, which is
  // the "before" of the next question.
  await expect(total(page)).toHaveText('$5,580')
  await act(page, 'quoteAgain', { order: '46001' })
  await page.waitForTimeout(1000) // a tap right after the last answer is ignored
  await button(page, '確認預約').click()
  await sees(page, '訂單總額 原本 $5,580 現在 $11,260')
  await answer(page, '確定')
  await expect(page.locator('.page-current').getByText('$11,260').first()).toBeVisible()
})

test('a dearer quotation is told, and accepted only after a question, also if points cover all of it', async ({
  page,
}) => {
  const accepted: string[] = []
  // Gathers the attempts to accept, so that the end of the test can show that neither the answer
  // to the news nor the cancelled question sent one.
  page.on('request', (request) => request.url().endsWith('/Accept') && accepted.push(request.url()))
  await page.route('**/CanUseBonus?*', async (route) => {
    const response = await route.fetch()
    const answer = (await response.json()) as { Data: object }
    // The points that may be used are set to the amount that the app asks about: 2740 for an order
    // of 2740, which leaves $0 to pay. The total is then $0 before and after a new quotation, so
    // the question has to compare the points instead.
    const CanUseBonusAmount = Number(new URL(route.request().url()).searchParams.get('OrderAmount'))
    await route.fulfill({ response, json: { ...answer, Data: { ...answer.Data, CanUseBonusAmount } } })
  })
  await startAs(page, 'yijun', '/#/service/serviceOrderQuotationDetail/46001')
  await expect(total(page)).toHaveText('$2,740')
  await page.getByRole('switch').check()
  await expect(total(page)).toHaveText('$0')
  await act(page, 'quoteAgain', { order: '46001' })
  await returnToApp(page)
  await sees(page, 'Mobbo幣 原本 $2,740 現在 $5,580')
  await answer(page, '確定')
  // This time the app isn't left and entered again, so the change comes to light only at the tap.
  await act(page, 'quoteAgain', { order: '46001' })
  await button(page, '確認預約').click()
  await sees(page, 'Mobbo幣 原本 $5,580 現在 $11,260')
  await answer(page, '取消')
  expect(accepted).toEqual([])
})

test('a quotation that has changed while the app was away is shown, and told', async ({ page }) => {
  await startAs(page, 'yijun', '/#/service/serviceOrderQuotationDetail/46001')
  await expect(total(page)).toHaveText('$2,740')
  // The note is typed before the quotation is loaded again and must survive that.
  await page.getByRole('textbox', { name: '備註' }).fill('請走後門')
  await act(page, 'quoteAgain', { order: '46001' })
  await returnToApp(page)
  await sees(page, '訂單總額 原本 $2,740 現在 $5,580')
  await answer(page, '確定')
  await expect(total(page)).toHaveText('$5,580')
  await expect(page.getByRole('textbox', { name: '備註' })).toHaveValue('請走後門')
})

test('a quotation whose points were spent on another phone is accepted only after a question, but rejected at once', async ({
  page,
}) => {
  // Buying a ticket uses up points of the same member, so fewer are left to lower the total of the
  // quotation.
  const spendPoints = () =>
    inApp(page, async () => {
      const { bonusBuyTicket } = await import('@/backend/endpoints/bonus')
      await bonusBuyTicket({ ExchangeId: 31, Quantity: 1 })
    })
  await startAs(page, 'yijun', '/#/service/serviceOrderQuotationDetail/46001')
  await expect(total(page)).toHaveText('$2,740')
  await page.getByRole('switch').check()
  // Reading the total before the points are taken off would give the full price as the old amount.
  await expect(total(page)).not.toHaveText('$2,740')
  const before = await total(page).innerText()
  await spendPoints()
  await button(page, '確認預約').click()
  await sees(page, `訂單總額 原本 ${before} 現在 $`)
  await answer(page, '取消')
  await expect(total(page)).not.toHaveText(before)
  await expect(button(page, '確認預約')).toBeEnabled()
  // Points are spent again, so the total on the screen is out of date once more. A rejection costs
  // nothing, so no question about totals may come before the one for the reason.
  await spendPoints()
  await button(page, '不接受報價').click()
  await page.waitForTimeout(500) // a quicker second answer counts as a double tap
  await dialog(page, '請輸入不接受報價原因(非必填)').getByRole('button', { name: '確定' }).click()
  await sees(page, '已不接受報價')
})

test('the card sheet names the amount, and a higher one is charged only after a question', async ({ page }) => {
  await startAs(page, 'yijun', '/#/service/serviceOrderDetail/45501')
  const sheet = dialog(page, '信用卡付款')
  const pay = button(page, '前往付款')
  await pay.click()
  // The amount is read from the sheet, not written down here, and must return in the question as
  // the old one.
  const [before = ''] = (await sheet.getByText(/^\$/).innerText()).match(/\$.*/) ?? []
  await act(page, 'raiseOrder', { order: '45501', by: '3000' })
  await sheet.getByRole('button', { name: '確認' }).click()
  await sees(page, `付款金額 原本 ${before} 現在 $`)
  await answer(page, '取消')
  await expect(sheet).toBeHidden()
  expect(await calls(page, '/v2/Order/PaymentByCardToken')).toEqual([])

  // The order gets dearer again while the sheet is closed, so the question comes at 前往付款, before
  // the sheet opens. The sheet then names the amount agreed to, and the final message must repeat
  // it.
  await act(page, 'raiseOrder', { order: '45501', by: '3000' })
  await pay.click()
  await answer(page, '確定')
  const after = await sheet.getByText(/^\$/).innerText()
  await sheet.getByRole('button', { name: '確認' }).click()
  await site(page).getByLabel('簡訊密碼').fill('123456')
  await site(page).getByRole('button', { name: '送出' }).click()
  await sees(page, `付款金額 ${after}`)
})

test('what changes behind the Google Pay sheet is neither charged nor called a fault of the card', async ({ page }) => {
  await startAs(page, 'yijun', '/#/service/serviceOrderDetail/45503')
  await button(page, '前往付款').click()
  await expect(button(page, /4242/)).toBeVisible()
  // The sheet is already open with the old amount. The tap on the card must lead to a question,
  // 2,200 + 3,000 = 5,200, and not to a charge or a complaint about the card.
  await act(page, 'raiseOrder', { order: '45503', by: '3000' })
  await button(page, /4242/).click()
  await sees(page, '付款金額 原本 $2,200 現在 $5,200')
  await answer(page, '確定')
  await expect(dialog(page, 'Google Pay $5200')).toBeVisible()
  // The second change hits the sheet that was opened again with $5200. Now nothing is left to pay,
  // so the app says that instead of asking about an amount.
  await payElsewhere(page, '45503')
  await button(page, /4242/).click()
  await sees(page, '這筆款項目前不需要付款')
  await answer(page, '確定')
  await expect(button(page, '前往付款')).toHaveCount(0)
})

// One test for each way to pay. Inside the loop, order is the number of the order and hides the
// imported step of the same name.
for (const [way, order] of [
  ['by card', '45501'],
  ['with the wallet', '45502'],
] as const)
  test(`an order that was paid on another phone isn't paid ${way}, and the member learns why`, async ({ page }) => {
    await startAs(page, 'yijun', `/#/service/serviceOrderDetail/${order}`)
    // The page must have loaded the order as unpaid before it is paid elsewhere, or the button
    // would never be there to tap.
    await expect(button(page, '前往付款')).toBeVisible()
    await payElsewhere(page, order)
    await button(page, '前往付款').click()
    await sees(page, '這筆款項目前不需要付款')
    await answer(page, '確定')
    await expect(button(page, '前往付款')).toHaveCount(0)
  })

test("an invoice that was changed on another phone isn't undone without a question", async ({ page }) => {
  // After the change the pages are loaded again, so the section behind the open editor shows the
  // other phone's address while the editor stays open.
  const changeInvoice = (mail: string) =>
    inApp(
      page,
      async (mail) => {
        const { orderUpdateOrderInvoiceByConsumer } = await import('@/backend/endpoints/orders')
        const { reloadPages } = await import('@/shell/page/useLoad')
        const theirs = { invoice_mark_id: 1, carrier_type_id: 2, carrier_id: mail }
        await orderUpdateOrderInvoiceByConsumer({ order_id: '46151', ...theirs })
        reloadPages()
      },
      mail,
    )
  await startAs(page, 'yijun', '/#/service/serviceOrderDetail/46151')
  // The heading is looked up with includeHidden because the open editor takes the page behind it
  // out of the accessibility tree, and the section is still checked then.
  const section = page.locator('.order-section', {
    has: page.getByRole('heading', { name: '發票', includeHidden: true }),
  })
  await section.getByRole('button', { name: '更改' }).last().click()
  const editor = dialog(page, '發票開立')
  await changeInvoice('earlier@example.com')
  await expect(section).toContainText('earlier@example.com')
  // The member hasn't changed anything yet, so there is nothing to confirm, even though the record
  // behind the editor has changed.
  await expect(editor.getByRole('button', { name: '確定' })).toBeDisabled()
  await editor.getByRole('combobox').click()
  await page.getByRole('radio', { name: '個人電子發票' }).check()
  await answer(page, '選擇')
  await editor.getByRole('textbox', { name: 'E-mail' }).fill('mine@example.com')
  // Now the member's own address is typed in, and the record changes once more. Confirming would
  // overwrite the newer address, so the question names it. Cancelling keeps what was typed, and
  // the next attempt asks again.
  await changeInvoice('theirs@example.com')
  await editor.getByRole('button', { name: '確定' }).click()
  await sees(page, '現在 theirs@example.com')
  await answer(page, '取消')
  await expect(editor.getByRole('textbox', { name: 'E-mail' })).toHaveValue('mine@example.com')
  await editor.getByRole('button', { name: '確定' }).click()
  await answer(page, '確定')
  await sees(page, '您的訂單資訊已更改完成')
  await answer(page, '確定')
  await expect(section).toContainText('mine@example.com')
})

/** From now on, the host's answers at this address say something else. */
const changeAnswers = (page: Page, address: string, from: string | RegExp, to: string) =>
  page.route(`**${address}*`, async (route) => {
    // The host's real answer is fetched and only the matching text is replaced; status and headers
    // stay as they were. A pattern given as from needs the g flag, as replaceAll throws without
    // it.
    const response = await route.fetch()
    await route.fulfill({ response, body: (await response.text()).replaceAll(from, to) })
  })

async function chooseContactByPhone(page: Page) {
  await pickHousehold(page, /晴川苑.*12/, /文化路/)
  await step(page)
    .getByRole('checkbox', { name: /我不想要寄放包裹/ })
    .check()
}

// Each entry makes one test, with totals holding the sum before and after. The lookbehind in from
// leaves the key alone and replaces just the number: a Price of 50 becomes 300, so $310 rises by
// 250 to $560.
for (const { change, sample, prepare, address, from, to, totals } of [
  {
    change: 'a promotion takes off less',
    sample: 'checkOutAirConditioners',
    address: '/GetPromotionDataByServiceId',
    from: /(?<="DiscountAmount":)\d+/g,
    to: '1',
    totals: ['$3,700', '$4,098'],
  },
  {
    change: 'the fee for meeting the courier has risen',
    sample: 'checkOutParcels',
    prepare: chooseContactByPhone,
    address: '/Consumer/GetCommunityInfo',
    from: /(?<="Price":)50/g,
    to: '300',
    totals: ['$310', '$560'],
  },
  {
    change: 'its discount code takes off less',
    sample: 'checkOutWithCode',
    address: '/GetIntegrateDiscountCode',
    from: /(?<="DiscountAmount":)\d+/g,
    to: '1',
    totals: ['$2,656', '$3,159'],
  },
])
  test(`an order is placed only after a question with both totals when ${change}`, async ({ page }) => {
    await startCheckout(page, sample)
    // Only the parcels need this: the fee is part of the total once a household is picked and the
    // box against leaving parcels is ticked.
    await prepare?.(page)
    await expect(orderTotal(page)).toHaveText(totals[0] ?? '')
    // The answers change only after the old total is on the screen, so the difference is first met
    // when the order is placed.
    await changeAnswers(page, address, from, to)
    await order(page)
    await sees(page, `原本 ${totals[0]} 現在 ${totals[1]}`)
    await answer(page, '取消')
    expect(await orders(page)).toEqual([])
  })

test('a price that rises behind the question about a coupon is ordered only after another question', async ({
  page,
}) => {
  await startCheckout(page, 'checkOutAirConditioners')
  await expect(orderTotal(page)).toHaveText('$3,700')
  await button(page, '移除優惠券').click()
  await expect(orderTotal(page)).toHaveText('$4,000')
  await order(page)
  await expect(dialog(page, '優惠券未使用')).toBeVisible()
  // The price changes while the question about the coupon is open. The answer to that question was
  // given for $4,000, so it can't stand for $4,020 as well.
  await act(page, 'reviseProducts')
  await answer(page, '暫時不用')
  await sees(page, '原本 $4,000 現在 $4,020')
  await answer(page, '確定')
  await expect(dialog(page, '您的訂單已成立！')).toBeVisible()
  expect(await orders(page)).toEqual([expect.stringContaining('$4020 未付款')])
})

test('a new order that becomes dearer before it is paid is charged at the amount that the buyer agrees to', async ({
  page,
}) => {
  await startCheckout(page, 'checkOutCleaning')
  await payWith(page, 'Google Pay')
  // Waiting starts before the order is placed, so the response can't be missed. It holds the
  // number of the new order, which raiseOrder needs to turn 3,160 into 3,460.
  const created = page.waitForResponse('**/Order/SetOrder')
  await order(page)
  const { Data } = (await (await created).json()) as { Data: { orders: { order_id: number } } }
  await expect(button(page, '前往付款')).toBeVisible()
  await act(page, 'raiseOrder', { order: String(Data.orders.order_id), by: '300' })
  await button(page, '前往付款').click()
  await sees(page, '原本 $3,160 現在 $3,460')
  await answer(page, '確定')
  await dialog(page, 'Google Pay $3460').getByRole('button', { name: 'Visa •••• 4242' }).click()
  await sees(page, '付款成功')
  expect(await orders(page)).toEqual([expect.stringContaining('$3460 已付款')])
})

test("an order under another name saves the name, and leaves another phone's changes to the profile alone", async ({
  page,
}) => {
  await startCheckout(page, 'checkOutCleaning')
  await field(page, '訂購人資料', '姓名').fill('林小君')
  await inApp(page, async () => {
    const accounts = await import('@/backend/endpoints/memberAccounts')
    const onAnotherPhone = { userName: '林怡君', birthday: '1990-05-06', gender: 'other' }
    await accounts.serviceAccountSetUpdateServiceAccountTransferEndByAccountData(onAnotherPhone)
  })
  // The other phone's change above goes to the same address. Waiting only from here on makes sure
  // that the request caught is the one that the order sends.
  const saved = page.waitForRequest('**/UpdateServiceAccountTransferEndByAccountData')
  await order(page)
  const profile = (await saved).postDataJSON() as { birthday: string }
  // The request carries the name typed at the checkout, but the gender and birthday from the other
  // phone. Older values from this screen would undo that change.
  expect(profile).toMatchObject({ userName: '林小君', gender: 'other' })
  expect(profile.birthday).toContain('1990-05-06')
})
