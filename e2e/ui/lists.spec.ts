/*
 * Tests lists and tabs by touch: loading further pages, refreshing, failures, empty lists, swipes
 * between tabs and the offline state. The small helpers at the top look up the visible panel, its
 * rows and the scroll box of the current page anew on each use, so they follow a change of tab or
 * page. Most tests alternate a scroll or swipe with a wait for the row count or the selected tab,
 * because the next gesture depends on the list having settled.
 */
import { expect, type Page } from '@playwright/test'
import { inApp, setFault, startAs } from '../app.ts'
import { test } from '../test.ts'
import { swipe } from './touch.ts'

/**
 * getByRole passes over hidden elements, so panels of tabs that are hidden do not match.
 */
const pane = (page: Page) => page.getByRole('tabpanel')
const rows = (page: Page) => pane(page).locator('.list-row')
const selectedTab = (page: Page) => page.getByRole('tab', { selected: true })
const scroller = (page: Page) => page.locator('.page-current .page-content')
const scrollTop = (page: Page) => scroller(page).evaluate((element) => element.scrollTop)
const scrollTo = (page: Page, top: number) => scroller(page).evaluate((element, top) => element.scrollTo({ top }), top)
/**
 * The browser limits the value to the furthest possible position, so any list shorter than a
 * million pixels lands at its end.
 */
const scrollToEnd = (page: Page) => scrollTo(page, 1e6)

async function chooseType(page: Page, name: string) {
  await page.getByRole('button', { name: '選擇公告類型' }).tap()
  await page.getByRole('group', { name: '選擇公告類型' }).getByRole('button', { name }).tap()
}

test('a list loads page by page to its end, and starts over when pulled down', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/PagedList')
  await page.getByRole('tab', { name: '維修保養 有未讀項目' }).tap()
  await expect(rows(page)).toHaveCount(20)
  // The first 20 rows grow to 40 and then 45, so the last page brings only 5. Each count is
  // awaited before the next scroll, because new rows move the end further down.
  for (const count of [40, 45]) {
    await scrollToEnd(page)
    await expect(rows(page)).toHaveCount(count)
  }
  await expect(pane(page).getByText('噢不！沒有更多了')).toBeAttached()

  // The list has to be at its top before the finger pulls it down by 300 pixels. Falling from 45
  // rows to 20 shows that it started over.
  await scrollTo(page, 0)
  await swipe(page, [195, 200], [195, 500])
  await expect(rows(page)).toHaveCount(20)
})

test('failures keep the rows and offer a retry; an empty list is no failure', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/PagedList')
  await chooseType(page, '時好時壞')
  await expect(rows(page)).toHaveCount(20)
  await scrollToEnd(page)
  await pane(page).getByRole('button', { name: '再試一次' }).tap()
  await expect(rows(page)).toHaveCount(40)

  await scrollTo(page, 0)
  const placeOfRows = () => rows(page).first().boundingBox()
  const place = await placeOfRows()
  await swipe(page, [195, 200], [195, 500])
  await expect(pane(page).getByRole('alert')).toBeInViewport()
  // Polls because the pull moves the rows. After the failed refresh the first row must return to
  // exactly the box it had before.
  await expect.poll(placeOfRows).toEqual(place)
  await expect(rows(page)).toHaveCount(40)

  await chooseType(page, '讀取失敗')
  await expect(pane(page).getByRole('alert')).toContainText('發生了些錯誤')
  await chooseType(page, '失物招領')
  await expect(pane(page)).toContainText('目前尚無公告')
})

test('a swipe changes the tab, each tab keeps its place, and Back closes the type panel first', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/PagedList')
  await expect(rows(page)).toHaveCount(20)
  await scrollTo(page, 400)
  // The finger goes 240 pixels left and 10 down, so a slightly slanted swipe must still change the
  // tab.
  await swipe(page, [320, 500], [80, 510])
  await expect(selectedTab(page)).toContainText('維修保養')
  await expect(rows(page).first()).toBeInViewport({ ratio: 1 })
  await swipe(page, [80, 500], [320, 510])
  await expect(selectedTab(page)).toContainText('全部')
  // The first tab was left at 400 and must be there again, although the other tab showed its first
  // row in between.
  expect(await scrollTop(page)).toBe(400)

  await page.getByRole('button', { name: '選擇公告類型' }).tap()
  await expect(page.getByRole('group', { name: '選擇公告類型' })).toBeVisible()
  await page.goBack()
  await expect(selectedTab(page)).toContainText('全部')
})

test('tabs stay below a bar that lies over a picture; the page says something and leaves', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/PictureBar')
  await expect(rows(page)).toHaveCount(20)
  await scrollTo(page, 700)
  // Without a tab list the result is NaN, which never equals 52, so a missing bar fails the check
  // instead of slipping through.
  const tabsTop = async () => Math.round((await page.getByRole('tablist').boundingBox())?.y ?? NaN)
  await expect.poll(tabsTop).toBe(52)
  await page.getByRole('tab', { name: '過往消息' }).tap()
  await expect(rows(page)).toHaveCount(2)
  // Read once without polling: the change from a long list to one of 2 rows must not have moved
  // the tabs.
  expect(await tabsTop()).toBe(52)

  await page.getByRole('button', { name: '關閉' }).tap()
  await expect(page.getByText('半秒後返回上一頁')).toBeVisible()
  await expect(page.getByRole('tablist')).toHaveCount(0)
})

test('tabs inside a tab take the swipe, and their type panel scrolls into view', async ({ page }) => {
  await page.setViewportSize({ width: 360, height: 560 })
  await startAs(page, 'visitor', '/#/guideline/PictureBar')
  await page.getByRole('tab', { name: '清潔知識' }).tap()
  await page.getByRole('button', { name: '選擇分類' }).tap()
  await expect(page.getByRole('button', { name: '收納' })).toBeInViewport({ ratio: 1 })
  await page.getByRole('button', { name: '浴室' }).tap()
  await swipe(page, [80, 530], [320, 530])
  // Two tabs are selected at once, one in each tab list. The outer one must stay while the swipe
  // moves the inner one, and the array demands exactly these two in this order.
  await expect(selectedTab(page)).toHaveText(['清潔知識', '廚房'])
})

test('offline, nothing covers the button that tries again', async ({ page }) => {
  await page.setViewportSize({ width: 360, height: 740 })
  await startAs(page, 'yijun')
  // Set after the start, so the app itself comes up normally and the page opened next runs into
  // the error.
  await setFault(page, 'core', 'error')
  await inApp(page, async () => (await import('@/shell/router/views')).openPage('postal', { comId: '18030501' }))
  const retry = page.locator('.page-current .empty-state').getByRole('button', { name: '再試一次' })
  await expect(retry).toBeVisible()
  await page.context().setOffline(true)
  await retry.click()
  await expect(page.locator('.page-current .says-offline').first()).toBeVisible()
  await expect(page.locator('.top-tip')).toBeHidden()
  // A trial click does everything but the click itself. It fails if another element would receive
  // the pointer at that point.
  await retry.click({ trial: true })
})
