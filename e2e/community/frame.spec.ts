/*
 * Checks in a browser that a community page shows the data of the right community: after a pick, a
 * switch, a step back, a cold start, or while another page covers it. The two communities are told
 * apart by their bills, since one has unpaid ones and the other shows the note for none. Most
 * tests also record which community the tool asks for, so a needless or missing load fails them
 * even if the screen looks right. That recording has to start before the app does.
 */
import { expect, type Page } from '@playwright/test'
import { currentPage, inApp, startAs } from '../app.ts'
import { press } from '../member/steps.ts'
import { test } from '../test.ts'
import { switchTo } from './hubSteps.ts'

const qingchuan = '18030501'
const qinghe = '21090302'

const switcher = (page: Page) => currentPage(page).getByRole('button', { name: '切換社區' })
const hasBills = (page: Page) => expect(currentPage(page).getByText('未繳費').first()).toBeVisible()
const hasNoBills = (page: Page) => expect(currentPage(page).getByText('目前尚無繳費單')).toBeVisible()

/**
 * The communities that the sample tool page has loaded its data for, in order. It asks for one service, and the home
 * page's card for several.
 */
function watchLoads(page: Page) {
  const loads: string[] = []
  // The pattern takes a query that has neither "&" nor a comma, which leaves out the card's
  // request for several services. For example, "Community/21090302/ServiceBadges/ByServices?x=5"
  // adds "21090302", but "?x=5,7" adds nothing, because a failed match falls back to an empty
  // list.
  page.on('request', (request) =>
    loads.push(...(/Community\/(\d+)\/ServiceBadges\/ByServices\?[^&,]*$/.exec(request.url())?.slice(1) ?? [])),
  )
  // The array keeps growing after it is returned, so a test can compare it again at later points.
  return loads
}

const openTool = (page: Page, comId: string) =>
  inApp(page, async (comId) => void (await import('@/shell/router/views')).openPage('Tool', { comId }), comId)

test('a member picks a community, switches to another, and goes back to the picker', async ({ page }) => {
  const loads = watchLoads(page)
  await startAs(page, 'yijun', '/#/guideline/Community')
  await press(page, '打開範例')
  await page.getByRole('button', { name: '桃園市 - 青禾居' }).click()
  await hasNoBills(page)
  await expect(switcher(page)).toHaveAccessibleName(/青禾居.*有新消息/)

  await switchTo(page, '晴川苑')
  await hasBills(page)
  expect(loads).toEqual([qinghe, qingchuan])
  await page.goBack()
  await expect(currentPage(page).getByRole('heading', { name: '社區選擇' })).toBeVisible()
})

test('a page stays with the community of its route, from a cold start and under another page', async ({ page }) => {
  const loads = watchLoads(page)
  // Waiting starts before the app does, or a quick response could pass unnoticed and the await
  // below would hang.
  const communityList = page.waitForResponse('**/GetCommunityInfo')
  await startAs(page, 'yijun', `/#/guideline/Tool/${qinghe}`)
  await communityList
  await hasNoBills(page)

  await openTool(page, qingchuan)
  await hasBills(page)
  await expect(page.locator('.router-transition')).toHaveCount(0)
  await page.goBack()
  await hasNoBills(page)
  await expect(switcher(page)).toContainText('青禾居')
  // The third entry shows that the page below reads its own community again when it is uncovered.
  expect(loads).toEqual([qinghe, qingchuan, qinghe])
})

test("a link to somebody else's community loads nothing and leads back", async ({ page }) => {
  const loads = watchLoads(page)
  await startAs(page, 'zhihao', `/#/guideline/Tool/${qinghe}`)
  await expect(page.getByText('尚未開通此社區')).toBeVisible()
  await expect(page.getByRole('heading', { name: '管理費' })).toHaveCount(0)
  expect(loads).toEqual([])
})

test('the banner makes way for a scrolled list, and a switch starts on the first tab', async ({ page }) => {
  await startAs(page, 'yijun', `/#/guideline/Tool/${qingchuan}/past`)
  await expect(page.getByText('已繳費')).toHaveCount(12)
  const banner = page.locator('.ad-inline-banner')
  for (const [top, visible] of [
    [130, false],
    [50, false],
    [0, true],
  ] as const) {
    await currentPage(page)
      .locator('.page-content')
      .evaluate((list, top) => {
        list.scrollTo({ top })
        // Without this wait, the check below could pass on a banner that is still on its way in or
        // out. The position 50 is reached from 130, so a partial scroll upwards must not bring the
        // banner back; 0 must.
        return new Promise((resolve) => setTimeout(resolve, 400)) // the banner's transition
      }, top)
    await expect(banner).toBeVisible({ visible })
  }
  await switchTo(page, '青禾居')
  await hasNoBills(page)
})

test('the tabs of a scrolled tool stay under the finger that taps through them', async ({ page }) => {
  await startAs(page, 'yijun', `/#/postal/${qingchuan}`)
  const banner = currentPage(page).locator('.list-top-ad')
  const list = currentPage(page).locator('.page-content')
  await expect(page.getByText('#402')).toBeVisible()
  await list.evaluate((element) => element.scrollTo(0, 300))
  await expect(banner).toBeHidden()
  await page.getByRole('tab', { name: '已領取' }).click()
  await expect(page.getByText('#428')).toBeVisible()
  expect(await list.evaluate((element) => element.scrollTop)).toBe(0)
  await page.waitForTimeout(300) // a banner that came back would by now
  await expect(banner).toBeHidden()

  await list.evaluate((element) => element.scrollTo(0, 300))
  await page.waitForTimeout(100) // for the event of that position
  await list.evaluate((element) => element.scrollTo(0, 0))
  await expect(banner).toBeVisible()
})

test('a page without a community in its path follows the selection, but not while it is covered', async ({ page }) => {
  const loads = watchLoads(page)
  await startAs(page, 'yijun', '/#/guideline/Signs') // a lazy page below: preloading it locks the router on the way back
  await expect(page.getByRole('heading', { name: 'Signs 標籤/標示' })).toBeVisible()
  await expect(page.locator('.router-transition')).toHaveCount(0)
  // Builds a page whose path lacks the community: a copy of the tool's route without its guard,
  // put first in both route lists so that it is found before the others. The community comes in
  // the query instead.
  await inApp(page, async () => {
    const router = (await import('@/shell/router/views')).routerOf('main')
    const tool = router.routes.find(({ name }) => name === 'Tool')
    const route = { ...tool, name: 'plainTool', path: '/plainTool/', beforeEnter: undefined }
    for (const routes of [router.routes, router.app.routes]) routes.unshift(route)
    router.navigate('/plainTool/?comId=21090302')
  })
  await hasNoBills(page)
  await switchTo(page, '晴川苑')
  await hasBills(page)

  await openTool(page, qinghe)
  await hasNoBills(page)
  await expect(page.locator('.router-transition')).toHaveCount(0)
  // Still three loads: the covered page has not asked for anything, although another community was
  // opened above it. Its own load comes as the fourth entry, after the step back, and is polled
  // for because it follows the navigation.
  expect(loads).toEqual([qinghe, qingchuan, qinghe])
  await page.goBack()
  await expect.poll(() => loads).toEqual([qinghe, qingchuan, qinghe, qinghe])
  await hasNoBills(page)
  await switchTo(page, '晴川苑')
  await hasBills(page)
})
