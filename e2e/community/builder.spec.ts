/*
 * Covers the builder's side of a community: its announcements and their attachments, the member
 * service behind a consent, and the check-in at the club. The scenarios follow state across pages,
 * such as an unread count on a tile that falls once an announcement is read, or a community that
 * appears in the switcher after a check-in. Routes and loseResponse break single requests, and the
 * clock is moved to let a link expire. As the pages build on each other, a step usually waits for
 * visible content before the next one acts.
 */
import { expect } from '@playwright/test'
import { act, calls, currentPage, goBack, loseResponse, refuseOnce, returnToApp, settled, startAs } from '../app.ts'
import { button, switchTo } from './hubSteps.ts'
import { test } from '../test.ts'
import { answer, dots, scrollToEnd } from './noticeSteps.ts'

test("a resident reads the builder's announcement, and consents to a member service", async ({ page }) => {
  await startAs(page, 'yijun', '/#/communityMain')
  await expect(button(page, '公佈欄')).toHaveClass(/lit/)
  await switchTo(page, '青禾居')
  await button(page, '建設專區').click()
  await expect(button(page, '建設公告')).toHaveText('2')
  await button(page, '建設公告').click()
  await expect(page.getByRole('tab')).toHaveText(['全部', '保固維修', '住戶活動', '工程進度'])
  await scrollToEnd(page)
  await expect(currentPage(page).locator('.notice-row')).toHaveCount(13)
  await button(page, '週年保固健檢').click()
  await expect(button(page, '附檔1')).toBeVisible()
  await goBack(page)
  await expect(dots(page)).toHaveCount(1)
  await goBack(page)
  await expect(button(page, '建設公告')).toHaveText('1')
  // Passes the real answer on with each count replaced by 3. The tile stood at 1 before, so a 3
  // can only come from a fresh request after the return to the app.
  await page.route('**/User/GetActionByCom*', async (route) => {
    const response = await route.fetch()
    const body = (await response.text()).replaceAll(/"announcement_new_count":\d+/g, '"announcement_new_count":3')
    await route.fulfill({ response, body })
  })
  await returnToApp(page)
  await expect(button(page, '建設公告')).toHaveText('3')

  await button(page, '會員專區').click()
  await expect(page.getByText('是否同意第三方【禾森建設】')).toBeVisible()
  // The service must not be loaded, not even out of sight, before the resident has agreed.
  await expect(page.locator('iframe')).toHaveCount(0)
  await settled(page)
  await button(page, '同意').click()
  await expect(page.locator('iframe')).toHaveAttribute('src', /services\/5\?ComId=21090302/)
  await expect(currentPage(page).locator('h1')).toHaveText('建設專區')
  await expect(page.locator('iframe')).toBeVisible()
})

test('a failed tab offers a retry, and read-all clears the dots', async ({ page }) => {
  // The pattern names one type, so the tab shown first loads normally and the failure waits behind
  // 住戶活動.
  await refuseOnce(page, '**/GetConstructionAnnouncementListByUser?*AnnTypeId=2*')
  await startAs(page, 'yijun', '/#/constructionAnnouncement/announcementList/21090302')
  await page.getByRole('tab', { name: '住戶活動' }).click()
  await button(page, '再試一次').click()
  await expect(dots(page)).toHaveCount(1)
  await button(page, '全部已讀').click()
  await answer(page, '確定')
  await expect(button(page, '全部已讀')).toBeDisabled()
  await expect(button(page, '親子植樹日報名')).toBeVisible()
  await expect(dots(page)).toHaveCount(0)
})

test('an outage offers a retry, and does not declare an announcement deleted', async ({ page }) => {
  // Aborts the first request only. A broken connection says nothing about the announcement, so a
  // retry is expected and not a deletion message.
  await page.route('**/GetConstructionAnnouncementDataByApp*', (route) => route.abort(), { times: 1 })
  await startAs(page, 'yijun', '/#/constructionAnnouncement/announcementDetail/7101')
  await button(page, '再試一次').click()
  await expect(button(page, '附檔1')).toBeVisible()
})

