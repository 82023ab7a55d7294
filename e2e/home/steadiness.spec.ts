/*
 * Measures whether the home page stays still while alerts, forecasts and the builder's theme
 * arrive. Some tests add up the browser's own layout shift entries after a restart, others compare
 * the box of the parcels button before and after. The alert tests share receiveAlert, which
 * scrolls the page, lets an alert happen while the app is offline and returns the locator of its
 * notice. The host's state is changed with act, and the app learns of it at a start, on coming
 * online or through returnToApp.
 */
import { expect, type Page } from '@playwright/test'
import { act, button, currentPage, inApp, returnToApp, startAs } from '../app.ts'
import { test } from '../test.ts'

/**
 * How much of the screen has moved without being touched since the page was opened, from 0 to 1. A placeholder that
 * shrinks from the top, because a card takes its place, moves nothing.
 */
const layoutShift = (page: Page) =>
  page.evaluate(() => {
    // The callback has nothing to do: buffered asks for the entries from before the observer
    // existed, and takeRecords hands them over at once. They belong to the current document, so a
    // reload starts again from zero.
    const observer = new PerformanceObserver(() => undefined)
    observer.observe({ type: 'layout-shift', buffered: true })
    const shifts = observer.takeRecords() as (PerformanceEntry & {
      value: number
      sources: { previousRect: DOMRect; currentRect: DOMRect }[]
    })[]
    // A placeholder that goes from 100–400 to 160–400 keeps its bottom and is left out. The
    // rectangles are cut off at the edge of the screen, though, so an element that reaches beyond
    // it can move and still show the same bottom. Such a shift is counted.
    const moves = shifts.filter(({ sources }) =>
      sources.some(
        ({ previousRect: { bottom }, currentRect }) => bottom !== currentRect.bottom || bottom >= innerHeight,
      ),
    )
    return moves.reduce((sum, { value }) => sum + value, 0)
  })

const parcels = (page: Page) => button(page, '件包裹')

test('a running charge, alerts and forecasts that are loaded again at a restart move nothing', async ({ page }) => {
  await act(page, 'setForecasts', { state: 'both' })
  await act(page, 'raiseCommunityAlert', { level: '4' })
  await act(page, 'setCharge', { state: 'charging' })
  await startAs(page, 'yijun', '/?prepare=startedCharging#/')
  const charge = button(page, /充電中.*預估累積金額 ?\d/)
  await expect(button(page, /^高溫提醒/)).toBeVisible()
  await expect(button(page, /B2 停車場.*L4/)).toBeVisible()
  await expect(charge).toBeVisible()
  // The stored alert is made to look long expired, so that the restart has to load the alerts
  // again. If nothing was stored, JSON.parse throws and the test stops here.
  await page.evaluate(() => {
    const [entry] = JSON.parse(localStorage.getItem('disasterAlert') ?? '') as object[]
    localStorage.setItem('disasterAlert', JSON.stringify([{ ...entry, expiredTime: '2020-01-01 00:00:00' }]))
  })

  // Without the query of the first start this is another address, so a new document is loaded.
  // With the hash alone changed, the shifts of the first visit would be counted too.
  await page.goto('/')
  await expect(button(page, /^高溫提醒/)).toBeVisible()
  await expect(button(page, /B2 停車場.*L4/)).toBeVisible()
  await expect(charge).toBeVisible()
  await expect(parcels(page)).toBeVisible()
  expect(await layoutShift(page)).toBeLessThan(0.02)
})

test("a restart shows the builder's icons at once", async ({ page }) => {
  await startAs(page, 'yating')
  await expect(button(page, '線上報修')).toBeVisible()
  // The icons must have been there once before the reload, as the restart can only show at once
  // what an earlier visit has left behind.
  await expect(page.locator('.cooperation-info img')).toBeVisible()
  await page.reload()
  await expect(page.locator('.cooperation-info img')).toBeVisible()
  await page.waitForTimeout(1000) // the theme is looked up again
  await expect(button(page, '線上報修')).toBeVisible()
  expect(await layoutShift(page)).toBeLessThan(0.02)
})

