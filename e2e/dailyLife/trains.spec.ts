/*
 * Covers the train search, from the station popup to the list of trains with their delays, and the
 * routes a member saves. Nearly all of it runs on a simulated clock that starts at eight in the
 * morning, so that departures are predictable and waiting times can be skipped. openSearch has to
 * come first in a test, apart from routes and sandbox switches that must already be in place when
 * the app loads; searchBanqiaoToTaichung then continues from the page it opened.
 */
import { expect, type Page, type Route } from '@playwright/test'
import welcome from '../../sandbox/welcome.json' with { type: 'json' }
import { act, button, currentPage, goBack, inApp, startAs } from '../app.ts'
import { enterPhone, fill, press } from '../member/steps.ts'
import { test } from '../test.ts'

/**
 * Exact names matter here: 臺中 is also part of 臺中市, and a loose match would find both.
 */
const exactly = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/** Opens the search page from the home page, at eight this morning. */
async function openSearch(page: Page, person: string) {
  // The clock must be installed before the app starts, or the app would read the real time first.
  // It keeps running from eight o'clock and can be moved forward later.
  await page.clock.install({ time: new Date().setHours(8, 0, 0, 0) })
  await startAs(page, person)
  await page.locator('#service-screen').waitFor({ state: 'attached' })
  // The void drops whatever openPage resolves to, so nothing has to be carried from the browser
  // back to the test.
  await inApp(page, async () => void (await import('@/shell/router/views')).openPage('trainTime'))
}

async function searchBanqiaoToTaichung(page: Page) {
  await page.getByRole('combobox', { name: '出發車站' }).click()
  // Only the departure field is opened by hand. After region and station the popup goes on to the
  // arrival by itself, so the same two steps follow again before the search button is pressed.
  for (const name of ['新北市', '板橋', '臺中市', '臺中', '確定查詢']) await exactly(page, name).click()
  await expect(currentPage(page).getByRole('heading', { name: '板橋站 → 臺中站' })).toBeVisible()
}

test('a search lists trains, and the heart saves the route', async ({ page }) => {
  await openSearch(page, 'yijun')
  await searchBanqiaoToTaichung(page)
  const trains = currentPage(page).getByRole('listitem')
  // The details must agree with each other: 08:02 to 10:24 is 2 hours 22 minutes, and half of 275
  // is 137.5, rounded up to 138 for a child. The s flag lets the pattern run across line breaks.
  await expect(trains.first()).toContainText(/莒光.*準點.*08:02.*10:24.*2小時22分鐘.*全票 \$275.*孩童 \$138/s)
  await expect(trains.nth(2)).toContainText('誤點8分鐘')

  await exactly(page, '加入常用').click()
  await expect(page.getByText('加入常用成功')).toBeVisible()
  await currentPage(page).getByRole('button', { name: '返回' }).click()
  await expect(exactly(page, '板橋站 → 臺中站')).toBeVisible()

  await exactly(page, '取消常用 板橋站 → 宜蘭站').click()
  await expect(exactly(page, '板橋站 → 宜蘭站')).toBeHidden()
  // The reload shows what was really saved: the removed route stays away, the new one stands last,
  // and the arrival of the last search is still filled in.
  await page.reload()
  await inApp(page, async () => void (await import('@/shell/router/views')).openPage('trainTime'))
  await expect(currentPage(page).getByRole('button', { name: /^板橋站/ })).toHaveText([
    '板橋站 → 臺南站',
    '板橋站 → 臺中站',
  ])
  await expect(page.getByRole('combobox', { name: '抵達車站' })).toHaveText('臺中')
})

test('a chosen time stays after a look at its trains', async ({ page }) => {
  await openSearch(page, 'yijun')
  const time = page.getByRole('combobox', { name: '出發時間' })
  await time.click()
  // One step down in the list of hours turns 08 into 09, which is the time expected after the way
  // back.
  await page.getByRole('listbox', { name: '時', exact: true }).press('ArrowDown')
  await exactly(page, '完成').click()
  await searchBanqiaoToTaichung(page)
  await goBack(page)
  await expect(time).toContainText('09:00')
})

