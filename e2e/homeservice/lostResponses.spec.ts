/*
 * Tests what the app says and shows when the server may have done the work but its answer doesn't
 * arrive. The loss is arranged right before the action it is meant for, so that the requests that
 * prepare it still succeed. It takes three forms: a lost response, a host that fails after the
 * work, and a network that goes away until the test brings it back. The tests then look at the
 * message and at the state that is read afterwards. Where a repeat would charge or order twice,
 * they count the calls or the stored orders.
 */
import { expect, type Page } from '@playwright/test'
import { calls, failAfterwards, goBack, inApp, loseNetwork, loseResponse, startAs } from '../app.ts'
import { answer, isOn, sees } from '../settings/steps.ts'
import { test } from '../test.ts'
import { order, orderAndPay, orders, site } from './checkoutSteps.ts'
import { button, dialog, startCheckout, step } from './orderSteps.ts'

const content = (page: Page) => page.locator('.page-current')
/**
 * Hidden headings count too, so a section can still be found while a dialog lies over the page and
 * takes it out of the accessible tree.
 */
const section = (page: Page, name: string) =>
  content(page).locator('.order-section', { has: page.getByRole('heading', { name, includeHidden: true }) })
const openOrder = (page: Page, id: number) => startAs(page, 'yijun', `/#/service/serviceOrderDetail/${id}`)

test('a changed address and invoice count as changed although the response is lost', async ({ page }) => {
  await openOrder(page, 46_151)
  await section(page, '訂購資訊').getByRole('button', { name: '更改' }).click()
  // Set after the dialog has been opened, so only the saving loses its response.
  await loseResponse(page, '/UpdateOrderAddressByConsumer')
  await dialog(page, '常用地址').getByRole('radio').first().check()
  await dialog(page, '常用地址').getByRole('button', { name: '確定' }).click()
  await sees(page, '您的訂單資訊已更改完成')
  await answer(page, '確定')

  await section(page, '發票').getByRole('button', { name: '更改' }).last().click()
  const invoice = dialog(page, '發票開立')
  await invoice.getByRole('combobox').click()
  await page.getByRole('radio', { name: '個人電子發票' }).check()
  await answer(page, '選擇')
  await invoice.getByRole('textbox', { name: 'E-mail' }).fill('home@example.com')
  await loseResponse(page, '/UpdateOrderInvoiceByConsumer')
  await invoice.getByRole('button', { name: '確定' }).click()
  await sees(page, '您的訂單資訊已更改完成')
  await answer(page, '確定')
  // The new address must show on the order itself; the message alone would not tell whether the
  // change was kept.
  await expect(section(page, '發票')).toContainText('home@example.com')
})

test('the photo editor leaves alone what another phone adds meanwhile', async ({ page }) => {
  await openOrder(page, 46_151)
  await expect(section(page, '上傳照片').getByRole('img')).toHaveCount(2)
  await section(page, '上傳照片').getByRole('button', { name: '更改' }).click()
  const photos = dialog(page, '上傳照片')
  await expect(photos.getByRole('img')).toHaveCount(2)
  // Plays the other phone: it calls the endpoint directly, so the open editor learns nothing of
  // the third photo.
  await inApp(page, async () => {
    const { orderUpdateOrderImgByConsumer } = await import('@/backend/endpoints/orders')
    await orderUpdateOrderImgByConsumer({ Order_id: 46_151, Uris: ['/static/img/wombix/wombix-thank@2x.png'] })
  })
  const push = { additionalData: { FeatureName: 'serviceOrderDetail', Details: { orderId: '46151' } } }
  const sendPush = async () => (await (await page.request.post('/sandbox/pushes', { data: push })).json()) as object
  // Sends the push again until the sandbox reports one app that it reached, as a push sent too
  // early would leave the page unaware of the new photo.
  await expect.poll(sendPush).toEqual({ apps: 1 })
  await expect(section(page, '上傳照片').getByRole('img', { includeHidden: true })).toHaveCount(3)
  // The page behind now has three photos, but the user has changed nothing in the editor, so there
  // is nothing to confirm yet.
  await expect(photos.getByRole('button', { name: '確定' })).toBeDisabled()
  await photos.getByRole('button', { name: '刪除 照片1' }).click()
  await photos.getByRole('button', { name: '確定' }).click()
  await sees(page, '您的訂單資訊已更改完成')
  await answer(page, '確定')
  // Two photos, one added elsewhere and one deleted here, make two. Had the editor saved its own
  // list over the order's, one would be left.
  await expect(section(page, '上傳照片').getByRole('img')).toHaveCount(2)
})

