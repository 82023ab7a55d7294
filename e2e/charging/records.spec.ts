/*
 * Walks an unpaid charge through payment in the browser and checks what the page, the popups and
 * the list say afterwards. Apart from the test of a bill still being written, each test begins
 * with openUnpaid, which leaves the charge open with its pay button showing. Card payments run in
 * an iframe that is reached through site, while the Google Pay sheet belongs to the page itself
 * and is reached through button. Trouble is staged by intercepting requests, so the moment at
 * which a route is set up decides which reading of the charge it affects. Such routes outlive
 * page.reload, which the tests use to end the app.
 */
import { expect, type Page } from '@playwright/test'
import { button, expireSession, inApp, loseResponse, refuse, refuseOnce, returnToApp, startAs } from '../app.ts'
import { holdRequests, openAddress } from '../payments/steps.ts'
import { answer, sees } from '../settings/steps.ts'
import { test } from '../test.ts'

/**
 * The cashier is another document inside a dialog, so a plain page locator does not find its
 * buttons. Tests that expect its body to have a count of 0 check that no cashier is open.
 */
const site = (page: Page) => page.frameLocator('dialog[open] iframe')
const onSite = (page: Page, name: string) => site(page).getByRole('button', { name })
const popup = (page: Page, name: string) => page.getByRole('dialog', { name })
/**
 * This button belongs to the frame around the cashier, not to the iframe, so it is looked up on
 * the page. The click may only raise a question, which the caller has to answer.
 */
const closeCashier = (page: Page) => page.locator('.device-browser').getByRole('button', { name: '關閉' }).click()
/**
 * The row is found by its name and time instead of its state, so the same locator still finds it
 * after the payment and can show that 未付款 has gone.
 */
const unpaid = (page: Page) => page.locator('.page-current').getByRole('button', { name: /陳美玲.*18:40/ })

/** Resolves to what it costs, which depends on the day of the week and the season. */
async function openUnpaid(page: Page) {
  await startAs(page, 'yijun', '/#/chargingStation/chargingRecord')
  await expect(unpaid(page)).toContainText('未付款')
  // Takes the digits after the dollar sign and the space, so "$ 128" gives "128". Without at least
  // two digits there the match is null, amount becomes an empty string, and the check further down
  // fails here rather than in a later comparison.
  const [, amount = ''] = /\$ (\d{2,})/.exec(await unpaid(page).innerText()) ?? []
  await unpaid(page).click()
  await expect(button(page, '前往繳費')).toBeVisible()
  expect(amount).not.toBe('')
  return amount
}

test('a charge is paid by card after the bank has verified it, and the list knows', async ({ page }) => {
  const amount = await openUnpaid(page)
  // The second click of the pair must not open a second cashier. Frame locators are strict, so two
  // open iframes would make the next line fail.
  await button(page, '前往繳費').dblclick()
  await expect(site(page).getByText(`$${amount}`)).toBeVisible()
  await onSite(page, '經銀行驗證後付款').click()
  await onSite(page, '送出').click()
  await expect(popup(page, '付款成功')).toContainText(`$ ${amount}`)
  await expect(popup(page, '付款成功')).toContainText('信用卡繳費')
  await expect(popup(page, '付款成功')).toContainText(/付款日期\s*\d{4}\/\d\d\/\d\d \d\d:\d\d/)
  await button(page, '確認').click()
  await expect(page.getByRole('heading', { name: '充電紀錄' })).toBeVisible()
  await expect(unpaid(page)).not.toContainText('未付款')
})

test('a refused card can be tried again, and leaving the cashier asks first', async ({ page }) => {
  await openUnpaid(page)
  await button(page, '前往繳費').click()
  await onSite(page, '讓銀行拒絕這張卡').click()
  await expect(popup(page, '付款失敗')).toBeVisible()
  await popup(page, '付款失敗').getByRole('button', { name: '返回' }).click()

  // The refusal must leave the charge payable, so the same button opens the cashier again.
  await button(page, '前往繳費').click()
  await expect(onSite(page, '確認付款')).toBeVisible()
  await closeCashier(page)
  await sees(page, '您尚未完成付款，是否離開付款頁？')
  // Declining keeps the cashier where it was, which is why the next click goes straight to its
  // frame without opening it again.
  await answer(page, '取消')
  await onSite(page, '經銀行驗證後付款').click()
  await expect(onSite(page, '送出')).toBeVisible()
  await closeCashier(page)
  // Past the bank step the question is a different one: it names the unfinished verification,
  // where the first page only asked about leaving.
  await sees(page, '您尚未完成刷卡交易簡訊OTP密碼驗證')
  await answer(page, '確定')
  await expect(site(page).locator('body')).toHaveCount(0)
  await expect(button(page, '前往繳費')).toBeVisible()
})

