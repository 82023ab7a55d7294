/*
 * Drives the community tools in a real browser: calendar, gas readings, personal messages,
 * deposited items and payment records. Each test signs in through startAs at a hash address, works
 * the page by role and visible text, and keeps no state for the next one. Backend trouble is
 * staged on the way, by routes that refuse or rewrite a response, by cutting the network, or by
 * act, which changes data behind the open page. Order matters throughout: a route has to stand
 * before the request it is meant for, and a wait for a response or download has to begin before
 * the tap that causes it.
 */
import { expect, type Page } from '@playwright/test'
import { act, calls, currentPage, goBack, inApp, loseNetwork, refuse, returnToApp, settled, startAs } from '../app.ts'
import { press } from '../member/steps.ts'
import { test } from '../test.ts'
import { swipe } from '../ui/touch.ts'
import { button, switchTo } from './hubSteps.ts'

/**
 * Playwright resolves a locator anew at each action, so the same lookup serves before and after a
 * household switch or a reload of the data.
 */
const reading = (page: Page) => currentPage(page).getByRole('textbox', { name: '本期度數' })
/**
 * The browser caps the position at the lowest one possible, so this reaches the end of what is
 * loaded at that moment. What the scroll loads comes later, and the caller's assertion has to wait
 * for it.
 */
const scrollToEnd = (page: Page) =>
  currentPage(page)
    .locator('.page-content')
    .evaluate((list) => list.scrollTo({ top: list.scrollHeight }))

test('the calendar stays on the swiped month after a community switch', async ({ page }) => {
  await startAs(page, 'yijun', '/#/calendar/?year=2024&month=2&day=4')
  await expect(currentPage(page).getByText('癸卯年 臘月廿五 立春')).toBeVisible()
  await expect(currentPage(page).locator('.swiper-initialized')).toBeVisible()
  // The swipe goes to fixed coordinates and doesn't wait for an element, so the swiper must be
  // initialised and the page at rest beforehand.
  await settled(page)
  // 260 pixels to the left lead to the next month, from February to March.
  await swipe(page, [320, 300], [60, 300])
  await expect(button(page, '2024年3月')).toBeVisible()
  // The swipe moves the month on show but not the chosen day, which is still 4 February. Only the
  // community switch below moves the day, to the first of the month on show.
  await expect(currentPage(page).getByRole('heading', { name: '2月4日星期日' })).toBeVisible()
  await switchTo(page, '青禾居')
  await expect(currentPage(page).getByRole('heading', { name: '3月1日星期五' })).toBeVisible()
  // Being visible isn't enough here, since an element outside the screen counts as visible too.
  // The day has to be where the user sees it.
  await expect(button(page, '5 驚蟄 星期二')).toBeInViewport()
})

test('another year opens on its first day, with its own events', async ({ page }) => {
  // Taken from the clock, so that the test doesn't depend on the year in which it runs.
  const nextYear = String(new Date().getFullYear() + 1)
  await startAs(page, 'yijun', '/#/calendar/?month=5')
  await button(page, /年5月/).click()
  await page.getByRole('radio', { name: nextYear }).check()
  // The wait starts before the press. Begun afterwards, it could miss a quick response and run
  // into the timeout.
  const loaded = page.waitForResponse(`**/Calendar/getCalendar?year=${nextYear}`)
  await press(page, '完成')
  await loaded
  await expect(button(page, `${nextYear}年1月`)).toBeVisible()
  // Both conditions have to hold for the same element. The space in the pattern keeps the days 10
  // to 19 out.
  await expect(button(page, /^1 /).and(page.locator('[aria-pressed=true]'))).toBeInViewport()
})

test("December leads on to January, with the next year's events, and back, without another day being chosen", async ({
  page,
}) => {
  const thisYear = new Date().getFullYear()
  await startAs(page, 'yijun', '/#/calendar/?month=12&day=31')
  await expect(button(page, '上個月')).toBeEnabled()
  // January belongs to another year, whose events are a request of their own.
  const loaded = page.waitForResponse(`**/Calendar/getCalendar?year=${thisYear + 1}`)
  await button(page, '下個月').click()
  await loaded
  await expect(button(page, `${thisYear + 1}年1月`)).toBeVisible()
  await expect(currentPage(page).getByRole('heading', { name: '12月31日' })).toBeVisible()
  // The chosen day is still 31 December, as the heading says, so no day of January may be marked.
  await expect(currentPage(page).locator('[aria-pressed=true]')).toHaveCount(0)
  await button(page, '上個月').click()
  await expect(button(page, `${thisYear}年12月`)).toBeVisible()
  // Back in December the 31st is marked again, without a tap on it.
  await expect(button(page, /^31 /).and(page.locator('[aria-pressed=true]'))).toBeInViewport()
})

