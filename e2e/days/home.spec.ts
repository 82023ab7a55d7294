/*
 * Checks that the home page, the community tab and the pages behind them follow changes made
 * elsewhere: a parcel, a notice, a new household or another community. The sandbox makes a change
 * while the app is open, and the counts have to move without a reload. Tests that depend on such
 * changes begin with startWithPushes, the one where the user switches by hand with startAs.
 */
import { expect, type Page } from '@playwright/test'
import { act, currentPage, goBack, settled, startAs, startWithPushes, tab } from '../app.ts'
import { switchTo } from '../community/hubSteps.ts'
import { test } from '../test.ts'

/**
 * The pattern may fit several buttons on a page, and the first one is taken.
 */
const tile = (page: Page, name: string | RegExp) => currentPage(page).getByRole('button', { name }).first()
const mark = (page: Page, name: string) => tab(page, name).getByText('有新消息')

test('a parcel shows on the home page, in the message box and at its tool until it is collected', async ({ page }) => {
  await startWithPushes(page, 'zhiming')
  await expect(tile(page, /件包裹/)).toHaveText(/1\s*件包裹/)
  await act(page, 'deliverParcel', { household: '601' })
  await expect(page.getByText('管理室有 1 件您的包裹')).toBeVisible()
  await expect(tile(page, /件包裹/)).toHaveText(/2\s*件包裹/)
  await tab(page, '社區').click()
  await expect(tile(page, /我的包裹/)).toHaveText(/2/)

  await tab(page, '首頁').click()
  await tile(page, /通知|訊息/).click()
  // A locator is looked up anew at each use, so the same row can be checked before and after it is
  // read. The pattern covers only part of the name, which lets the unread mark come and go.
  const row = currentPage(page).getByRole('button', { name: /管理室有 1 件您的包裹/ })
  await expect(row).toContainText('未讀')
  await row.click()
  await expect(currentPage(page)).toContainText('#444')
  await goBack(page)
  await expect(row).not.toContainText('未讀')
  await goBack(page)
  await expect(tile(page, /件包裹/)).toHaveText(/2\s*件包裹/)
  await expect(page.locator('.view-main > .page')).toHaveCount(1) // a page left behind would later replace the home page
  await act(page, 'handOverParcels', { household: '601' })
  await expect(tile(page, /件包裹/)).toHaveText(/1\s*件包裹/)
  await tab(page, '社區').click()
  await expect(tile(page, /我的包裹/)).toHaveText(/1/)
})

test('a first household lights the home card and the community tab, and so does its first notice', async ({ page }) => {
  await startWithPushes(page, 'visitor')
  await expect(currentPage(page)).toContainText('尚未開通社區')
  await act(page, 'activateHousehold', { household: '1204' })
  await page.getByRole('dialog').getByRole('button', { name: '確定' }).click()
  await expect(currentPage(page)).toContainText('開通完成！')
  await goBack(page)
  await expect(currentPage(page)).toContainText('晴川苑')
  await expect(tile(page, /則未讀/)).toHaveText(/2\s*則未讀/)
  await expect(mark(page, '社區')).toBeAttached()
  // The unread count goes from 2 to 3 with this notice, and back to 2 once it has been opened.
  await act(page, 'postAnnouncement', { household: '1204' })
  await expect(tile(page, /則未讀/)).toHaveText(/3\s*則未讀/)
  await page.getByText('今晚八點大廳燈具檢修').first().click()
  await expect(currentPage(page).getByRole('heading', { name: '今晚八點大廳燈具檢修' })).toBeVisible()
  await goBack(page)
  await expect(tile(page, /則未讀/)).toHaveText(/2\s*則未讀/)

  // The neighbours' deposits don't count.
  await expect(tile(page, /寄放物品/)).toHaveText(/^1\s*件寄放物品/)
  await tile(page, /寄放物品/).click()
  // The list behind the card has to show the same single item that the card counted.
  await expect(currentPage(page).getByRole('tab', { name: /收件/ })).toHaveText(/收件\s*1/)
})

test('a switch of the community changes the pages that are already open', async ({ page }) => {
  await startAs(page, 'yijun')
  await expect(tile(page, /筆管理費/)).toHaveText(/3\s*筆管理費/)
  await tab(page, '社區').click()
  // The first community's tools must be there before the switch. Otherwise the page would load
  // only afterwards, and nothing would show that an open page changes.
  await expect(tile(page, /規約辦法/)).toBeAttached()
  await switchTo(page, '青禾居')
  await expect(tile(page, '建設專區')).toBeVisible()
  await settled(page)
  await tile(page, '公佈欄').click()
  await expect(currentPage(page)).toContainText('週末中庭小農市集')
  // This time the switch happens with the notice board open: its notices must go, and so must the
  // tool that only the other community has, on the page underneath.
  await switchTo(page, '晴川苑')
  await expect(currentPage(page)).not.toContainText('週末中庭小農市集')
  await goBack(page)
  await expect(tile(page, '建設專區')).toHaveCount(0)
  await tab(page, '首頁').click()
  // The home page was opened first and lay in the background during both switches, so it must not
  // have kept anything from the community in between.
  await expect(currentPage(page)).not.toContainText('青禾生活提案')
  await expect(tile(page, /筆管理費/)).toHaveText(/3\s*筆管理費/)
})

test('after a move, the home page and the community tab show the new home', async ({ page }) => {
  await startWithPushes(page, 'zhiming')
  await expect(currentPage(page)).toContainText('微光示範社區')
  await act(page, 'activateHousehold', { household: '1204' })
  // Someone who already has a home is asked whether the new one becomes the current one, while a
  // first household is simply confirmed.
  await page.getByRole('dialog').getByRole('button', { name: '設定為現居' }).click()
  await expect(currentPage(page)).toContainText('開通完成！')
  await goBack(page)
  await expect(currentPage(page)).toContainText('晴川苑')
  await tab(page, '社區').click()
  await expect(currentPage(page)).toContainText('晴川苑')
})