test('whoever leaves the cashier without paying, or ends the app there, is believed', async ({ page }) => {
  await openUnpaid(page)
  await button(page, '前往繳費').click()
  await expect(onSite(page, '確認付款')).toBeVisible()
  // Nothing has been sent to the bank at this point, so after leaving, the next attempt has to
  // reach the cashier without a question in between.
  await closeCashier(page)
  await answer(page, '確定')
  await button(page, '前往繳費').click()
  await expect(onSite(page, '確認付款')).toBeVisible()
  // The reload stands for an app that ends while the cashier still shows its first page.
  await page.reload()
  await expect(unpaid(page)).toBeVisible()
  await page.waitForTimeout(3000) // the notice of an interrupted payment comes when the app is idle
  // A count of 0 is met at once when no dialog has come yet, so without the fixed wait above this
  // would pass before a notice had its chance.
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await unpaid(page).click()
  await button(page, '前往繳費').click()
  await expect(onSite(page, '確認付款')).toBeVisible()
})

test("a card that may have been charged on a bank's page is asked about, until the user says that it was not", async ({
  page,
}) => {
  await openUnpaid(page)
  await button(page, '前往繳費').click()
  await onSite(page, '經銀行驗證後付款').click()
  await expect(onSite(page, '送出')).toBeVisible()
  // Differs from a reload on the cashier's first page by one step: the bank's page was already
  // open, so the app can no longer rule out a charge.
  await page.reload()
  await sees(page, '可能已經扣款')
  await answer(page, '查看')
  await button(page, '前往繳費').click()
  // The time is matched by its shape, since it depends on when the test runs.
  await expect(page.getByText(/今天 \d\d:\d\d 的信用卡付款還沒有入帳/)).toBeVisible()
  // Only this answer clears the doubt and lets the cashier open again. The lines below then bring
  // the doubt back, this time with a session that ends instead of a reload.
  await answer(page, '沒有付款')
  await onSite(page, '經銀行驗證後付款').click()
  await expect(onSite(page, '送出')).toBeVisible()

  await expireSession(page)
  await returnToApp(page)
  // Both messages have to appear: the loss of the session must not swallow the warning about the
  // payment.
  await sees(page, '您已登出')
  await sees(page, '可能已經扣款')
})

test('a push asks once before it closes the cashier', async ({ page }) => {
  await openUnpaid(page)
  await button(page, '前往繳費').click()
  await expect(onSite(page, '確認付款')).toBeVisible()
  // Runs in the browser with the app's own modules, as a tapped push would move the main view. The
  // promise is not awaited, so inApp can return while the question is still open and the test can
  // answer it.
  const followPush = () =>
    inApp(page, async () => {
      const { openInMainView } = await import('@/shell/router/screens')
      const { openPage } = await import('@/shell/router/views')
      void openInMainView(() => openPage('setting'))
    })
  await followPush()
  await sees(page, '您尚未完成付款，是否離開付款頁？')
  await answer(page, '取消')
  await expect(onSite(page, '確認付款')).toBeVisible()
  // The declined push must not leave the cashier locked or unguarded: a second one asks again, and
  // this time the answer lets the page change.
  await followPush()
  await sees(page, '您尚未完成付款，是否離開付款頁？')
  await answer(page, '確定')
  await expect(page.getByRole('heading', { name: '設定', exact: true })).toBeVisible()
  await expect(page.locator('dialog[open]')).toHaveCount(0)
})

test('Google Pay charges once: a dismissed sheet changes nothing, a refusal is a failure', async ({ page }) => {
  await openUnpaid(page)
  await page.getByText('Google Pay').click()
  await button(page, '前往繳費').click()
  // Closes the sheet without choosing a card. That is no failed payment, so no popup follows and
  // the button works again.
  await button(page, '取消').click()
  await expect(popup(page, '付款失敗')).toHaveCount(0)
  await button(page, '前往繳費').click()
  await button(page, /銀行會拒絕/).click()
  await popup(page, '付款失敗').getByRole('button', { name: '返回' }).click()
  await button(page, '前往繳費').click()
  await button(page, /4242/).click()
  await expect(popup(page, '付款成功')).toContainText('Google Pay', { timeout: 15_000 })
  // Closing the success popup with the keyboard instead of its button must also lead away from a
  // state in which the charge could be paid twice.
  await page.keyboard.press('Escape')
  await expect(button(page, '前往繳費')).toHaveCount(0)
})

