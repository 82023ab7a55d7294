/*
 * Raises alarms in the app through Playwright and checks that whatever was on the screen before
 * survives them: a sign-in, a maintenance, a payment, a question, a spinner. Typically a test
 * brings the app into some state, raises an alarm in the sandbox, taps its notice, waits for the
 * alarm's page, goes back and looks for traces of the earlier state, such as a half-typed number.
 * Where an alarm is to arrive as a push, the app has to be fetching pushes before it is raised;
 * other tests abort those requests or raise the alarm first, so that the app must find it by
 * another way. Checks that something stays away come after a fixed pause, because they would
 * otherwise pass before it had a chance to appear.
 */
import { expect, type Page } from '@playwright/test'
import {
  act,
  button,
  currentPage,
  expireSession,
  inApp,
  refuse,
  returnToApp,
  settled,
  startAs,
  startWithPushes,
  tab,
} from '../app.ts'
import { chooseCard, order, orderAndPay, site } from '../homeservice/checkoutSteps.ts'
import { startCheckout, startOrder } from '../homeservice/orderSteps.ts'
import { press } from '../member/steps.ts'
import { holdRequests, payBy } from '../payments/steps.ts'
import { enterPin } from '../settings/steps.ts'
import { test } from '../test.ts'

/**
 * The default is the text of the alarm that `raise` sets off. A string matches any part of the
 * button's name, so a test may pass just the place. The search stays inside alerts, which keeps it
 * apart from the alarm's card on the home page.
 */
const notice = (page: Page, text: string | RegExp = 'B2 停車場火警受信總機動作') =>
  page.getByRole('alert').getByRole('button', { name: text })
const raise = (page: Page) => act(page, 'raiseCommunityAlert', { level: '4' })
/**
 * Tests mostly ask whether this is in the viewport, since Playwright also counts an element as
 * visible when it lies outside the screen, as a page does that has not slid in yet.
 */
const details = (page: Page) => page.getByRole('heading', { name: '告警事件詳情' })
/**
 * Pages lie on top of each other and may each have such a button. The last visible one in the
 * document is taken as that of the top page; with several matches and no choice among them, the
 * click would fail.
 */
const goBack = (page: Page) => page.getByRole('button', { name: '返回' }).filter({ visible: true }).last().click()

test('an alarm shows over a sign-in that is due, opens there, and leads back to it', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/billList/')
  // The reload comes after the session has ended, so the app starts with a sign-in that is due.
  await expireSession(page)
  await page.reload()
  const signIn = page.getByRole('textbox', { name: '手機號碼' })
  await expect(signIn).toBeInViewport()
  await page.getByRole('dialog', { name: '您已登出' }).getByRole('button').click()
  // An unfinished number serves as a marker: it would be gone if the sign-in were built anew after
  // the alarm instead of being kept below it.
  await signIn.fill('0912')
  await raise(page)
  await notice(page).click()
  await expect(details(page)).toBeInViewport()
  await goBack(page)
  await expect(signIn).toBeInViewport()
  await expect(signIn).toHaveValue('0912')
})

test('an alarm shows during a maintenance, also after a restart, and opens once that is over', async ({ page }) => {
  // The Swedish locale writes year, month and day first, then the time, and the fixed zone makes
  // the result independent of the machine. At 14:00 in Taipei, -1 gives 13:59:00 and 9 gives
  // 14:09:00, so the maintenance has already begun and outlasts the test.
  const timeIn = (minutes: number) =>
    new Date(Date.now() + minutes * 60_000).toLocaleString('sv', { timeZone: 'Asia/Taipei' })
  await page.request.post('/sandbox/maintenances', {
    data: { StartTime: timeIn(-1), EndTime: timeIn(9), Title: '系統維護通知', Content: '稍後再回來。' },
  })
  await startWithPushes(page, 'yijun', '/#/billList/')
  const maintenance = page.getByRole('dialog', { name: '系統維護通知' })
  await expect(maintenance).toBeVisible()
  await raise(page)
  // This tap must not use up the alarm: its notice has to be there again after the reload, while
  // the maintenance still covers the app.
  await notice(page).click()
  await page.reload()
  // After the restart just the place is matched, so the notice may word the rest differently from
  // the push.
  await notice(page, 'B2 停車場').click()
  await expect(maintenance).toBeVisible()
  // The maintenance is deleted on the host before the app is returned to, so that whatever the app
  // asks on its return already gets the new answer.
  await page.request.delete('/sandbox/maintenances')
  await returnToApp(page)
  await expect(maintenance).toHaveCount(0)
  await notice(page, 'B2 停車場').click()
  await expect(details(page)).toBeInViewport()
})

