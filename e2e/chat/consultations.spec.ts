/*
 * Takes a member through consultations: ending and rating them, answering the questions of a quick
 * consultation, and reaching rooms from orders or the checkout. Most rooms are opened by their
 * address, the member's part is played through the page, and act ends a room from outside it. The
 * sheet constants are locators that search afresh on each use, so one constant serves a sheet that
 * closes and opens again. Where a check depends on a particular request or response, waiting for
 * it begins before the step that causes it.
 */
import { expect } from '@playwright/test'
import { act, button, inApp, loseResponse, settled, startAs, startWithPushes } from '../app.ts'
import { order } from '../homeservice/checkoutSteps.ts'
import { startCheckout } from '../homeservice/orderSteps.ts'
import { answer } from '../settings/steps.ts'
import { test } from '../test.ts'

test('a consultation that the member ends is rated, and can be continued in the storefront', async ({ page }) => {
  await startAs(page, 'yijun', '/#/chat/chatDetail/vendor-403-yijun/EcConsultation')
  await button(page, '結束諮詢').click()
  await button(page, '確定').click()
  await expect(page.getByRole('heading', { name: '您給此次的服務幾顆星呢？' })).toBeVisible()
  // Without a star there is nothing to send, so the button stays disabled until the radio below is
  // checked.
  await expect(button(page, '送出')).toBeDisabled()
  await page.getByRole('radio', { name: '4 顆星' }).check()
  await page.getByRole('textbox').fill('很有耐心')
  await button(page, '送出').click()
  await expect(page.getByRole('img', { name: '4 顆星' })).toBeVisible()
  await expect(page.getByText('很有耐心')).toBeVisible()

  // The rating lies on top of the room, so going back must show the same room in its ended state,
  // with the text box locked.
  await page.goBack()
  await expect(page.getByText('諮詢服務已結束')).toBeVisible()
  await expect(page.getByRole('textbox', { name: '請輸入訊息內容' })).toBeDisabled()
  await button(page, '再次諮詢').click()
  // getAttribute reads the address once, so it is polled until the storefront's frame has received
  // its target.
  await expect.poll(() => page.locator('iframe').getAttribute('src')).toContain('category/-1/403/purchase')
})

test('a consultation is no longer unread once its details were read', async ({ page }) => {
  await startAs(page, 'yijun', '/#/chat/consultOrderList/1')
  await button(page, /未讀.*室內油漆諮詢/).click()
  await expect(page.getByText('室內油漆諮詢-C46105')).toBeVisible()
  await page.goBack()
  // The anchor at the start carries the check: the name first had 未讀 before the title, and now has
  // to begin with the title itself.
  await expect(button(page, /^室內油漆諮詢/)).toBeVisible()
})

test('what was ended, rated or answered without a response shows as done', async ({ page }) => {
  await startAs(page, 'yijun', '/#/chat/chatDetail/vendor-403-yijun/EcConsultation')
  // The three parts of this test share one pattern: the response is lost, the notice is answered,
  // and the page must then show the step as done instead of offering it again. Each loss is set up
  // just before the click that sends the request.
  await loseResponse(page, '/CloseConsultation')
  await button(page, '結束諮詢').click()
  await button(page, '確定').click()
  await expect(page.getByText('可能已經成功')).toBeVisible()
  await answer(page, '確定')
  await expect(page.getByText('諮詢服務已結束')).toBeVisible()

  await startAs(page, 'yijun', '/#/chat/consultOrderDetail/46052')
  await page.getByRole('radio', { name: '4 顆星' }).check()
  await loseResponse(page, '/SetOrderScore')
  await button(page, '送出').click()
  await answer(page, '確定')
  await expect(page.getByRole('heading', { name: '您給此次的服務幾顆星呢？' })).toBeHidden()
  await expect(page.getByRole('img', { name: '4 顆星' })).toBeVisible()

  await startAs(page, 'yijun', '/#/chat/chatDetail/platform-502-yijun/EcPlatformConsultation')
  const sheet = page.getByRole('dialog', { name: /請告訴我們您想要了解的項目/ })
  await sheet.getByRole('radio', { name: '價格與方案' }).check()
  await sheet.getByRole('checkbox', { name: '時間彈性' }).check()
  await sheet.getByRole('textbox').fill('想寄冷藏食品')
  await loseResponse(page, '/ReplyPlatformConsultationQuestion')
  await sheet.getByRole('button', { name: '送出' }).click()
  await answer(page, '確定')
  await expect(sheet).toBeHidden()
})