const scroller = (page: Page) => currentPage(page).locator('.page-content')
const alertOf = (page: Page) => button(page, /B2 停車場.*L4/)
/** Not one that is leaving, as when the words of the push replace the host's. */
const noticeButton = (page: Page, name: string | RegExp) =>
  page.locator('.device-notice:not([inert])').getByRole('button', { name })

/**
 * The alert is raised while the app is offline, so it arrives at a known moment, after the
 * position has been measured. With scrollTop 0 the function returns before the comparison, because
 * at the top the alert may push the page down.
 */
async function receiveAlert(page: Page, scrollTop = 300) {
  await startAs(page, 'yijun')
  await expect(button(page, /還有其他問答/)).toBeAttached()
  await scroller(page).evaluate((list, top) => list.scrollTo(0, top), scrollTop)
  const before = await parcels(page).boundingBox()
  await page.context().setOffline(true)
  await expect(page.getByRole('alert').filter({ hasText: '未連接至網路' })).toBeVisible() // the app has noticed
  await act(page, 'raiseCommunityAlert', { level: '4' })
  await page.context().setOffline(false)
  const notice = noticeButton(page, /B2 停車場.*火警受信總機動作/)
  if (!scrollTop) return notice
  await expect(notice).toBeVisible()
  expect(await parcels(page).boundingBox()).toEqual(before)
  return notice
}

test('at the top of the page, a new alert comes in', async ({ page }) => {
  await receiveAlert(page, 0)
  await expect(alertOf(page)).toBeInViewport({ ratio: 0.95 })
})

test('further down, a new alert leaves the page in its place, and a notice tells of it until it is over', async ({
  page,
}) => {
  const notice = await receiveAlert(page)
  await act(page, 'handleCommunityAlert', { stage: '2' })
  await returnToApp(page)
  await expect(notice).toBeHidden()
})

test('browsers without scroll anchoring, such as those of iPhones, keep the page in its place too', async ({
  page,
}) => {
  await page.addInitScript(() => {
    const supports = CSS.supports.bind(CSS)
    // Both halves are needed. The changed answer leads code that asks for scroll anchoring to its
    // own way of keeping the place, and the style below switches the real anchoring off, which
    // would otherwise hide a failure of that way.
    CSS.supports = (name: string, value?: unknown) => name !== 'overflow-anchor' && supports(name, String(value))
    const style = Object.assign(document.createElement('style'), {
      textContent: '* { overflow-anchor: none !important }',
    })
    addEventListener('DOMContentLoaded', () => document.head.append(style))
  })
  await receiveAlert(page)
})

test('forecasts that come after a new alert move nothing either', async ({ page }) => {
  await receiveAlert(page)
  // Measured again after the alert, so that only the forecasts can make a difference.
  const before = await parcels(page).boundingBox()
  await act(page, 'setForecasts', { state: 'both' })
  await returnToApp(page)
  await expect(button(page, /^高溫提醒/)).toBeAttached()
  expect(await parcels(page).boundingBox()).toEqual(before)
})

test('a notice that is closed by mistake hides no alert, and a second fire at the same place has its own', async ({
  page,
}) => {
  const notice = await receiveAlert(page)
  await noticeButton(page, '關閉').click()
  // The first notice must be gone before the second alert, or the same locator would find the old
  // one and prove nothing.
  await expect(notice).toBeHidden()
  await act(page, 'raiseCommunityAlert', { level: '4' })
  await returnToApp(page)
  await expect(notice).toBeVisible()
  await noticeButton(page, '關閉').click()
  await scroller(page).evaluate((list) => list.scrollTo(0, 0))
  await expect(alertOf(page)).toBeInViewport({ ratio: 0.95 })
})

test('the tip about a wrong field opens below the notice of an alarm', async ({ page }) => {
  const notice = await receiveAlert(page)
  await inApp(page, async () => void (await import('@/ui/topTip')).showToptip('X'))
  const { y = 0, height = 0 } = (await notice.boundingBox()) ?? {}
  // A notice at 10 with a height of 60 asks for a tip that starts at 70 or lower.
  expect((await page.locator('.top-tip.SystemRed').boundingBox())?.y).toBeGreaterThanOrEqual(y + height)
})