test('a bill that is still being written appears in the list by itself', async ({ page }) => {
  // The route handler reads this variable on each request, so changing it later alters the next
  // answer without a new route.
  let isWritten = false
  await page.route('**/EvCharging/Orders?*', async (route) => {
    const response = await route.fetch()
    const text = await response.text()
    // While the flag is false, every numeric status in the list is turned into null, for example
    // "BillStatus":10 into "BillStatus":null. The rest of the real response stays as it is.
    await route.fulfill({ response, body: isWritten ? text : text.replace(/"BillStatus":\d+/g, '"BillStatus":null') })
  })
  await startAs(page, 'yijun', '/#/chargingStation/chargingRecord')
  await expect(unpaid(page)).toContainText('帳單產生中')
  // From here on the page gets no click and no reload, so the new text can only come from the app
  // asking again by itself, for which it has 20 seconds.
  isWritten = true
  await expect(unpaid(page)).toContainText('未付款', { timeout: 20_000 })
})

test('a paid charge counts as paid even when its bill cannot be read', async ({ page }) => {
  const amount = await openUnpaid(page)
  // The end anchor matters: the address of the bill matches, but the one ending in /Bill/Pay does
  // not, so the payment itself still goes through.
  await refuse(page, /Orders\/7114\/Bill$/)
  await button(page, '前往繳費').click()
  await onSite(page, '確認付款').click()
  await expect(popup(page, '付款成功')).toContainText(`$ ${amount}`)
  // The amount is still known without the bill, but 充電量 is not, so the popup has to leave it out
  // rather than fail.
  await expect(popup(page, '付款成功')).not.toContainText('充電量')
  await button(page, '確認').click()
  await expect(unpaid(page)).not.toContainText('未付款')
})

/** The back end has the money, but doesn't say so yet. */
const bookLate = (page: Page) =>
  page.route(/EvCharging\/Orders/, async (route) => {
    // The pattern covers the list as well as the single order, so both tell the same story. Each
    // "BillStatus":10 in the text becomes "BillStatus":1, and a response without it passes
    // unchanged.
    const response = await route.fetch()
    await route.fulfill({ response, body: (await response.text()).replaceAll('"BillStatus":10', '"BillStatus":1') })
  })

test('a paid charge is paid again only after a question, until the back end has booked it', async ({ page }) => {
  await openUnpaid(page)
  await bookLate(page)
  await button(page, '前往繳費').click()
  await onSite(page, '確認付款').click()
  await expect(popup(page, '付款成功')).toBeVisible()
  await button(page, '確認').click()
  await expect(page.getByRole('heading', { name: '充電紀錄' })).toBeVisible()
  // The responses still carry the earlier status, so this text has to come from what the app
  // itself remembers of the payment.
  await expect(unpaid(page)).toContainText('付款處理中')
  await page.reload() // phones end an app in the background
  // The same text after a reload shows that the memory of the payment outlasts the running page.
  await expect(unpaid(page)).toContainText('付款處理中')
  await unpaid(page).click()
  await button(page, '前往繳費').click()
  await sees(page, '已經付過款')
  await answer(page, '取消')
  await expect(site(page).locator('body')).toHaveCount(0)
})

test('after a lost response the app asks before it charges a card again', async ({ page }) => {
  await openUnpaid(page)
  await bookLate(page)
  await page.getByText('Google Pay').click()
  // Together with bookLate this leaves the app without proof either way: the payment gets no
  // response, and the order does not show it as booked.
  await loseResponse(page, '/Bill/Pay')
  await button(page, '前往繳費').click()
  await button(page, /4242/).click()
  await expect(page.getByText('可能已經扣款')).toBeVisible({ timeout: 15_000 })
  await answer(page, '確定')
  await button(page, '前往繳費').click()
  await sees(page, '可能已經付過款')
  await answer(page, '取消')
  await expect(button(page, /4242/)).toHaveCount(0)
})

test('after the app has ended during a payment, it says so, and asks before it charges a card again', async ({
  page,
}) => {
  await openUnpaid(page)
  await page.getByText('Google Pay').click()
  // The handler never settles, so the payment request is neither passed on nor answered and stays
  // pending until the reload.
  await page.route('**/Bill/Pay', () => new Promise(() => {}))
  await button(page, '前往繳費').click()
  // Waiting starts before the click, or a quick request could be missed. The reload comes after it
  // has resolved, which makes sure that the app ends during the payment and not before it.
  const payment = page.waitForRequest('**/Bill/Pay')
  await button(page, /4242/).click()
  await payment
  await page.reload()
  await sees(page, '可能已經扣款')
  await answer(page, '查看')
  await button(page, '前往繳費').click()
  await sees(page, '可能已經付過款')
})

