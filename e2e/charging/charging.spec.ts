/*
 * Walks through charging a car as a member does: connecting a charger by code, link or list,
 * starting, stopping, scheduling, subscribing and paying. `act` plays the part of the outside
 * world, such as the cable or passing time, and the tests then check what the charge card of the
 * page in front says. Several tests cut off a response or leave the app in the middle of a step,
 * because the server may have done what the app never heard of.
 */
import { expect, type Page } from '@playwright/test'
import { act, button, calls, inApp, loseResponse, refuseOnce, startAs, returnToApp } from '../app.ts'
import { test } from '../test.ts'

/**
 * By default, a name also matches as part of a longer one: '設定' would find '設定排程' too.
 */
const exactly = (page: Page, name: string) => page.getByRole('button', { name, exact: true })
const alert = (page: Page, title: string) => page.getByRole('dialog', { name: title })
/**
 * Limited to the current page, since the router keeps the one before it in the document.
 */
const card = (page: Page) => page.locator('.page-current .charge-area')

async function typeCode(page: Page, code: string) {
  const field = page.getByRole('textbox', { name: '使用代碼啟動' })
  // After a wrong code the field is still open, so the way through the scanner is taken only when
  // the field is not there. `isVisible` answers at once, without waiting.
  if (!(await field.isVisible())) {
    await exactly(page, '掃描啟動').click()
    await button(page, '手動輸入代碼').click()
  }
  await field.fill(code)
  await field.press('Enter')
}

/** The charger's page, with a car that can be charged. */
async function plugIn(page: Page) {
  // The member has a charge running in the sample data. It is removed, and the reload lets the app
  // start without it; only then can a new charger be connected.
  await startAs(page, 'zhihao', '/#/chargingStation')
  await act(page, 'setCharge', { member: 'zhihao', state: 'none' })
  await page.reload()
  await typeCode(page, 'QC1001')
  await act(page, 'plugIn', { charger: 'QC1001' })
}

async function pickYear(page: Page, field: string, yearsAhead: number) {
  await page.getByRole('combobox', { name: field }).click()
  const year = page.getByRole('option', { name: `${new Date().getFullYear() + yearsAhead}年` })
  await year.click()
  // The picker is closed only once it marks the year as chosen, so that '完成' does not come before
  // the choice.
  await expect(year).toHaveAttribute('aria-selected', 'true')
  await exactly(page, '完成').click()
}

test('a typed code leads to a charge that grows, shows on the home page, and ends with the cable', async ({ page }) => {
  await startAs(page, 'yijun', '/#/chargingStation')
  // Typed in small letters on purpose: it must lead to the charger that the sandbox calls QC1001.
  await typeCode(page, 'qc1001')
  const households = page.getByRole('dialog', { name: '社區充電站' })
  // A household with an open payment is listed but cannot be chosen.
  await expect(households.getByRole('button', { name: /A 棟 8 樓之 1.*請先完成付款/ })).toBeDisabled()
  await households.getByRole('button', { name: 'B 棟 12 樓之 3' }).click()
  await expect(card(page)).toContainText('請插入充電槍')
  await expect(exactly(page, '開始充電')).toBeDisabled()

  await act(page, 'plugIn', { charger: 'QC1001' })
  await exactly(page, '開始充電').click()
  await expect(card(page)).toContainText('充電中')
  await act(page, 'passChargingTime', { minutes: '30' })

  // After a restart, the charge is still there, with its new amount, which is read again on the next return.
  await page.goto('/')
  // Needs a digit other than 0, so the button is not found while it shows nothing but zeros.
  const onHome = button(page, /充電中.*[1-9].*查看詳情/)
  const amount = await onHome.innerText()
  await page.waitForTimeout(1000) // the app notices returns from a moment after its start
  await act(page, 'passChargingTime', { minutes: '30' })
  await returnToApp(page)
  // `amount` was read with `innerText`, so it must be compared with the same kind of text. The
  // default, `textContent`, can differ in its spaces alone, and the check would then pass without
  // a new amount.
  await expect(onHome).not.toHaveText(amount, { timeout: 5000, useInnerText: true })
  await onHome.click()
  await expect(card(page)).toContainText(/預估累積金額[1-9]/)
  // Twice 30 minutes have passed since the start.
  await expect(card(page)).toContainText('01時 00分')

  await exactly(page, '停止充電').click()
  await exactly(page, '確定').click()
  await expect(card(page)).toContainText('充電已停止，請移除充電槍後取車。')
  await expect(exactly(page, '停止充電')).toHaveCount(0)
  await act(page, 'passChargingTime', { minutes: '30' })
  await returnToApp(page)
  // The third half hour came after the stop: it counts as parking, and the charging time stays at
  // one hour.
  await expect(card(page)).toContainText(/持續時間01時 00分.*停車時間00時 30分/)
  await act(page, 'unplug', { charger: 'QC1001' })
  await expect(page.getByRole('heading', { name: '充電詳情' })).toBeVisible()
  await expect(page.getByText('未付款').last()).toBeVisible()
  // Once the cable is out, no trace of the charge may stay behind for the next start.
  expect(await page.evaluate(() => localStorage.getItem('chargeCard'))).toBeNull()
})

