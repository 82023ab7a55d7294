/*
 * Takes purchases through the checkout up to the placed order, as a guest or a member, for goods,
 * services, laundry and consultations. A test opens the checkout with a sample, fills what is
 * missing, and often changes prices, promotions or answers on the backend before it calls order,
 * so that the page works with outdated data. Dialogs then have to be answered in the sequence in
 * which they appear. At the end the success dialog, the storefront or the list from orders shows
 * what was really placed, and an empty list shows that nothing was.
 */
import { expect, type Page } from '@playwright/test'
import welcome from '../../sandbox/welcome.json' with { type: 'json' }
import { act, inApp, refuseOnce } from '../app.ts'
import { enterPhone, fill, member, pause, press, sentCodes, signedIn } from '../member/steps.ts'
import { answer, sees } from '../settings/steps.ts'
import { test } from '../test.ts'
import {
  addItem,
  agreeAndGoOn,
  arriveAt,
  button,
  dialog,
  next,
  openStep,
  startCheckout,
  startOrder,
  step,
} from './orderSteps.ts'
import { field, order, orderButton, orders, payWith, pickHousehold, pickPlace, site, total } from './checkoutSteps.ts'

/**
 * Leaves a guest's checkout complete but not yet sent: the phone is verified first, then the form
 * is filled, and the caller places the order.
 */
async function fillAsGuest(page: Page) {
  // The clock has to be taken over before the app loads and sets its timers.
  await page.clock.install()
  await startCheckout(page, 'checkOutCleaning', 'visitor')
  await button(page, '點此前往驗證').click()
  await fill(page, '手機號碼', '0987654321')
  await press(page, '確定')
  // The code is sent after the tap, so the test waits until it is there. The fallback to an empty
  // text below only satisfies the types.
  await expect.poll(() => sentCodes(page)).toHaveLength(1)
  await fill(page, '驗證碼', (await sentCodes(page))[0] ?? '')
  await pause(page)
  await press(page, '驗證手機號碼')
  await arriveAt(page, '訂購人資料')
  await step(page).getByRole('textbox', { name: '姓名' }).first().fill('周小雨')
  // Copies the buyer's name to the recipient, so only the first of the name fields is filled by
  // hand.
  await step(page).getByRole('checkbox', { name: '同訂購人資料' }).check()
  await pickPlace(page, '臺北市', '大安區')
  await step(page).getByPlaceholder('請輸入詳細地址').fill('和平東路二段18號5樓')
  await fill(page, 'E-mail', 'rain@example.com')
  await payWith(page, '現金')
}

test('a guest orders with a verified phone, also after a failure, and is signed in by it', async ({ page }) => {
  await fillAsGuest(page)
  // Only the next order fails. The retry in the dialog then sends the same order without the form
  // being filled again.
  await act(page, 'failNextOrder', { code: '404009' })
  await order(page)
  await sees(page, '請您再試一次(1)')
  await answer(page, '再試一次')
  await expect(dialog(page, '您的訂單已成立！')).toBeVisible()
  expect(await member(page)).toEqual(signedIn('周小雨'))
  // The store's object is turned into plain JSON so that it can be passed from the page to the
  // test.
  const purchase = await inApp(page, async () => {
    const { guestPurchase } = (await import('@/backend/store/appStore')).useAppStore()
    return JSON.parse(JSON.stringify(guestPurchase)) as object
  })
  expect(purchase).toMatchObject({ createGuestAccountData: null, orderSuccess: { status: true, serviceId: '101' } })
  await button(page, '查看訂單').click()
  await expect(site(page).getByText('$3,360').last()).toBeVisible()
})

test('whoever does not want to keep an address is asked once, also if the order fails', async ({ page }) => {
  await startCheckout(page, 'checkOutCleaning')
  // An address that was typed in place of the given one leads to the question whether to keep it.
  await step(page).getByRole('textbox', { name: '詳細地址' }).fill('新路 1 號')
  await refuseOnce(page, '/SetOrder')
  await order(page)
  await sees(page, '是否加入常用地址')
  await answer(page, '否')
  await answer(page, '確定')
  // Nothing answers the question this time. If it came up again, the success dialog would not
  // appear and the test would fail.
  await order(page)
  await expect(dialog(page, '您的訂單已成立！')).toBeVisible()
})

