/*
 * Plays through the quizzes, the articles and the favourites in a browser, as a member who votes,
 * swipes, shares and saves. Each test opens the app with startAs at a hash address and then
 * follows what the screen shows. A quiz or article opens as a site in an iframe of a dialog: site
 * reaches into it, and closeSite comes before the page underneath is used again. Refusals and a
 * lost network are arranged before the step that is to meet them.
 */
import { expect, type Page } from '@playwright/test'
import { button, calls, inApp, loseNetwork, refuseOnce, startAs } from '../app.ts'
import { test } from '../test.ts'
import { doubleTap, swipe } from '../ui/touch.ts'

const pageTab = (page: Page, name: string) => page.getByRole('tab', { name })
/**
 * Matches in a panel that is in the document but hidden don't count, so a text in another tab
 * can't satisfy a check.
 */
const shown = (page: Page, text: string) => page.getByText(text).filter({ visible: true })
const site = (page: Page) => page.frameLocator('dialog[open] iframe')

async function closeSite(page: Page) {
  const window = page.locator('dialog[open]')
  await window.getByRole('button', { name: '完成' }).click()
  await expect(window).toHaveCount(0)
}

/**
 * A list may grow when its end is reached, which moves the end further down. So the scroll is
 * repeated with a fresh scrollHeight until the closing line shows up within half a second.
 */
const scrollToEnd = (page: Page) =>
  expect(async () => {
    await page.locator('.page-current .page-content').evaluate((content) => content.scrollTo(0, content.scrollHeight))
    await expect(shown(page, '噢不！沒有更多了')).toBeVisible({ timeout: 500 })
  }).toPass()

test('a member votes on a quiz and comes back to its discussion', async ({ page }) => {
  await startAs(page, 'yijun', '/#/informationStation/0')
  const card = page.getByRole('article').filter({ hasText: '你家陽台種了什麼？' })
  await card.getByRole('button', { name: '去投票' }).click()
  await site(page).getByRole('button', { name: '多肉' }).click()
  await expect(site(page).getByText('謝謝您的投票！')).toBeVisible()
  await closeSite(page)
  await expect(card.getByRole('button', { name: '去討論' })).toBeVisible()
  await expect(card).toContainText('1 投票')

  await scrollToEnd(page)
  await expect(page.getByRole('article')).toHaveCount(12)
})

test('swipes lead through the quiz lists to the articles and back', async ({ page }) => {
  const selected = page.getByRole('tab', { selected: true })
  await startAs(page, 'yijun', '/#/informationStation/0')
  await pageTab(page, '投票中').tap()
  await swipe(page, [320, 500], [60, 500])
  // Two tabs are selected at a time, the outer one and the one inside it. The array demands
  // exactly these two, in document order.
  await expect(selected).toHaveText(['住戶問答', '已結束'])
  await swipe(page, [320, 500], [60, 500])
  await expect(selected).toHaveText(['社區情報站', '全部'])
  await pageTab(page, '全部').tap()
  await expect(page.getByRole('heading', { name: '推薦文章' })).not.toBeInViewport()
  await swipe(page, [60, 500], [320, 500])
  await expect(selected).toHaveText(['住戶問答', '已結束'])
})

test('without a share sheet, sharing a quiz copies its link', async ({ page, context }) => {
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await startAs(page, 'yijun', '/#/informationStation/0')
  await page.getByRole('article').filter({ hasText: '過年大掃除' }).getByRole('button', { name: '分享' }).click()
  await expect(page.getByText('複製成功')).toBeVisible()
  // The dot matches no line break, so the copied text must have exactly two lines: the title
  // first, then a link that ends in the number of the quiz.
  expect(await page.evaluate(() => navigator.clipboard.readText())).toMatch(/^「過年大掃除.*\n.*quiz\/detail\/\d+$/)
  await expect(page.locator('dialog[open]')).toHaveCount(0)
})

test('a refused quiz list is an error with a retry, not an empty list', async ({ page }) => {
  // This has to stand before the start, or the list could be fetched before the refusal is in
  // place. It is used up by the first request, so the retry gets the six quizzes.
  await refuseOnce(page, '**/Quiz/List?Status=3*')
  await startAs(page, 'yijun', '/#/informationStation/0')
  await pageTab(page, '已結束').click()
  await expect(page.getByText('目前無法取得問答內容')).toBeVisible()
  await button(page, '再試一次').click()
  await expect(page.getByRole('article')).toHaveCount(6)
})