test('the QR code of a charger connects it, though the last charge ended while its page was closed', async ({
  page,
}) => {
  await plugIn(page)
  await exactly(page, '開始充電').click()
  await expect(card(page)).toContainText('充電中')
  await page.goto('/')
  await expect(button(page, /充電中/)).toBeVisible()
  await act(page, 'unplug', { charger: 'QC1001' })
  // A change of the hash does not load the page anew, so the running app has to follow the link
  // while it may still know of the ended charge.
  await page.evaluate(() => (location.hash = '#redezedavared://EVCharging?connectorSn=QC1001'))
  await expect(card(page)).toContainText('請插入充電槍')
})

/** The server starts the charge, and the app ends before its answer. */
async function startUnanswered(page: Page, address: string) {
  await plugIn(page)
  await page.route('**/EvCharging/Orders?ConnectorSn=*', async (route) => {
    // The request is first carried out on the server. The route then gets neither an answer nor an
    // error, and the page is left while the app still waits.
    await route.fetch()
    await page.goto(address)
  })
  await exactly(page, '開始充電').click()
}

test('a charge whose start had no answer is on the home page and the station page', async ({ page }) => {
  let isListed = false
  // Until `isListed` is set, the list of active charges answers with success but without data, so
  // the app can find no proof that the charge began.
  await page.route('**/EvCharging/ActiveObjects', (route) =>
    isListed ? route.continue() : route.fulfill({ json: { Status: 1, Data: null, ErrorMessage: null } }),
  )
  await startUnanswered(page, '/')
  await button(page, /尚未確認充電是否開始/).click()
  await expect(card(page)).toContainText('尚未確認充電是否開始')
  // Nobody reloads or taps after this, so the card has to ask again by itself.
  isListed = true
  await expect(card(page)).toContainText('充電中')
})

test('a charge that has ended, though its start had no answer, leads to its bill', async ({ page }) => {
  await startUnanswered(page, 'about:blank')
  // The click does not wait for the route to leave the page. Without this line, the charge could
  // end while the app is still open.
  await page.waitForURL('about:blank')
  await act(page, 'passChargingTime', { member: 'zhihao', minutes: '30' })
  await act(page, 'unplug', { charger: 'QC1001' })
  await page.goto('/')
  await button(page, /充電已結束/).click()
  await expect(page.getByRole('heading', { name: '充電詳情' })).toBeVisible()
  await expect(page.getByText('未付款').last()).toBeVisible()
  // The bill was opened from the start-up notice, and the way back must lead to a station page
  // that no longer shows the charge.
  await page.goBack()
  await expect(card(page)).toContainText('目前沒有進行中的充電')
})

test('a charger that accepts the start and does not charge never seems to, and can be started again', async ({
  page,
}) => {
  await plugIn(page)
  // Only the next start fails, so the second one further down can succeed with the same charger.
  await act(page, 'failNextStart')
  await exactly(page, '開始充電').click()
  await expect(card(page)).toContainText('尚未確認充電是否開始')

  await page.goto('/')
  await button(page, /尚未確認充電是否開始/).click()
  await expect(card(page)).toContainText('若沒有啟動，請重新插入充電槍並掃描')
  await typeCode(page, 'QC1001')
  await exactly(page, '開始充電').click()
  await expect(card(page)).toContainText('充電中')
})

