/*
 * Follows one order for cleaning an air conditioner through the app and the order site: booking,
 * bank code, chat with the vendor, choice of the worker, completion and rating. Each stage relies
 * on the state the previous one left on the server, so the steps can't be reordered. The order's
 * id, taken from the list after the payment, links the later stages.
 */
import { expect, type Page } from '@playwright/test'
import { act, currentPage, startAs } from '../app.ts'
import { isOn, sees } from '../settings/steps.ts'
import { test } from '../test.ts'
import { orders, site } from './checkoutSteps.ts'
import { addItem, agreeAndGoOn, arriveAt, button, dialog, next, step } from './orderSteps.ts'

async function orderAndPay(page: Page) {
  await button(page, '點我預約').click()
  await addItem(page, '分離式室內機')
  await step(page).getByText('5 至 10 年').click()
  await agreeAndGoOn(page)
  await arriveAt(page, '期望服務日期')
  await next(page)
  await arriveAt(page, '訂購人資料')
  await step(page)
    .getByRole('button', { name: /確認訂購/ })
    .click()
  await dialog(page, '您的訂單已成立！').getByRole('button', { name: '前往付款' }).click()
  await site(page).getByLabel('簡訊密碼').fill('123456')
  await site(page).getByRole('button', { name: '送出', exact: true }).click()
}

test('an order on its whole way, from the service to the rating', async ({ page }) => {
  // Triples the time limit, since the whole way is one test.
  test.slow()
  await startAs(page, 'yijun', '/#/service/serviceIntro/201')
  await orderAndPay(page)
  await button(page, '查看訂單').click()
  await site(page).getByRole('link', { name: '聯絡廠商' }).press('Enter') // the page may still be sliding in
  const bubbles = currentPage(page).locator('.message-bubble')
  await page.getByRole('textbox', { name: '請輸入訊息內容' }).fill('請問可以帶梯子嗎？')
  await button(page, '送出').click()
  await expect(bubbles.filter({ hasText: '請問可以帶梯子嗎？' })).toContainText('已讀')

  // The listed order starts with S and six digits, and the digits after them are the id:
  // S24010345503 would give 45503.
  const id = /^S\d{6}(\d+)/.exec((await orders(page))[0] ?? '')?.[1] ?? ''
  await page.goto(`/#/service/serviceOrderDetail/${id}`)
  // A goto that changes only the hash stays in the same document, so the reload is what starts the
  // app afresh on this page.
  await page.reload()
  await button(page, '選擇此服務人員').first().click()
  await sees(page, '服務人員已確認')
  await act(page, 'finishOrder', { order: id })
  // The completion set on the server reaches the app as a notice, and tapping that opens the
  // order.
  await page
    .getByRole('status')
    .getByRole('button', { name: /已經完成/ })
    .click()
  await expect(site(page).getByText('分離式冷氣清洗')).toBeVisible()
  await button(page, '完成').click()

  await button(page, '填寫完整評價給回饋！').click()
  await isOn(page, '滿意度評價')
  await currentPage(page).getByRole('radio', { name: /5/ }).check()
  await button(page, '細心負責').click()
  await page.getByPlaceholder('留一些評論').fill('很涼！')
  await button(page, '送出').click()
  await button(page, '送出評價').click()
  const question = dialog(page, '您有多願意跟其他人推薦這次的服務？')
  await question.getByRole('radio', { name: '10' }).click()
  await question.getByRole('button', { name: '送出' }).click()
  await expect(question).toBeHidden()

  await page.goto('/#/service/serviceOrderList/3')
  await page.reload()
  await expect(page.locator('.order-card', { hasText: id })).toContainText('您的評價 5')
})
