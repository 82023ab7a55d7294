/*
 * Exercises the community's announcements, rules, feedback and votes in a browser, with emphasis
 * on what the lists show after something was read, sent, deleted or refused. Scenarios set up
 * their failures first, then open a page with startAs and act on it as a resident would. Unread
 * dots and recorded calls are the two main measures: dots tell what the resident sees, calls tell
 * whether the app asked the host for it. Held requests fix the order in which answers arrive, so
 * that states which normally pass quickly can be checked.
 */
import { expect, type Page } from '@playwright/test'
import {
  act,
  calls,
  currentPage,
  forgetCalls,
  goBack,
  loseResponse,
  refuse,
  refuseOnce,
  settled,
  startAs,
} from '../app.ts'
import { button } from './hubSteps.ts'
import { holdRequests } from '../payments/steps.ts'
import { test } from '../test.ts'
import { swipe } from '../ui/touch.ts'
import { answer, dots, scrollToEnd } from './noticeSteps.ts'

const announcements = '/#/announcement/announcementList/18030501'

test('announcements page to their end, and reading clears the dots', async ({ page }) => {
  await startAs(page, 'yijun', announcements)
  await expect(dots(page)).toHaveCount(3)
  await page.getByRole('tab', { name: '一般公告' }).click()
  await scrollToEnd(page)
  await expect(page.getByRole('tabpanel').locator('.notice-row')).toHaveCount(16)
  await button(page, '選擇公告類型').click()
  await button(page, '社區活動').click()
  await expect(page.getByText('目前尚無公告')).toBeVisible()

  await page.getByRole('tab', { name: '全部' }).click()
  await button(page, '本週六清洗水塔').click()
  await button(page, '放大瀏覽 照片2').click()
  await expect(page.getByRole('dialog')).toContainText('2 / 2')
  await page.getByRole('dialog').getByRole('button', { name: '關閉' }).click()
  // Counted before going back, so that the same number afterwards shows that the dots fell from 3
  // to 2 without another request for the list.
  const listRequests = (await calls(page, '/v3.24/Announcement/Community/List')).length
  await goBack(page)
  await expect(dots(page)).toHaveCount(2)
  expect(await calls(page, '/v3.24/Announcement/Community/List')).toHaveLength(listRequests)

  await button(page, '全部已讀').click()
  await answer(page, '確定')
  await expect(button(page, '查看所有官方公告')).toBeVisible()
  await expect(button(page, '管理委員會會議紀錄')).toBeVisible()
  await expect(dots(page)).toHaveCount(0)
  await expect(button(page, '全部已讀')).toBeDisabled()
})

test('failed types and a failed page offer a retry, and no rows are skipped', async ({ page }) => {
  // Aborted for the whole test, unlike the two refusals below: the list has to work without its
  // badge.
  await page.route('**/Community/Badge?*', (route) => route.abort())
  await refuseOnce(page, '**/CustomType/List?*')
  // Offset=10 picks out the second page, so the first ten rows still load and the retry appears at
  // the end of the list.
  await refuseOnce(page, '**/Announcement/Community/List?*Offset=10*')
  await startAs(page, 'yijun', announcements)
  await button(page, '再試一次').click()
  await currentPage(page).locator('.notice-row').nth(10).scrollIntoViewIfNeeded()
  await currentPage(page)
    .locator('.page-content')
    .evaluate((list) => list.scrollTo(0, list.scrollHeight))
  await button(page, '再試一次').click()
  await scrollToEnd(page)
  // The full 25 prove that the retry asked for the refused page again. Going on from the next
  // offset would leave a gap of rows.
  await expect(currentPage(page).locator('.paged-list .stack .notice-row')).toHaveCount(25)
})

test('offline, a further page and a pull keep the rows and send nothing', async ({ page, context }) => {
  // After the swipe, which takes a DevTools session, the browser would report being online again.
  await page.addInitScript(() => addEventListener('online', (event) => event.stopImmediatePropagation()))
  await startAs(page, 'yijun', announcements)
  await expect(dots(page)).toHaveCount(3)
  await page.locator('#service-screen').waitFor({ state: 'attached' })
  // Whatever is still loading would be cut off by going offline, and its failure would mix with
  // the ones under test.
  await settled(page)
  await context.setOffline(true)
  await expect(page.locator('.top-tip.offline')).toBeVisible()
  const requests: string[] = []
  // Attached after the first load, so it records only what is sent from here on. The event also
  // fires for requests that then fail, so an empty array means that none was even tried.
  page.on('request', (request) => request.url().includes('/Announcement/') && requests.push(request.url()))
  const scroller = currentPage(page).locator('.page-content')
  const retryLines = page.getByRole('tabpanel').getByRole('alert')
  await scroller.evaluate((list) => list.scrollTo(0, list.scrollHeight))
  // An array demands exactly as many elements as it has entries: one line after the further page
  // fails, two once the pull has failed as well.
  await expect(retryLines).toHaveText([/網路狀態異常/])

  // The pull has to start from the top of the list. The swipe then moves 300 pixels down, from y
  // 250 to y 550.
  await scroller.evaluate((list) => list.scrollTo(0, 0))
  await swipe(page, [195, 250], [195, 550])
  await expect(retryLines).toHaveText([/網路狀態異常/, /網路狀態異常/])
  await expect(dots(page)).toHaveCount(3)
  expect(requests).toEqual([])
})

