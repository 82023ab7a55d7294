/*
 * Checks the alert list of a community, the detail page, the home page's card and the notices that
 * pushes raise. The sandbox raises and handles alerts through act, and the tests then compare what
 * comes from the push, from the host and from an earlier load. Several tests replace or refuse the
 * host's answers to tell these sources apart, and such routes have to be in place before the page
 * loads or refreshes.
 */
import { expect, type Page } from '@playwright/test'
import { act, currentPage, goBack, inApp, refuse, returnToApp, settled, startAs, startWithPushes } from '../app.ts'
import { test } from '../test.ts'
import { button } from './hubSteps.ts'

const rows = (page: Page) => button(page, /告警等級/)

async function chooseStage(page: Page, name: string) {
  // Takes the filter that can be seen, as the page may hold hidden ones as well.
  await currentPage(page).locator('.filter:visible').click()
  await page.getByRole('dialog').getByRole('button', { name }).click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
}

/**
 * Goes through the app's own router without a reload, so that notices already on the screen are
 * still there to be answered.
 */
const openAlerts = (page: Page) =>
  inApp(page, async () => {
    const { openPage } = await import('@/shell/router/views')
    await openPage('BAalertList', { comId: '18030501' }, { query: { tagLevel: '4' } })
  })

test('alerts are paged, filtered and opened, and a push adds its row', async ({ page }) => {
  await startAs(page, 'yijun', '/#/BAalertList/18030501')
  await expect(page.getByRole('tab', { name: /中\/低程度\s*3/ })).toBeVisible()
  // Bringing the tenth row into view makes the list load the rest, up to 13 rows.
  await rows(page).nth(9).scrollIntoViewIfNeeded()
  await expect(rows(page)).toHaveCount(13)
  await button(page, /送風機.*處理中/).click()
  await expect(currentPage(page)).toContainText(/共 2 筆.*未處理 → 處理中.*回報人 - 周管理員/)
  await settled(page)
  await button(page, '返回').click()

  await chooseStage(page, '未處理')
  await expect(rows(page)).toHaveCount(2)
  await page.getByRole('tab', { name: '高程度' }).click()
  // The filter stays when the tab changes, and the text blames the filter, not a lack of alerts.
  await expect(page.getByText('沒有這個處理進度的告警事件')).toBeVisible()
  await act(page, 'raiseCommunityAlert', { level: '3' })
  // A list with one pattern also demands that there is exactly one row.
  await expect(rows(page)).toHaveText([/污水池水位過高\(B3 機房\).*未處理.*等級3-高程度警報/])
  await expect(page.getByRole('tab', { name: /^高程度\s*1/ })).toBeVisible()
  await page.getByRole('alert').getByRole('button', { name: '關閉' }).click()

  await act(page, 'raiseCommunityAlert', { level: '2' })
  await expect(page.getByText('B1 停車場送風機異常停止')).toBeVisible()
  // An alert of level 2 belongs to the other tab: its count goes from 3 to 4, while the list in
  // front keeps its one row.
  await expect(page.getByRole('tab', { name: /中\/低程度\s*4/ })).toBeVisible()
  await expect(rows(page)).toHaveCount(1)
  await page.getByRole('tab', { name: '中/低程度' }).click()
  // The two unhandled rows from before and the one just raised.
  await expect(rows(page)).toHaveCount(3)
})

test('a disaster that the host lists later than its push is in the list at once', async ({ page }) => {
  // With both answers empty, the row can come from nothing but the push.
  const unlisted = [
    ['**/Event?*', { EventList: [], LastId: null }],
    ['**/HotUnfinished', { PrivateBAAlert: null, PublicBAAlert: null }],
  ] as const
  for (const [path, Data] of unlisted) await page.route(path, (route) => route.fulfill({ json: { Status: 1, Data } }))
  await startWithPushes(page, 'yijun', '/#/BAalertList/18030501?tagLevel=4')
  await expect(page.getByText('目前沒有告警事件')).toBeVisible()
  await act(page, 'raiseCommunityAlert', { level: '4' })
  await expect(rows(page)).toHaveText([/B2 停車場火警受信總機動作未處理.*等級4-災難等級警報/])
  await expect(page.getByText('目前沒有告警事件')).toHaveCount(0)
  for (const [path] of unlisted) await page.unroute(path)
  // The host's wording puts the place in brackets after the event, while the push puts it in
  // front. The change shows that the host's row has replaced the pushed one, and the single
  // pattern that they do not stand side by side. The app asks again in its own time, hence the
  // long limit.
  await expect(rows(page)).toHaveText([/火警受信總機動作\(B2 停車場\)/], { timeout: 20_000 })
})