test('a photo that two phones delete takes no other one with it', async ({ page }) => {
  await openOrder(page, 46_151)
  await section(page, '上傳照片').getByRole('button', { name: '更改' }).click()
  const photos = dialog(page, '上傳照片')
  await photos.getByRole('button', { name: '刪除 照片1' }).click()
  // The other phone deletes the first photo after it has been marked here but before this phone
  // confirms, so the confirmation asks for a photo that is already gone.
  await inApp(page, async () => {
    const { orderDeleteOrderImgByConsumer, orderGetOrderDetailsInfo } = await import('@/backend/endpoints/orders')
    const { Data } = await orderGetOrderDetailsInfo({ orderId: '46151' })
    const [first] = Data?.OrderUploadPicture?.ImgInfo ?? []
    await orderDeleteOrderImgByConsumer({ OrderId: '46151', Ids: first ? [first.Id] : [] })
  })
  await photos.getByRole('button', { name: '確定' }).click()
  await sees(page, '您的訂單資訊已更改完成')
  await answer(page, '確定')
  // Two less the one that both deleted. A deletion by position would have taken the next photo as
  // well and left none.
  await expect(section(page, '上傳照片').getByRole('img')).toHaveCount(1)
})

// Both rows have the same shape, a function of page and path, so the test body runs unchanged for
// either kind of interruption.
for (const [fault, interrupt] of [
  ['the response is lost', loseResponse],
  ['the host fails afterwards', (page: Page, path: string) => failAfterwards(page, path, 500)],
] as const)
  test(`the laundry and the carrier have got the request, and the order shows it, though ${fault}`, async ({
    page,
  }) => {
    await openOrder(page, 45_102)
    await button(page, '通知廠商取件').click()
    const popup = dialog(page, '通知廠商取件')
    await popup.locator('.date-strip button:enabled').nth(1).click()
    await interrupt(page, '/NoticeSupplier')
    await popup.getByRole('button', { name: '確定' }).click()
    await answer(page, '確定')
    await sees(page, '廠商可能已經收到通知')
    // The popup must have closed while the warning is still open, so answering the warning doesn't
    // lead back to a form that could be sent again.
    await expect(popup).toBeHidden()
    await answer(page, '確定')
    await expect(button(page, '通知廠商取件')).toBeHidden()

    await openOrder(page, 45_001)
    await button(page, '通知物流取件').click()
    await interrupt(page, '/KTJPickUpRequest*')
    await answer(page, '確定')
    await sees(page, '物流可能已經收到通知')
    await answer(page, '確定')
    await expect(content(page).getByText(/正在通知物流|待取件/)).toBeVisible()
    // The new state is awaited first. Without that wait, finding no failure dialog would pass
    // before the order had been read again.
    await expect(dialog(page, '通知物流失敗')).toHaveCount(0)
    await expect(dialog(page, '通知物流成功')).toBeVisible()
  })

test('a rating is shown in the list of orders', async ({ page }) => {
  await startAs(page, 'yijun', '/#/service/serviceOrderList/3')
  // A locator is looked up anew on each use, so the same card serves for the check after going
  // back to the list.
  const card = page.locator('.order-card:visible', { hasText: '46101' })
  await card.getByRole('button', { name: '評價' }).click()
  await isOn(page, '滿意度評價')
  // Counted from zero, so this is the fifth choice, which the list later shows as a 5.
  await content(page).getByRole('radio').nth(4).check()
  await page.getByPlaceholder('留一些評論').fill('謝謝！')
  await button(page, '下一步').click()
  await dialog(page, '選擇評價照片')
    .getByRole('button', { name: /^送出|^略過/ })
    .click()
  // Set just before the last step, since the pages and the photo dialog on the way there need
  // their answers.
  await loseResponse(page, '/SetOrderScoreByTagAndPicture')
  await button(page, '送出評價').click()
  await isOn(page, '訂單詳情')
  await answer(page, '我知道了')
  await expect(button(page, '我的評價')).toBeVisible()
  await goBack(page)
  await expect(card).toContainText('您的評價 5')
})

test('a saved card that may have been charged is not charged again at the cashier', async ({ page }) => {
  await startCheckout(page, 'checkOutCleaning')
  await loseResponse(page, '/PaymentByCardToken')
  await orderAndPay(page)
  await sees(page, '可能已經扣款')
  await answer(page, '確定')
  await expect(site(page).getByText('未付款').first()).toBeVisible()
  // The cashier opens and shows the order as unpaid, yet the saved card has been charged through a
  // single call, without a second try.
  expect(await calls(page, '/v2/Order/PaymentByCardToken')).toHaveLength(1)
})

test('a consultation is found, by the platform or among the orders', async ({ page }) => {
  await startCheckout(page, 'checkOutQuestion')
  await step(page).getByRole('checkbox', { name: '電話' }).check()
  await step(page).getByRole('checkbox', { name: '晚上' }).check()
  await loseResponse(page, '/SetPlatformConsultation')
  await order(page)
  await sees(page, '我們已收到您的諮詢單')

  // This consultation is placed as an order, so it's looked for among the orders, while the first
  // one above is found through the platform.
  await startCheckout(page, 'checkOutPainting', 'jiahao')
  await loseResponse(page, '/SetOrder')
  await order(page)
  await answer(page, '查看訂單')
  await isOn(page, '我的諮詢單')
  await expect(content(page).getByText('室內油漆').first()).toBeVisible()
})

