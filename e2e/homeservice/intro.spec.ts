/*
 * Tests the introduction page of a service: its ratings, tabs, heart and share button, and where
 * the order button and going back lead. The number in the address picks a service whose state sets
 * up the case, such as a closed one or one with an unfinished consultation, and the person is a
 * visitor or a member. Refusals are set before the page or button that sends the request. Where
 * leaving should meet no further question, the test ends by finding the home tab current.
 */
import { expect, type Page } from '@playwright/test'
import { act, button, calls, refuse, startAs, tab } from '../app.ts'
import { test } from '../test.ts'

const openIntro = (page: Page, person: string, id: number | string) =>
  startAs(page, person, `/#/service/serviceIntro/${id}`)
const expectHome = (page: Page) => expect(tab(page, '首頁')).toHaveAttribute('aria-current', 'page')
test('a rating card opens the popup at that rating, and the list pages to its end', async ({ page }) => {
  await openIntro(page, 'yijun', 101)
  await button(page, /23則評價/).click()
  await button(page, /^黃\*涵/).click()
  const popup = page.getByRole('dialog', { name: '用戶好評' })
  // The count out of view and the tapped rating in view together show that the popup has opened
  // scrolled to that rating.
  await expect(popup.getByText('23則評價')).not.toBeInViewport()
  await expect(popup.getByText('黃*涵')).toBeInViewport()
  // Scrolling to the last rating can load more, which makes another one the last, so the scroll is
  // repeated until the closing text shows. The short timeout keeps a round without that text from
  // using up the whole wait.
  await expect(async () => {
    await popup.getByRole('article').last().scrollIntoViewIfNeeded()
    await expect(popup.getByText('已顯示所有用戶好評')).toBeVisible({ timeout: 500 })
  }).toPass()
  await expect(popup.getByRole('article')).toHaveCount(23)
  await page.goBack()
  await expect(popup).toBeHidden()
  await expect(button(page, '點我預約')).toBeVisible()
})

test('the tabs of a service stay where they have appeared', async ({ page }) => {
  // Runs before the page's own scripts, so the tabs are seen from their first frame. The loop
  // notes their rounded top on every animation frame, and the set keeps different positions only:
  // one entry means that they never moved, two that they jumped.
  await page.addInitScript(() => {
    const tops = new Set<number>()
    const look = () => {
      const tabs = document.querySelector('.intro [role=tablist]')
      if (tabs) tops.add(Math.round(tabs.getBoundingClientRect().top))
      requestAnimationFrame(look)
    }
    look()
    Object.assign(window, { tops })
  })
  await openIntro(page, 'yijun', 101)
  await expect(page.getByRole('tab').first()).toBeVisible()
  await page.waitForTimeout(500)
  // A string, because TypeScript knows no global called `tops`; spread into an array, because a
  // Set has no length to check.
  expect(await page.evaluate('[...tops]')).toHaveLength(1)
})

