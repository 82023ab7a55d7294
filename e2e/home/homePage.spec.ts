/*
 * Checks the home page from its first load to its return after a night, an outage or a lost
 * response. Faults are set on the hosts and clocks are moved while the app runs, and the tests
 * then compare what is shown with which requests were made. Several of them reload the page to
 * tell what was stored from what was in memory. Where something must stay away, they first wait
 * for other content or for a fixed time, because a check for absence passes at once on a page that
 * is still loading.
 */
import { expect, type Page } from '@playwright/test'
import { act, button, calls, forgetCalls, loseResponse, setFault, startAs, tab } from '../app.ts'
import { test } from '../test.ts'
import { swipe } from '../ui/touch.ts'

const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true })
const sheet = (page: Page) => page.getByRole('dialog')
/**
 * Wishes share the same button text, so the button is looked up inside the article that contains
 * the wish.
 */
const backButton = (page: Page, wish: string) =>
  page.getByRole('article').filter({ hasText: wish }).getByRole('button', { name: '我要響應！' })

test('the home page shows its sections, keeps its place, and shows them again while the hosts are down', async ({
  page,
}) => {
  await startAs(page, 'yijun')
  await expect(button(page, 'Mobbo幣 1,280')).toBeVisible()
  await expect(page.getByRole('complementary')).toContainText('冷氣洗一洗')
  await expect(button(page, '件包裹')).toBeVisible()
  await expect(button(page, /還有其他問答/)).toBeAttached()
  // Scrolls down to a wish further below, which gives the page a place to keep.
  await button(page, /冷藏包裹櫃/).scrollIntoViewIfNeeded()
  expect(await calls(page, '/v3.4/Component/GetHome')).toHaveLength(1)

  await tab(page, '個人').click()
  await expect(heading(page, '一起許願')).toBeHidden()
  await tab(page, '首頁').click()
  // Being in the viewport, and not just attached, shows that the scroll position survived the
  // visit to the other tab.
  await expect(button(page, /冷藏包裹櫃/)).toBeInViewport()

  await setFault(page, '*', 'error')
  // With the hosts failing, what appears after the reload has to come from the copy that was
  // stored before.
  await page.reload()
  await expect(button(page, /冷藏包裹櫃/)).toBeAttached()
  await expect(button(page, '居家清潔 $1,680 起').first()).toBeVisible()
})

test('the stored sections wait neither for a host nor for a script of their own', async ({ page }) => {
  await startAs(page, 'yijun')
  await expect(button(page, '居家清潔 $1,680 起').first()).toBeVisible()
  await page.waitForTimeout(500) // until the sections have been stored
  // The lookahead lets the scripts named in it load. Host requests and the other scripts get a
  // handler that does nothing, so they stay pending without an error the app could react to.
  await page.route(/\/hosts\/|\/assets\/(?!index|rolldown|vue|vendor|start).*\.js$/, () => {}) // never answers
  // Waiting for the load event could hang on the scripts that are held back, so the test goes on
  // as soon as the navigation is committed.
  await page.reload({ waitUntil: 'commit' })
  await expect(button(page, '居家清潔 $1,680 起').first()).toBeVisible()
})

test('sections whose response was lost are loaded when somebody comes back to them', async ({ page }) => {
  await loseResponse(page, '/GetHome')
  await startAs(page, 'yijun')
  await expect(heading(page, '噢不！資料載入錯誤')).toBeVisible()
  // Leaving the tab and returning is the whole retry: there is no reload and no button pressed.
  await tab(page, '個人').click()
  await tab(page, '首頁').click()
  await expect(button(page, '居家清潔 $1,680 起').first()).toBeVisible()
})