test('a charge that was paid on another phone can not be paid here', async ({ page }) => {
  const amount = await openUnpaid(page)
  // Pays through the app's endpoint without touching the page, which therefore still offers the
  // button. The callback runs in the browser and can't see the test's variables, so the amount is
  // passed in as part of the argument.
  await inApp(
    page,
    async (Prime) => {
      const { evChargingOrdersBillPay } = await import('@/backend/endpoints/charging')
      await evChargingOrdersBillPay(7114, { Prime, PayMethod: 2 })
    },
    `prime-accepted:${amount}`,
  )
  await button(page, '前往繳費').click()
  await sees(page, '這筆款項目前不需要付款')
  await answer(page, '確定')
  await expect(button(page, '前往繳費')).toHaveCount(0)
  await expect(site(page).locator('body')).toHaveCount(0)
})

test('a card that may have been charged is not reported as refused while the bill cannot be read', async ({ page }) => {
  await openUnpaid(page)
  await page.getByText('Google Pay').click()
  await loseResponse(page, '/Bill/Pay')
  await button(page, '前往繳費').click()
  await expect(button(page, /4242/)).toBeVisible()
  // Set up only once the sheet is showing, because the order is read before the sheet opens and a
  // refusal then would stop the test early. The pattern takes in the order and its bill but not
  // /Bill/Pay, so the app can't look up what became of the payment.
  await refuse(page, /Orders\/7114(\/Bill)?$/)
  await button(page, /4242/).click()
  await expect(page.getByText('可能已經扣款')).toBeVisible({ timeout: 15_000 })
  await expect(popup(page, '付款失敗')).toHaveCount(0)
})

test('a payment whose page is covered by a push meanwhile does not start over the other page', async ({ page }) => {
  await openUnpaid(page)
  await page.getByText('Google Pay').click()
  const reading = await holdRequests(page, '**/EvCharging/Orders/7114')
  await button(page, '前往繳費').click()
  // Makes sure that the payment is really waiting for the order before the other page opens.
  // Otherwise the page could change before the payment had begun, and nothing would be tested.
  await expect.poll(reading.count).toBe(1)
  await openAddress(page, '/billDetail/1001')
  reading.release()
  await expect(page.getByRole('heading', { name: '帳單明細', exact: true })).toBeVisible()
  // Gives a late sheet time to appear, since its absence would be confirmed at once.
  await page.waitForTimeout(1500)
  await expect(button(page, /4242/)).toHaveCount(0)
})

test('a charge whose amount changes behind the card sheet says so instead of a failed payment', async ({ page }) => {
  const amount = await openUnpaid(page)
  await page.getByText('Google Pay').click()
  await button(page, '前往繳費').click()
  await expect(button(page, /4242/)).toBeVisible()
  // Comes after the sheet has opened, so the first reading had the real amount and only later ones
  // say 999. Set up earlier, it would raise the question before the sheet, as in the next test.
  await page.route('**/EvCharging/Orders/7114', async (route) => {
    const response = await route.fetch()
    const body = (await response.text()).replace(/"TotalFee":\d+/, '"TotalFee":999')
    await route.fulfill({ response, body })
  })
  await refuseOnce(page, '/Bill/Pay', 400000)
  await button(page, /4242/).click()
  await sees(page, `原本 $${amount} 現在 $999`)
  await expect(popup(page, '付款失敗')).toHaveCount(0)
  await answer(page, '確定')
  await expect(button(page, /4242/)).toBeVisible()
  // Accepting the new amount leads back to the card sheet, which must now show 999 and not the
  // amount it was first opened with.
  await expect(page.getByRole('dialog').filter({ has: button(page, /4242/) })).toContainText('999')
})

test('a charge whose amount has changed is paid only after a question with both amounts', async ({ page }) => {
  const amount = await openUnpaid(page)
  await page.getByText('Google Pay').click()
  // Here the route precedes the click, so the difference is found before any card sheet opens, and
  // declining must keep it closed.
  await page.route('**/EvCharging/Orders/7114', async (route) => {
    const response = await route.fetch()
    const body = (await response.text()).replace(/"TotalFee":\d+/, '"TotalFee":999')
    await route.fulfill({ response, body })
  })
  await button(page, '前往繳費').click()
  await sees(page, `原本 $${amount} 現在 $999`)
  await answer(page, '取消')
  await expect(button(page, /4242/)).toHaveCount(0)
})