test("the vendor's room of an order is open, even after an ended consultation on its service", async ({ page }) => {
  await startAs(page, 'yijun')
  // Goes through the app's own function instead of a page that links to the room. The import
  // stands inside the callback because the module exists only in the browser.
  await inApp(page, async () => (await import('@/navigation/flows/vendorConsultations')).openVendorRoom('', '47001'))
  await expect(page.getByRole('heading', { name: '聊天室', exact: true })).toBeVisible()
  await page.getByRole('textbox', { name: '請輸入訊息內容' }).fill('請問幾點到？')
  await button(page, '送出').click()
  await expect(page.locator('.message-bubble.own')).toContainText('已讀')
  await expect(page.getByRole('heading', { name: '安心水電工程行' })).toBeVisible()
  // A room that belongs to an order is not a consultation to be ended, so this button must be
  // missing even though the vendor is the same kind of chat partner.
  await expect(button(page, '結束諮詢')).toHaveCount(0)
})

test('a quick consultation asks its questions, also when it is placed again', async ({ page }) => {
  const room = 'platform-502-yijun'
  await startAs(page, 'yijun', `/#/chat/chatDetail/${room}/EcPlatformConsultation`)
  const sheet = page.getByRole('dialog', { name: /請告訴我們您想要了解的項目/ })
  const send = sheet.getByRole('button', { name: '送出' })
  await sheet.getByRole('button', { name: '展開問題' }).click()
  // Sending with nothing filled in must be stopped by the sheet, which stays open for the answers
  // below.
  await send.click()
  await expect(page.getByText('有項目未填完整')).toBeVisible()
  await sheet.getByRole('radio', { name: '價格與方案' }).check()
  await sheet.getByRole('checkbox', { name: '時間彈性' }).check()
  await sheet.getByRole('textbox').fill('想寄冷藏食品')
  const request = page.waitForRequest('**/ReplyPlatformConsultationQuestion')
  await send.click()
  // Arrays are compared by length and order, so this pins down one entry per question in the order
  // asked. Each answer is a list, even the single choice and the free text. Other fields of the
  // body are not checked.
  expect((await request).postDataJSON()).toMatchObject({
    AnswerList: [{ Answer: ['價格與方案'] }, { Answer: ['時間彈性'] }, { Answer: ['想寄冷藏食品'] }],
  })
  await expect(sheet).toBeHidden()
  // The s flag lets the dots run across line breaks, since the three answers may stand on separate
  // lines of the bubble.
  await expect(page.locator('.message-bubble.own')).toContainText(/價格與方案.*時間彈性.*想寄冷藏食品/s)

  await act(page, 'chatEnd', { room })
  await button(page, '再次諮詢').click()
  await expect(sheet).toBeVisible()
  // The new consultation has to start with empty questions and must not take over the choice that
  // was just sent.
  await expect(sheet.getByRole('radio', { name: '價格與方案' })).not.toBeChecked()

  // The second round closes the sheet unanswered before the room ends. Placing the consultation
  // again must still bring the questions back.
  await sheet.getByRole('button', { name: '關閉' }).click()
  await expect(sheet).toBeHidden()
  await act(page, 'chatEnd', { room })
  await button(page, '再次諮詢').click()
  await sheet.getByRole('radio', { name: '價格與方案' }).check()
  // Waits until the app has come to rest, so that a late update which closes the sheet after the
  // first choice would be noticed.
  await settled(page)
  await expect(sheet).toBeVisible()
})

test('a quick consultation asks no questions any more once the member has written', async ({ page }) => {
  await startAs(page, 'yijun', '/#/chat/chatDetail/platform-502-yijun/EcPlatformConsultation')
  const sheet = page.getByRole('dialog', { name: /請告訴我們您想要了解的項目/ })
  await sheet.getByRole('button', { name: '關閉' }).click()
  await expect(sheet).toBeHidden()
  await page.getByRole('textbox', { name: '請輸入訊息內容' }).fill('可以寄冷藏食品嗎？')
  await button(page, '送出').click()
  await expect(page.locator('.message-bubble.own')).toContainText('已讀')
  // This response tells the app about the consultation after the reload. A hidden sheet is also
  // what the page shows before it arrives, so the last check means something only after the
  // response and the settling.
  const isRead = page.waitForResponse('**/GetRoomLastPlatformConsultationDetail*')
  await page.reload()
  await isRead
  await expect(page.getByRole('textbox', { name: '請輸入訊息內容' })).toBeEnabled()
  await settled(page)
  await expect(sheet).toBeHidden()
})