test('an app that comes back the next morning loads the new day, and greets by its hour', async ({ page }) => {
  // Hours past 23 roll into later days: 24 + 7 is seven o'clock tomorrow, and 48 + 19 is 19:00 on
  // the day after.
  const at = (hour: number) => new Date().setHours(hour, 0, 0, 0)
  await page.clock.install({ time: at(20) })
  await startAs(page, 'yijun')
  await expect(button(page, '件包裹')).toBeVisible()
  // Calls are counted from here, so the one expected below belongs to the new day and not to the
  // start.
  await forgetCalls(page)
  await page.clock.setSystemTime(at(24 + 7))
  await expect.poll(() => calls(page, '/v3.4/Component/GetHome')).toHaveLength(1)

  await tab(page, '社區').click()
  await expect(page.getByText('早安 ')).toBeVisible()
  await expect(button(page, /我的包裹/)).toBeVisible()
  await forgetCalls(page)
  await page.clock.setSystemTime(at(48 + 19))
  await expect(page.getByText('晚安 ')).toBeVisible()
  // The community tab is the one open now, so its services are what gets loaded on the change of
  // day.
  await expect.poll(() => calls(page, '/v4/CommunityMainService/Community/Services')).toHaveLength(1)

  // The home page was in the background when this day began. It catches up when its tab is opened,
  // with one request for the sections and one for the counts.
  await forgetCalls(page)
  await tab(page, '首頁').click()
  await expect.poll(() => calls(page, '/v3.4/Component/GetHome')).toHaveLength(1)
  expect(await calls(page, '/v4/CommunityMainService/Community/18030501/ServiceBadges/ByServices')).toHaveLength(1)
})

test('without a stored copy a failed load says so, until the page is pulled down', async ({ page }) => {
  await setFault(page, '*', 'error')
  await startAs(page, 'yijun')
  await expect(heading(page, '噢不！資料載入錯誤')).toBeVisible()
  // The failure is confined to the sections: this button is there without them.
  await expect(button(page, '交流廳')).toBeVisible()
  // Without a kind of fault the call clears the one set before, so the pull that follows can
  // succeed.
  await setFault(page, '*')
  // A pull of 300 pixels downwards, from 220 to 520.
  await swipe(page, [200, 220], [200, 520])
  await expect(heading(page, '社區大小事')).toBeAttached()
  await expect(heading(page, '噢不！資料載入錯誤')).toBeHidden()
})

test('unknown, empty, failing and malformed sections leave the others working', async ({ page }) => {
  await act(page, 'toggleFaultySections')
  await startAs(page, 'yijun')
  // Sections that work are waited for first, so the missing ones below are really left out and not
  // just late.
  await expect(button(page, /冷藏包裹櫃/)).toBeAttached()
  await expect(page.getByText('目前沒有活動，請隨時關注！')).toBeAttached()
  await expect(page.getByText(/下一版才有|讀不懂的|格式錯誤的/)).toHaveCount(0)
  await expect(heading(page, '載入失敗的列表')).toHaveCount(0)
})

test('the ad popup stays away after it was closed', async ({ page }) => {
  // The sandbox page shares the storage of the app, which lets the value be written before the
  // home page starts and reads it.
  await startAs(page, 'yijun', '/sandbox/')
  await page.evaluate(() => localStorage.setItem('adModalStatus', '{}'))
  await page.goto('/')
  await expect(sheet(page)).toContainText('居家清潔，首次八折')
  await button(page, '下次再說').click()
  await expect(sheet(page)).toBeHidden()

  await page.reload()
  await expect(page.getByRole('complementary')).toContainText('冷氣洗一洗')
  // Gives the popup a second to appear. Without the wait, a popup that comes late would go
  // unnoticed.
  await page.waitForTimeout(1000)
  await expect(sheet(page)).toBeHidden()
})

test('the ad popup waits for the terms and the login screen', async ({ page }) => {
  await page.goto('/sandbox/')
  await page.evaluate(() => localStorage.setItem('adModalStatus', '{}'))
  await page.goto('/')
  // The three boxes are ticked before the start button is pressed.
  for (const name of ['服務條款', '隱私權政策', '個人資料']) await page.getByRole('checkbox', { name }).check()
  await button(page, '開始探索Dovrin').click()
  // The login screen is open by now, and the popup has to hold back for as long as it is.
  await page.waitForTimeout(1500)
  await expect(page.getByText('下次再說')).toHaveCount(0)
  // Skipping the login is what lets the popup through.
  await page.getByText('略過').click()
  await expect(button(page, '下次再說')).toBeVisible()
})