test("links without a scheme never lead to the app's own origin", async ({ page }) => {
  // The low viewport keeps the 注意事項 heading below the fold at first. On a taller one the check
  // that it is out of view could fail before the link is used.
  await page.setViewportSize({ width: 390, height: 400 })
  await startAs(page, 'yijun', '/#/announcement/announcementDetail/4703/21090302')
  const link = (name: string) => currentPage(page).getByRole('link', { name })
  await expect(link('瓦斯公司網站')).toHaveAttribute('href', 'https://www.gas.example/check')
  await expect(currentPage(page).getByText('紙本申請單')).not.toHaveAttribute('href')
  const notes = currentPage(page).getByRole('heading', { name: '注意事項' })
  await expect(notes).not.toBeInViewport()
  // click() would scroll the link into view by itself. A dispatched event moves nothing, so the
  // heading can only come into view through the app.
  await link('注意事項').dispatchEvent('click')
  await expect(notes).toBeInViewport()
  await expect(page.locator('dialog[open]')).toHaveCount(0)
})

test("an announcement's links open outside or inside the app, and a deleted one leads back", async ({ page }) => {
  await startAs(page, 'yijun', announcements)
  // The wait starts before the click because the empty state may be gone by the time the status
  // message has been checked. While no such element exists the expression is undefined, and the
  // polling goes on.
  const isTold = page.waitForFunction(() => document.querySelector('.empty-state')?.textContent.includes('已刪除')) // briefly
  await button(page, '失物招領').click()
  await expect(page.getByRole('status').getByText('此篇公告已刪除')).toBeVisible()
  await isTold
  await expect(button(page, '本週六清洗水塔')).toBeVisible()
  const outage = { status: 500, json: { Status: 0, Data: null, ErrorMessage: { Code: 500000 } } } // not a deletion
  // Answers one request only, so the retry gets past it to the announcement itself.
  await page.route('**/Announcement/Detail?*', (route) => route.fulfill(outage), { times: 1 })
  await button(page, '本週六清洗水塔').click()
  await button(page, '再試一次').click()
  await page.getByText('儲水須知').click()
  await expect(page.getByText('即將離開DovrinApp')).toBeVisible()
  // Cancelling stays on the announcement, which the next link needs.
  await answer(page, '取消')
  await page.getByText('社區行事曆').click()
  await expect(page.getByRole('heading', { name: /行事曆|選擇社區/ }).first()).toBeVisible()
})

test("an announcement's coded link works by keyboard, and its wide table scrolls", async ({ page }) => {
  await startAs(page, 'yijun', announcements)
  await button(page, '消防設備年度檢測').click()
  await settled(page)
  const lastCell = page.getByText('請清空陽台')
  // Wheel events go to whatever is under the mouse, so the pointer has to be over the table before
  // it can scroll sideways.
  await page.getByRole('cell', { name: 'B 棟' }).hover()
  await page.mouse.wheel(600, 0)
  await expect(lastCell).toBeInViewport({ ratio: 0.9 })
  await goBack(page)

  await button(page, '本週六清洗水塔').click()
  await settled(page)
  // Pressing Enter on the focused link takes the keyboard path, which a click handler bound to the
  // pointer alone would miss.
  await page.getByRole('link', { name: '社區行事曆' }).press('Enter')
  await expect(page.getByRole('heading', { name: /行事曆|選擇社區/ }).first()).toBeVisible()
})

test("attachments without an address don't hide the others", async ({ page }) => {
  // Gives four attachments: types 1 and 2, each once with a null address and once with a usable
  // one. One picture and one file are expected to remain, and the file is numbered 附檔1, so the
  // entry without an address takes up no number.
  const AttachedFile = [1, 2].flatMap((Type) => [null, '/favicon.svg'].map((Url) => ({ Type, Url })))
  await page.route('**/Announcement/Detail?*', (route) =>
    route.fulfill({ json: { Status: 1, Data: { Title: '停水通知', AttachedFile } } }),
  )
  await startAs(page, 'yijun', '/#/announcement/announcementDetail/4601')
  await expect(button(page, '放大瀏覽')).toHaveCount(1)
  await expect(button(page, '附檔')).toHaveText(['附檔1'])
})

