/*
 * Drives the page of a single order in the browser: opening it, cancelling it, and coming back to
 * it after another page. A test signs in and opens an order, often puts a route in front of a
 * backend call to delay, fail or repeat it, then taps buttons and checks what the page shows. A
 * route has to be in place before the tap or navigation whose request it should catch. Several
 * tests cancel order 47001 while others expect to find it cancellable, so its state must not carry
 * over from test to test.
 */
import { expect, type Page, type Route } from '@playwright/test'
import { act, calls, currentPage, goBack, inApp, settled, startAs, startWithPushes } from '../app.ts'
import { answer, sees } from '../settings/steps.ts'
import { holdRequests } from '../payments/steps.ts'
import { test } from '../test.ts'
import { button, dialog } from './orderSteps.ts'

const openOrder = (page: Page, id: number) => startAs(page, 'yijun', `/#/service/serviceOrderDetail/${id}`)
/**
 * Limits a search to the page marked as current, so that the same text on a page still in the
 * document behind it doesn't match.
 */
const content = (page: Page) => page.locator('.page-current')
const cancelSheet = (page: Page) => dialog(page, '取消訂單')

test('an order is cancelled once, with a reason of the member’s own', async ({ page }) => {
  await openOrder(page, 47_001)
  await button(page, '取消訂單').click()
  // A locator is looked up again at each use, so this constant still works after the sheet has
  // been closed and reopened.
  const confirm = cancelSheet(page).getByRole('button', { name: '確定' })
  await confirm.click()
  await sees(page, '請選擇取消原因')
  await answer(page, '確定')
  await cancelSheet(page).getByRole('radio', { name: '其他', exact: true }).check()
  // The free-text reason is still empty, so this tap too ends in a message to dismiss instead of a
  // cancellation.
  await confirm.click()
  await answer(page, '確定')
  await cancelSheet(page).getByRole('textbox').fill('改買吸頂燈')

  await page.goBack() // closes the sheet, which keeps the reason
  await expect(cancelSheet(page)).toBeHidden()
  await button(page, '取消訂單').click()
  await expect(cancelSheet(page).getByRole('textbox')).toHaveValue('改買吸頂燈')
  // The second tap comes while the first request is under way. Together with the two refused tries
  // above, it must leave exactly one call in the count at the end.
  await confirm.dblclick()
  const toast = await page.getByRole('status').filter({ hasText: '取消訂單成功' }).boundingBox()
  expect(toast?.y, 'at the bottom, although a spinner is open').toBeGreaterThan(600)
  await expect(content(page).getByText('客戶自行取消')).toBeVisible()
  await expect(button(page, '取消訂單')).toBeHidden()
  await expect(button(page, '前往付款')).toBeHidden()
  expect(await calls(page, '/v2/Order/IntegrationCancelOrder')).toHaveLength(1)
})

test('an order that is finished while it loads is not shown as unpaid', async ({ page }) => {
  await startWithPushes(page, 'yijun')
  // The answer is fetched while the order is still unpaid, but handed over only after the order
  // has been finished, so the page receives data older than the change. Later reads pass, as the
  // route serves one request.
  await page.route(
    '**/Order/GetOrderDetailsInfo*',
    async (route) => {
      const response = await route.fetch()
      await act(page, 'finishOrder', { order: '47001' })
      await page.waitForTimeout(1000)
      await route.fulfill({ response })
    },
    { times: 1 },
  )
  await inApp(page, async () =>
    (await import('@/shell/router/views')).openPage('serviceOrderDetail', { orderId: 47_001 }),
  )
  await expect(content(page).getByText('已完成', { exact: true }).first()).toBeVisible()
  await expect(button(page, '前往付款')).toBeHidden()
})

test('an order that another phone has just cancelled is not reported as impossible to cancel', async ({ page }) => {
  await openOrder(page, 47_001)
  // Sends the cancellation twice: fetch carries it out on the backend, then continue sends it
  // again. The page sees only the second answer, which is about an order already cancelled.
  await page.route('**/Order/IntegrationCancelOrder*', (route) => route.fetch().then(() => route.continue()))
  await button(page, '取消訂單').click()
  await cancelSheet(page).getByRole('radio', { name: '重複訂單' }).check()
  await cancelSheet(page).getByRole('button', { name: '確定' }).click()
  await expect(content(page).getByText('客戶自行取消')).toBeVisible()
  // A count of zero passes at once, so it is checked only after the cancelled state has appeared.
  await expect(page.getByText('若需取消請聯絡客服')).toHaveCount(0)
})