test("another community brings its builder's icons and its own sections", async ({ page }) => {
  await startAs(page, 'yijun')
  await expect(heading(page, '社區大小事')).toBeAttached()
  await button(page, '切換社區').click()
  await sheet(page).getByText('青禾居').click()
  await expect(button(page, '線上報修')).toBeVisible()
  await expect(heading(page, '青禾生活提案')).toBeVisible()
  await expect(heading(page, '社區大小事')).toHaveCount(0)

  await page.getByRole('tab', { name: '家電保養' }).click()
  await expect(button(page, /洗衣機清洗/)).toBeVisible()

  // A restart selects the default community again, which has no builder.
  const background = page.locator('.home-content > .background')
  // Seen before the reload, so that its absence afterwards is a change and not something that was
  // so from the start.
  await expect(background).toBeAttached()
  await page.reload()
  await expect(button(page, '毛孩專區')).toBeAttached()
  await expect(background).toHaveCount(0)
})

test('a forecast shows its chart, and stays away once dismissed', async ({ page }) => {
  // Two forecasts are set, rain and heat, so that dismissing one can be told from hiding both.
  await act(page, 'setForecasts', { state: 'both' })
  await act(page, 'raiseCommunityAlert', { level: '4' })
  await startAs(page, 'yijun')
  await expect(button(page, /B2 停車場.*未處理.*L4-災害級警報/)).toBeVisible()
  await button(page, /^大雨特報/).click()
  await expect(page.getByRole('list', { name: '時雨量' }).getByRole('listitem')).toHaveCount(6)
  await button(page, '我知道了').click()
  await button(page, '關閉提醒：大雨特報').click()
  await expect(page.getByText('已關閉此提醒')).toBeVisible()

  await page.reload()
  // The other forecast is awaited first: once it shows, the dismissed one would have had its
  // chance too.
  await expect(button(page, /^高溫提醒/)).toBeVisible()
  await expect(button(page, /^大雨特報/)).toHaveCount(0)
})

test('backing a wish counts once although the response is lost, and the wish form is prefilled without storing the member', async ({
  page,
}) => {
  await startAs(page, 'yijun')
  await backButton(page, '冷藏包裹櫃').click()
  // Set just before the vote, so that it hits the response to this one.
  await loseResponse(page, '/Campaign/1/Reaction')
  await sheet(page).getByRole('button', { name: '我要響應！' }).click()
  await expect(sheet(page)).toContainText('已有1,287人想要')

  await expect(sheet(page).getByRole('button', { name: '我要響應！' })).toHaveCount(0) // and the focus was on it
  // Escape is a key event and needs the focus inside the sheet. The button that had it is gone, so
  // the focus must have moved on to something else in there.
  await expect(page.locator('[role=dialog]:focus-within')).toHaveCount(1) // once it has slid in
  await page.keyboard.press('Escape')
  await expect(sheet(page)).toHaveCount(0)
  await backButton(page, '冷藏包裹櫃').click()
  await button(page, '去許願新功能').click()
  const form = page.frameLocator('dialog[open] iframe')
  await expect(form.getByLabel('姓名')).toHaveValue('林怡君')
  await expect(form.getByLabel('社區')).toHaveValue('晴川苑')
  // Looks for the member's name in the stored sections as plain text, and for its first character
  // percent-encoded once and twice, as it would be in an address inside another address.
  expect(await page.evaluate(() => localStorage.getItem('indexCacheData'))).not.toMatch(
    /林怡君|%E6%9E%97|%25E6%259E%2597/,
  )

  await page.reload()
  await backButton(page, '冷藏包裹櫃').click()
  // The backing outlives a reload: the sheet thanks the member where it first offered the button.
  await expect(sheet(page)).toContainText('謝謝您，我們已收到您的響應')
})

test('a wish that was backed without a response counts as backed', async ({ page }) => {
  await startAs(page, 'yijun')
  await backButton(page, '冷藏包裹櫃').click()
  await loseResponse(page, '/Reaction')
  await sheet(page).getByRole('button', { name: '我要響應！' }).click()
  await expect(sheet(page)).toContainText('已有1,287人想要')
  // The lost response must not lead to a second request, which might count the member twice.
  expect(await calls(page, '/v3.0/Gathrin/Campaign/1/Reaction')).toHaveLength(1)
})

test('the charging card shows the amount, and goes when the charge has ended', async ({ page }) => {
  await act(page, 'setCharge', { state: 'stopped' })
  await startAs(page, 'yijun', '/?prepare=startedCharging#/')
  // The amount must begin with a digit from 1 to 9, so a zero or an empty amount doesn't pass.
  await expect(button(page, /充電已停止.*預估累積金額 ?[1-9]/)).toBeVisible()
  await act(page, 'setCharge', { state: 'none' })
  await page.goto('/')
  // The stored card has to be cleared as well, or the next start could show a charge that has
  // ended.
  await expect.poll(() => page.evaluate(() => localStorage.getItem('chargeCard'))).toBeNull()
  await expect(page.getByText('預估累積金額')).toHaveCount(0)
})

