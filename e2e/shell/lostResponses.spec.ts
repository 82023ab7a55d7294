/*
 * Each test lets a request go wrong at a chosen endpoint, then checks that the app neither repeats
 * what may have been done nor hides it. With loseResponse the action takes effect but its answer
 * never arrives; loseNetwork also leaves the app offline until the test restores the connection;
 * refuseOnce stands for a clear refusal. The failure has to be set up before the tap that sends
 * the request. Where the app can't tell the outcome, closeWarning expects its warning and confirms
 * it.
 */
import { expect, type Page } from '@playwright/test'
import { button, calls, currentPage, loseNetwork, loseResponse, refuseOnce, startAs } from '../app.ts'
import { press } from '../member/steps.ts'
import { answer, sees } from '../settings/steps.ts'
import { test } from '../test.ts'

const article = (page: Page, text: string) => currentPage(page).getByRole('article').filter({ hasText: text })

/**
 * Fails if the warning doesn't appear, so calling it is also a check. The dialog has to go before
 * the page beneath can be used.
 */
async function closeWarning(page: Page) {
  await sees(page, '無法確認是否成功')
  await answer(page, '確定')
}

test('a comment that is sent again after a lost response is posted once', async ({ page }) => {
  await startAs(page, 'yijun', '/#/discussion/81')
  await loseResponse(page, '/Discussion/81/Comment')
  await currentPage(page).getByPlaceholder('留言...').fill('電梯好了嗎？')
  await currentPage(page).getByRole('button', { name: '送出' }).click()
  await closeWarning(page)
  // The comment is already listed although its response was lost, while the field still holds the
  // text. Sending it again empties the field and adds nothing: two calls, one comment.
  await expect(article(page, '電梯好了嗎？')).toHaveCount(1)
  await currentPage(page).getByRole('button', { name: '送出' }).click()
  await expect(currentPage(page).getByPlaceholder('留言...')).toHaveValue('')
  await expect(article(page, '電梯好了嗎？')).toHaveCount(1)
  expect(await calls(page, '/v3.34/Discussion/81/Comment')).toHaveLength(2)
})

test('a comment that was refused is sent again as a new one', async ({ page }) => {
  const keys: unknown[] = []
  // Listens from before the start, so that both attempts are recorded.
  page.on('request', (request) => {
    if (request.method() === 'POST' && request.url().endsWith('/Discussion/81/Comment'))
      keys.push((request.postDataJSON() as { IdempotencyKey: number }).IdempotencyKey)
  })
  await startAs(page, 'yijun', '/#/discussion/81')
  await refuseOnce(page, /\/Discussion\/81\/Comment$/)
  await currentPage(page).getByPlaceholder('留言...').fill('電梯好了嗎？')
  await currentPage(page).getByRole('button', { name: '送出' }).click()
  await answer(page, '取消')
  await currentPage(page).getByRole('button', { name: '送出' }).click()
  await expect(article(page, '電梯好了嗎？')).toHaveCount(1)
  // A refused comment was not stored, so the next attempt needs a key of its own. Reusing the
  // first would leave one value in the set.
  expect(new Set(keys).size).toBe(2)
})

test('an address and a card count as added although the response is lost', async ({ page }) => {
  await startAs(page, 'yijun', '/#/setting/profileAddress')
  await press(page, '新增常用地址')
  await page.getByRole('textbox', { name: '姓名' }).fill('陳美玲')
  await page.getByRole('textbox', { name: '電話' }).fill('0922113355')
  for (const [list, name] of [
    ['縣市', '臺中市'],
    ['行政區', '西屯區'],
  ] as const) {
    await page.getByRole('combobox', { name: list }).click()
    await press(page, name)
    // The list has to be gone before the next field is clicked, or it would cover it.
    await expect(page.getByRole('dialog', { name: list })).toBeHidden()
  }
  await page.getByRole('textbox', { name: '詳細地址' }).fill('市政路 12 號')
  await loseResponse(page, '/RegisterAddress')
  await press(page, '確定')
  // No warning is answered here: the app closes the form and shows the new address once, just as
  // after a normal response.
  await expect(currentPage(page).getByRole('button', { name: /陳美玲/ })).toHaveCount(1)
  await expect(page.getByRole('heading', { name: '新增地址' })).toBeHidden()

  await startAs(page, 'yijun', '/#/zoduzavo/memberCards')
  await button(page, '新增卡片').click()
  await press(page, '青葉藥妝')
  await press(page, '手動輸入代碼')
  await page.getByPlaceholder('請輸入或貼上代碼').fill('qy-2026/1')
  await press(page, '確定')
  await loseResponse(page, '/InsertFamilyCard')
  await press(page, '新增')
  await expect(currentPage(page).locator('.bar-code svg')).toHaveCount(2)
})

test('a comment that was sent as the network went away is shown once it is back, and not sent again unasked', async ({
  page,
  context,
}) => {
  await startAs(page, 'yijun', '/#/vote/voteResult/301/801')
  const comments = currentPage(page).getByRole('listitem').filter({ hasText: '謝謝管委會' })
  await currentPage(page).getByPlaceholder('我要留言').fill('謝謝管委會')
  await loseNetwork(page, '/InsertVotingComment')
  await currentPage(page).getByRole('button', { name: '送出' }).click()
  // Still offline, the app can only say that the comment may have been sent. Once the network is
  // back, the comment shows up without another request from the user.
  await sees(page, '可能已經成功')
  await context.setOffline(false)
  await closeWarning(page)
  await expect(comments).toHaveCount(1)
  await expect(currentPage(page).getByPlaceholder('我要留言')).toBeEditable() // the button takes taps again
  await page.reload()
  await currentPage(page).getByPlaceholder('我要留言').fill('謝謝管委會')
  await currentPage(page).getByRole('button', { name: '送出' }).click()
  // The doubt outlives the reload: the same text now leads to a question instead of a second
  // comment, and declining keeps the count at one.
  await sees(page, '上一次可能已經成功')
  await answer(page, '取消')
  await expect(comments).toHaveCount(1)
})