test('an alarm whose page cannot be loaded gives the screen back', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/billList/')
  // Fails the script of the page itself, not its data; the star covers whatever follows the name
  // in the built file. It has to be in place before the tap, which is when the page is loaded.
  await page.route('**/assets/AlertDetailPage*', (route) => route.abort())
  await raise(page)
  await notice(page).click()
  await expect(page.getByText('網路')).toBeVisible()
  await currentPage(page).getByRole('button', { name: '返回' }).click()
  await expect(tab(page, '首頁')).toBeInViewport()
})

test('an alarm opens above the pages of an upgrade, which goes on below it', async ({ page }) => {
  await startWithPushes(page, 'yating')
  await button(page, '升級綁定手機會員').click()
  const phone = currentPage(page).getByRole('textbox', { name: '手機號碼' })
  await phone.fill('0912')
  await act(page, 'raiseHouseholdAlarm', { household: '901', sensor: 'gas' })
  await notice(page, /瓦斯/).click()
  await expect(page.getByRole('heading', { name: '住宅告警紀錄' })).toBeInViewport()
  await goBack(page)
  await expect(phone).toBeInViewport()
  await expect(phone).toHaveValue('0912')
  // Opening the alarm has used up its notice, so none is left over the upgrade.
  await expect(page.getByRole('alert')).toHaveCount(0)
})

test('an invitation to upgrade makes room for an alarm, and comes back when it is over', async ({ page }) => {
  const invitation = page.getByRole('dialog', { name: '升級綁定手機會員' })
  await startWithPushes(page, 'yating')
  await expect(invitation).toBeVisible()
  await act(page, 'raiseHouseholdAlarm', { household: '901', sensor: 'gas' })
  await expect(invitation).toHaveCount(0)
  await page.locator('.alarm-card', { hasText: '瓦斯' }).click()
  await expect(currentPage(page).getByText('瓦斯').first()).toBeVisible()
  await act(page, 'resolveHouseholdAlarms', { household: '901' })
  // The alarm is over now, but its page is still open. The invitation may not come back until that
  // page is left, and the pause gives it time to appear wrongly; a count of 0 would otherwise pass
  // at once.
  await returnToApp(page)
  await page.waitForTimeout(1000)
  await expect(invitation).toHaveCount(0)
  await settled(page)
  await currentPage(page).getByRole('button', { name: '返回' }).click()
  await expect(invitation).toBeVisible()
})

test('an alarm opens above an order that is being filled in', async ({ page }) => {
  await startWithPushes(page, 'yijun')
  // Opens the form from inside the app by the app's own module, without the steps that normally
  // lead there.
  await inApp(page, async () => {
    await (await import('@/shell/router/screens')).serviceScreenOpen('input')
  })
  const field = page.locator('#service-screen').getByRole('textbox').first()
  await field.fill('3 樓')
  await raise(page)
  await notice(page).click()
  await expect(details(page)).toBeInViewport()
  await goBack(page)
  await expect(field).toHaveValue('3 樓')
})

test('whoever was reading the terms of a service when an alarm came reads on where they were', async ({ page }) => {
  // So low a window cannot show the terms in full. Their last link starts below the edge, which is
  // checked before scrolling; otherwise finding it in view at the end would prove nothing about
  // the scroll position.
  await page.setViewportSize({ width: 390, height: 320 })
  // The wait is set up before the order starts, because waitForResponse hears nothing of earlier
  // responses. Once one has come, the app is known to be fetching pushes. The checkout tests below
  // begin in the same way.
  await Promise.all([page.waitForResponse('**/sandbox/pushes?*'), startOrder(page, 'orderCleaning')])
  await page.getByRole('checkbox', { name: '服務條款' }).click()
  const terms = page.getByRole('dialog', { name: '服務條款' })
  const last = terms.getByRole('link', { name: '說明中心' })
  await expect(last).not.toBeInViewport()
  await last.scrollIntoViewIfNeeded()
  await raise(page)
  await notice(page).click()
  await expect(details(page)).toBeInViewport()
  await expect(terms).toBeHidden()
  await goBack(page)
  await expect(last).toBeInViewport()
})

test('an alarm opens above a payment, which goes on afterwards', async ({ page }) => {
  await Promise.all([page.waitForResponse('**/sandbox/pushes?*'), startCheckout(page, 'checkOutCleaning')])
  await chooseCard(page, '使用其他信用卡')
  await orderAndPay(page)
  const payButton = site(page).getByRole('button', { name: '確認付款' })
  await expect(payButton).toBeVisible()
  await raise(page)
  await notice(page).click()
  await expect(details(page)).toBeInViewport()
  await goBack(page)
  // Pays on the page that was opened before the alarm, with no step in between to open it again.
  await payButton.click()
  await expect(page.getByRole('heading', { name: '付款成功' })).toBeVisible()
})

