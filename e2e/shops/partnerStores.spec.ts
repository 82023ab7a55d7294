/*
 * Follows a member through the partner stores: filtering by area, sorting, searching, opening a
 * store and showing the ID card. The list first holds 20 rows and grows to 24 when scrolled. Going
 * back must restore rows, filters and scroll position, while a new order or a new visit starts
 * afresh. Failures of the list and a notice that is taken down during reading are covered as well.
 */
import { expect, type Page } from '@playwright/test'
import { act, currentPage, goBack, inApp, setFault, settled, startAs, tab } from '../app.ts'
import { button } from '../community/hubSteps.ts'
import { test } from '../test.ts'
import { atHome, names } from './steps.ts'

const list = '/#/appointedStore/appointedStoreList'
/** An exact name: the rows name areas and categories too. */
const choice = (page: Page, name: string) => currentPage(page).getByRole('button', { name, exact: true })

// The position belongs to the browser context, so it is in place before startAs opens the app.
test.beforeEach(({ context }) => atHome(context))

test('a member picks an area, opens a store and shows the ID card', async ({ page }) => {
  await startAs(page, 'yijun', list)
  await expect(choice(page, '美食')).toBeVisible()
  await choice(page, '地區').click()
  // Back closes the open choice of areas and does not leave the list.
  await page.goBack()
  await expect(choice(page, '土城區')).toBeHidden()
  await choice(page, '地區').click()
  await choice(page, '土城區').click()
  await expect(page.getByText('尚無特約店家')).toBeVisible()
  // The filter button now carries the name of the chosen area, so this click opens the choice
  // again; 全部 then lifts the filter.
  await choice(page, '土城區').click()
  await choice(page, '全部').click()
  await button(page, /老爸 & 女兒咖啡/).click()

  // A double click must not open the card twice: the single step back below has to be enough to
  // close it.
  await button(page, '出示電子識別證').dblclick()
  await expect(page.getByText('此優惠識別證限定Dovrin社區住戶使用')).toBeVisible()
  await page.goBack()
  await expect(page.getByText('此優惠識別證限定Dovrin社區住戶使用')).toBeHidden()
  await expect(button(page, '出示電子識別證')).toBeVisible()

  // The wait begins before the click, because the new window may open at once.
  const map = page.waitForEvent('popup')
  await button(page, /#1 櫃/).click()
  // The address contains # and the store's name &, both of which have a meaning in a URL. The two
  // windows must show them whole, not cut off at that character.
  await expect((await map).getByText(/^新北市.*#1 櫃$/)).toBeVisible()
  await button(page, '我要通報').click()
  const form = page.waitForEvent('popup')
  await page.getByRole('dialog').getByRole('button').last().click()
  await expect((await form).getByText('老爸 & 女兒咖啡')).toBeVisible()
})

test('a new order shows its results from the top', async ({ page }) => {
  // The locator is only a description and is resolved at each use, so it can be made before the
  // app has started.
  const scroller = currentPage(page).locator('.page-content')
  const scrollTop = () => scroller.evaluate((element) => element.scrollTop)
  await startAs(page, 'yijun', list)
  // Row 19 counted from zero is the last of the first 20; bringing it into view loads the
  // remaining four.
  await names(page).nth(19).scrollIntoViewIfNeeded()
  await expect(names(page)).toHaveCount(24)
  // Without a real distance from the top, the later check for 0 would prove nothing.
  expect(await scrollTop()).toBeGreaterThan(500)
  await choice(page, '排序').click()
  await choice(page, '最新上架').click()
  await expect(names(page).first()).toHaveText('芒果季節')
  expect(await scrollTop()).toBe(0)
})

test('filters, rows and place survive a search and a store', async ({ page }) => {
  await startAs(page, 'yijun', list)
  await choice(page, '排序').click()
  await choice(page, '最新上架').click()
  await expect(names(page).first()).toHaveText('芒果季節')
  await names(page).nth(19).scrollIntoViewIfNeeded()
  await expect(names(page)).toHaveCount(24)
  const top = () =>
    currentPage(page)
      .locator('.page-content')
      .evaluate((element) => element.scrollTop)
  // The position is kept in pixels and must be exactly the same after the search, a store and two
  // steps back.
  const before = await top()

  await button(page, '搜尋商家').click()
  await page.getByRole('searchbox').fill('咖啡')
  await page.keyboard.press('Enter')
  await expect(names(page)).toHaveCount(4)
  await button(page, /黑貓咖啡/).click()
  await expect(button(page, '出示電子識別證')).toBeVisible()
  await goBack(page)
  // The first step back leads from the store to the search, which still holds its word; the second
  // leads to the list.
  await expect(page.getByRole('searchbox')).toHaveValue('咖啡')
  await goBack(page)
  await expect(choice(page, '最新上架')).toBeVisible()
  await expect(names(page)).toHaveCount(24)
  expect(await top()).toBe(before)

  await names(page).first().click()
  await expect(button(page, '出示電子識別證')).toBeVisible()
  // Going home leaves the list for good. The forced way back opens its path although it is no
  // longer the previous page, and the sort button shows its plain name instead of 最新上架.
  await inApp(page, async () => (await import('@/shell/router/views')).goHome())
  await expect(tab(page, '社區')).toBeVisible()
  await settled(page)
  await inApp(page, async () => {
    const { routerOf } = await import('@/shell/router/views')
    routerOf('main').back('/appointedStore/appointedStoreList', { force: true })
  })
  await expect(choice(page, '排序')).toBeVisible() // a new visit
})

test('a link searches at once, and Back leads to the list', async ({ page }) => {
  // The keyword is 麵 in percent-encoded UTF-8, so the link also checks that it is decoded before
  // the search.
  await startAs(page, 'yijun', '/#redezedavared://appointedStore?keyword=%E9%BA%B5')
  await expect(names(page).first()).toContainText('麵')
  await button(page, '清除').click()
  await expect(page.getByText('輸入搜尋內容來找商家吧！')).toBeVisible()
  // The list was never opened by the user, yet Back from the search has to lead to it and not out
  // of the app.
  await page.goBack()
  await expect(choice(page, '美食')).toBeVisible()
  await expect(names(page)).toHaveCount(20)
})

test('a failure hides the filters until a retry brings them back', async ({ page }) => {
  await startAs(page, 'yijun', list)
  await expect(names(page)).not.toHaveCount(0)
  await setFault(page, 'receive', 'error')
  await choice(page, '地區').click()
  // The area is chosen while the host is failing. The filter disappears with the rows, but the
  // choice is remembered and is back after the retry.
  await choice(page, '板橋區').click()
  await expect(page.getByText('目前無法取得特約資訊')).toBeVisible()
  await expect(choice(page, '板橋區')).toBeHidden()
  await setFault(page, 'receive')
  await currentPage(page).getByRole('alert').getByRole('button').click()
  await expect(choice(page, '板橋區')).toBeVisible()
  await expect(names(page)).not.toHaveCount(0)
})

test('the notice about a pause of the programme leads on, and leaves once it is taken down', async ({ page }) => {
  await startAs(page, 'visitor', '/#/appointedStore/appointedStoreServiceStop')
  await currentPage(page).getByText('Mobbo 幣兌換').click()
  await expect(currentPage(page).getByRole('heading', { name: '用 Mobbo 幣換好康' })).toBeVisible()
  // The article is taken down while the reader is one page further on, so going back meets a
  // notice that no longer exists and has to say so instead of showing the old text.
  await act(page, 'setArticleStatus', { status: '0' })
  await goBack(page)
  await expect(currentPage(page).getByText('暫停期間')).toBeHidden()
  await expect(page.getByText('內容已下架')).toBeVisible()
})
