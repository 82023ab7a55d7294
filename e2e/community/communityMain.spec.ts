/*
 * Drives the community page in a browser: its tiles, wishes for tools, switching communities,
 * pushes, and what the page does when communities change or run out. The tests start as a sandbox
 * user, act through the interface or import the app's own modules inside the page, and then check
 * both what is shown and, for navigation, the router's history. Navigations are mostly followed by
 * `settled` before the next one starts, so keep that order when adding steps. Routes that refuse
 * or withhold answers are registered before the action that sends the request.
 */
import { expect, type Page } from '@playwright/test'
import { act, currentPage, inApp, loseResponse, refuse, settled, startAs, startWithPushes, tab } from '../app.ts'
import { fill, press } from '../member/steps.ts'
import { test } from '../test.ts'
import { button, switchTo } from './hubSteps.ts'

/** The pages above the home page. */
const history = (page: Page) =>
  inApp(page, async () =>
    (await import('@/shell/router/views'))
      .routerOf('main')
      .history.slice(1)
      .map((url) => url.split('/')[1]),
  )
/**
 * The name is matched as a substring of the row's text, so it has to fit a single row of the
 * current page. Two matching rows would make the clicks and text checks fail as ambiguous.
 */
const wishRow = (page: Page, name: string) => currentPage(page).getByRole('listitem').filter({ hasText: name })

test('a member sees lit tiles, wishes for a tool, and finds the builder area first in her other community', async ({
  page,
}) => {
  await startAs(page, 'yijun')
  await tab(page, '社區').click()
  // With an array the three texts must appear in this order, but other lit tiles may stand between
  // them.
  await expect(currentPage(page).locator('.window-tile.lit')).toContainText(['公佈欄', '我的包裹', '10+'])
  await button(page, '下一頁').click()
  // The tiles are spread over pages that can be turned, so being attached is not enough here: the
  // check is that turning the page brought the calendar into view.
  await expect(button(page, '行事曆')).toBeInViewport()
  await button(page, '上一頁').click()
  await expect(button(page, '上一頁')).toBeDisabled()

  await expect(wishRow(page, '智慧櫃')).toHaveCount(0) // the community has one
  await switchTo(page, '青禾居')
  const wish = () => wishRow(page, '規約辦法').getByRole('button', { name: '許願開通', exact: true }).click()
  // This wish fails at the host. The count therefore stays at 1 and the button keeps its label, so
  // the same resident can wish again.
  await refuse(page, '**/Hope')
  await wish()
  await expect(wishRow(page, '規約辦法')).toContainText(/1 位住戶已許願開通\s*許願開通/)
  for (const text of ['感謝您的許願', '請稍後再試']) {
    // An array of one pattern demands exactly one open dialog. The apology must therefore follow
    // the thanks once they are closed, not lie open together with them.
    await expect(page.locator('dialog[open]')).toHaveText([new RegExp(text)])
    await page.locator('dialog[open]').getByRole('button').click()
  }
  // The refusal has to go first, or the second wish would meet it as well instead of reaching the
  // host and losing just its answer.
  await page.unroute('**/Hope')
  await loseResponse(page, '/Hope')
  await wish()
  await page.locator('dialog[open]').getByRole('button').click()
  await expect(page.getByText('感謝您的許願')).toHaveCount(0)
  // The wish arrived although its answer was lost, so the count goes from 1 to 2 and the row says
  // that the wish is made.
  await expect(wishRow(page, '規約辦法')).toContainText(/2 位住戶已許願開通\s*已許願/)

  await expect(currentPage(page).locator('.window-tile').first()).toHaveText('建設專區')
  await button(page, '環境資訊').focus()
  await page.keyboard.press('Enter')
  await expect(page.locator('iframe').last().contentFrame().getByText('空氣品質良好')).toBeVisible()
})

test('the toast of a community switch stays clear of the tab bar', async ({ page }) => {
  await startAs(page, 'yijun', '/#/communityMain')
  await expect(button(page, '公佈欄')).toHaveClass(/lit/)
  await switchTo(page, '青禾居')
  // Viewport coordinates grow downwards, so the toast is clear of the tab bar when its bottom edge
  // is a smaller number than the bar's top edge. Both are measured right after the switch, while
  // the toast is still there.
  const toast = await page.getByText('已成功切換至青禾居').evaluate((element) => element.getBoundingClientRect().bottom)
  const tabBar = await tab(page, '社區').evaluate((element) => element.getBoundingClientRect().top)
  expect(toast).toBeLessThan(tabBar)
})