test('whoever was asked about leaving a payment when an alarm came is still asked afterwards', async ({ page }) => {
  await Promise.all([page.waitForResponse('**/sandbox/pushes?*'), startCheckout(page, 'checkOutCleaning')])
  await chooseCard(page, '使用其他信用卡')
  await orderAndPay(page)
  await expect(site(page).getByRole('button', { name: '確認付款' })).toBeVisible()
  await press(page, '關閉')
  const question = page.getByRole('dialog').filter({ hasText: '是否離開付款頁' })
  await expect(question).toBeVisible()
  await raise(page)
  await notice(page).click()
  await expect(details(page)).toBeInViewport()
  await goBack(page)
  // Answering the question that was asked before the alarm must still have its effect: the payment
  // is left, and the order is listed as unpaid.
  await question.getByRole('button', { name: '確定' }).click()
  await expect(site(page).getByRole('listitem').first()).toHaveText(/居家清潔.*未付款/)
})

test('a payment page that ends by itself below an alarm asks about it afterwards', async ({ page }) => {
  await Promise.all([page.waitForResponse('**/sandbox/pushes?*'), startCheckout(page, 'checkOutCleaning')])
  await chooseCard(page, '使用其他信用卡')
  await orderAndPay(page)
  // The handle is taken while the payment is on top. Below the alarm the link could not be clicked
  // like a user would, so it is later clicked by script.
  const end = await site(page).getByRole('link', { name: '讓登入逾時' }).elementHandle()
  await raise(page)
  await notice(page).click()
  await expect(details(page)).toBeInViewport()
  // The timer lets evaluate return before the click. The click makes the frame go away, and a call
  // still running inside it could fail with it.
  await end.evaluate((link) => void setTimeout(() => (link as HTMLElement).click()))
  await expect(page.locator('iframe')).toHaveCount(0)
  // The frame is already gone, so the app knows that the payment page has ended. The pause shows
  // that it keeps its question until the alarm is left.
  await page.waitForTimeout(500)
  const question = page.getByRole('dialog').filter({ hasText: '是否離開付款頁' })
  await expect(question).toHaveCount(0)
  await goBack(page)
  // Declining to leave has to bring the payment page back, although its frame had been removed.
  await question.getByRole('button', { name: '取消' }).click()
  await expect(site(page).getByRole('button', { name: '確認付款' })).toBeVisible()
})

test('a payment page that loads without a network below an alarm says so afterwards', async ({ page }) => {
  await Promise.all([page.waitForResponse('**/sandbox/pushes?*'), startCheckout(page, 'checkOutCleaning')])
  await chooseCard(page, '使用其他信用卡')
  await orderAndPay(page)
  // Any element of the payment page would do: it is needed so that the reload below runs in that
  // frame and not in the app.
  const content = await site(page).getByRole('button', { name: '確認付款' }).elementHandle()
  await raise(page)
  await notice(page).click()
  await expect(details(page)).toBeInViewport()
  // Changes what the app's store holds about the connection and leaves the browser's network
  // alone. It comes before the reload, so the page loads when the store already has the new value.
  await inApp(page, async () => ((await import('@/backend/store/appStore')).useAppStore().onLineType = 0))
  await content.evaluate(() => void setTimeout(() => location.reload()))
  const message = page.getByRole('dialog').filter({ hasText: '網路' })
  // The reload is started by a timer and takes a while, so the absence of the message means
  // something only after a pause.
  await page.waitForTimeout(1000)
  await expect(message).toHaveCount(0)
  await goBack(page)
  await expect(message).toBeVisible()
})

test('a home can be armed again above an order that has just been placed, which can still be paid', async ({
  page,
}) => {
  await Promise.all([page.waitForResponse('**/sandbox/pushes?*'), startCheckout(page, 'checkOutCleaning')])
  await chooseCard(page, '使用其他信用卡')
  // Places the order without paying, so the dialog that offers the payment is what lies below the
  // alarm.
  await order(page)
  const pay = page.getByRole('dialog', { name: '您的訂單已成立！' }).getByRole('button', { name: '前往付款' })
  await expect(pay).toBeVisible()
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await notice(page, /瓦斯/).click()
  await button(page, '關閉所有警報').click()
  await press(page, '關閉警報')
  await press(page, '前往設定')
  const outside = currentPage(page).getByRole('switch', { name: '外出模式' })
  await outside.click()
  await press(page, '確定')
  await expect(outside).toBeChecked()

  // The settings were opened from the alarm's page, so there are two steps back: the first leads
  // to that page, the second to the dialog of the order, whose button must still work.
  await goBack(page)
  await expect(button(page, '更改保全模式')).toBeInViewport()
  await goBack(page)
  await pay.click()
  await site(page).getByRole('button', { name: '確認付款' }).click()
  await expect(page.getByRole('heading', { name: '付款成功' })).toBeVisible()
})