for (const [plan, heading, choice] of [
  ['found', '已找到您專屬的服務人員！', '選擇服務人員'],
  ['refused', '系統忙碌中，搜尋已暫停', '查看訂單'],
] as const)
  test(`an appliance service paid in cash looks for staff: ${plan}`, async ({ page }) => {
    await startCheckout(page, 'checkOutAirConditioners')
    // The outcome of the search is fixed before the order is placed, because the search starts
    // with it.
    await act(page, 'planMatching', { plan })
    await payWith(page, '現金')
    await order(page)
    await expect(dialog(page, '正在搜尋適合的服務人員')).toBeVisible()
    await dialog(page, heading).getByRole('button', { name: choice }).click()
    await expect(site(page).getByText('分離式冷氣清洗')).toBeVisible()
  })

test('going back from a placed order ends it: its cart is gone, and its recipient is not that of the next', async ({
  page,
}) => {
  // Used for both checkouts below, as the locator is looked up anew each time.
  const recipient = field(page, '服務位置', '姓名')
  await startCheckout(page, 'checkOutAirConditioners')
  await expect(recipient).toHaveValue('林怡君')
  await recipient.fill('王媽媽')
  // The search never ends by itself, so the test can leave it with Escape while it is still
  // running.
  await act(page, 'planMatching', { plan: 'endless' })
  await payWith(page, '現金')
  await order(page)
  await answer(page, '否') // not into the address book
  await expect(dialog(page, '正在搜尋適合的服務人員')).toBeVisible()
  await page.keyboard.press('Escape')
  // The checkout is visible again after the dialog, but its order is placed, so it can't be sent a
  // second time.
  await expect(orderButton(page)).toBeDisabled()
  await step(page).getByRole('button', { name: '返回' }).click()
  await expect(page.locator('#service-screen')).toBeHidden()

  await openStep(page, 'serviceCheckout', 'checkOutCleaning')
  await expect(recipient).toHaveValue('林怡君')
})

async function addPhoto(page: Page) {
  const buffer = await page.screenshot({ type: 'jpeg' })
  const chooser = page.waitForEvent('filechooser')
  await step(page).locator('#partArea_uploadImg').getByRole('button').last().click()
  await page.locator('dialog[open]').getByRole('button').nth(1).click()
  await (await chooser).setFiles({ name: 'aircon.jpg', mimeType: 'image/jpeg', buffer })
  // Waits for the preview, so that no caller places the order before the photo has been taken in.
  await expect(step(page).locator('#partArea_uploadImg img')).toHaveCount(1)
}

test('after a promotion has ended, the new total is ordered once the buyer agrees, with the photo', async ({
  page,
}) => {
  await startCheckout(page, 'checkOutAirConditioners')
  await addPhoto(page)
  await expect(total(page)).toHaveText('$3,700')

  // The promotion ends after the page has worked out its total, so the checkout still shows
  // $3,700. Without the reduction of $400 it is $4,100, which the buyer has to accept first.
  await act(page, 'togglePromotions', { service: '201' })
  await order(page)
  await sees(page, '現在 $4,100')
  await answer(page, '確定')
  await expect(dialog(page, '您的訂單已成立！')).toContainText('請您付款後於訂單詳情挑選服務人員')
  // The array has one entry, so the question about the price has not led to a second order.
  expect(await orders(page)).toEqual([expect.stringContaining('$4100 未付款 1 張照片')])
})

