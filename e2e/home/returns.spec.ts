/*
 * Checks what the app shows when it comes back: from the background, from another tab, from an
 * outage or after a restart. Most tests block the pushes, then change something on the host and
 * let the app return, so that the news has to come from a new request. Others hold, abort or leave
 * unanswered the request for the phone's communities, and check that not knowing the homes is
 * never presented as having none. Routes and waits are set up before the step that triggers the
 * request, since one that is already under way would be missed.
 */
import { expect, type Page, type Route } from '@playwright/test'
import {
  act,
  button,
  currentPage,
  inApp,
  refuse,
  returnToApp,
  setFault,
  settled,
  startAs,
  startWithPushes,
  tab,
} from '../app.ts'
import { fill, press } from '../member/steps.ts'
import { test } from '../test.ts'

/**
 * The star at the end also covers a query string.
 */
const communityList = '**/Community/GetUserCommunityList*'

/** As in the background, where no push reaches the app. */
const withoutPushes = (page: Page) => page.route('**/sandbox/pushes*', (route) => route.abort())

test('an alarm raised in the background shows on the home page, where no ad covers it', async ({ page }) => {
  await withoutPushes(page)
  await startAs(page, 'yijun')
  await expect(button(page, '毛孩專區')).toBeAttached()
  await act(page, 'raiseCommunityAlert', { level: '4' })
  await returnToApp(page)
  const alarm = button(page, /B2 停車場.*L4/)
  await expect(alarm).toContainText('現在')
  // Time stands still two minutes ahead, which the age on the card has to follow: from now to two
  // minutes ago.
  await page.clock.setFixedTime(Date.now() + 2 * 60_000)
  await expect(alarm).toContainText('2分鐘前')

  await page.goto('/sandbox/')
  await page.evaluate(() => localStorage.setItem('adModalStatus', '{}'))
  await page.route('**/HotUnfinished', async (route) => {
    // Delays the alarm's answer by two seconds, which gives the ad every chance to come first.
    await new Promise((resolve) => setTimeout(resolve, 2000))
    await route.continue()
  })
  await page.goto('/')
  const ad = page.getByText('下次再說')
  // Waits for whichever comes first. An ad that shows up fails the check at the end, even if it
  // won the race.
  await expect(alarm.or(ad)).toBeVisible()
  await page.waitForTimeout(1000)
  await expect(ad).toHaveCount(0)
})

test('an alarm raised while another tab was open shows on the way back to the home page', async ({ page }) => {
  await withoutPushes(page)
  await startAs(page, 'yijun')
  await expect(button(page, '毛孩專區')).toBeAttached()
  await tab(page, '個人').click()
  // The change of tab has to be over before the alarm is raised, or the home page might still be
  // the one that notices it.
  await settled(page)
  await act(page, 'raiseCommunityAlert', { level: '4' })
  await tab(page, '首頁').click()
  await expect(button(page, /B2 停車場.*L4/)).toBeVisible()
})

test('an alarm shows although the first request fails, and outlives a restart without the hosts', async ({ page }) => {
  await withoutPushes(page)
  await act(page, 'raiseCommunityAlert', { level: '4' })
  // Fails the first request and lets the later ones through, so the alarm has to come from a
  // retry.
  await page.route('**/HotUnfinished', (route) => route.abort(), { times: 1 })
  await startAs(page, 'yijun')
  const alarm = button(page, /B2 停車場.*L4/)
  await expect(alarm).toBeVisible()
  await setFault(page, '*', 'error')
  await page.reload()
  // This message shows that the refresh has failed, so the alarm seen next comes from what the
  // phone had kept.
  await expect(page.getByText('目前無法更新')).toBeVisible()
  await expect(alarm).toBeVisible()
})

test('an alarm shows on the return to a phone that could not load its communities', async ({ page }) => {
  await withoutPushes(page)
  const list = '/Community/GetUserCommunityList'
  // The wait is started together with the app, as the response could otherwise arrive before
  // anyone listens for it.
  await Promise.all([page.waitForResponse(`**${list}*`), startAs(page, 'yijun')])
  await expect(button(page, /件包裹/)).toBeVisible()
  await act(page, 'raiseCommunityAlert', { level: '4' })
  await refuse(page, list)
  // Takes away the stored list. Together with the refusal, the phone has neither a copy nor an
  // answer about its communities.
  await page.evaluate(() => localStorage.removeItem('comInfo'))
  await Promise.all([page.waitForResponse(`**${list}*`), page.reload()])
  await expect(page.getByRole('heading', { name: '目前無法確認您的社區' })).toBeVisible()
  await page.unroute(`**${list}*`)
  await page.waitForTimeout(1000) // the app notices returns from a moment after its start
  await returnToApp(page)
  await expect(button(page, /B2 停車場.*L4/)).toBeVisible({ timeout: 5000 }) // before it would ask by itself
})