test("a push for another community opens its announcement, and the list stays this community's", async ({ page }) => {
  const portal = page.locator('.global-portal').getByRole('button').first()
  await startAs(page, 'yijun', announcements)
  await button(page, '選擇公告類型').click()
  // Hidden while the type picker is open. Being visible again further down shows that following
  // the push has closed the picker.
  await expect(portal).toBeHidden()
  await act(page, 'postAnnouncement', { household: '307', title: '大廳燈具檢修' })
  await page.getByText('大廳燈具檢修').click()
  await expect(page.getByText('造成不便，敬請見諒')).toBeVisible()
  await expect(portal).toBeVisible()
  await goBack(page)
  await expect(button(page, '本週六清洗水塔')).toBeVisible()
  await expect(button(page, '大廳燈具檢修')).toHaveCount(0)
})

test('a rule that is read from its push loses its dot', async ({ page }) => {
  await startAs(page, 'yijun', '/#/rules/rulesList/18030501')
  await expect(dots(page)).toHaveCount(2)
  await act(page, 'reviseRule')
  // The first request came from opening the page, the second follows the revision. Waiting for it
  // lets the list take in the change before the push is tapped.
  await expect.poll(() => calls(page, '/Statute/GetList')).toHaveLength(2)
  await page.getByText('管理費收繳辦法已修訂').click()
  await expect(button(page, '管理費收繳辦法.pdf')).toBeVisible()
  await goBack(page)
  await button(page, '社區規約').click()
  await expect(button(page, '管理費收繳辦法')).toBeVisible()
  await expect(button(page, '管理費收繳辦法').getByRole('img')).toHaveCount(0)
})

test("a link that names no community doesn't put a failure down to a community that was left", async ({ page }) => {
  // Only the announcement's id is given, whereas a path such as announcementDetail/4703/21090302
  // names the community too. The deletion message has to appear without that second id.
  await startAs(page, 'yijun', '/#/announcement/announcementDetail/4606')
  await expect(page.getByRole('status').getByText('此篇公告已刪除')).toBeVisible()

  await refuseOnce(page, '**/Feedback/Detail?*')
  await startAs(page, 'yijun', '/#/feedback/feedbackDetail/3302')
  await button(page, '再試一次').click()
  await expect(page.getByText('燈管已經換好了')).toBeVisible()
})

test('a failed feedback list and a failed case offer a retry', async ({ page }) => {
  await refuseOnce(page, '**/Feedback/List?*')
  // Keeps refusing until unroute is called with the same pattern, so the case fails for as long as
  // the test needs it to. refuseOnce above lets the second list request through.
  await refuse(page, '**/Feedback/Detail?*')
  await startAs(page, 'yijun', '/#/feedback/feedbackList/18030501')
  await button(page, '再試一次').click()
  await button(page, '三樓韻律教室').click()
  await expect(button(page, '再試一次')).toBeVisible()
  await page.unroute('**/Feedback/Detail?*')
  await button(page, '再試一次').click()
  await expect(page.getByText('燈管已經換好了')).toBeVisible()
})

test('reading a rule clears its dot and that of its type; a refused read-all clears nothing', async ({ page }) => {
  await refuseOnce(page, '**/Statute/GetList?*')
  await startAs(page, 'yijun', '/#/rules/rulesList/18030501')
  await button(page, '再試一次').click()
  await button(page, '社區規約').click()
  await expect(dots(page)).toHaveCount(3)
  await button(page, '晴川苑住戶規約').click()
  // Both waits start together, since the request could be over before a later wait began. It is
  // listened for on the context because the PDF may be requested by another page than this one.
  const [file] = await Promise.all([
    page.context().waitForEvent('request', (request) => request.url().endsWith('.pdf')),
    button(page, '規約修訂對照表.pdf').click(),
  ])
  expect(decodeURI(file.url())).toContain('規約修訂對照表')
  await goBack(page)
  // Two of the three dots are gone after reading a single rule: its own and that of its type.
  await expect(dots(page)).toHaveCount(1)

  // Drops the earlier list requests, so the last check of this test counts only those made from
  // the read-all onwards.
  await forgetCalls(page)
  await refuseOnce(page, '**/Statute/ReadAll')
  await button(page, '全部已讀').click()
  await answer(page, '確定')
  // Declines the dialog that follows the refusal. The dot that was left must still be there, as
  // nothing was marked on the host.
  await answer(page, '取消')
  await expect(dots(page)).toHaveCount(1)
  await button(page, '全部已讀').click()
  await answer(page, '確定')
  await expect(dots(page)).toHaveCount(0)
  expect(await calls(page, '/Statute/GetList')).not.toHaveLength(0) // again after the refusal
})