test('a product wish is backed once and opens its page; a paused wish says so', async ({ page }) => {
  await startAs(page, 'yijun')
  // The button is operated from the keyboard here; the other wishes are backed with a click.
  await backButton(page, '鄰居共乘').focus()
  await page.keyboard.press('Enter')
  await expect(page.getByText('不開放響應')).toBeVisible()

  for (const visit of [1, 2]) {
    // The visit number makes the two addresses differ. Going to the same address with a hash again
    // would stay in the same document and restart nothing.
    await page.goto(`/?prepare=switchedToSecondCommunity&visit=${visit}#/`)
    await backButton(page, '小農蔬果團購').click()
    await expect(page.frameLocator('dialog[open] iframe').getByText('滿額成團')).toBeVisible()
    // Still one after the second visit: a wish that is already backed opens its page without being
    // sent again.
    await expect.poll(() => calls(page, '/v3.0/Gathrin/Campaign/8/Reaction')).toHaveLength(1)
  }
})

test('campaign tabs and banners follow each other', async ({ page }) => {
  await startAs(page, 'yijun')
  await button(page, '毛孩專區').click()
  // The banner has to be nearly all in view before it is measured, since a position read while it
  // still slides would misplace the swipe.
  await expect(button(page, '毛孩不孤單')).toBeInViewport({ ratio: 0.95 })
  const { y = 0 } = (await button(page, '毛孩不孤單').boundingBox()) ?? {}
  // A swipe to the right brings back the previous banner, and its tab has to follow.
  await swipe(page, [60, y + 20], [330, y + 20])
  await expect(button(page, '社區活動')).toHaveAttribute('aria-pressed', 'true')
})

test('a start without a connection is made up for when that returns', async ({ page, context }) => {
  await setFault(page, '*', 'offline')
  await startAs(page, 'yijun')
  await expect(page.getByText('資料載入錯誤')).toBeVisible()
  await page.locator('#service-screen').waitFor({ state: 'attached' }) // the start-up chunk has arrived
  await setFault(page, '*')
  // The fault made requests fail but the browser never went offline. Going offline and back gives
  // the app the change of connection that it has to react to.
  await context.setOffline(true)
  await expect(page.getByRole('alert').filter({ hasText: '未連接至網路' })).toBeVisible()
  await context.setOffline(false)
  await expect(button(page, '毛孩專區')).toBeAttached()
  await expect(button(page, /1,280/)).toBeVisible()
  await expect(page.getByRole('complementary')).toBeVisible()
})

test('an alarm raised while the phone was offline shows once it is back', async ({ page, context }) => {
  await startAs(page, 'yijun')
  await expect(button(page, '毛孩專區')).toBeAttached()
  await context.setOffline(true)
  // Raised between the two changes of connection, so the app has to learn of it after the return.
  await act(page, 'raiseCommunityAlert', { level: '4' })
  await context.setOffline(false)
  await expect(button(page, /B2 停車場.*L4/)).toBeVisible()
})

test.describe('on a small phone', () => {
  // Applies to this group alone, whose test runs as a mobile device of 320 by 568 pixels.
  test.use({ isMobile: true, viewport: { width: 320, height: 568 } })

  test('the largest text leaves the bell on the screen, and so does a zoomed page', async ({ page }) => {
    await startAs(page, 'yijun')
    await page.addStyleTag({ content: 'body { text-size-adjust: 144% }' })
    const bell = button(page, /^訊息匣/)
    await expect(button(page, 'Mobbo幣 1,280')).toBeInViewport({ ratio: 1 })
    // A ratio of 1 demands the whole bell; one that is partly pushed off the edge fails.
    await expect(bell).toBeInViewport({ ratio: 1 })
    // A zoomed page has fewer pixels to lay itself out in, which the smaller viewport imitates.
    await page.setViewportSize({ width: 195, height: 422 })
    await expect(bell).toBeInViewport({ ratio: 1 })
    await bell.click()
    await expect(heading(page, '通知')).toBeVisible()
  })
})