test('what was cancelled shows as cancelled behind the warning', async ({ page }) => {
  await startAs(page, 'yijun', '/#/visitor/visitorRecord/18030501')
  // The locator is evaluated anew each time. A cancelled visit loses its button and drops out,
  // which is why the count goes from 2 to 1.
  const visit = currentPage(page)
    .getByRole('article')
    .filter({ has: page.getByRole('button', { name: '取消登記' }) })
  await expect(visit).toHaveCount(2)
  await loseResponse(page, '/CancelBooked')
  await visit.first().getByRole('button', { name: '取消登記' }).click()
  await answer(page, '取消登記')
  await closeWarning(page)
  await expect(visit).toHaveCount(1)
})

test('an order that was cancelled as the network went away shows it once the network is back', async ({
  page,
  context,
}) => {
  await startAs(page, 'yijun', '/#/service/serviceOrderDetail/45503')
  await button(page, '取消訂單').click()
  await page.getByRole('dialog').getByRole('radio').first().check()
  await loseNetwork(page, '/IntegrationCancelOrder')
  await page.getByRole('dialog').getByRole('button', { name: '確定' }).click()
  await closeWarning(page)
  // Without a network the order still shows its old state, payment button included. Coming back
  // online has to refresh it with no reload or tap.
  await expect(button(page, '前往付款')).toBeVisible()
  await context.setOffline(false)
  await expect(button(page, '前往付款')).toBeHidden()
  await sees(page, '客戶自行取消')
})

test('a vote whose response is lost leads to the list, which shows it', async ({ page }) => {
  await startAs(page, 'jiahao', '/#/vote/voteList')
  await button(page, /垃圾集中場/).click()
  await button(page, /開始投票/).click()
  await currentPage(page).getByRole('radio', { name: '不同意' }).check()
  await currentPage(page).getByRole('checkbox', { name: '我瞭解了' }).check()
  await loseResponse(page, '/InsertVotingRecord')
  await currentPage(page).getByRole('button', { name: '下一步' }).click()
  // The app asks nothing about the lost response here; the way on leads to the list, whose entry
  // proves that the vote counted.
  await answer(page, '線上投票')
  await expect(button(page, /垃圾集中場/).last()).toContainText('已投')
})

test('a card that was charged without a response is not offered for payment again', async ({ page }) => {
  await startAs(page, 'yijun', '/#/service/serviceOrderDetail/45503')
  await loseResponse(page, '/AppPayment')
  await button(page, '前往付款').click()
  await button(page, /4242/).click()
  await closeWarning(page)
  // The order behind the warning must already be shown as paid, because a payment button left
  // there would invite a second charge.
  await sees(page, '已付款')
  await expect(button(page, '前往付款')).toBeHidden()

  await startAs(page, 'yijun', '/#/chargingStation/chargingRecord')
  await currentPage(page)
    .getByRole('button', { name: /陳美玲/ })
    .filter({ hasText: '未付款' })
    .click()
  await page.getByText('Google Pay').click()
  await loseResponse(page, '/Bill/Pay')
  await button(page, '前往繳費').click()
  await button(page, /4242/).click()
  // The response that would have reported the success is lost, so the result has to be learnt in
  // another way, and the dialog gets up to 15 seconds.
  await expect(page.getByRole('dialog', { name: '付款成功' })).toBeVisible({ timeout: 15_000 })
})

test('an accepted quotation and an added photo are found on the order', async ({ page }) => {
  await startAs(page, 'yijun', '/#/service/serviceOrderQuotationDetail/46001')
  await loseResponse(page, '/Accept')
  await button(page, '確認預約').click()
  await answer(page, '查看訂單')
  await sees(page, '訂單明細')
  await expect(button(page, '前往確認報價細節')).toHaveCount(0)

  await startAs(page, 'yijun', '/#/service/serviceOrderDetail/46151')
  const section = currentPage(page).locator('.order-section', {
    has: page.getByRole('heading', { name: '上傳照片', includeHidden: true }),
  })
  await expect(section.getByRole('img')).toHaveCount(2)
  await section.getByRole('button', { name: '更改' }).click()
  const photos = page.getByRole('dialog', { name: '上傳照片', exact: true })
  await photos.getByRole('button', { name: '新增照片' }).click()
  // The wait begins before the tap that opens the file chooser, since an event that has already
  // fired would be missed.
  const chooser = page.waitForEvent('filechooser')
  await answer(page, '選擇照片')
  // A screenshot serves as a real JPEG, so no picture has to be kept beside the tests.
  const buffer = await page.screenshot({ type: 'jpeg' })
  await (await chooser).setFiles({ name: 'lamp.jpg', mimeType: 'image/jpeg', buffer })
  await expect(photos.getByRole('img')).toHaveCount(3)
  await loseResponse(page, '/UpdateOrderImgByConsumer')
  await photos.getByRole('button', { name: '確定' }).click()
  await closeWarning(page)
  await expect(photos).toBeHidden()
  // Two photos were there and one was added, so the order must show three although the upload's
  // response was lost.
  await expect(section.getByRole('img')).toHaveCount(3)
})