test('however many alarms are tapped above a payment, one step back leads to it', async ({ page }) => {
  await Promise.all([page.waitForResponse('**/sandbox/pushes?*'), startCheckout(page, 'checkOutCleaning')])
  await chooseCard(page, '使用其他信用卡')
  await orderAndPay(page)
  const payButton = site(page).getByRole('button', { name: '確認付款' })
  await expect(payButton).toBeVisible()
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await notice(page, /瓦斯/).click()
  await expect(button(page, '關閉所有警報')).toBeInViewport()
  await raise(page)
  await notice(page).click()
  // A trial click does everything but click: it waits until the heading has stopped moving and
  // nothing covers it. Going back in the middle of the slide would be a different case.
  await details(page).click({ trial: true }) // it has slid in
  // This is the browser's own history, unlike the `goBack` above, which taps a button. Two alarms
  // were opened, yet this one step has to pass both of them.
  await page.goBack()
  await payButton.click()
  await expect(page.getByRole('heading', { name: '付款成功' })).toBeVisible()
})

test('the back key leaves an alarm, and half a second later the page below it', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/billList/')
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await notice(page, /瓦斯/).click()
  await button(page, '關閉所有警報').click({ trial: true }) // it has slid in
  // Both steps run in the page, so its own timer sets the half second between them and no round
  // trip to the browser adds to it. The first leaves the alarm, the second the bill list, which
  // leaves the home tab.
  await page.evaluate(() => {
    history.back()
    setTimeout(() => history.back(), 500)
  })
  await expect(tab(page, '首頁')).toBeInViewport()
})

test('the e-wallet, which would cover an alarm, is closed with a word', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/billDetail/1001')
  await payBy(page, '全盈+PAY轉帳 繳費')
  await press(page, '全盈+PAY轉帳')
  const wallet = page.getByText('金額 $3010')
  await expect(wallet).toBeVisible()
  await raise(page)
  await notice(page).click()
  await expect(details(page)).toBeInViewport()
  // The wallet is closed and not merely hidden, so it can't be there on the way back. The app
  // instead says that it closed it and that no result of the payment has come.
  await expect(wallet).toHaveCount(0)
  await goBack(page)
  await expect(page.getByText('已關閉電子錢包')).toBeVisible()
  await expect(page.getByRole('dialog')).toContainText('沒有收到付款結果')
})

test('an e-wallet that is still being prepared opens after the alarm, and can be left without a doubt', async ({
  page,
}) => {
  await startWithPushes(page, 'yijun', '/#/billDetail/1001')
  await payBy(page, '全盈+PAY轉帳 繳費')
  // Holds back the answer that the wallet needs. This has to be set up before the press that sends
  // the request.
  const token = await holdRequests(page, '**/PlusPay/Token')
  await press(page, '全盈+PAY轉帳')
  // The alarm is raised once the request is known to be out, so that it surely arrives during the
  // preparation and not before it.
  await expect.poll(token.count).toBe(1)
  await raise(page)
  await notice(page).click()
  await expect(details(page)).toBeInViewport()
  // The wallet becomes ready while the alarm is still on top, and has to wait until that is left.
  token.release()
  await goBack(page)
  const wallet = page.getByText('金額 $3010')
  await expect(wallet).toBeVisible()
  // Counts once, at this moment. A check that retries until the count is 0 would also pass if the
  // message had been shown and then faded.
  expect(await page.getByText('已關閉電子錢包').count()).toBe(0)
  await press(page, '取消轉帳')
  await expect(wallet).toHaveCount(0)
  // Here the user cancelled the wallet, so no dialog about a missing result may follow, in
  // contrast to the test before. The pause gives it time to appear.
  await page.waitForTimeout(500)
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('a PIN pad waits below an alarm, and so does the web page that asks for it', async ({ page }) => {
  await startWithPushes(page, 'yijun')
  await tab(page, '到府服務').click()
  await site(page).getByRole('button', { name: '驗證交易 PIN 碼' }).click()
  const pad = page.getByRole('dialog', { name: '請輸入交易 PIN 碼' })
  await expect(pad).toBeVisible()
  await raise(page)
  await notice(page).click()
  await expect(details(page)).toBeInViewport()
  await expect(pad).toBeHidden()
  await goBack(page)
  await enterPin(page, '請輸入交易 PIN 碼', '285091')
  // The web page gets the result of its original request, so neither it nor the PIN pad was
  // started anew.
  await expect(site(page).getByText('驗證結果：success')).toBeVisible()
})

test('a question waits below two alarms for its answer', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/billList/')
  // Not awaited here: the promise settles when the question is answered, which happens at the end
  // of the test, so waiting now would block it.
  const answer = inApp(page, async () => (await import('@/shell/dialogs/dialogs')).$confirm('要離開嗎？'))
  const question = page.getByRole('dialog').filter({ hasText: '要離開嗎？' })
  await expect(question).toBeVisible()
  await raise(page)
  await notice(page).click()
  await expect(details(page)).toBeInViewport()
  await expect(question).toBeHidden()
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await notice(page, /瓦斯/).click()
  await expect(button(page, '關閉所有警報')).toBeInViewport()
  // One step back passes both alarms and leads to the question.
  await goBack(page)
  await question.getByRole('button', { name: '確定' }).click()
  // The call that asked before the alarms gets the answer, which shows that the dialog was hidden
  // and not replaced by a new one.
  expect(await answer).toBe(true)
})

test('a push that is tapped on an alarm opens in its place', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/billList/')
  await raise(page)
  await notice(page).click()
  await expect(details(page)).toBeInViewport()
  const additionalData = { FeatureName: 'postal', Details: { ComId: '18030501' } }
  // This push is about a parcel, not an alarm. Tapped on the alarm's page, it takes that page's
  // place, so a single step back leads to the bill list.
  await page.request.post('/sandbox/pushes', { data: { title: '包裹', message: '您的包裹', additionalData } })
  await button(page, /您的包裹/).click()
  await expect(page.getByRole('heading', { name: '我的包裹' })).toBeInViewport()
  await expect(details(page)).toHaveCount(0)
  await settled(page)
  await goBack(page)
  await expect(currentPage(page).locator('h1')).toHaveText('管理費')
})