test("an event opens with its attachments and goes into the phone's calendar", async ({ page }) => {
  await startAs(page, 'yijun', '/#/calendar/')
  await expect(button(page, '管委會例會')).toBeVisible()
  // This also passes for an element that doesn't exist, so it means something only after the line
  // above has shown that the events are there.
  await expect(button(page, '親子烘焙課')).toBeHidden()
  await currentPage(page).getByRole('switch', { name: '顯示所有社區' }).check()
  await expect(button(page, '親子烘焙課')).toBeVisible()

  await button(page, '管委會例會').click()
  await expect(page.getByRole('button', { name: '附檔2.pdf' })).toBeVisible()
  const download = page.waitForEvent('download')
  await press(page, '加入行事曆')
  expect((await download).suggestedFilename()).toBe('管委會例會.ics')
  await expect(page.getByText('已加入行事曆')).toBeVisible()
  // Back leads from the event to the calendar, where the next event can be tapped.
  await page.goBack()
  await button(page, '中庭園藝修剪').click()
  await expect(page.getByRole('button', { name: '加入行事曆' })).toBeVisible()
})

test('a gas reading below the last one is saved after a confirmation', async ({ page }) => {
  await startAs(page, 'yijun', '/#/communityGas')
  await page.getByRole('button', { name: '新北市 - 晴川苑' }).click()
  // A single letter spoils the whole entry: after the message is confirmed the field is empty, not
  // cut down to 12, and there is nothing to send.
  await reading(page).fill('12a')
  await expect(page.getByText('只限輸入數字')).toBeVisible()
  await press(page, '確定')
  await expect(reading(page)).toHaveValue('')
  await expect(button(page, '送出')).toBeHidden()

  // 15 lies below the last reading of 1286, so sending it brings up a question that repeats the
  // number and has to be answered with yes.
  await reading(page).fill('15')
  await button(page, '送出').click()
  await press(page, '是，度數為15')
  await expect(page.getByText('已完成登記')).toBeVisible()
  await press(page, '確定')
  // With an array the number and the order of the elements count too: first the last reading, then
  // that of this period.
  await expect(currentPage(page).getByRole('definition')).toHaveText(['1286 度', '15 度'])
  await expect(button(page, '送出')).toBeHidden()
})

test('a failed household switch keeps the household, and a refused reading can be sent again', async ({ page }) => {
  // Looks for the button that names the household of building B, so it works only while that one
  // is chosen. The second call below therefore also proves that the failed switch left it in
  // place.
  async function chooseOther() {
    await button(page, 'B 棟 12 樓之 3').click()
    await press(page, 'A 棟 8 樓之 1')
  }
  await startAs(page, 'yijun', '/#/communityGas/18030501')
  // Matches only requests for the other household, so the one on show isn't affected.
  await refuse(page, '**/GasInfoAndLastTime?*TabletId=801')
  await chooseOther()
  await press(page, '取消')
  await expect(currentPage(page).getByRole('definition')).toHaveText(['1286 度', '尚未填寫'])

  await page.unrouteAll()
  await chooseOther()
  // This household has no last reading, but one of 3470 for the current period, which also fills
  // the field.
  await expect(currentPage(page).getByRole('definition')).toHaveText(['無資料', '3470 度'])
  // The HTTP status is 200 here and only the body tells of the failure, so the page has to look at
  // the body.
  await page.route('**/editGasValue', (route) => route.fulfill({ json: { status: 'fail' } }))
  await reading(page).fill('3471')
  await button(page, '送出').click()
  await expect(page.getByText('登記失敗，請稍後再嘗試')).toBeVisible()
  await press(page, '確定')
  await expect(button(page, '送出')).toBeVisible()
})

test('a gas reading replaces that of the family only after a question, and none of a closed period', async ({
  page,
}) => {
  await startAs(page, 'yijun', '/#/communityGas/18030501')
  await reading(page).fill('1300')
  // Lets the real request through and lays a reading by somebody else over its answer. It holds
  // for one request only: the page has loaded already, so that is the check made on sending. Later
  // requests get the real data again.
  const editAtHome = (value: string) =>
    page.route(
      '**/GasInfoAndLastTime?*',
      async (route) => {
        const response = await route.fetch()
        const body = (await response.json()) as { Data: object }
        const Detail = { Value: value, CreateAt: new Date().toISOString() }
        // Detail comes after the spread, so it replaces the one from the backend.
        await route.fulfill({ response, json: { ...body, Data: { ...body.Data, Detail } } })
      },
      { times: 1 },
    )
  await editAtHome('1299')
  await button(page, '送出').click()
  // The typed 1300 meets the 1299 that has appeared since the page loaded, so both are shown
  // before anything is overwritten.
  await expect(page.getByText('本期度數 現在 1299 您的修改 1300')).toBeVisible()
  await press(page, '取消')
  // Nothing may have been sent before the question was answered, and the draft stays.
  expect(await calls(page, '/App/editGasValue')).toHaveLength(0)
  await expect(reading(page)).toHaveValue('1300')

  // The page isn't told of the change and finds out when it sends.
  await act(page, 'toggleGasPeriod', { household: '1203' })
  await button(page, '送出').click()
  await expect(page.getByText('瓦斯抄表期別已更新')).toBeVisible()
  await press(page, '確定')
  await expect(page.getByText('瓦斯抄表期別已更新')).toHaveCount(0)
  await expect(currentPage(page).getByText('目前尚未開放當期登記')).toBeVisible()
})