test('a deleted rule says so, offers no second try, and leads back', async ({ page }) => {
  await startAs(page, 'yijun', '/#/rules/rulesList/18030501')
  await button(page, '停車與裝修').click()
  // Holds the answer back until the page change has settled, so the deletion is learnt on the open
  // page and not during the transition.
  const { release } = await holdRequests(page, '**/Statute/GetInfo?*')
  await button(page, '舊版').click()
  await settled(page)
  release()
  await expect(page.getByText('此則規約辦法已被刪除')).toBeVisible()
  expect(await button(page, '再試一次').count()).toBe(0)
  await expect(button(page, '停車與裝修')).toBeVisible()
})

/**
 * Adds a photo to the open feedback form and returns once its preview is there, so callers can
 * submit straight away. The screenshot serves as a real PNG, which spares a fixture on disk. The
 * wait for the file chooser must begin before the choice is made, or its event could be missed.
 */
async function attachPhoto(page: Page) {
  await button(page, '新增照片').click()
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), answer(page, '選擇照片')])
  await chooser.setFiles({ name: 'lobby.png', mimeType: 'image/png', buffer: await page.screenshot() })
  await expect(button(page, '照片1').first()).toBeVisible()
}

test('feedback with a photo is thanked for only once the host has taken it', async ({ page }) => {
  await startAs(page, 'yijun', '/#/feedback/feedbackList/21090302')
  await button(page, '留下第一筆意見').click()
  await button(page, '提交').click()
  await expect(page.getByRole('combobox')).toHaveAttribute('aria-invalid', 'true')
  await page.getByRole('combobox').click()
  await page.getByRole('radio', { name: '其他' }).check()
  await answer(page, '完成')
  // The tags are typed as plain text and expected literally in the list row later, so the row must
  // not render them as markup.
  await page.getByLabel('描述').fill('<b>大廳</b>的燈不亮')
  await attachPhoto(page)

  // The first round refuses the upload, the second lets it pass and refuses the creation. Both
  // must end in the same failure message with the form still fit to submit, and only the
  // submission after the loop is thanked for.
  for (const request of ['UploadFile', 'Create']) {
    await refuseOnce(page, `**/Feedback/${request}`)
    await button(page, '提交').click()
    await expect(page.locator('dialog[open]')).toContainText('您的建議傳送失敗。')
    await answer(page, '確定')
  }
  await button(page, '提交').click()
  await expect(page.locator('dialog[open]')).toContainText(/管理中心將盡快回覆!\s附檔照片上傳成功。/)
  await answer(page, '確定')

  await expect(currentPage(page).locator('.notice-row')).toHaveText([/<b>大廳<\/b>的燈不亮\s*其他/])
  await button(page, '填寫意見').click()
  // The draft must not survive a successful submission.
  await expect(page.getByLabel('描述')).toHaveValue('')
  await goBack(page)
  await settled(page)
  await button(page, '的燈不亮').click()
  await expect(page.getByText('尚未回覆')).toBeVisible()
  await expect(button(page, '放大瀏覽')).toHaveCount(1)
})

test('a case that was opened without a response is in the list', async ({ page }) => {
  await startAs(page, 'yijun', '/#/feedback/feedbackList/18030501')
  await currentPage(page).locator('.notice-row').first().click()
  await goBack(page)
  await button(page, '填寫意見').click()
  await page.getByRole('combobox').click()
  await page.getByRole('radio', { name: '其他' }).check()
  await answer(page, '完成')
  await page.getByLabel('描述').fill('大廳的燈不亮')
  await attachPhoto(page)
  // The case does reach the host, only its answer is lost. The app can't tell the two apart, so
  // the second submission asks first.
  await loseResponse(page, '/Feedback/Create')
  await button(page, '提交').click()
  await answer(page, '返回')
  await button(page, '提交').click()
  await expect(page.getByText('上一次可能已經成功')).toBeVisible()
  await answer(page, '取消')
  // Still the one upload of the first attempt: the question comes before anything is sent again.
  expect(await calls(page, '/v3.2/Feedback/UploadFile')).toHaveLength(1)
  await goBack(page)
  await expect(button(page, '大廳的燈不亮')).toHaveCount(1)
})