test('an alarm that is tapped above a spinner can be used at once, and the spinner waits below it', async ({
  page,
}) => {
  await startWithPushes(page, 'yijun', '/#/billList/')
  await inApp(page, async () => {
    const { whileWaiting } = await import('@/shell/dialogs/whileWaiting')
    // The promise never settles, so the spinner would turn for good. `void` keeps the function
    // from waiting for it, which would hang the test.
    void whileWaiting(new Promise(() => {}))
  })
  const spinner = page.locator('dialog.device-spinner[open]')
  // Counts open spinners, since the element may stay in the document when it is closed. The count
  // goes from 1 to 0 while the alarm is on top, and back to 1.
  await expect(spinner).toHaveCount(1)
  await raise(page)
  await notice(page).click()
  await expect(details(page)).toBeInViewport()
  await expect(spinner).toHaveCount(0)
  await goBack(page)
  await expect(spinner).toHaveCount(1)
})

test('an alarm opens above the dialog of a page, which comes back afterwards', async ({ page }) => {
  await Promise.all([page.waitForResponse('**/sandbox/pushes?*'), startCheckout(page, 'checkOutCleaning')])
  await order(page)
  const placed = page.getByRole('dialog', { name: '您的訂單已成立！' })
  await expect(placed).toBeVisible()
  await raise(page)
  await notice(page).click()
  await expect(details(page)).toBeInViewport()
  await expect(placed).toBeHidden()
  await goBack(page)
  await expect(placed).toBeVisible()
})

test('an alarm whose page can not be loaded stays on the home page', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/billList/')
  // Here the page's script loads and the request for the alarm's data is refused, unlike in the
  // test that aborts the script.
  await refuse(page, /BAAlert\/Community\/\d+\/Event\/\d+/)
  await raise(page)
  await notice(page).click()
  await expect(page.getByText('資料取得失敗')).toBeVisible()
  await expect(details(page)).not.toBeInViewport()
  await goBack(page)
  // An alarm that could not be shown does not count as seen, so its card remains.
  await expect(page.locator('.alarm-card', { hasText: 'B2 停車場' })).toBeVisible()
})

test('an alarm can be tapped above a dialog and a web page that open after it', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/billList/')
  await raise(page)
  // The notice has to be up before the web page and the question open: whether it stays above what
  // comes later is the point here.
  await expect(notice(page)).toBeVisible()
  await inApp(page, async () => {
    const { openWebPage } = await import('@/shell/webPages')
    const { $confirm } = await import('@/shell/dialogs/dialogs')
    await openWebPage(`${location.origin}/hosts/hostile/`)
    void $confirm('離開？')
  })
  await expect(page.getByText('離開？')).toBeVisible()
  await notice(page).click()
  await expect(details(page)).toBeInViewport()
  // The tap leaves no dialog open, so nothing can lie over the alarm's page.
  await expect(page.locator('dialog[open]')).toHaveCount(0)
})