test("what has been changed is confirmed on the order's page, although the order can't be read at once", async ({
  page,
}) => {
  // Makes the first read of the order after a change fail. The failing route is added when the
  // change is sent, not earlier, so the read that opens the page is spared, and before the change
  // goes on, so the read that follows can't slip past.
  const failAfter = (path: string) =>
    page.route(
      `**${path}`,
      async (route) => {
        await page.route('**/GetOrderDetailsInfo*', (read) => read.fulfill({ status: 500 }), { times: 1 })
        await route.continue()
      },
      { times: 1 },
    )
  await openOrder(page, 46_151)
  await button(page, '更改').first().click()
  await failAfter('/UpdateOrderAddressByConsumer')
  await dialog(page, '常用地址').getByRole('radio').first().check()
  await dialog(page, '常用地址').getByRole('button', { name: '確定' }).click()
  await sees(page, '您的訂單資訊已更改完成')
  await answer(page, '確定')

  await openOrder(page, 47_001)
  await button(page, '取消訂單').click()
  await cancelSheet(page).getByRole('radio', { name: '重複訂單' }).check()
  await failAfter('/IntegrationCancelOrder')
  await cancelSheet(page).getByRole('button', { name: '確定' }).click()
  await expect(content(page).getByText('客戶自行取消')).toBeVisible()
})

test('an order stands where it was after a page that a push has opened', async ({ page }) => {
  await openOrder(page, 47_001)
  const cancel = button(page, '取消訂單')
  await cancel.scrollIntoViewIfNeeded()
  // The box is measured from the viewport. Equal boxes before and after mean the same scroll
  // position and no change of height above the button.
  const before = await cancel.boundingBox()
  await inApp(page, async () => void (await import('@/shell/router/views')).openPage('memberCards'))
  await goBack(page)
  await expect(cancel).toBeVisible()
  await settled(page)
  await page.waitForTimeout(500) // for the new data
  expect(await cancel.boundingBox()).toEqual(before)
})

test("an order that can't be read on the way back stays as it was, and says so", async ({ page }) => {
  await openOrder(page, 47_001)
  await expect(button(page, '取消訂單')).toBeVisible()
  await inApp(page, async () => void (await import('@/shell/router/views')).openPage('memberCards'))
  // Waits for the other page before the fault is set up, so that the failure meets the read on the
  // way back.
  await expect(currentPage(page).getByRole('heading', { name: '行動卡夾' })).toBeVisible()
  const fault = '**/Order/GetOrderDetailsInfo*'
  // Without a limit on its uses this route fails each read until unroute is called with the same
  // pattern, so the retry button can't vanish through a later read that succeeds.
  await page.route(fault, (route) => route.fulfill({ status: 500 }))
  await goBack(page)
  await expect(button(page, '再試一次')).toBeVisible()
  await expect(button(page, '取消訂單')).toBeVisible()
  await page.unroute(fault)
  await button(page, '再試一次').click()
  await expect(button(page, '再試一次')).toBeHidden()
  await expect(button(page, '取消訂單')).toBeVisible()
})

test("an order isn't called uncancelled while neither its cancellation nor the order has an answer", async ({
  page,
}) => {
  await openOrder(page, 47_001)
  let isFailing = false
  const fail = (route: Route) => route.fulfill({ status: 500, json: { Status: 0, ErrorMessage: { Code: 500_000 } } })
  await page.route('**/Order/GetOrderDetailsInfo*', (route) => (isFailing ? fail(route) : route.fallback()))
  // The backend does cancel the order, but the page is told of an error. The flag is set before
  // that answer goes out, so the read with which the page checks the outcome fails as well.
  await page.route('**/Order/IntegrationCancelOrder*', async (route) => {
    await route.fetch()
    isFailing = true
    await fail(route)
  })
  await button(page, '取消訂單').click()
  await cancelSheet(page).getByRole('radio', { name: '重複訂單' }).check()
  await cancelSheet(page).getByRole('button', { name: '確定' }).click()
  await sees(page, '無法確認是否成功')
  // Reads must work again before the message is dismissed, because the page then has to find out
  // that the order was cancelled after all.
  isFailing = false
  await answer(page, '確定')
  await expect(content(page).getByText('客戶自行取消')).toBeVisible()
})