test("opening a community's list answers the notices of the alarms in it, but not of later ones", async ({ page }) => {
  const notices = page.getByRole('alert')
  await startWithPushes(page, 'yijun', '/#/billList/')
  await act(page, 'raiseCommunityAlert', { level: '4' })
  await expect(notices).toHaveCount(1)
  await openAlerts(page)
  await expect(notices).toHaveCount(0)
  // The list is still open, yet an alarm raised after it was opened gets a notice of its own.
  await act(page, 'raiseCommunityAlert', { level: '4' })
  await expect(notices).toHaveCount(1)
})

test('a list that failed to load never says that there is no alert', async ({ page }) => {
  // With an alert in place, the text for an empty list would be a false all-clear.
  await act(page, 'raiseCommunityAlert', { level: '4' })
  await refuse(page, '**/Event?*')
  await startAs(page, 'yijun', '/#/BAalertList/18030501?tagLevel=4')
  await expect(button(page, '再試一次')).toBeVisible()
  await expect(page.getByText('目前沒有告警事件')).toHaveCount(0)
  await page.unrouteAll()
  await button(page, '再試一次').click()
  await expect(rows(page)).toHaveText([/等級4-災難等級警報/])
})

test("the home page's card opens its alert, and goes once that is closed", async ({ page }) => {
  await act(page, 'raiseCommunityAlert', { level: '4' })
  await startAs(page, 'yijun')
  await button(page, /B2 停車場.*L4/).click()
  await expect(currentPage(page)).toContainText('設備點位：第 7 迴路')
  await expect(page.getByText('歷史處理進度')).toHaveCount(0)
  await act(page, 'handleCommunityAlert', { stage: '2' })
  await goBack(page)
  // The bill card shows that the home page is back, so the missing alert card below means
  // something.
  await expect(button(page, /筆管理費/)).toBeVisible()
  await expect(button(page, /B2 停車場.*L4/)).toHaveCount(0)
})

test("offline, one filter's empty list doesn't stand for another filter", async ({ page }) => {
  await startAs(page, 'yijun', '/#/BAalertList/18030501?tagLevel=3')
  await chooseStage(page, '未處理')
  await expect(page.getByText('沒有這個處理進度的告警事件')).toBeVisible()
  // The empty result for 未處理 is known by now. Without a network, 全部 has to offer a retry instead
  // of borrowing it.
  await page.context().setOffline(true)
  await chooseStage(page, '全部')
  await expect(button(page, '再試一次')).toBeVisible()
  await page.context().setOffline(false)
  // The rows come by themselves once the network is back, without a tap on the retry button.
  await expect(rows(page)).toHaveCount(2)
})

test('an alert that is open stays when a refresh fails, and follows the office', async ({ page }) => {
  await startAs(page, 'yijun', '/#/BAalertDetail/18030501/15')
  const title = currentPage(page).getByText(/未處理/)
  await expect(title).toBeVisible()
  await refuse(page, '**/Event/15')
  await returnToApp(page)
  await expect(button(page, '再試一次')).toBeVisible()
  // The retry button appears beside the alert that was already loaded and does not replace it.
  await expect(title).toBeVisible()
  await page.unroute('**/Event/15')
  const stage = (name: RegExp) => currentPage(page).getByText(name).first()
  await act(page, 'handleCommunityAlert', { stage: '1' })
  await returnToApp(page)
  await expect(stage(/處理中/)).toBeVisible()
  await page.waitForTimeout(1000) // for the last request after the return
  await act(page, 'handleCommunityAlert', { stage: '2' })
  // Reads the open alarms without a return to the app. The detail page has to follow this read as
  // well.
  await inApp(page, async () => (await import('@/backend/live/openAlarms')).useOpenAlarms().read()) // as every minute
  await expect(stage(/結案/)).toBeVisible()
})