test('back on the gas page, the household and the draft stay, and a closed period is noticed', async ({ page }) => {
  // Leaves by the app's own router, runs the given change while the gas page is in the background,
  // and goes back. The response awaited is that of household 801, so a page that fell back to the
  // household it began with would fail here by timeout.
  async function leaveAndReturn(meanwhile?: () => Promise<void>) {
    await inApp(page, async () => (await import('@/shell/router/views')).openPage('orderRecord'))
    await expect(button(page, '生活繳費紀錄')).toBeVisible()
    await settled(page)
    await meanwhile?.()
    const reloaded = page.waitForResponse('**/GasInfoAndLastTime?*TabletId=801')
    await page.goBack()
    await reloaded
    await settled(page)
  }
  await startAs(page, 'yijun', '/#/communityGas/18030501')
  await button(page, 'B 棟 12 樓之 3').click()
  await press(page, 'A 棟 8 樓之 1')
  // Waits for the stored reading to arrive before typing, as a late one could overwrite the draft.
  await expect(reading(page)).toHaveValue('3470')
  await reading(page).fill('3480')
  await leaveAndReturn()
  await expect(reading(page)).toHaveValue('3480')
  await expect(button(page, '送出')).toBeVisible()

  await leaveAndReturn(() => act(page, 'toggleGasPeriod', { household: '801' }))
  await expect(currentPage(page).getByText('目前尚未開放當期登記')).toBeVisible()
  await expect(button(page, '送出')).toBeHidden()
})

test('a new period takes the reading that was typed for the former one away only with a word', async ({ page }) => {
  await startAs(page, 'yijun', '/#/communityGas/18030501')
  await reading(page).fill('1300')
  // One toggle closes the period, as in the tests above. The second opens one again, and it counts
  // as a new one, so the 1300 typed before doesn't belong to it.
  await act(page, 'toggleGasPeriod', { household: '1203' })
  await act(page, 'toggleGasPeriod', { household: '1203' })
  // Coming back to the app is what makes the page look at the period again.
  await returnToApp(page)
  await expect(page.getByText('瓦斯抄表期別已更新')).toBeVisible()
  await press(page, '確定')
  await expect(reading(page)).toHaveValue('')
})

test('households with numeric community ids are found, and an offline reading is reported', async ({ page }) => {
  // Has to be set before the start, when the list is loaded.
  await page.route('**/App/getUserCommunityTabletList', async (route) => {
    const text = await (await route.fetch()).text()
    // Turns "id":"18030501" into "id":18030501. The quote before id keeps longer keys out, and ids
    // with letters stay strings. The address still gives the id as text, so the lookup has to
    // match across both types.
    await route.fulfill({ contentType: 'application/json', body: text.replaceAll(/"id":"(\d+)"/g, '"id":$1') })
  })
  await startAs(page, 'yijun', '/#/communityGas/18030501')
  await reading(page).fill('1300')
  await page.context().setOffline(true)
  await expect(page.getByText('未連接至網路')).toBeVisible()
  await button(page, '送出').click()
  await expect(page.getByText('登記失敗，請稍後再嘗試')).toBeVisible()
})

test('a gas reading that was sent as the network went away shows once the network is back', async ({
  page,
  context,
}) => {
  await startAs(page, 'yijun', '/#/communityGas/18030501')
  await reading(page).fill('1300')
  await loseNetwork(page, '/App/editGasValue')
  await button(page, '送出').click()
  await expect(page.getByText('可能已經成功')).toBeVisible()
  // The network returns before the message is closed, so that the reading can be loaded again. The
  // 1300 among the definitions shows that the request had got through.
  await context.setOffline(false)
  await press(page, '確定')
  await expect(currentPage(page).getByRole('definition')).toHaveText(['1286 度', '1300 度'])
  await expect(reading(page)).toHaveValue('1300')
})