test('a favourite shows as one, and accepted staff on the order', async ({ page }) => {
  await startAs(page, 'yijun', '/#/service/serviceIntro/301')
  await expect(button(page, '點我預約')).toBeVisible()
  await loseResponse(page, '/UpdateAccountFavoriteService')
  await button(page, '加入收藏').click()
  await expect(button(page, '取消收藏')).toBeVisible()

  await openOrder(page, 45_201)
  await loseResponse(page, '/AcceptOrderMatchResult')
  await button(page, '選擇此服務人員').first().click()
  // The message leaves the result open. The heading below comes from the order as it's read
  // afterwards, and that settles it.
  await sees(page, '無法確認是否成功')
  await answer(page, '確定')
  await expect(page.getByRole('heading', { name: '服務人員已確認' })).toBeVisible()
})

test('an order shows what was done while the warning was read, or without a network', async ({ page, context }) => {
  await openOrder(page, 45_503)
  await button(page, '取消訂單').click()
  await page.getByRole('dialog').getByRole('radio').first().check()
  let cancel = () => Promise.resolve()
  // Copies the request and then drops it, so the server knows nothing of the cancellation until
  // `cancel` sends the copy. Requests made through `page.request` don't pass the page's routes, so
  // the copy isn't caught here again.
  await page.route('**/IntegrationCancelOrder', async (route) => {
    const request = route.request()
    const copy = { method: request.method(), headers: await request.allHeaders(), data: request.postData() ?? '' }
    cancel = async () => expect(await page.request.fetch(request.url(), copy)).toBeOK()
    await route.abort()
  })
  // Registered before the tap, or a quick reading could be missed.
  const isReadAgain = page.waitForResponse('**/GetIntegrationOrderWriteoff*')
  await page.getByRole('dialog').getByRole('button', { name: '確定' }).click()
  await sees(page, '無法確認是否成功')
  await isReadAgain
  // The app has already read the order once and found it not cancelled. The cancellation arrives
  // after that, while the warning is open, so the order must be read again once the warning is
  // answered.
  await cancel()
  await answer(page, '確定')
  await expect(section(page, '已取消')).toBeVisible()

  await openOrder(page, 45_001)
  await button(page, '通知物流取件').click()
  await loseNetwork(page, '/KTJPickUpRequest*')
  await answer(page, '確定')
  await sees(page, '物流可能已經收到通知')
  await answer(page, '確定')
  // The network returns after the warning has been answered, so the order has to catch up by
  // itself, without being opened anew.
  await context.setOffline(false)
  await expect(content(page).getByText(/正在通知物流|待取件/)).toBeVisible()
  await expect(button(page, '通知物流取件')).toBeHidden()
})

test('a consultation that could not be looked for may have been sent, and is not sent twice', async ({
  page,
  context,
}) => {
  await startCheckout(page, 'checkOutQuestion')
  await step(page).getByRole('checkbox', { name: '電話' }).check()
  await step(page).getByRole('checkbox', { name: '晚上' }).check()
  await loseNetwork(page, '/SetPlatformConsultation')
  await order(page)
  await sees(page, '諮詢單可能已經送出')
  // The network is back before the second attempt, so the app can now find the earlier
  // consultation. It must offer that chat room instead of sending another one.
  await context.setOffline(false)
  await answer(page, '確定')
  await order(page)
  await sees(page, '是否前往聊天室')
})

test('a quotation that has been answered says so, instead of a failure', async ({ page }) => {
  await startAs(page, 'yijun', '/#/service/serviceOrderQuotationDetail/46001')
  await loseResponse(page, '/Accept')
  await button(page, '確認預約').click()
  // The acceptance did reach the server, so going back must end in a message that the quotation is
  // confirmed and not in one about a failure.
  await answer(page, '返回')
  await sees(page, '報價資訊已確認')
})

test('an address that was saved without a response does not hold up the order', async ({ page }) => {
  await startCheckout(page, 'checkOutCleaning')
  await step(page).getByRole('textbox', { name: '詳細地址' }).fill('新路 1 號')
  // The loss concerns the saving of the address alone. The order that waits for it must still go
  // through, without a second tap.
  await loseResponse(page, '/RegisterAddress')
  await order(page)
  await answer(page, '是')
  await sees(page, '您的訂單已成立')
})

// A host can fail behind a 200 as well, so the status by itself must not decide whether the result
// is certain.
for (const status of [500, 200])
  test(`an order and a payment may count although their host has failed: HTTP ${status}`, async ({ page }) => {
    await startCheckout(page, 'checkOutCleaning')
    await failAfterwards(page, '/SetOrder', status)
    await order(page)
    await dialog(page, '無法確認是否成功').getByRole('button', { name: '返回' }).click()
    // The first attempt was stored although it looked failed. The second one must warn about that,
    // and cancelling it leaves a single order.
    await order(page)
    await sees(page, '上一次可能已經成功')
    await answer(page, '取消')
    expect(await orders(page)).toHaveLength(1)

    await openOrder(page, 45_503)
    await failAfterwards(page, '/AppPayment', status)
    await button(page, '前往付款').click()
    await button(page, /4242/).click()
    await sees(page, '可能已經扣款')
    // Checked after the warning has shown, as a message that the payment is unfinished would
    // contradict it and invite paying again.
    await expect(page.getByText('付款未完成')).toHaveCount(0)
  })