test('a push lights a tile, reading puts it out, and Back still leads home', async ({ page }) => {
  await startAs(page, 'yijun', '/#/communityMain')
  // A plain string must equal the whole text, so a count on the tile would fail this check. The
  // same line after the message is read proves that the count is gone.
  await expect(button(page, '個人通知')).toHaveText('個人通知')
  await expect(button(page, '公佈欄')).toHaveClass(/lit/)
  await settled(page)
  await act(page, 'sendPersonalMessage', { household: '1203' })
  await expect(button(page, '個人通知')).toHaveClass(/lit/)

  // A dispatched click skips the checks for visibility and position, so it also works on a tile
  // that lies on a tile page not turned to.
  await button(page, '個人通知').dispatchEvent('click')
  await expect(currentPage(page).getByText('您的外送到了')).toBeVisible()
  await settled(page)
  await page.goBack()
  await expect(button(page, '個人通知')).toHaveText('個人通知')
  await settled(page)
  await page.goBack()
  await expect(tab(page, '首頁')).toHaveAttribute('aria-current', 'page')
  await expect(currentPage(page)).toBeVisible()
  // The helper drops the first entry, so an empty list means that nothing but the home page is
  // left.
  expect(await history(page)).toEqual([])
})

test('from any other page the community page is entered on top of the home page, and only once', async ({ page }) => {
  // Opens the page through the router module, as code elsewhere in the app could, without touching
  // the tab bar.
  const openMain = () => inApp(page, async () => (await import('@/shell/router/views')).openPage('communityMain'))
  await startAs(page, 'yijun', '/#/orderRecord/orderRecord')
  await expect(button(page, '生活繳費紀錄')).toBeVisible()
  await settled(page)
  await openMain()
  await expect(button(page, '行事曆')).toBeAttached()
  await settled(page)
  // The order records were open before, yet they are not in the history: the community page has
  // taken their place directly above home.
  expect(await history(page)).toEqual(['communityMain'])

  await button(page, '行事曆').dispatchEvent('click')
  await expect(button(page, '下個月')).toBeVisible()
  await settled(page)
  await openMain()
  await expect(button(page, '公佈欄')).toBeVisible()
  // Opening it from the calendar goes back to the entry that exists. A second entry would show as
  // two times communityMain, or as communityMain with the calendar in between.
  expect(await history(page)).toEqual(['communityMain'])
})

test('a removed community closes the page only while it is in front', async ({ page }) => {
  // Takes the selected community out of the store's list and marks the remaining ones as default,
  // so that the app has to select another. The function runs inside the browser and can use
  // nothing from the test's scope; a list that is not loaded counts as empty.
  const removeSelected = () =>
    inApp(page, async () => {
      const store = (await import('@/backend/store/appStore')).useAppStore()
      const rest = store.comInfo?.filter(({ id }) => id !== store.selectedCommunity?.id) ?? []
      store.comInfo = rest.map((entry) => ({ ...entry, default_community: true }))
    })
  await startAs(page, 'yijun', '/#/communityMain')
  await expect(button(page, '公佈欄')).toHaveClass(/lit/)
  await button(page, '切換社區').click() // a sheet that was open once must not be in the way of what replaces it
  await page.getByRole('dialog').getByRole('button', { name: '關閉' }).click()
  await settled(page)
  await inApp(page, async () => (await import('@/shell/router/views')).openPage('orderRecord'))
  await expect(button(page, '生活繳費紀錄')).toBeVisible()
  await settled(page)
  await removeSelected()
  // The community page lies behind the order records and already shows the tile of the other
  // community, while the page in front has stayed open.
  await expect(page.locator('.page-previous').getByText('建設專區')).toBeAttached()
  expect(await history(page)).toEqual(['communityMain', 'orderRecord'])

  await page.goBack()
  await expect(button(page, '建設專區')).toBeVisible()
  await settled(page)
  // The same removal again, but now with the community page in front, which closes it. The history
  // is polled because the page leaves some time after the store has changed.
  await removeSelected()
  await expect.poll(() => history(page)).toEqual([])
})

test('coming back without any community leads home and offers to activate one', async ({ page }) => {
  await startAs(page, 'yijun', '/#/communityMain')
  await expect(button(page, '公佈欄')).toHaveClass(/lit/)
  await settled(page)
  await button(page, '行事曆').dispatchEvent('click')
  await expect(button(page, '下個月')).toBeVisible()
  await settled(page)
  await inApp(page, async () => {
    const store = (await import('@/backend/store/appStore')).useAppStore()
    // Emptying the list while the calendar is in front must take away both the calendar and the
    // community page beneath it.
    store.comInfo = []
  })
  await expect.poll(() => history(page), { timeout: 10_000 }).toEqual([])
  await expect(page.locator('dialog[open]')).toContainText('立即開通社區來啟用吧！')
})