test('a schedule can be set, edited after a restart, and cancelled', async ({ page }) => {
  await startAs(page, 'yijun', '/#/chargingStation')
  await exactly(page, '連接充電樁').first().click()
  await button(page, 'B 棟 12 樓之 3').click()
  await exactly(page, '設定排程').click()

  // Leaving without saving keeps the charger connected.
  await expect(exactly(page, '設定')).toBeVisible()
  await page.locator('.page-current').getByRole('button', { name: '返回' }).click()
  await exactly(page, '確定').click()
  await exactly(page, '設定排程').click()
  await expect(exactly(page, '設定')).toBeVisible()
  // The same question must come for the phone's back key as for the button on the page. That
  // '設定排程' can be tapped again afterwards shows that the charger is still connected.
  await page.goBack()
  await exactly(page, '確定').click()
  await exactly(page, '設定排程').click()
  await pickYear(page, '開始時間', 1)
  // Refused a single time: the form must stay filled in after the message, as the second tap on
  // '設定' sends it without picking the year again.
  await refuseOnce(page, '/EvCharging/Schedules', 400034)
  await exactly(page, '設定').click()
  await expect(page.getByText('這個充電樁已有設定排程囉！')).toBeVisible()
  await exactly(page, '確定').click()
  await page.waitForTimeout(1000) // the button ignores double taps
  await exactly(page, '設定').click()
  await expect(page.getByText('已完成排程設定')).toBeVisible()
  await exactly(page, '確定').click()
  await expect(card(page)).toContainText('已設定排程充電')

  await page.reload()
  await exactly(page, '編輯排程').click()
  await expect(exactly(page, '設定')).toBeVisible()
  await page.goBack()
  await expect(card(page)).toContainText('已設定排程充電') // nothing was changed, so nothing is asked
  await exactly(page, '編輯排程').click()
  await page.getByRole('combobox', { name: '停止時間' }).click()
  // The years must be there first. On a list that is still empty, the next check would pass
  // without proving anything.
  await expect(page.getByRole('option', { name: /年$/ })).not.toHaveCount(0)
  await expect(page.getByRole('option', { name: `${new Date().getFullYear()}年` })).toHaveCount(0) // the start is next year
  await exactly(page, '完成').click()
  await page.goBack()
  // Cancelling the question means staying, so '設定' can still be tapped on the next line.
  await alert(page, '尚未完成排程設定').getByRole('button', { name: '取消' }).click()
  await exactly(page, '設定').click()
  await exactly(page, '取消排程').click()
  await exactly(page, '確定').click()
  await expect(exactly(page, '開始充電')).toBeEnabled()
})

test('the back key lowers the list of stations before it leaves the page', async ({ page }) => {
  await startAs(page, 'yijun', '/#/chargingStation')
  await exactly(page, '展開充電站清單').click()
  await expect(exactly(page, '收合充電站清單')).toBeVisible()
  await page.goBack()
  await expect(exactly(page, '展開充電站清單')).toBeVisible()
  // The whole head must be in view: a lowered list still has to offer the button that raises it.
  await expect(page.locator('.station-sheet .head')).toBeInViewport({ ratio: 1 })
  await page.goBack()
  await expect(card(page)).toHaveCount(0)
})

test('a tab of the station list that is chosen while it loads stays', async ({ page }) => {
  // The promise runs its function at once, so `answer` already holds `resolve` when the route is
  // set up.
  let answer = () => {}
  const tapped = new Promise<void>((resolve) => (answer = resolve))
  await page.route('**/EvCharging/Connectors/Summary*', async (route) => {
    await tapped
    await route.continue()
  })
  await startAs(page, 'yijun', '/#/chargingStation')
  const communal = page.getByRole('tab', { name: '社區公共樁' })
  await communal.click()
  // The summary is let through only after the tap, so its arrival must not put the choice back to
  // the first tab.
  answer()
  await expect(card(page)).toBeVisible()
  await expect(communal).toHaveAttribute('aria-selected', 'true')
})

test('a member with one household pays for the last charge before the next one', async ({ page }) => {
  await startAs(page, 'jiahao', '/#/chargingStation')
  await typeCode(page, 'QC1001')
  await expect(alert(page, '請先完成充電繳費')).toBeVisible()
  await exactly(page, '取消').click()
  await expect(card(page)).toContainText('目前沒有進行中的充電')
  // With a single household there is nothing to choose, and the open bill stops the member before
  // the charger is asked to get ready.
  expect(await calls(page, '/v3.43/EvCharging/Connectors/QC1001/Ready')).toEqual([])
})