test('ratings that fail to load close their popup', async ({ page }) => {
  // Refuses the ratings from offset 5 on. The first ones still load, so the failure comes when
  // more are asked for.
  await refuse(page, /GetScores.*Offset=5/)
  await openIntro(page, 'yijun', 101)
  await button(page, '查看更多').click()
  await expect(page.getByText('用戶好評取得失敗，請稍後再試')).toBeVisible()
  await button(page, '確定').click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('a service opens without its ratings, which can be read again', async ({ page }) => {
  await refuse(page, /Score\/Statistic/, { code: 500_001 })
  await openIntro(page, 'yijun', 101)
  await expect(button(page, '點我預約')).toBeVisible()
  await expect(button(page, /則評價/)).toHaveCount(0)
  // Lifts the refusal, so that the retry button can succeed without the page being opened again.
  await page.unrouteAll()
  await button(page, '再試一次').click()
  await expect(button(page, /23則評價/)).toBeVisible()
})

test('a favourite is kept for the next visit, and a refused change is a failure', async ({ page }) => {
  await openIntro(page, 'yijun', 101)
  await expect(button(page, '點我預約')).toBeVisible()
  await button(page, '加入收藏').click()
  await expect(page.getByText('加入收藏成功')).toBeVisible()
  // Refuses the change but not the reading, so the second visit can still show the favourite as
  // kept. After the failure the button must offer the removal again, as nothing was changed.
  await refuse(page, /UpdateAccountFavoriteService/)
  await openIntro(page, 'yijun', 101)
  await button(page, '取消收藏').click()
  await expect(page.getByText('取消收藏失敗')).toBeVisible()
  await expect(button(page, '取消收藏')).toBeVisible()
})

test("a double tap on the heart doesn't undo itself", async ({ page }) => {
  await openIntro(page, 'yijun', 101)
  await expect(button(page, '點我預約')).toBeVisible()
  // Both taps run inside the page, so no round trip to the browser stretches the time between
  // them. The loop waits, frame by frame, for the label to change. The second tap comes 250 ms
  // later, when the button already means removal and would undo the first.
  await button(page, '加入收藏').evaluate(async (heart: HTMLElement) => {
    heart.click()
    while (heart.ariaLabel === '加入收藏') await new Promise(requestAnimationFrame)
    await new Promise((resolve) => setTimeout(resolve, 250))
    heart.click()
  })
  // Waiting for the message to go leaves time for a second request, which the count of calls below
  // would then show.
  await expect(page.getByText('加入收藏成功')).toBeHidden()
  expect(await calls(page, '/v2/Account/UpdateAccountFavoriteService')).toHaveLength(1)
  await expect(button(page, '取消收藏')).toBeVisible()
})

test("an outside form is opened with the member's phone number", async ({ page, context, baseURL }) => {
  await openIntro(page, 'yijun', 703)
  // Listens for the new page before the click, since it could open before a later listener is in
  // place.
  const [form] = await Promise.all([context.waitForEvent('page'), button(page, '立即前往').click()])
  await expect(form).toHaveURL(`${baseURL}/hosts/outside-forms/forms/d/e/lecture/viewform?entry.1001=0912345678`)
})

test('a long title leaves the pinned tabs visible', async ({ page }) => {
  // Takes the real answer and lengthens the name in it. A string pattern replaces the first match
  // only, and nine characters four times make a title of 36.
  await page.route(/GetMainDetail/, async (route) => {
    const body = await (await route.fetch()).text()
    await route.fulfill({
      contentType: 'application/json',
      body: body.replace('居家清潔', '年終大掃除居家清潔'.repeat(4)),
    })
  })
  await openIntro(page, 'yijun', 101)
  await page.getByRole('tab', { name: '價格方案' }).click()
  await expect(page.getByRole('heading', { name: '價格方案' })).toBeInViewport()
  const bar = await page.locator('.page-current > header').first().boundingBox()
  // A title that wrapped would make the header taller than this and push it over the pinned tabs.
  expect(bar?.height).toBeLessThanOrEqual(53)
})

test("sharing sends the member's referral code and a short link to the storefront", async ({ page }) => {
  // Stands in for the system's share sheet and keeps the text and the link, separated by a line
  // break, where the test can read them.
  await page.addInitScript(() => {
    navigator.share = (content) =>
      Promise.resolve(sessionStorage.setItem('shared', `${content?.text}\n${content?.url}`))
  })
  // Starts waiting before the page opens and lets the answer finish before the tap, so the
  // referral code is there when the text is put together.
  const offer = page.waitForResponse(/GetRecommendOffer/)
  await openIntro(page, 'yijun', 101)
  await (await offer).finished()
  await button(page, '分享').click()
  const shared = () => page.evaluate(() => sessionStorage.getItem('shared') ?? '')
  await expect.poll(shared).toMatch(/^我在Dovrin看到【居家清潔】分享給你！訂購時輸入我的推薦碼：YJ\w+，/)
  // The link is the second line of what was shared. The request follows redirects, so its final
  // address is where the short link leads.
  const followed = await page.request.get((await shared()).split('\n')[1] ?? '')
  expect(followed.url()).toMatch(/storefront\/category\/1\/101\/\?discount=YJ\w+&channel=15$/)
})

test('a new consultation is placed only after the member confirms it', async ({ page }) => {
  const placed = () => calls(page, '/v2/PlatformConsultation/SetPlatformConsultation')
  await openIntro(page, 'yijun', 101)
  await button(page, '有問題來聊聊').click()
  await expect(page.getByText('即將為您建立聊天室，是否確定前往諮詢？')).toBeVisible()
  // Read while the question is still open: asking must not send anything yet.
  expect(await placed()).toEqual([])
  await button(page, '確定').click()
  await expect.poll(placed).toMatchObject([{ status: 200 }])
})

test('a member outside the area can wish for the service, which leads to the catalogue', async ({ page }) => {
  await openIntro(page, 'guanting', 302)
  await button(page, '點我預約').click()
  await expect(page.getByRole('heading', { name: '使用提示' })).toBeVisible()
  await button(page, '許願開放').click()
  await expect(page.getByRole('heading', { name: '全部分類' })).toBeVisible()
})

test('no order starts while a consultation is unfinished or the carrier is down', async ({ page }) => {
  await openIntro(page, 'yijun', 403)
  await button(page, '點我諮詢').click()
  await expect(page.getByText('此服務尚有未結束諮詢單')).toBeVisible()

  await act(page, 'toggleCarrier')
  await openIntro(page, 'yijun', 501)
  await button(page, '點我預約').click()
  await expect(page.getByText('嘉里快遞正在進行系統維護')).toBeVisible()

  // Here the check of the carrier itself fails, without the sandbox switch for this carrier. That
  // has to count as down too.
  await refuse(page, /TCatHealthyCheck/)
  await openIntro(page, 'yijun', 502)
  await button(page, '點我預約').click()
  await expect(page.getByText('黑貓宅急便正在進行系統維護')).toBeVisible()
  await expect(page.locator('#service-screen')).toBeHidden()
})

test('the order button opens the options, and no help is offered on leaving after that', async ({ page }) => {
  const screen = page.locator('#service-screen')
  await openIntro(page, 'visitor', 102)
  await page.getByRole('tab', { name: '價格方案' }).click()
  await button(page, '點我預約').click()
  await expect(screen.getByRole('button', { name: '下一步' })).toBeVisible()
  await page.goBack()
  await button(page, /^(確定|離開)$/).click()
  await expect(screen).toBeHidden()
  // Opening a tab is enough to bring up the help sheet in the test of the three offers below.
  // After the options have been opened, the same step must lead straight home.
  await page.goBack()
  await expectHome(page)
})

// Each row holds the service, the host folder its site is served from and its number of tabs.
// Waiting for that number lets the page settle before the button is tapped.
for (const [id, site, tabs] of [
  [702, 'taxi', 5],
  [705, 'forms', 4],
  [706, 'content', 4],
] as const)
  test(`a service on our ${site} site opens in the in-app browser`, async ({ page }) => {
    await openIntro(page, 'yijun', id)
    await expect(page.getByRole('tab')).toHaveCount(tabs)
    await button(page, '立即前往').click()
    await expect(page.locator(`iframe[src*="/hosts/${site}/"]`)).toBeVisible()
  })

test('a closed service says so and goes back', async ({ page }) => {
  await openIntro(page, 'yijun', 404)
  await expect(page.getByText('服務已下架')).toBeVisible()
  await expectHome(page)
})

test('an interested visitor is offered help on leaving, three times at most', async ({ page }) => {
  const sheet = page.getByRole('dialog', { name: '需要協助嗎？' })
  // Opens the page anew each time, so the number of offers has to be remembered beyond a single
  // visit. Reading a tab is what makes the visitor count as interested.
  async function readAndLeave() {
    await openIntro(page, 'visitor', 101)
    await page.getByRole('tab', { name: '價格方案' }).click()
    await expect(page.getByRole('heading', { name: '價格方案' })).toBeInViewport()
    await page.goBack()
  }
  for (let leaves = 0; leaves < 3; leaves++) {
    await readAndLeave()
    await expect(sheet).toContainText('加入DovrinLINE@')
    await page.goBack() // does nothing while the sheet is open
    await sheet.getByRole('button', { name: '離開' }).click()
    await expectHome(page)
  }
  // The fourth time, the same steps must lead home without the sheet.
  await readAndLeave()
  await expectHome(page)
})

test('a member is offered a consultation, unless they have ordered this type before', async ({ page }) => {
  await openIntro(page, 'yijun', 101)
  await page.getByRole('tab', { name: '服務介紹' }).click()
  await button(page, '返回').click()
  await expect(button(page, '服務諮詢')).toBeVisible()

  // The same member and the same steps with a service of a type they have ordered: going back
  // leads home instead of offering a consultation.
  await openIntro(page, 'yijun', 201)
  await page.getByRole('tab', { name: '服務介紹' }).click()
  await button(page, '返回').click()
  await expectHome(page)
})
