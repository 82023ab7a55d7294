import { expect, type Page } from '@playwright/test'
import { act, button, currentPage, inApp, returnToApp, scrollToEnd, startAs, startWithPushes, tab } from '../app.ts'
import { test } from '../test.ts'

/**
 * How much of the screen has moved without being touched since the page was opened, from 0 to 1. A placeholder that
 * shrinks from the top, because a card takes its place, moves nothing.
 */
const layoutShift = (page: Page) =>
  page.evaluate(() => {
    const observer = new PerformanceObserver(() => undefined)
    observer.observe({ type: 'layout-shift', buffered: true })
    const shifts = observer.takeRecords() as (PerformanceEntry & {
      value: number
      sources: { previousRect: DOMRect; currentRect: DOMRect }[]
    })[]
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
  await page.evaluate(() => {
    const [entry] = JSON.parse(localStorage.getItem('disasterAlert') ?? '') as object[]
    localStorage.setItem('disasterAlert', JSON.stringify([{ ...entry, expiredTime: '2020-01-01 00:00:00' }]))
  })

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
  await expect(page.locator('.cooperation-info img')).toBeVisible()
  await page.reload()
  await expect(page.locator('.cooperation-info img')).toBeVisible()
  await page.waitForTimeout(1000) // the theme is looked up again
  await expect(button(page, '線上報修')).toBeVisible()
  expect(await layoutShift(page)).toBeLessThan(0.02)
})

const scroller = (page: Page) => currentPage(page).locator('.page-content')
const alertOf = (page: Page) => button(page, /B2 停車場.*L4/)

async function receiveAlert(page: Page, scrollTop = 300) {
  await startAs(page, 'yijun')
  await expect(button(page, /還有其他問答/)).toBeAttached()
  await scroller(page).evaluate((list, top) => list.scrollTo(0, top), scrollTop)
  const before = await parcels(page).boundingBox()
  await page.context().setOffline(true)
  await expect(page.getByRole('alert').filter({ hasText: '未連接至網路' })).toBeVisible() // the app has noticed
  await act(page, 'raiseCommunityAlert', { level: '4' })
  await page.context().setOffline(false)
  const tip = page.getByRole('alert').getByRole('button', { name: '火警受信總機動作 · B2 停車場' })
  if (!scrollTop) return { tip, alert: alertOf(page) }
  await expect(tip).toBeVisible()
  expect(await parcels(page).boundingBox()).toEqual(before)
  return { tip, alert: alertOf(page) }
}

test('at the top of the page, a new alert comes in', async ({ page }) => {
  const { tip, alert } = await receiveAlert(page, 0)
  await expect(alert).toBeInViewport({ ratio: 0.95 })
  await expect(tip).toBeHidden()
})

test('further down, a new alert leaves the page in its place, and a tip leads up to it', async ({ page }) => {
  const { tip, alert } = await receiveAlert(page)
  await tip.click()
  await expect(alert).toBeInViewport({ ratio: 0.95 })
  await expect(tip).toBeHidden()
})

test('a fire that comes after a lesser alarm has its tip, which a tap meant for the ad below it does not close', async ({
  page,
}) => {
  await act(page, 'raiseCommunityAlert', { level: '3' })
  await page.addInitScript(() => {
    const taps: unknown[] = []
    Object.assign(window, { taps })
    new MutationObserver(() => {
      const close = document.querySelector('.top-tip .close')
      if (!close || taps.length) return
      const { x, y } = close.getBoundingClientRect()
      taps.push(document.elementFromPoint(x + 22, y + 22)?.className)
    }).observe(document, { subtree: true, childList: true })
  })
  const { tip, alert } = await receiveAlert(page)
  expect(await page.evaluate(() => (window as unknown as { taps: unknown }).taps)).toEqual(['tap-cover'])
  await tip.click()
  await expect(alert).toBeInViewport({ ratio: 0.95 })
  await expect(button(page, /B3 機房.*L3/)).toBeInViewport({ ratio: 0.95 })
})

test('browsers without scroll anchoring, such as those of iPhones, keep the page in its place too', async ({
  page,
}) => {
  await page.addInitScript(() => {
    const supports = CSS.supports.bind(CSS)
    CSS.supports = (name: string, value?: unknown) => name !== 'overflow-anchor' && supports(name, String(value))
    const style = Object.assign(document.createElement('style'), {
      textContent: '* { overflow-anchor: none !important }',
    })
    addEventListener('DOMContentLoaded', () => document.head.append(style))
  })
  const { tip, alert } = await receiveAlert(page)
  await tip.click()
  await expect(alert).toBeInViewport({ ratio: 0.95 })
})

test('an alert whose tip was ignored shows when the home page is entered again', async ({ page }) => {
  const { tip, alert } = await receiveAlert(page)
  await tab(page, '個人').click()
  await expect(tip).toBeHidden()
  await tab(page, '首頁').click()
  await expect(alert).toBeInViewport({ ratio: 0.95 })
})

test('the tip about a new alert stays below what covers the home page', async ({ page }) => {
  const { tip } = await receiveAlert(page)
  await inApp(page, async () => (await import('@/shell/router/screens')).loginScreenOpen())
  await expect(page.getByRole('textbox', { name: '手機號碼' })).toBeInViewport()
  await expect(tip.click({ trial: true, timeout: 2000 })).rejects.toThrow('Timeout')
})

test('forecasts that come after a new alert move nothing either, and leave its tip alone', async ({ page }) => {
  const { tip } = await receiveAlert(page)
  const before = await parcels(page).boundingBox()
  await act(page, 'setForecasts', { state: 'both' })
  await returnToApp(page)
  await expect(button(page, /^高溫提醒/)).toBeAttached()
  await expect(tip).toBeVisible()
  expect(await parcels(page).boundingBox()).toEqual(before)
})

test('a tip that is closed by mistake hides no alert, and a second fire at the same place has its own', async ({
  page,
}) => {
  const { tip, alert } = await receiveAlert(page)
  await page.getByRole('alert').getByRole('button', { name: '取消' }).click()
  await expect(tip).toBeHidden()
  await act(page, 'raiseCommunityAlert', { level: '4' })
  await returnToApp(page)
  await expect(tip).toBeVisible()
  await page.getByRole('alert').getByRole('button', { name: '取消' }).click()
  await tab(page, '個人').click()
  await tab(page, '首頁').click()
  await expect(alert).toBeInViewport({ ratio: 0.95 })
})

test('the tip about an alert opens below the notice of its push', async ({ page }) => {
  await startWithPushes(page, 'yijun')
  await expect(button(page, /還有其他問答/)).toBeAttached()
  await scroller(page).evaluate((list) => list.scrollTo(0, 900))
  await act(page, 'raiseCommunityAlert', { level: '4' })
  const notice = page.locator('.device-notice')
  const tip = page.getByRole('alert').filter({ hasText: '火警受信總機動作 · B2 停車場' })
  await expect(tip).toBeVisible()
  const { y = 0, height = 0 } = (await notice.boundingBox()) ?? {}
  expect((await tip.boundingBox())?.y).toBeGreaterThanOrEqual(y + height)
})

test('the tip about an alert closes when the alert is over', async ({ page }) => {
  const { tip } = await receiveAlert(page)
  await scrollToEnd(currentPage(page).locator('.page-content'))
  await act(page, 'handleCommunityAlert', { stage: '2' })
  await returnToApp(page)
  await expect(tip).toBeHidden()
})