test('if the photos may not have reached the order, the buyer learns of it and can add them', async ({ page }) => {
  await startCheckout(page, 'checkOutAirConditioners')
  await addPhoto(page)
  // Photos go to the backend in a request of their own. Refusing it leaves an order that exists,
  // with its photo in doubt.
  await refuseOnce(page, '/Order/UpdateOrderImg')
  await order(page)
  await sees(page, '我們無法確認照片是否已附上')
  await answer(page, '補上照片')
  const editor = dialog(page, '上傳照片')
  await expect(editor.getByRole('button', { name: '新增照片' })).toBeVisible()
  await editor.getByRole('button', { name: '返回' }).click()
  // Closing the editor reveals the order's page, where it can be paid.
  await expect(button(page, '前往付款')).toBeVisible()
})

test('a push that is tapped at the question about lost photos neither closes it nor keeps from adding them', async ({
  page,
}) => {
  await startCheckout(page, 'checkOutAirConditioners')
  await addPhoto(page)
  await refuseOnce(page, '/Order/UpdateOrderImg')
  await order(page)
  await sees(page, '我們無法確認照片是否已附上')
  // The navigation is started without waiting for its end, so the test can go on to the question
  // that is still open.
  await inApp(page, async () => {
    const { openInMainView } = await import('@/shell/router/screens')
    const { openPage } = await import('@/shell/router/views')
    void openInMainView(() => openPage('setting'))
  })
  // Being attached is enough here, since the page opens behind the question.
  await expect(page.getByRole('heading', { name: '設定', exact: true })).toBeAttached()
  await answer(page, '補上照片')
  await expect(dialog(page, '上傳照片').getByRole('button', { name: '新增照片' })).toBeVisible()
})

for (const [kind, sample] of [
  ['product', 'checkOutTowels'],
  ['service', 'checkOutKitchen'],
] as const)
  test(`a changed ${kind} is ordered at its new price, after the buyer has agreed to it`, async ({ page }) => {
    await startCheckout(page, sample)
    const before = await total(page).innerText()
    // Prices change after the old total has been noted, so the page learns of them only when the
    // order is placed.
    await act(page, 'reviseProducts')
    await order(page)
    await sees(page, `訂單總額 原本 ${before} 現在 $`)
    const after = await total(page).innerText()
    expect(after).not.toBe(before)
    await answer(page, '確定')
    await expect(dialog(page, '您的訂單已成立！')).toBeVisible()
    // The page writes a total as $3,160 and the list of orders as $3160, so the comma is removed
    // before comparing. One replacement is enough below a million.
    expect(await orders(page)).toEqual([expect.stringContaining(`${after.replace(',', '')} 未付款`)])
  })

test('when everything chosen has been withdrawn, the options follow, and nothing is ordered', async ({ page }) => {
  await startCheckout(page, 'checkOutTowels')
  await act(page, 'reviseProducts')
  // Puts a 9 in front of each price id, so 12 becomes 912 and nothing in the cart can be found any
  // more. The route comes after the checkout has loaded, since the cart must hold the unchanged
  // ids.
  await page.route('**/GetGroupDetailByHasPromotionTag*', async (route) => {
    const response = await route.fetch()
    const text = (await response.text()).replace(/"price_id":(\d+)/g, '"price_id":9$1')
    await route.fulfill({ response, body: text })
  })
  await order(page)
  await sees(page, '目前無法訂購，請重新選擇')
  await answer(page, '確定')
  await arriveAt(page, '毛巾與浴巾')
  expect(await orders(page)).toEqual([])
})

test('a code that the order refuses is dropped, and the order is placed without it', async ({ page }) => {
  await startCheckout(page, 'checkOutCleaning')
  await step(page).locator('.discount-input input').fill('LAST1')
  await page.keyboard.press('Enter')
  // Waits until the code has lowered the total. Otherwise the order could go out without it and
  // would not be refused.
  await expect(total(page)).not.toHaveText('$3,160')
  await order(page)
  await sees(page, '您不符合當前代碼的使用條件')
  await expect(total(page)).toHaveText('$3,160')
  // Two dialogs follow each other: this answer accepts the loss of the code, and the next one
  // agrees to the full price.
  await answer(page, '確定')
  await sees(page, '現在 $3,160')
  await answer(page, '確定')
  await expect(dialog(page, '您的訂單已成立！')).toBeVisible()
  expect(await orders(page)).toEqual([expect.stringContaining('$3160')])
})