test('the back key closes a question and a web page while an alarm has its notice above them', async ({ page }) => {
  await startWithPushes(page, 'yijun')
  await raise(page)
  await expect(notice(page)).toBeVisible()
  await tab(page, '到府服務').click()
  const storefront = site(page).getByText('居家清潔')
  await expect(storefront).toBeVisible()
  await inApp(page, async () => void (await import('@/shell/dialogs/dialogs')).$confirm('離開？'))
  const question = page.getByText('離開？')
  await expect(question).toBeVisible()
  // One step closes one thing, the topmost first: the question goes and the web page stays. The
  // next step closes the web page. The notice takes up no step of its own and outlasts both.
  await page.goBack()
  await expect(question).toBeHidden()
  await expect(storefront).toBeVisible()
  await page.goBack()
  await expect(storefront).toHaveCount(0)
  await expect(notice(page)).toBeVisible()
})

test('an alarm that was raised in the background shows on whichever page is open, once', async ({ page }) => {
  // With pushes cut off, the app can't hear of the alarm when it is raised, as if it had been in
  // the background. It has to find it on return.
  await page.route('**/sandbox/pushes?*', (route) => route.abort())
  await startAs(page, 'yijun', '/#/billList/')
  await expect(currentPage(page).getByRole('button', { name: '返回' })).toBeVisible()
  await raise(page)
  await returnToApp(page)
  await page.getByRole('alert').getByRole('button', { name: '關閉' }).click()
  await expect(page.getByRole('alert')).toHaveCount(0)
  // The wait starts before the return and ends after it, so the answer can't be missed. That
  // answer may still contain the alarm, whose notice was closed, and half a second is allowed for
  // it to show up wrongly.
  const read = page.waitForResponse('**/HotUnfinished')
  await returnToApp(page)
  await read
  await page.waitForTimeout(500)
  await expect(page.getByRole('alert')).toHaveCount(0)
})

test('after a restart, no notice tells of an alarm that was closed or is over, but one does of a newer alarm', async ({
  page,
}) => {
  await page.route('**/sandbox/pushes?*', (route) => route.abort())
  // Raised before the app starts and with pushes cut off, so the first notice comes from what the
  // app asks for by itself.
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'door' })
  await startAs(page, 'yijun', '/#/billList/')
  await expect(notice(page, /大門磁簧/)).toBeVisible()
  await page.getByRole('alert').getByRole('button', { name: '關閉' }).click()
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await page.reload()
  // A list with one pattern also demands that there is exactly one alert. The notice of the door,
  // closed before the reload, would make it two.
  await expect(page.getByRole('alert')).toHaveText([/廚房瓦斯偵測\d\d:\d\d/])
  await act(page, 'resolveHouseholdAlarms', { household: '801' })
  await Promise.all([page.waitForResponse('**/HotUnfinished'), page.reload()])
  await page.waitForTimeout(500)
  await expect(page.getByRole('alert')).toHaveCount(0)
})

test('a detector that goes off again and again has one notice, and a lesser alarm passes by', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/billList/')
  for (let times = 0; times < 3; times++) await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await act(page, 'raiseCommunityAlert', { level: '1' })
  // A lesser alarm is announced as a status and not as an alert. It disappears without a tap, and
  // the one alert of the gas detector stays.
  const lesser = page.getByRole('status').filter({ hasText: '安全門未關妥' })
  await expect(lesser).toBeVisible()
  await expect(page.getByRole('alert')).toHaveCount(1)
  await expect(lesser).toHaveCount(0)
  // One tap is enough after three alarms, so no further notices were waiting behind the first.
  await page.getByRole('alert').getByRole('button', { name: '關閉' }).click()
  await expect(page.getByRole('alert')).toHaveCount(0)
})

test('the alarms of a fire have one notice, which leads to their list', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/billList/')
  await act(page, 'raiseCommunityAlert', { level: '4', count: '12' })
  await act(page, 'raiseCommunityAlert', { level: '3' })
  const notices = page.getByRole('alert')
  // One alert must hold all of it in this order; the `s` flag lets the dots run across line
  // breaks. The alarm of level 3 was raised last but stands last, so the more serious ones come
  // before a newer one.
  await expect(notices).toHaveText([/晴川苑.*12 樓火警.*B2 停車場火警.*污水池/s])
  await notices.getByRole('button').first().click()
  await expect(currentPage(page).getByRole('tab', { name: '災難' })).toHaveAttribute('aria-selected', 'true')
  await expect(currentPage(page)).toContainText('12 樓')
  await expect(notices).toHaveCount(0)
  // Raised while the list is open, to show that opening the list used up the notices of that time
  // and doesn't silence later alarms.
  await raise(page)
  await expect(notices).toHaveCount(1)
  await goBack(page)
  await expect(currentPage(page).locator('h1')).toHaveText('管理費')
})