test('delays are read again while the page stands, and go if that fails', async ({ page }) => {
  await openSearch(page, 'yijun')
  await searchBanqiaoToTaichung(page)
  const first = currentPage(page).getByRole('listitem').first()
  await expect(first).toContainText('準點')
  // Waiting starts before the clock moves, because a request sent during the jump would otherwise
  // be missed.
  const board = page.waitForRequest('**/LiveBoard/**')
  // This is three minutes, while the jump further down, with three parts, is three hours. A jump
  // fires each due timer at most once, so it doesn't cause a flood of requests.
  await page.clock.fastForward('03:00')
  await board
  await expect(first).toContainText('準點')
  await page.context().setOffline(true)
  await page.clock.fastForward('03:00:00')
  // A delay that can't be confirmed any more must disappear, but the timetable itself stays. Once
  // the connection is back, the delay returns without any action by the user.
  await expect(first).not.toContainText('準點')
  await expect(first).toContainText('08:02')
  await page.context().setOffline(false)
  await expect(first).toContainText('準點')
})

test('saving a route keeps the saved ones that failed to load, and a refusal is a failure', async ({ page }) => {
  const refusal = { json: { Status: 0, Data: null, ErrorMessage: { Code: 500000, Description: '' } } }
  // The refusal arrives as an ordinary successful response whose body says Status 0, so the app
  // has to look into the body to notice it. Only the first request for the saved routes is hit.
  await page.route('**/GetPersonalFrequentlyUsed?*Train*', (route) => route.fulfill(refusal), { times: 1 })
  // The app sends a setting once more by itself.
  await page.route('**/SetPersonalFrequentlyUsed', (route) => route.fulfill(refusal), { times: 2 })
  await openSearch(page, 'yijun')
  await expect(currentPage(page).getByRole('alert')).toBeVisible()
  await searchBanqiaoToTaichung(page)

  // The first press uses up both refusals, with the app's own second attempt, and so fails. The
  // later press gets through.
  await exactly(page, '加入常用').click()
  await expect(page.getByText('加入常用失敗')).toBeVisible()
  await page.clock.fastForward(1000)
  await exactly(page, '加入常用').click()
  await expect(exactly(page, '取消常用')).toBeVisible()
  await currentPage(page).getByRole('button', { name: '返回' }).click()
  // The member had two routes from this station, and the new one makes three. If saving had
  // started from the list that failed to load, only the new one would be left.
  await expect(currentPage(page).getByRole('button', { name: /^板橋站/ })).toHaveCount(3)
  await expect(button(page, '再試一次')).toBeHidden()
})

test("a visitor's heart asks to sign in, and then adds to the member's routes", async ({ page }) => {
  await openSearch(page, 'visitor')
  await searchBanqiaoToTaichung(page)
  await exactly(page, '加入常用').click()
  await exactly(page, '註冊/登入').click()
  await enterPhone(page, welcome.phone)
  await page.clock.fastForward(1000)
  await fill(page, '密碼', welcome.password)
  await press(page, '登入')
  await press(page, '取消') // the member's households stay on the other phone
  await expect(page.locator('#memberlogin-screen')).toBeHidden({ timeout: 15_000 })

  // The press that led to the sign-in saved nothing, so the heart is pressed again. The three
  // routes afterwards are the member's own two and this one.
  await exactly(page, '加入常用').click()
  await expect(exactly(page, '取消常用')).toBeVisible()
  await currentPage(page).getByRole('button', { name: '返回' }).click()
  await expect(currentPage(page).getByRole('button', { name: /^板橋站/ })).toHaveCount(3)
})

test('a double tap takes one step in the station popup, and the back key undoes one', async ({ page }) => {
  await openSearch(page, 'visitor')
  const popup = (name: string) => page.getByRole('dialog', { name })
  await page.getByRole('combobox', { name: '出發車站' }).click()
  await exactly(page, '新北市').dblclick()
  // The second tap must not pick a station from the list that opens under the finger, which would
  // move the popup on to the arrival.
  await expect(popup('出發車站')).toBeVisible()
  await page.goBack()
  await expect(popup('出發地區')).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(page.getByRole('combobox', { name: '出發車站' })).toHaveText('選擇車站')
})

test('a search waits for the station names', async ({ page }) => {
  // The handler keeps the request and doesn't answer it, so the station names are missing for as
  // long as the test likes. Calling continue on the route lets them arrive.
  const stationRequest = new Promise<Route>((resolve) => void page.route('**/TRA/Station?*', resolve))
  await openSearch(page, 'visitor')
  await expect(exactly(page, '確定查詢')).toBeDisabled()
  await (await stationRequest).continue()
  await expect(exactly(page, '確定查詢')).toBeEnabled()
})

test('a refused signature is explained, and the page goes back', async ({ page }) => {
  // The switch is made before the app starts, so the very first request for stations is refused.
  await act(page, 'toggleTransportKey')
  await openSearch(page, 'visitor')
  await expect(page.getByText('取得各站資料失敗，請稍後再試一次')).toBeVisible()
  await expect(page.getByRole('heading', { name: '台鐵時刻查詢' })).toBeHidden()
})