test('without a community the tab explains, and goes on once there is one', async ({ page }) => {
  await startAs(page, 'visitor')
  await tab(page, '社區').click()
  await expect(currentPage(page).getByText(/安 Dovrin用戶/)).toBeVisible()
  await expect(button(page, '我的包裹')).toBeVisible()
  await press(page, '前往開通')
  await press(page, '輸入序號開通')
  await fill(page, '戶別開通序號', 'dovrin88')
  await press(page, '開通')
  await press(page, '確定')
  await expect(page.getByText('您已成功開通')).toBeVisible()
  await settled(page)
  await inApp(page, async () => {
    const router = (await import('@/shell/router/views')).routerOf('main')
    // Leads back to the page for people without a community, which has no use any more. `force`
    // makes the router go to this address whatever its history holds; the app then shows the
    // community page in its place.
    router.back('/communityEmpty', { force: true })
  })
  await expect(currentPage(page).getByText('歡迎回到晴川苑！')).toBeVisible()
  expect(await history(page)).toEqual(['communityMain'])
})

test('a visitor is asked to sign in for a wish and for ordering meals', async ({ page }) => {
  await startWithPushes(page, 'visitor')
  await act(page, 'activateHousehold', { household: '901' })
  await expect(page.getByRole('heading', { name: '青禾居', includeHidden: true })).toBeAttached()
  // The household is activated from outside the interface, so the test waits until the community's
  // heading exists, even hidden, and then loads the app afresh with it.
  await page.reload()
  await tab(page, '社區').click()
  await wishRow(page, '訪客登記').getByRole('button', { name: '許願開通', exact: true }).click()
  await expect(page.getByText('此功能限定會員使用')).toBeVisible()
  await press(page, '暫時不用')
  // The count is still 0 and the button still offers the wish, so putting off the sign-in has sent
  // nothing.
  await expect(wishRow(page, '訪客登記')).toContainText(/0 位住戶已許願開通\s*許願開通/)

  await button(page, '社區點餐').dispatchEvent('click')
  await press(page, '立即登入')
  await expect(page.getByRole('textbox', { name: '手機號碼' })).toBeVisible()
})

test("the mascot's campaign can be put off until tomorrow", async ({ page }) => {
  // Init scripts run before the page's own, so the entry is in place when the app first reads its
  // storage.
  await page.addInitScript(() => localStorage.setItem('guide', '{"homePageV45":"4.20.0"}'))
  // It is the last evening of January, so "tomorrow" has to roll over into the next month: the
  // stored day is the first of February, not a 32nd of January.
  await page.clock.setFixedTime('2026-01-31T20:00:00+08:00')
  await startAs(page, 'zhihao', '/#/communityMain')
  await expect(button(page, '點我了解抽100元抵用券')).toBeVisible()
  await button(page, '關閉').click()
  await press(page, '下次再說')
  await expect(button(page, '點我了解抽100元抵用券')).toBeHidden()
  expect(await page.evaluate(() => localStorage.getItem('activityMascotStatus'))).toContain('2026/02/01')
})

test("a builder's host that never answers does not hold up the tools", async ({ page }) => {
  // A handler that neither continues, fulfils nor aborts leaves the request pending for good,
  // which is harsher than an error because nothing ever tells the app to go on.
  await page.route('**/GetActionByCom*', () => undefined)
  await startAs(page, 'yijun')
  await tab(page, '社區').click()
  await expect(button(page, /公佈欄/)).toBeVisible({ timeout: 5000 })
})

test('the community page starts as it was last shown, so that nothing moves later', async ({ page }) => {
  await startAs(page, 'zhiming')
  await tab(page, '社區').click()
  await expect(button(page, '搬運')).toBeVisible()
  // From here on the community's requests stay unanswered. Whatever the page shows after the new
  // start can therefore come only from what the first visit left behind.
  await page.route('**/CommunityMainService/Community/**', () => undefined)
  // The detour over another document makes the app start anew instead of keeping its state in
  // memory.
  await page.goto('/sandbox/people')
  await page.goto('/')
  await tab(page, '社區').click()
  await expect(wishRow(page, '規約辦法')).toBeVisible()
  await expect(button(page, '搬運')).toBeVisible()
})