test('a reader picks an article type and scrolls to its end; a link still finds the quiz tab', async ({ page }) => {
  await startAs(page, 'yijun', '/#/informationStation/0')
  await pageTab(page, '社區情報站').click()
  await pageTab(page, '居家清潔').click()
  await scrollToEnd(page)
  await expect(page.getByRole('tabpanel', { name: '居家清潔' }).getByRole('button')).toHaveCount(12)

  await button(page, '選擇分類').click()
  await page.getByRole('group', { name: '選擇分類' }).getByRole('button', { name: '法規專欄' }).click()
  await expect(page.getByText('此類別目前尚無文章')).toBeVisible()

  // The articles are open at this point, so only the link can be what selects the quiz tab.
  await inApp(page, async () => {
    const { toggleReaction } = await import('@/navigation/links/reactions')
    toggleReaction({ Path: 'app://quiz' }, { trusted: true })
  })
  await expect(pageTab(page, '住戶問答')).toHaveAttribute('aria-selected', 'true')
})

test('an article saved on its page joins the favourites', async ({ page }) => {
  await startAs(page, 'zhihao', '/#/favorites/1')
  await button(page, '現在就去看看').click()
  await button(page, '冷氣冬天也要顧').click()
  await site(page).getByRole('button', { name: '收藏這篇文章' }).click()
  await expect(site(page).getByText('已加入收藏')).toBeVisible()
  await closeSite(page)
  await page.locator('.page-current').getByRole('button', { name: '返回' }).click()
  await expect(button(page, /^收藏冷氣冬天也要顧/)).toHaveAttribute('aria-pressed', 'true')
})

test('without a saved service, the favourites open on the articles, if their host answers', async ({ page }) => {
  const nothing = page.getByText('您尚未擁有收藏項目')
  let answer: () => unknown = () => undefined
  // The handler only stores how to go on and settles nothing, so the request stays open until
  // answer() is called. That holds the app in its loading state for as long as the checks below
  // need.
  await page.route('**/Committee/Favorite', (route) => void (answer = () => route.fallback()))
  await page.route('**/GetAccountFavoriteService', (route) => route.fulfill({ json: { Status: 1, Data: [] } }))
  // The wait begins before the start, as a request that was sent earlier would be missed.
  const isAsked = page.waitForRequest('**/Committee/Favorite')
  await startAs(page, 'yijun', '/#/favorites/')
  await isAsked
  await expect(page.getByText('載入中').first()).toBeVisible()
  // While the host hasn't answered, nobody knows whether there are favourites, so the page mustn't
  // claim that there are none.
  await expect(nothing).toHaveCount(0)
  await answer()
  await expect(pageTab(page, '社區情報站')).toHaveAttribute('aria-selected', 'true')

  // Playwright asks the route that was added last first. This one answers by itself, so the held
  // route above is no longer reached.
  await page.route('**/Committee/Favorite', (route) => route.fulfill({ status: 500, body: '{}' }))
  await startAs(page, 'yijun', '/#/favorites/')
  await expect(nothing).toBeVisible()
  await expect(page.getByText('資料讀取異常')).toHaveCount(0)
})

test('a member clears withdrawn favourites; a refusal is reported and changes nothing', async ({ page }) => {
  await startAs(page, 'yijun', '/#/setting/profile')
  await button(page, /^\d+\s*收藏/).click()
  await button(page, '移除所有失效項目').click()
  await expect(page.getByText('取消收藏成功')).toBeVisible()
  await expect(shown(page, '已下架')).toHaveCount(0)

  await pageTab(page, '社區情報站').click()
  const bookmark = button(page, /^收藏年終大掃除/)
  await refuseOnce(page, '/Committee/AddToFavorites')
  await bookmark.click()
  await expect(page.getByText('取消收藏失敗')).toBeVisible()
  await expect(bookmark).toHaveAttribute('aria-pressed', 'true')
  await doubleTap(bookmark)
  await expect(bookmark).toHaveAttribute('aria-pressed', 'false')
  // The refused tap isn't among the calls, and the double tap adds one, not two: a second one
  // would save the article again. The check polls, as the button may change before the call is
  // recorded.
  await expect.poll(() => calls(page, '/Committee/AddToFavorites')).toHaveLength(1)

  // Only one request is refused, so one withdrawn item stays in the list and the message speaks of
  // a partial failure.
  await refuseOnce(page, '/Committee/AddToFavorites')
  await button(page, '移除所有失效項目').click()
  await expect(page.getByText('部分取消收藏失敗')).toBeVisible()
  await expect(shown(page, '已下架')).toHaveCount(1)
})

test('a favourite that was removed as the network went away is gone once the network is back', async ({
  page,
  context,
}) => {
  await startAs(page, 'yijun', '/#/favorites/1')
  await loseNetwork(page, '/Committee/AddToFavorites')
  await button(page, /^收藏年終大掃除/).click()
  // The answer got lost, so the app can't know whether the host has removed the favourite. It says
  // so, and must not report a failure, neither now nor after the network is back.
  await expect(page.getByText('可能已經成功')).toBeVisible()
  await context.setOffline(false)
  await expect(button(page, /^收藏年終大掃除/)).toHaveCount(0)
  await expect(page.getByText('取消收藏失敗')).toHaveCount(0)
})