test('wrong codes can be corrected, and an expired preparation says what to do', async ({ page }) => {
  await startAs(page, 'zhihao', '/#/chargingStation')
  await exactly(page, '掃描啟動').click()
  await expect(alert(page, '已經在充電中囉！')).toBeVisible()
  await exactly(page, '確認').click()
  // The charge is removed without a reload, so the app must look at the current state when the
  // next code is typed.
  await act(page, 'setCharge', { member: 'zhihao', state: 'none' })

  for (const [code, title] of [
    ['NOCODE', '充電樁代碼不存在'],
    ['QC1005', '充電樁維護中'],
    ['QC1003', '這個充電樁正在充電中囉！'],
  ] as const) {
    await typeCode(page, code)
    await alert(page, title).getByRole('button').click()
    // After each message the cursor is back in the field, so the next code can be typed without
    // opening the scanner again.
    await expect(page.getByRole('textbox')).toBeFocused()
  }
  await typeCode(page, 'RG3001')
  await expect(alert(page, '您尚無權限使用此設施')).toContainText('榕光里')
  await exactly(page, '確定').last().click()
  // Here another code is no remedy, and the field closes; `typeCode` opens it again for the next
  // one.
  await expect(page.getByRole('textbox')).toHaveCount(0)

  await typeCode(page, 'QC1001')
  await expect(card(page)).toContainText('請插入充電槍')
  await act(page, 'expirePreparation', { charger: 'QC1001' })
  // The card changes without a tap, so the page has to notice by itself that the preparation has
  // run out.
  await expect(card(page)).toContainText('驗證已逾期，請移除充電槍重新操作一次')
})

test('a subscriber hears when a charger is free, and the push opens its community', async ({ page }) => {
  await startAs(page, 'yijun', '/#/chargingStation')
  await page.getByRole('tab', { name: '社區公共樁' }).click()
  await button(page, '展開充電站清單').click()
  await button(page, '即時查看').first().click()
  const charger = page.locator('.connector-card', { hasText: 'B1 公共充電 03' })
  await charger.getByRole('button', { name: '閒置時通知我' }).click()
  await exactly(page, '確定').click()
  await expect(charger.getByRole('button', { name: '取消通知' })).toBeVisible()
  await button(page, '關閉').click()
  await expect(card(page)).toBeVisible()
  await act(page, 'unplug', { charger: 'QC1003' })
  await page.getByText('B1 公共充電 03現在可以使用了。').click()
  // The page before may still be in the document with the same charger, so only the visible one
  // counts.
  await expect(charger.filter({ visible: true })).toContainText('閒置')

  // Tapped on that page, such a push opens no second one.
  const Details = { Type: 'AvailableNotification', ComId: '18030501' }
  const push = { title: '充電樁閒置通知', message: '又有空位', additionalData: { FeatureName: 'EVCharging', Details } }
  await page.request.post('/sandbox/pushes', { data: push })
  // Waiting starts before the tap, or a quick response would be missed. It proves that the push
  // makes the page read its chargers again.
  const read = page.waitForResponse('**/EvCharging/Connectors*')
  await button(page, '又有空位').click()
  await read
  await button(page, '關閉').click()
  await expect(card(page)).toBeVisible()
  // Two entries, as before the tap: the push has used the open page and added none.
  expect(await inApp(page, async () => (await import('@/shell/router/views')).routerOf('main').history)).toHaveLength(2)
})

test('a schedule and a subscription show on their pages although the response was lost', async ({ page }) => {
  await startAs(page, 'yijun', '/#/chargingStation')
  await exactly(page, '連接充電樁').first().click()
  await button(page, 'B 棟 12 樓之 3').click()
  await exactly(page, '設定排程').click()
  await pickYear(page, '開始時間', 1)
  // The server stores the schedule and only its answer is lost, so the app may claim neither
  // success nor failure. It has to read the schedule again to show the truth.
  await loseResponse(page, '/EvCharging/Schedules')
  await exactly(page, '設定').click()
  await expect(alert(page, '無法確認是否成功')).toContainText('排程可能已經設定')
  await exactly(page, '確定').click()
  await expect(card(page)).toContainText('已設定排程充電')

  // The star stands for the last part of the address, which names the schedule to cancel. The
  // cancelling is done as well, and the card must show so after the message.
  await loseResponse(page, '/EvCharging/Schedules/*')
  await exactly(page, '取消排程').click()
  await exactly(page, '確定').click()
  await expect(alert(page, '無法確認是否成功')).toBeVisible()
  await exactly(page, '確定').click()
  await expect(card(page)).not.toContainText('已設定排程充電')

  await page.getByRole('tab', { name: '社區公共樁' }).click()
  await button(page, '展開充電站清單').click()
  await button(page, '即時查看').first().click()
  const charger = page.locator('.connector-card', { hasText: 'B1 公共充電 03' })
  await charger.getByRole('button', { name: '閒置時通知我' }).click()
  await loseResponse(page, '/Subscription')
  await exactly(page, '確定').click()
  await expect(alert(page, '無法確認是否成功')).toBeVisible()
  await exactly(page, '確定').click()
  // The button has changed although the app never got the answer, which shows that the state was
  // read again.
  await expect(charger.getByRole('button', { name: '取消通知' })).toBeVisible()
})