test('an attachment is refused after an hour, when its link has expired', async ({ page }) => {
  await startAs(page, 'yijun', '/#/constructionAnnouncement/announcementDetail/7101')
  await expect(button(page, '附檔1')).toBeVisible()
  // Set after the page has loaded, so the link dates from the real time and is now 61 minutes old,
  // just past the hour. Setting it earlier would give page and link the same clock.
  await page.clock.setFixedTime(Date.now() + 61 * 60_000)
  await button(page, '附檔1').click()
  await expect(page.getByText('檔案存取已超過時間')).toBeVisible()
})

test('an attachment opens, or asks for an app if the phone has none for it', async ({ page }) => {
  await startAs(page, 'yijun', '/#/constructionAnnouncement/announcementDetail/7101')
  // The attachment opens in a page of its own, so the wait for it has to begin before the click.
  const [opened] = await Promise.all([page.context().waitForEvent('page'), button(page, '附檔1').click()])
  await opened.close()
  await act(page, 'toggleDocumentViewer')
  await button(page, '附檔1').click()
  await expect(page.getByText('請安裝相關應用程式')).toBeVisible()
})

test('checking in at the club adds its community', async ({ page }) => {
  await startAs(page, 'xiulan')
  await button(page, '會館報到').click()
  // Submitted empty, the form only marks the field. The two recorded check-ins at the end are
  // V0041 and V0301, so this click sent none.
  await button(page, '申請').click()
  await expect(page.getByLabel('會員編號')).toHaveAttribute('aria-invalid', 'true')
  await page.getByLabel('會員編號').fill('V0041')
  await button(page, '申請').click()
  await expect(page.locator('dialog[open]')).toContainText('系統查無您的住戶資料')
  await answer(page, '確定')
  // The surrounding spaces are deliberate: a number pasted with them must still be accepted.
  await page.getByLabel('會員編號').fill(' V0301 ')
  await button(page, '申請').click()
  await expect(page.getByText('您的房號 樂活館 301 房')).toBeVisible()
  expect(await calls(page, '/v4/Construction/12/CheckIn')).toHaveLength(2)
  await button(page, '立即前往聚樂部').click()
  await expect(button(page, '會館報到')).toBeVisible()
  await settled(page)
  await button(page, '切換社區').click()
  // The lookahead passes over names in which Velmoor is followed by a hyphen, so a longer name of
  // that kind can't stand in for the new community.
  await expect(page.getByRole('dialog').getByRole('button', { name: /Velmoor(?!-)/ })).toBeVisible()
})

test('a check-in without a response, or done before, adds its community too', async ({ page }) => {
  const communities = () => calls(page, '/CommunityMain/GetCommunityInfo')
  await startAs(page, 'xiulan', '/#/constructionCheckIn')
  // The host registers the member but the answer is lost, which is why the second attempt reports
  // an existing membership.
  await loseResponse(page, '/CheckIn')
  await page.getByLabel('會員編號').fill('V0301')
  await button(page, '申請').click()
  await expect(page.locator('dialog[open]')).toContainText('註冊可能已經成功')
  await answer(page, '確定')
  await button(page, '申請').click()
  await expect(page.locator('dialog[open]')).toContainText('您已開通過Velmoor會員權限')
  await answer(page, '確定')
  // Counted just before closing, so that the rise shows the communities being read again because
  // the page was closed.
  const before = (await communities()).length
  await button(page, '關閉').click()
  await expect.poll(async () => (await communities()).length).toBeGreaterThan(before)
})

test('a tile shows its name when its picture fails to load', async ({ page }) => {
  await page.route('**/builderTiles/repair.png', (route) => route.abort())
  await startAs(page, 'yijun', '/?prepare=selectBuilderCommunity#/constructionArea')
  await expect(button(page, '線上報修')).toHaveText('線上報修')
  // A tile whose picture does load serves as the control: the text above is not simply what every
  // tile shows.
  await expect(button(page, '個人通知').getByRole('img')).toBeVisible()
})