for (const [id, text, contact] of [
  [47_021, '包裹已指派司機前往取件，若需取消請致電聯絡嘉里快遞', '聯絡嘉里'],
  [47_022, '包裹已指派司機前往取件，若需取消請聯絡客服', '聯絡客服'],
  [47_023, '部分包裹已指派司機前往取件，若需取消請聯絡客服', '聯絡客服'],
  [47_024, '取消訂單失敗，若需取消請聯絡客服', '聯絡客服'],
] as const)
  test(`order ${id} says why it can't be cancelled: ${text}`, async ({ page }) => {
    await openOrder(page, id)
    await button(page, '取消訂單').click()
    if (id === 47_023) await answer(page, '確定') // the question whether to cancel all parcels
    await cancelSheet(page).getByRole('radio', { name: '重複訂單' }).check()
    await cancelSheet(page).getByRole('button', { name: '確定' }).click()
    await sees(page, text)
    await expect(page.getByRole('button', { name: contact, exact: true })).toBeVisible()
    await answer(page, '確認')
    // A refused cancellation leaves the order as it was, so the button is still offered.
    await expect(button(page, '取消訂單')).toBeVisible()
  })

test('the title of an order shows with its first answer, and stays in its place', async ({ page }) => {
  // This second source is held back until release, so the title can only come from what the page
  // gets without it, and the amount must still be absent.
  const service = await holdRequests(page, '**/Main/GetMainDetail*')
  await openOrder(page, 47_002)
  const title = content(page).getByRole('heading', { name: '分離式冷氣清洗' })
  await expect(title).toBeVisible()
  const place = await title.boundingBox()
  await expect(content(page).getByText('訂單金額')).toHaveCount(0)
  service.release()
  await expect(content(page).getByText('訂單金額')).toBeVisible()
  expect(await title.boundingBox()).toEqual(place)
})

test('goods that are paid get their shipping date', async ({ page }) => {
  await openOrder(page, 47_015)
  await expect(content(page).getByText('預計出貨日', { exact: true })).toBeVisible()
  await expect(content(page).getByText('等待服務人員確認')).toBeHidden()
  await expect(content(page).getByText('分享箱 x 1')).toBeVisible()
  // Nothing has been tapped, so this single call comes from opening the page.
  expect(await calls(page, '/v2/ProductModeOrder/47015/RetryPaidEvent')).toHaveLength(1)
})

test('further visits fold out, half an hour after their planned time', async ({ page }) => {
  await openOrder(page, 47_010)
  await content(page).getByRole('button', { expanded: false }).click()
  await expect(content(page).getByRole('listitem').filter({ hasText: '14:00' })).toBeVisible()
})

test("another member's order doesn't open, and the page is left", async ({ page }) => {
  // Order 47001 opens for yijun in the tests above. openOrder would sign in that member, hence the
  // direct call with another one.
  await startAs(page, 'zhihao', '/#/service/serviceOrderDetail/47001')
  await sees(page, '取得訂單詳情失敗')
  await expect(page.getByRole('heading', { name: '訂單詳情' })).toBeHidden()
})

test('a quotation stays in reach while the order scrolls', async ({ page }) => {
  await openOrder(page, 46_001)
  const links = content(page).getByRole('button', { name: '前往確認報價細節' })
  await expect(links).toHaveCount(1)
  await content(page).getByText('溫馨提醒').scrollIntoViewIfNeeded()
  // Scrolling down to the notice raises the count from 1 to 2: a second button has joined the one
  // in the page. last() takes the later of the two in the document.
  await expect(links).toHaveCount(2)
  await links.last().click()
  await expect(page.getByRole('heading', { name: '報價資訊' })).toBeVisible()
})