test('whoever writes a case from further down the list sees it, or keeps their place without sending', async ({
  page,
}) => {
  await startAs(page, 'yijun', '/#/feedback/feedbackList/18030501')
  const oldest = button(page, 'B2 的指示燈')
  // Each scroll may load further rows and push the oldest one down, so scrolling and checking
  // repeat together. The 500 ms limit keeps a failed round short.
  await expect(async () => {
    await scrollToEnd(page)
    await expect(oldest).toBeInViewport({ timeout: 500 })
  }).toPass()
  await button(page, '填寫意見').click()
  await goBack(page)
  // Leaving the form without sending keeps the place at the end of the list. After sending, the
  // check at the end expects the new case in view instead.
  await expect(oldest).toBeInViewport()
  await settled(page)
  await button(page, '填寫意見').click()
  await page.getByRole('combobox').click()
  await page.getByRole('radio', { name: '其他' }).check()
  await answer(page, '完成')
  await page.getByLabel('描述').fill('大廳的燈不亮')
  await button(page, '提交').click()
  await answer(page, '確定')
  await expect(button(page, '大廳的燈不亮')).toBeInViewport()
})

test('the description grows downwards only, even with a long URL', async ({ page }) => {
  await startAs(page, 'yijun', '/#/feedback/feedbackAdd/18030501')
  const description = page.getByLabel('描述')
  const empty = await description.boundingBox()
  // 200 letters without a break would widen a field that sizes itself to its content.
  await description.fill(`https://photos.example/${'W'.repeat(200)}`)
  const filled = await description.boundingBox()
  expect(filled?.width).toBe(empty?.width)
  // With no box for the empty field the bound is Infinity and the check fails, instead of
  // comparing two missing values as the width check would.
  expect(filled?.height).toBeGreaterThan(empty?.height ?? Infinity)
})

test("the office's reply shows on the open case, and its push leads nowhere else", async ({ page }) => {
  await startAs(page, 'yijun', '/#/feedback/feedbackList/18030501')
  await currentPage(page).locator('.notice-row').first().click()
  await expect(currentPage(page)).toContainText('尚未回覆')
  await settled(page)
  await act(page, 'answerFeedback', { message: '今天會加裝反光鏡' })
  await expect(currentPage(page)).toContainText('今天會加裝反光鏡')
  await page.getByRole('button', { name: '管理室回覆了您的意見' }).click()
  await expect(currentPage(page)).toContainText('今天會加裝反光鏡')
  // A single step back reaches the list, so tapping the push added no second page for the same
  // case.
  await goBack(page)
  await expect(button(page, '填寫意見')).toBeVisible()
})

test('a community without home repairs neither lists nor offers them', async ({ page }) => {
  await startAs(page, 'guohua', '/#/feedback/feedbackList/16051002')
  await expect(currentPage(page).locator('.notice-row')).toHaveText([/自動門/, /車位/])
  await button(page, '填寫意見').click()
  await page.getByRole('combobox').click()
  await expect(page.locator('dialog[open] label')).toHaveText(['公設問題', '檢舉申訴', 'App問題與建議', '其他'])
})

test('notices and votes are asked for beside what stands above them', async ({ page }) => {
  // With the types held back, the rows must already be there beside the one tab 全部. Asking for the
  // two in turn would leave the page empty here.
  const types = await holdRequests(page, '**/CustomType/List?*')
  await startAs(page, 'yijun', announcements)
  await expect(button(page, '本週六清洗水塔')).toBeVisible()
  await expect(page.getByRole('tab')).toHaveText(['全部'])
  types.release()
  await expect(page.getByRole('tab').last()).toHaveText('官方')

  const buildersTypes = await holdRequests(page, '**/GetConstructionAnnouncementTypeByUser*')
  await startAs(page, 'yijun', '/#/constructionAnnouncement/announcementList/21090302')
  await expect(button(page, '週年保固健檢')).toBeVisible()
  await expect(page.getByRole('tab')).toHaveText(['全部'])
  buildersTypes.release()
  await expect(page.getByRole('tab').last()).toHaveText('工程進度')

  const official = await holdRequests(page, '**/Voting/Official/InProgressV2*')
  const community = page.waitForResponse('**/Voting/Community/InProgressV2*')
  await startAs(page, 'yijun', '/#/vote/voteList')
  // Without this wait, the absence below could be seen simply because the community votes hadn't
  // arrived yet.
  await community
  await expect(page.getByText('我的社區投票')).toHaveCount(0) // or the official ones would push it down
  official.release()
  await expect(page.getByText('我的社區投票')).toBeVisible()
})