test('an alarm has a notice on every page until somebody opens it, also from its card', async ({ page }) => {
  await startWithPushes(page, 'yijun')
  // The list can be scrolled only once it has content, so this waits for an entry.
  await expect(button(page, /還有其他問答/)).toBeAttached()
  await currentPage(page)
    .locator('.page-content')
    .evaluate((list) => list.scrollTo(0, 20)) // the card slides behind the bar
  await raise(page)
  await act(page, 'raiseHouseholdAlarm', { household: '1203', sensor: 'gas' })
  const notices = page.getByRole('alert')
  await expect(notices).toHaveCount(2)
  for (const name of ['個人', '首頁']) {
    await tab(page, name).click()
    // Waits for the change of tab, as the count could otherwise be taken on the page before.
    await expect(tab(page, name)).toHaveAttribute('aria-current', 'page')
    await expect(notices).toHaveCount(2)
  }
  await page.locator('.alarm-card', { hasText: 'B2 停車場' }).click()
  await expect(details(page)).toBeInViewport()
  // Opening an alarm from its card ends its own notice and leaves that of the other.
  await expect(notices).toHaveText([/瓦斯濃度過高/])
  await goBack(page)
  await page.locator('.alarm-card', { hasText: '廚房瓦斯偵測' }).click()
  await expect(button(page, '關閉所有警報')).toBeInViewport()
  await expect(notices).toHaveCount(0)
  // The app asks again which alarms are unfinished. Both still are, but they have been opened, so
  // they get no new notice.
  await Promise.all([page.waitForResponse('**/HotUnfinished'), returnToApp(page)])
  await page.waitForTimeout(500)
  await expect(notices).toHaveCount(0)
})

/**
 * The last part of the path: an address that ends in /Event/57 gives "57". A query would stay
 * attached.
 */
const idIn = (address: string) => address.split('/').at(-1)

/**
 * Sends a push about a community alarm. Without an `Id` the key is dropped from the JSON, and the
 * push is a message that belongs to no particular alarm.
 */
async function push(page: Page, Id: string | undefined, message: string) {
  const additionalData = { FeatureName: 'BA-alert', Id, Details: { ComId: '18030501', TagLevel: 4 } }
  await page.request.post('/sandbox/pushes', { data: { title: '晴川苑', message, additionalData } })
}

test('each further push about an alarm has a notice, also on the page of that alarm and while this loads', async ({
  page,
}) => {
  await startWithPushes(page, 'yijun', '/#/billList/')
  await raise(page)
  // Keeps the alarm's page loading until the release, so that the first push arrives during that
  // time.
  const event = await holdRequests(page, '**/Community/18030501/Event/*')
  // The host chooses the number of the alarm, so it is read from the request that the tap sends.
  const [request] = await Promise.all([page.waitForRequest('**/Community/18030501/Event/*'), notice(page).click()])
  const Id = idIn(request.url())
  await push(page, Id, '已確認起火')
  await expect(notice(page, '已確認起火')).toBeVisible()
  event.release()
  await expect(currentPage(page)).toContainText('設備點位')
  await notice(page, '已確認起火').click()
  await push(page, Id, '請立即疏散')
  // The newest message comes first, and the earlier one is listed below it in the same notice,
  // although it has been tapped. Closing the notice then removes both.
  await expect(page.getByRole('alert')).toHaveText([/請立即疏散.*已確認起火/s])
  await page.waitForTimeout(500) // to read it
  await page.getByRole('alert').getByRole('button', { name: '關閉' }).click()
  await expect(page.getByRole('alert')).toHaveCount(0)
})

test("what people say comes above a household's alarm, and can be read to its end while detectors go off", async ({
  page,
}) => {
  await startWithPushes(page, 'yijun', '/#/billList/')
  await raise(page)
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  const notices = page.getByRole('alert')
  await expect(notices).toHaveText([/瓦斯濃度過高/, /B2 停車場/])
  // The repetition makes the text longer than its box. Without that it could not be scrolled, and
  // the distance below would stay 0. The list allows just two notices, so the fire alarm no longer
  // has one of its own.
  await push(page, undefined, `請立即疏散。${'請走樓梯，不要搭電梯。'.repeat(20)}`)
  await expect(notices).toHaveText([/請立即疏散/, /瓦斯濃度過高/])

  const message = notices.first().getByText('請立即疏散')
  const distance = () => message.evaluate((element) => element.scrollTop)
  await message.evaluate((element) => element.scrollTo(0, 100))
  await act(page, 'raiseCommunityAlert', { level: '4', count: '2' })
  // The distance is read once, without retries, so the change of the notice has to be awaited
  // first. A detector adds its line and leaves the reader at 100; a new message from people starts
  // again at 0.
  await expect(notices.first()).toContainText('2 樓火警')
  expect(await distance()).toBe(100)
  await push(page, undefined, '消防車已到')
  await expect(notices.first()).toHaveText(/消防車已到.*請立即疏散/s)
  expect(await distance()).toBe(0)
})

