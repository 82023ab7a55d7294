/*
 * Searches for trains and keeps favourite routes, once with a working back end and once with a
 * first load and a first save that are refused. The last test has the station data fail, which
 * must close the page again. The clock is set before the app starts, so that the trains listed
 * don't depend on when the tests run.
 */
import { expect, type Page } from '@playwright/test'
import { act, inApp, startAs } from '../app.ts'
import { test } from '../test.ts'

const current = (page: Page) => page.locator('.view-main .page-current')
/**
 * Without the exact match, 臺中 would also find 臺中市, and 取消常用 the buttons that go on with a route.
 */
const exactly = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

/** Opens the search page from the home page, at eight this morning. */
async function openSearch(page: Page, person: string) {
  await page.clock.install({ time: new Date().setHours(8, 0, 0, 0) })
  await startAs(page, person)
  await page.locator('#service-screen').waitFor({ state: 'attached' })
  await inApp(page, async () => void (await import('@/shell/router/views')).openPage('trainTime'))
}

async function searchBanqiaoToTaichung(page: Page) {
  await page.getByRole('combobox', { name: '出發車站' }).click()
  // County and station of departure, then county and station of arrival, and the button that
  // confirms both.
  for (const name of ['新北市', '板橋', '臺中市', '臺中', '確定查詢']) await exactly(page, name).click()
  await expect(current(page).getByRole('heading', { name: '板橋站 → 臺中站' })).toBeVisible()
}

test('a search lists trains, and the heart saves the route', async ({ page }) => {
  await openSearch(page, 'yijun')
  await searchBanqiaoToTaichung(page)
  const trains = current(page).getByRole('listitem')
  // The s flag lets the dots run across line breaks between the fields. 08:02 to 10:24 is 2 hours
  // 22 minutes, and half of $275, rounded up, is $138.
  await expect(trains.first()).toContainText(/莒光.*準點.*08:02.*10:24.*2小時22分鐘.*全票 \$275.*孩童 \$138/s)
  await expect(trains.nth(2)).toContainText('誤點8分鐘')

  await exactly(page, '加入常用').click()
  await expect(page.getByText('加入常用成功')).toBeVisible()
  await current(page).getByRole('button', { name: '返回' }).click()
  await expect(exactly(page, '板橋站 → 臺中站')).toBeVisible()

  await exactly(page, '取消常用 板橋站 → 宜蘭站').click()
  await expect(exactly(page, '板橋站 → 宜蘭站')).toBeHidden()
  // After a reload the routes can't come from the page's memory, so the list shows what was really
  // saved.
  await page.reload()
  await inApp(page, async () => void (await import('@/shell/router/views')).openPage('trainTime'))
  await expect(current(page).getByRole('button', { name: /^板橋站/ })).toHaveText([
    '板橋站 → 臺南站',
    '板橋站 → 臺中站',
  ])
  await expect(page.getByRole('combobox', { name: '抵達車站' })).toHaveText('臺中')
})

test('saving a route keeps the saved ones that failed to load, and a refusal is a failure', async ({ page }) => {
  // The HTTP status is still 200; only Status 0 in the body tells of the refusal.
  const refusal = { json: { Status: 0, Data: null, ErrorMessage: { Code: 500000, Description: '' } } }
  // Each refusal answers one request, so the next load and the next save reach the sandbox.
  await page.route('**/GetPersonalFrequentlyUsed?*Train*', (route) => route.fulfill(refusal), { times: 1 })
  await page.route('**/SetPersonalFrequentlyUsed', (route) => route.fulfill(refusal), { times: 1 })
  await openSearch(page, 'yijun')
  await expect(current(page).getByRole('alert')).toBeVisible()
  await searchBanqiaoToTaichung(page)

  await exactly(page, '加入常用').click()
  await expect(page.getByText('加入常用失敗')).toBeVisible()
  await page.clock.fastForward(1000)
  await exactly(page, '加入常用').click()
  await expect(exactly(page, '取消常用')).toBeVisible()
  await current(page).getByRole('button', { name: '返回' }).click()
  // The new route and the two saved before, to 臺南 and 宜蘭. Fewer would mean that saving had
  // overwritten those that failed to load.
  await expect(current(page).getByRole('button', { name: /^板橋站/ })).toHaveCount(3)
})

test('a refused signature is explained, and the page goes back', async ({ page }) => {
  await act(page, 'toggleTransportKey')
  await openSearch(page, 'visitor')
  await expect(page.getByText('取得各站資料失敗，請稍後再試一次')).toBeVisible()
  await expect(page.getByRole('heading', { name: '台鐵時刻查詢' })).toBeHidden()
})