test('a platform consultation is sent with its answers, and leads to its chat room', async ({ page }) => {
  await startCheckout(page, 'checkOutQuestion')
  await step(page).getByRole('checkbox', { name: '電話' }).check()
  await step(page).getByRole('checkbox', { name: '晚上' }).check()
  // Listening starts before the order is sent, as the request could otherwise pass unnoticed.
  const request = page.waitForRequest('**/SetPlatformConsultation')
  await order(page)
  // Arrays are compared with their length, so a channel, contact method or time beyond the one
  // listed would fail. The answers need only one entry of the given shape.
  expect((await request).postDataJSON()).toMatchObject({
    Name: '林怡君',
    ChannelTypeList: [{ ChannelTypeId: 1 }],
    ContactMethodIdList: [2],
    ContactTimeIdList: [3],
    ConsultationQaList: expect.arrayContaining([expect.objectContaining({ Answer: [expect.any(String)] })]),
  })
  await sees(page, '我們已收到您的諮詢單')
  await answer(page, '前往聊天室')
  await expect(page.locator('#service-screen')).toBeHidden()
  // A consultation doesn't count as an order.
  expect(await orders(page)).toEqual([])
})

test('a member with an open consultation cannot start a second one with the vendor', async ({ page }) => {
  await startCheckout(page, 'checkOutPainting')
  await order(page)
  await sees(page, '此服務尚有未結束諮詢單')
  expect(await orders(page)).toEqual([])
})

test('a member who signs in at the checkout is told about an open consultation', async ({ page }) => {
  await page.clock.install()
  await startCheckout(page, 'checkOutPainting', 'visitor')
  await button(page, '立即登入').click()
  await enterPhone(page, '0912345678')
  await page.getByLabel('密碼', { exact: true }).fill(welcome.password)
  await pause(page)
  await press(page, '登入')
  await press(page, '取消') // the member's households stay on the other phone
  // The notice follows from signing in alone, as the order button has not been tapped.
  await sees(page, '立即前往聊聊查看吧')
  await answer(page, '立即前往')
  await expect(page.locator('#service-screen')).toBeHidden()
})

test('laundry goes from its options to a paid order with the pick-up fee', async ({ page }) => {
  await startOrder(page, 'orderLaundry')
  await addItem(page, '襯衫', 2)
  await page.getByRole('radio', { name: '吊掛' }).check()
  await agreeAndGoOn(page)
  await arriveAt(page, '期望服務日期')
  // Takes the second of the days that can be chosen, leaving out disabled ones. Its text is noted
  // because the order has to offer the same day for the pick-up at the end.
  const day = step(page).getByRole('button', { name: /週/, disabled: false }).nth(1)
  await day.click()
  const chosen = await day.innerText()
  await next(page)
  await arriveAt(page, '訂購人資料')
  await pickHousehold(page, /A 棟 8 樓之 1/, /雙十路/)
  await expect(total(page)).toHaveText('$300')
  await order(page)
  await button(page, '前往付款').click()
  await site(page).getByRole('button', { name: '送出' }).click()
  await expect(dialog(page, '送洗須知')).toContainText('請在您的衣物袋寫下')
  // Closes the laundry notice and stays on the storefront, where the payment is then shown.
  await page.goBack()
  await expect(site(page).getByText('已付款')).toBeVisible()
  expect(await orders(page)).toEqual([expect.stringContaining('$300 已付款')])

  await site(page).getByRole('link', { name: '在 App 查看訂單' }).click()
  await button(page, '通知廠商取件').click()
  const collection = dialog(page, '通知廠商取件').getByRole('button', { name: /週/, pressed: true })
  // The chosen day was read with innerText, so this side has to be read the same way. Plain text
  // content could differ in line breaks.
  await expect(collection).toHaveText(chosen, { useInnerText: true })
})