test('an impatient second tap on the cross of a notice leaves the next one', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/billList/')
  await act(page, 'raiseHouseholdAlarm', { household: '801', sensor: 'gas' })
  await push(page, undefined, '請立即疏散')
  const notices = page.getByRole('alert')
  await expect(notices).toHaveCount(2)
  await page.waitForTimeout(500) // to read them
  const close = notices.first().getByRole('button', { name: '關閉' })
  // Measured once, while both notices are there. The later taps hit the same spot on the screen,
  // whatever has moved there meanwhile, as an impatient finger would.
  const box = await close.boundingBox()
  const tap = () => page.touchscreen.tap((box?.x ?? 0) + 24, (box?.y ?? 0) + 24)
  await tap()
  await expect(notices).toHaveCount(1)
  await page.waitForTimeout(500)
  // About half a second after the first notice went, this tap must do nothing. The same tap 800
  // milliseconds later closes the second notice, which shows that the spot was right and the tap
  // just came too early.
  await tap()
  await page.waitForTimeout(800)
  await expect(notices).toHaveCount(1)
  await tap()
  await expect(notices).toHaveCount(0)
})

test("the first push that the app gets about an alarm outlasts a change on the alarm's page", async ({ page }) => {
  // The alarm exists before the app starts, so the app knows it from its own requests, and the
  // push further down is the first that it gets about it.
  await raise(page)
  await startWithPushes(page, 'yijun')
  const event = page.waitForResponse('**/Community/18030501/Event/*')
  await page.locator('.alarm-card', { hasText: 'B2 停車場' }).click()
  const response = await event
  await expect(currentPage(page)).toContainText('未處理')
  const answer = (await response.json()) as { Data: object }
  // From now on the same address answers with a changed stage and everything else as before. It
  // can't be set up earlier, since it is built from the first real answer.
  await page.route(response.url(), (route) =>
    route.fulfill({ json: { ...answer, Data: { ...answer.Data, StageType: 1 } } }),
  )
  await push(page, idIn(response.url()), '請立即疏散')
  // The new stage shows that the page has loaded its data again after the push; the notice has to
  // survive exactly that.
  await expect(currentPage(page)).toContainText('處理中')
  await page.waitForTimeout(500) // a notice that ends fades out
  await expect(notice(page, '請立即疏散')).toBeVisible()
})

test('an alarm keeps its notice when a sign-in covers the page', async ({ page }) => {
  await startWithPushes(page, 'yijun')
  await raise(page)
  // The card shows that the app has taken in the alarm before its session ends.
  await expect(button(page, /B2 停車場.*L4/)).toBeVisible()
  await expireSession(page)
  await returnToApp(page)
  await expect(page.getByRole('dialog', { name: '您已登出' })).toBeVisible()
  await notice(page).click()
  await details(page).click({ trial: true }) // it has slid in
  await page.goBack()
  await expect(page.getByRole('dialog', { name: '您已登出' })).toBeVisible()
})

test('a session that cannot be refreshed below an alarm is told of afterwards', async ({ page }) => {
  await startWithPushes(page, 'yijun', '/#/billList/')
  await raise(page)
  await notice(page).click()
  await expect(details(page)).toBeInViewport()
  await page.request.post('/sandbox/tokens', { data: { expire: 'member' } })
  const refresh = '**/Authentication/RefreshToken'
  // The refresh fails without a clear refusal: a 502 with a body that isn't JSON. The app
  // therefore asks to try again, and doesn't say that the user is signed out.
  await page.route(refresh, (route) => route.fulfill({ status: 502, body: '<html>' }))
  await Promise.all([page.waitForResponse(refresh), returnToApp(page)])
  // The failed answer has arrived, and the pause gives the message time to appear above the alarm,
  // where it must not.
  await page.waitForTimeout(1000)
  const message = page.getByRole('dialog', { name: '請再試一次' })
  await expect(message).toHaveCount(0)
  await goBack(page)
  await expect(message).toBeVisible()
})
