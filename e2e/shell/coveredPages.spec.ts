/*
 * These tests leave a list or detail page, cover it with other pages, and step back to see whether
 * it is as it was: same tab, same scroll position, but up-to-date content. Locators go through
 * currentPage, because covered pages may share the same texts and roles. The helpers work in
 * pairs: chooseTab and scrollDown set a state, expectTab and expectPlace look for it after the
 * return.
 */
import { expect, type Page } from '@playwright/test'
import { act, currentPage, goBack, inApp, settled, startAs } from '../app.ts'
import { test } from '../test.ts'

/** Opens a page as a link or a push does. */
async function open(page: Page, name: string) {
  // Waits on both sides: first so that the change doesn't run into an earlier one, then so that
  // the caller finds the new page in place.
  await settled(page)
  await inApp(page, async (next) => (await import('@/shell/router/views')).openPageByText(next), name)
  await settled(page)
}

async function chooseTab(page: Page, name: string) {
  await currentPage(page).getByRole('tab', { name }).click()
  await expectTab(page, name)
}

const expectTab = (page: Page, name: string) =>
  expect(currentPage(page).getByRole('tab', { name, selected: true })).toBeVisible()

const scroller = (page: Page) => currentPage(page).locator('.page-content.content')
const place = 150

/** Waits until the list is long enough. */
const scrollDown = (page: Page) =>
  expect
    .poll(() =>
      scroller(page).evaluate((list, top) => {
        // scrollTo stops at the end of the list. While too few rows have loaded, scrollTop stays
        // below 150 and the poll tries again.
        list.scrollTo(0, top)
        return list.scrollTop
      }, place),
    )
    .toBe(place)

async function expectPlace(page: Page) {
  await settled(page)
  expect(await scroller(page).evaluate((list) => list.scrollTop)).toBe(place)
}

for (const [address, tab] of [
  ['/announcement/announcementList/18030501', '一般公告'],
  ['/billList/', '前期'],
  ['/vote/voteList', '已截止'],
  ['/feedback/feedbackList/18030501'],
  ['/messageBox/', '平台訊息'],
  ['/postal/18030501', '已領取'],
  ['/facility/facilityList/18030501', '運動類'],
  ['/chat/consultOrderList', '已結束'],
  ['/visitor/visitorRecord/18030501'],
  ['/service/serviceOrderList', '已結束'],
  ['/zoduzavo/zoduzavoList'],
] as const)
  test(`${address} keeps its tab and its place below two pages`, async ({ page }) => {
    // A low window makes even short lists long enough to be scrolled by 150 pixels.
    await page.setViewportSize({ width: 390, height: 360 })
    await startAs(page, 'yijun', `/#${address}`)
    // Entries that name no tab leave this undefined, so only their scroll position is checked.
    if (tab) await chooseTab(page, tab)
    await scrollDown(page)
    await open(page, 'zoduzavoInvoice')
    await open(page, 'memberCards')
    await goBack(page)
    await goBack(page)
    if (tab) await expectTab(page, tab)
    await expectPlace(page)
  })

test('each visit of a list has its own tab and place, and a new one starts afresh', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 360 })
  await startAs(page, 'yijun', '/#/billList/')
  await chooseTab(page, '前期')
  await scrollDown(page)
  await open(page, 'zoduzavoInvoice')
  // The bill list now stands twice in the stack. Two steps back lead to the second visit with its
  // default tab, two more to the first one with its chosen tab and place. Leaving that one and
  // opening the list again starts from the default.
  await open(page, 'billList')
  await expectTab(page, '當期')
  await open(page, 'memberCards')
  await open(page, 'zoduzavoInvoice')
  await goBack(page)
  await goBack(page)
  await expectTab(page, '當期')
  await goBack(page)
  await goBack(page)
  await expectTab(page, '前期')
  await expectPlace(page)

  await goBack(page)
  await open(page, 'billList')
  await expectTab(page, '當期')
})

test('a list shows what has changed while two pages covered it', async ({ page }) => {
  // With pushes cut off, the new count can't reach the covered list that way; it has to be picked
  // up by the return.
  await page.route('**/sandbox/pushes?*', (route) => route.abort())
  await startAs(page, 'yijun', '/#/billList/')
  const current = currentPage(page).getByRole('tab', { name: '當期' })
  await expect(current).toContainText('3')
  await open(page, 'zoduzavoInvoice')
  await open(page, 'memberCards')
  await act(page, 'settleBill', { bill: '1001', way: 'card' })
  await goBack(page)
  await goBack(page)
  await expect(current).toContainText('2')
})

test('a step back that is tapped while the router places the page below still counts', async ({ page }) => {
  await startAs(page, 'yijun', '/#/billList/')
  await chooseTab(page, '前期')
  await open(page, 'memberCards')
  await expect(currentPage(page).getByRole('heading', { name: '行動卡夾' })).toBeVisible()
  await settled(page)
  // While allowPageChange is false, the router refuses to change pages. The tap lands in that
  // state and must take effect once the lock is lifted, without a second tap.
  const lock = (isFree: boolean) =>
    inApp(
      page,
      async (isFree) => void ((await import('@/shell/router/views')).routerOf('main').allowPageChange = isFree),
      isFree,
    )
  await lock(false)
  await currentPage(page).getByRole('button', { name: '返回' }).click()
  await lock(true)
  await expectTab(page, '前期')
})

for (const [address, text] of [
  ['/service/serviceIntro/101', '居家清潔'],
  ['/chat/consultOrderDetail/46105', '室內油漆諮詢-C46105'],
  ['/chat/chatDetail/vendor-403-yijun/EcConsultation', '另外，丈量當天請先移開牆邊的小家具。'],
] as const)
  test(`whoever comes back to ${address} without a network stays there`, async ({ page }) => {
    await startAs(page, 'yijun', `/#${address}`)
    const content = currentPage(page).getByText(text, { exact: true }).last()
    await expect(content).toBeVisible()
    await open(page, 'zoduzavoInvoice')
    // The network goes only after the next page is open, so the return has to make do with what
    // was loaded before.
    await page.context().setOffline(true)
    await goBack(page)
    await settled(page)
    await page.waitForTimeout(1500) // a page that can't be read is left after a while
    await expect(content).toBeVisible()
  })