test('an alarm stays on the home page while the host cannot say which homes the phone has', async ({ page }) => {
  await page.route(communityList, (route) => route.abort())
  await startAs(page, 'yijun', '/sandbox/')
  await page.evaluate(() => localStorage.removeItem('comInfo'))
  // The alarm must not be raised before the app has been in touch with the push channel.
  await Promise.all([page.waitForResponse('**/sandbox/pushes?*'), page.goto('/')])
  await expect(page.getByRole('heading', { name: '目前無法確認您的社區' })).toBeVisible()
  await act(page, 'raiseCommunityAlert', { level: '4' })
  await expect(button(page, /B2 停車場.*L4/)).toBeVisible()
})

test('a new phone whose host fails is not told that it has no community', async ({ page }) => {
  await page.route('**/Community/GetUserCommunityList*', (route) => route.abort())
  await startAs(page, 'yijun')
  await page.evaluate(() => localStorage.removeItem('comInfo'))
  await page.reload()
  for (const name of ['首頁', '社區', '個人']) {
    await tab(page, name).click()
    // The previous page may still be the current one right after the tap, so the tab is checked
    // before the texts are read.
    await expect(tab(page, name)).toHaveAttribute('aria-current', 'page')
    await settled(page)
    await expect(currentPage(page).getByText('目前無法確認您的社區')).toBeVisible()
    await expect(currentPage(page).getByText('尚未開通社區')).toHaveCount(0)
  }
  await page.unroute('**/Community/GetUserCommunityList*')
  // One retry has to repair the other pages too: the loop below visits two tabs and presses
  // nothing more.
  await currentPage(page).getByRole('button', { name: '再試一次' }).click()
  for (const name of ['個人', '首頁']) {
    await tab(page, name).click()
    await expect(
      currentPage(page)
        .getByText(/晴川苑/)
        .first(),
    ).toBeVisible()
  }
})

/** A phone with homes that has lost its list of them. Resolves when the host has been asked for a new one. */
async function restartWithoutList(page: Page) {
  // The list is removed on the sandbox page, where the app isn't running and can't write it back.
  await startAs(page, 'yijun', '/sandbox/')
  await page.evaluate(() => localStorage.removeItem('comInfo'))
  // Waits for the request and not for a response, because callers hold or abort it and a response
  // may never come.
  await Promise.all([page.waitForRequest(communityList), page.goto('/')])
}

test('while the host has yet to answer, a phone is not told that it has no community', async ({ page }) => {
  const held: Route[] = []
  // Collects the requests without answering them, so the test decides when and how they end.
  await page.route(communityList, (route) => void held.push(route))
  await restartWithoutList(page)
  for (const name of ['個人', '社區', '首頁']) {
    await tab(page, name).click()
    await expect(
      currentPage(page)
        .getByText(/正在確認您的社區|載入中/)
        .first(),
    ).toBeVisible()
    await expect(currentPage(page).getByText('尚未開通社區')).toHaveCount(0)
  }
  // Emptying the array as the requests are aborted lets the count below start from zero.
  await Promise.all(held.splice(0).map((route) => route.abort()))

  await currentPage(page).getByRole('button', { name: '再試一次' }).click()
  await expect(button(page, '載入中')).toHaveAttribute('aria-busy', 'true')
  // Exactly one new request comes from the retry, and it is the one that is let through.
  await expect.poll(() => held.length).toBe(1)
  await held[0]?.continue()
  await expect(page.getByRole('heading', { name: '晴川苑' })).toBeVisible()
})

test('a visitor is invited to activate a home at once, though the host does not answer', async ({ page }) => {
  // The request is left pending, so the invitation can't depend on an answer or on an error.
  await page.route(communityList, () => undefined)
  // Runs once as a fresh start and once as a reload, where the app may find things it has stored.
  for (const start of [() => startAs(page, 'visitor'), () => page.reload()]) {
    await Promise.all([page.waitForRequest(communityList), start()])
    await expect(page.getByRole('heading', { name: '尚未開通社區' })).toBeVisible()
    await tab(page, '社區').click()
    // The short limit is the point here: the invitation has to come at once, not after the request
    // has been given up.
    await expect(currentPage(page).getByRole('button', { name: '前往開通' })).toBeVisible({ timeout: 2000 })
    await settled(page)
  }
})

test('a first home that was activated during an outage is not missing after a restart', async ({ page }) => {
  await page.route(communityList, (route) => route.abort())
  await startAs(page, 'visitor', '/#/barcode/serialOpenTablet')
  await fill(page, '戶別開通序號', '2468')
  await press(page, '開通')
  await expect(page.getByText('您已成功開通:【6 樓之 1】')).toBeVisible()
  await page.unroute(communityList)
  // From now on the host is silent instead of failing, which keeps the app in the state where it
  // is still asking.
  await page.route(communityList, () => undefined)
  await page.goto('/sandbox/')
  await Promise.all([page.waitForRequest(communityList), page.goto('/')])
  // The phone has no list yet, but it must remember that a home was activated and say that it is
  // checking.
  await expect(page.getByRole('heading', { name: '正在確認您的社區' })).toBeVisible()
  await expect(page.getByText('尚未開通社區')).toHaveCount(0)
})