test("a notification's gas period doesn't follow a community switch", async ({ page }) => {
  // The last part of the address names a gas period, and the message says that it is no longer the
  // current one.
  await startAs(page, 'yijun', '/#/communityGas/18030501/41')
  await expect(page.getByText('瓦斯抄表期別已更新')).toBeVisible()
  await switchTo(page, '青禾居')
  await expect(currentPage(page).getByText('目前尚未開放當期登記')).toBeVisible()
  const params = await inApp(
    page,
    async () => (await import('@/shell/router/views')).routerOf('main').currentRoute.params,
  )
  // The new community stands alone in the route. A period carried over from the old one would show
  // up here as a second parameter.
  expect(params).toEqual({ comId: '21090302' })
})

test('personal messages go on past a page with other types', async ({ page }) => {
  await startAs(page, 'yijun', '/#/myMsg/')
  await expect(button(page, '附檔1').first()).toBeVisible()
  await expect(currentPage(page).getByText('25分鐘以前')).toBeVisible()
  await scrollToEnd(page)
  // Counts the whole list after one scroll, so a loaded page that adds nothing to it must not end
  // the loading.
  await expect(currentPage(page).getByText('管理中心通知')).toHaveCount(13)
})

test('deposited items: a second page, a photo, and the way to the barcode', async ({ page }) => {
  await startAs(page, 'yijun', '/#/collectionPayment/1')
  await expect(currentPage(page).getByText('現金1200元')).toBeVisible()
  await expect(button(page, '立即領取')).toHaveCount(10)
  await scrollToEnd(page)
  // The second page brings two more to the first ten.
  await expect(button(page, '立即領取')).toHaveCount(12)

  // The item is added while the list is open, and has to appear without a reload.
  await act(page, 'depositItem', { household: '1203' })
  await expect(currentPage(page).getByText('一袋地瓜')).toBeVisible()

  await button(page, '查看圖片').click()
  await expect(page.getByRole('dialog').locator('img')).toBeVisible()
  await page.goBack()
  await button(page, '立即領取').nth(2).click()
  // Without exact, a name matches as a substring, and a click on several matches is an error.
  await page.getByRole('button', { name: '立即領取', exact: true }).click()
  // Polled, since the navigation goes on after the click and a single look could come too early.
  await expect.poll(() => inApp(page, async () => (await import('@/shell/router/views')).activePage())).toBe('barcode')
})

test("a refused list of deposited items isn't shown as empty", async ({ page }) => {
  // Refused from the first request on, so the page has no earlier list to fall back on.
  await refuse(page, '**/DepositedCollectionPaymentsV2?*')
  await startAs(page, 'yijun', '/#/collectionPayment')
  await expect(button(page, '再試一次')).toBeVisible()
  await page.unrouteAll()
  await button(page, '再試一次').click()
  await expect(currentPage(page).getByText('生日蛋糕')).toBeVisible()
})

test("the bank's payment records open with a fresh link, or a toast says that they can't", async ({ page }) => {
  await startAs(page, 'yijun', '/#/orderRecord/orderRecord')
  await button(page, '生活繳費紀錄').click()
  // Refused only once the list is open, so what fails is the link that is fetched on the tap. The
  // next tap asks anew and succeeds without a reload.
  await refuse(page, '**/Pay/Login?*')
  await button(page, '電信費').click()
  await expect(page.getByText('權限失效，請重新打開服務')).toBeVisible()
  await page.unrouteAll()
  await button(page, '停車費').click()
  await expect(page.locator('iframe').last().contentFrame().getByRole('heading', { name: '繳費紀錄' })).toBeVisible()
})

test('the partner store plans show until when they are valid, to members only', async ({ page }) => {
  await startAs(page, 'yijun', '/#/orderRecord/orderRecord')
  await button(page, '我的特約方案').click()
  const plans = currentPage(page).getByRole('button', { name: '寵物美容套票' })
  await expect(plans).toHaveCount(3)
  // Of the three plans only one shows a period with a start and an end.
  const active = plans.filter({ hasText: /\d ～ \d/ })
  await expect(active).toHaveCount(1)
  // The period is read from the list rather than written here, and then looked for on the plan's
  // own page.
  const [period = ''] = /\S+ ～ \S+/.exec(await active.innerText()) ?? []
  await active.click()
  await expect(currentPage(page).getByText('特約方案期間')).toBeVisible()
  await expect(currentPage(page)).toContainText(period)
  await page.getByRole('dialog', { name: '需要幫忙嗎？' }).getByRole('button', { name: '下次再說' }).click()
  await goBack(page)
  await expect(plans).toHaveCount(3)

  // Starts over as somebody who isn't a member: the same tap now leads to the sign-in dialog.
  await startAs(page, 'visitor', '/#/orderRecord/orderRecord')
  await button(page, '我的特約方案').click()
  await expect(page.getByRole('dialog', { name: '註冊/登入會員' })).toBeVisible()
})