test('half-given answers survive a tapped push', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/chat/chatDetail/platform-502-yijun/EcPlatformConsultation')
  const sheet = page.getByRole('dialog', { name: /請告訴我們您想要了解的項目/ })
  await sheet.getByRole('radio', { name: '價格與方案' }).check()
  await sheet.getByRole('textbox').fill('想寄冷藏食品')
  // The message doubles as the name of the button that is tapped in the announcement, so both come
  // from the same object.
  const push = { title: '包裹通知', message: '包裹到了', additionalData: { FeatureName: 'postal' } }
  await page.request.post('/sandbox/pushes', { data: push })
  await page.getByRole('status').getByRole('button', { name: push.message }).click()
  await expect(sheet).toBeHidden()
  await settled(page)
  await page.goBack()
  // The tapped push had replaced the room, so the choice and the text must have been kept for the
  // way back.
  await expect(sheet.getByRole('radio', { name: '價格與方案' })).toBeChecked()
  await expect(sheet.getByRole('textbox')).toHaveValue('想寄冷藏食品')
})

test('a consultation that ends while its room is still loading can be continued', async ({ page }) => {
  const room = 'platform-401-yijun'
  // Starts as an empty function so that it has a value before the promise is made. The promise's
  // callback runs at once and puts the real resolve in its place, which later releases the held
  // request.
  let enterRoom = () => {}
  const hasEnded = new Promise<void>((resolve) => (enterRoom = resolve))
  await page.route('**/Room/Subscribe', (route) => hasEnded.then(() => route.continue()))
  const isRead = page.waitForResponse('**/GetRoomLastPlatformConsultationDetail*')
  await startAs(page, 'yijun', `/#/chat/chatDetail/${room}/EcPlatformConsultation`)
  // The order creates the gap under test: the consultation is read while still open, ends next,
  // and only then may the subscription go through. The app has to notice the end although its
  // first reading said otherwise.
  await isRead
  await act(page, 'chatEnd', { room })
  enterRoom()
  await expect(button(page, '再次諮詢')).toBeVisible()
})

test('the consultation orders lead to their rooms, and a postponed rating stays closed', async ({ page }) => {
  await startAs(page, 'yijun', '/#/orderRecord/orderRecord')
  await button(page, '諮詢服務訂單').click()
  await expect(button(page, '搬家估價')).toBeVisible()
  await page.getByRole('tab', { name: '服務中' }).click()
  // More than one row may offer the chat, so the first is taken. The heading below confirms which
  // room it leads to.
  await page.getByRole('button', { name: '聊聊' }).first().click()
  await expect(page.getByRole('heading', { name: '室內油漆諮詢' })).toBeVisible()
  await expect(page.getByRole('textbox', { name: '請輸入訊息內容' })).toBeEnabled()
  await page.goBack()

  await page.getByRole('tab', { name: '已結束' }).click()
  await button(page, '水電修繕').click()
  await button(page, '下次再填').click()
  await page.goBack()
  await button(page, '水電修繕').click()
  // After 下次再填 the second visit offers the rating as a button and must not open it unasked. This
  // button is awaited first, so that the hidden heading is checked on a loaded page.
  await expect(button(page, '我要填寫')).toBeVisible()
  await expect(page.getByRole('heading', { name: '您給此次的服務幾顆星呢？' })).toBeHidden()
})

test('a consultation ordered at the checkout leads to its chat room, and keeps what was chosen', async ({ page }) => {
  await startCheckout(page, 'checkOutPainting', 'zhihao')
  await order(page)
  await answer(page, '前往聊天室')
  await expect(page.locator('#service-screen')).toBeHidden()
  await expect(page.getByRole('heading', { name: '室內油漆諮詢' })).toBeVisible()
  // A ready-made question is sent by tapping it, without the text box, and arrives as the member's
  // own message.
  await button(page, '費用怎麼算？').click()
  await expect(page.locator('.message-bubble.own')).toContainText('已讀')
  await button(page, '結束諮詢').click()
  await button(page, '確定').click()
  await button(page, '下次再填').click()
  // What was chosen at the checkout must still be readable after the consultation has ended and
  // its rating was put off.
  await expect(page.getByText('粉刷範圍')).toBeVisible()
})