test('homes that the phone cannot read do not keep their resident from inviting the family', async ({ page }) => {
  await page.route(communityList, (route) => route.abort())
  await restartWithoutList(page)
  await settled(page)
  await inApp(page, async () => (await import('@/shell/router/views')).openPage('barcode'))
  const failure = page.getByRole('dialog').filter({ hasText: '發生了些錯誤' })
  // Presses a button that needs the homes and dismisses the error this leads to, which leaves the
  // page ready for another try.
  const ask = async (name: string) => {
    await button(page, name).click()
    await failure.getByRole('button', { name: '取消' }).click()
  }
  await ask('邀請家庭成員')
  await page.getByRole('tab', { name: '同戶開通掃描' }).click()
  await ask('掃描開通')
  await page.unroute(communityList)
  // The same button works as soon as the host answers again, without a restart in between.
  await button(page, '掃描開通').click()
  await expect(page.getByRole('dialog').getByRole('button', { name: '立即掃描開通' })).toBeVisible()
})

test('an alarm whose push comes before the host knows of it stays until the host tells more', async ({ page }) => {
  await startWithPushes(page, 'yijun')
  await expect(button(page, /件包裹/)).toBeVisible()
  // A successful answer that says there is no alarm. It is given once, as if the host were behind
  // its own push.
  const none = { json: { Status: 1, Data: { PrivateBAAlert: null, PublicBAAlert: null } } }
  await page.route('**/HotUnfinished', (route) => route.fulfill(none), { times: 1 })
  await act(page, 'raiseHouseholdAlarm', { household: '1203', sensor: 'gas' })
  await expect(button(page, /L4.*瓦斯濃度過高，請注意/)).toBeVisible()
  // The place and the sensor's state come with a later answer; the first text alone would not
  // prove that one arrived.
  await expect(button(page, /12 樓之 3.*廚房瓦斯偵測-異常/)).toBeVisible()
  // The fuller alarm has to replace the one from the push, not stand beside it.
  await expect(page.locator('.alarm-card')).toHaveCount(1)
})

test('counts are read again on return from the background, and when the network returns', async ({ page, context }) => {
  await withoutPushes(page)
  await startAs(page, 'zhiming')
  // The two ways back: from the background, and through a loss of the network that ends at once.
  const waysBack = [() => returnToApp(page), () => context.setOffline(true).then(() => context.setOffline(false))]
  const tile = button(page, /件包裹/)
  await expect(tile).toContainText('1')
  await page.waitForTimeout(1000) // the app notices returns from a moment after its start
  for (const [index, comeBack] of waysBack.entries()) {
    await act(page, 'deliverParcel', { household: '601' })
    await comeBack()
    // The tile starts at 1 and one parcel comes per round, so 2 is expected for the first way back
    // and 3 for the second.
    await expect(tile).toContainText(`${index + 2}`)
  }

  await tab(page, '社區').click()
  const tool = currentPage(page).getByRole('button', { name: '我的包裹' })
  await expect(tool).toContainText('3')
  await settled(page)
  for (const [index, comeBack] of waysBack.entries()) {
    await act(page, 'deliverParcel', { household: '601' })
    await comeBack()
    // The community tab goes on from 3, which makes it 4 and then 5.
    await expect(tool).toContainText(`${index + 4}`)
  }

  await tool.click()
  const unclaimed = page.getByRole('tab', { name: '未領取' })
  await expect(unclaimed).toContainText('5')
  await act(page, 'deliverParcel', { household: '601' })
  await returnToApp(page)
  // The parcel page opens with those five and has to reach 6 on a return while it is open itself.
  await expect(unclaimed).toContainText('6')
})

// One test is made per entry. An entry names the page to wait on, the action that brings something
// new, the inputs for it and the text to look for.
for (const { address, action, inputs, news } of [
  { address: '/feedback/feedbackList/18030501', action: 'answerFeedback', inputs: {}, news: '最新回覆' },
  { address: '/collectionPayment/1', action: 'depositItem', inputs: { household: '1203' }, news: '一袋地瓜' },
  {
    address: '/announcement/announcementList/18030501',
    action: 'postAnnouncement',
    inputs: { household: '1203' },
    news: '今晚八點大廳燈具檢修',
  },
])
  test(`what has come in the background shows on the return: ${action}`, async ({ page }) => {
    await withoutPushes(page)
    await startAs(page, 'yijun', `/#${address}`)
    await page.waitForTimeout(1500)
    await expect(
      currentPage(page)
        .getByText(/\d+\/\d+\/\d+/)
        .first(),
    ).toBeVisible() // the list has come
    const shown = currentPage(page).getByText(news)
    // Counting doesn't wait, so the list must be there first. The text may already occur on the
    // page, which is why one more than before is expected and not just its presence.
    const before = await shown.count()
    await act(page, action, inputs)
    await returnToApp(page)
    await expect(shown).toHaveCount(before + 1)
  })
