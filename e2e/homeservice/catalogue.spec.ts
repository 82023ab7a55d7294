/*
 * Checks the catalogue of services: its categories and tabs, where a tap on a service leads, which
 * region is asked for, and who is turned away. Most tests open a catalogue address as a certain
 * member, and some call the app's own navigation through inApp once the home page is shown. The
 * catalogue requests its data while it opens, so faked answers and waits for a request are set up
 * before the line that opens it.
 */
import { expect, type Page } from '@playwright/test'
import { button, inApp, startAs, tab } from '../app.ts'
import { test } from '../test.ts'

/**
 * Searches inside the group of categories, so that a tab or service with the same words isn't hit.
 */
const category = (page: Page, name: string) =>
  page.getByRole('group', { name: '全部分類' }).getByRole('button', { name })

test('the chosen category is still selected after a visit to a service', async ({ page }) => {
  await startAs(page, 'yijun', '/#/service/serviceCgyList/')
  await expect(category(page, '家電清洗')).toContainText('熱門')
  await category(page, '家電清洗').click()
  await button(page, /^洗衣機清洗/).click()
  await expect(button(page, '點我預約')).toBeVisible()
  await page.goBack()
  await expect(category(page, '家電清洗')).toHaveAttribute('aria-current', 'true')
  await expect(button(page, /^洗衣機清洗 內槽/)).toBeVisible()
})

test('only services whose orders can name a promotion are tagged with one', async ({ page }) => {
  await startAs(page, 'yijun', '/#/service/serviceCgyList/')
  await expect(button(page, /^分離式冷氣清洗/)).toContainText('優惠中')
  await category(page, '寄件服務').click()
  // The row has to be there before its missing tag means anything.
  await expect(button(page, /^黑貓宅急便寄件/)).toBeVisible()
  await expect(button(page, /^黑貓宅急便寄件/)).not.toContainText('優惠中')
})

test('the tabs of the highlight category scroll to their sections, and follow the scrolling', async ({ page }) => {
  await startAs(page, 'yijun', '/#/service/serviceCgyList/')
  await page.getByRole('tab', { name: '衣物送洗' }).click()
  await expect(button(page, /^居家清潔 把家/)).not.toBeInViewport()
  await expect(page.getByRole('tab', { selected: true })).toHaveText('衣物送洗')
  // Wheel events go to whatever lies under the pointer, so it is placed over the list first.
  await page.mouse.move(250, 400)
  // Scrolls up by 100 pixels at a time and gives the tabs 400 ms to follow, until the earlier
  // section is selected. The test therefore doesn't depend on the height of the sections.
  await expect(async () => {
    await page.mouse.wheel(0, -100)
    await expect(page.getByRole('tab', { selected: true })).toHaveText('居家清潔', { timeout: 400 })
  }).toPass()
})

test('a redirected service opens its web page, or its introduction if it has none', async ({ page, context }) => {
  // Answers successfully, but with a sentence in place of a web address, so this service has to
  // open its introduction instead.
  await page.route(/ServiceRedirection\/GetList.*=204/, (route) =>
    route.fulfill({ json: { Status: 1, Data: { uri: '請電洽服務專線' } } }),
  )
  // The wait starts before the page opens, or a quick answer would be missed. It resolves with the
  // response headers, hence finished(), which waits for the body too.
  const redirections = page.waitForResponse(/RedirectToExternalLink/)
  await startAs(page, 'yijun', '/#/service/serviceCgyList/227')
  await (await redirections).finished()
  // The new page can open during the click, so both are awaited together.
  const [outside] = await Promise.all([context.waitForEvent('page'), button(page, /^家電延長保固/).click()])
  await expect(outside).toHaveURL(/partner-shop\/warranty/)
  await outside.close()
  await expect(async () => {
    await button(page, /^舊家電回收 /).click() // ignored within half a second of the last tap
    await expect(button(page, /^舊家電回收 /)).toBeHidden({ timeout: 3000 })
  }).toPass()
  await button(page, '立即前往').click()
  await expect(page.getByText('無效網址')).toBeVisible()
  await expect(page.getByRole('tab')).toHaveCount(4)
})

test("the region is the community's, else that of the position, else the default one", async ({ page, context }) => {
  // Opens the catalogue as the given person and returns the region in the request that this
  // causes.
  async function regionAskedFor(person: string) {
    const request = page.waitForRequest(/GetMainByRegionV2/)
    await startAs(page, person, '/#/service/serviceCgyList/')
    return new URL((await request).url()).searchParams.get('RegionId')
  }
  expect(await regionAskedFor('visitor')).toBe('28')
  await context.grantPermissions(['geolocation'])
  await context.setGeolocation({ latitude: 25.01, longitude: 121.21 })
  expect(await regionAskedFor('visitor')).toBe('64')
  // The position is still granted here and would give 64, so 37 shows that the community comes
  // first.
  expect(await regionAskedFor('yijun')).toBe('37')
})

test('a region that is given without a category is shown from its first category', async ({ page }) => {
  await startAs(page, 'visitor')
  await expect(tab(page, '首頁')).toBeVisible()
  // Registered once the home page is shown, so the request it catches is the one that
  // goServiceList causes. Region 64 differs from the visitor's default of 28, so a lost argument
  // would be noticed.
  const request = page.waitForRequest(/GetMainByRegionV2/)
  await inApp(page, async () => void (await import('@/navigation/flows/homeServices')).goServiceList('64'))
  expect((await request).url()).toContain('RegionId=64')
  await expect(category(page, '分類精選')).toHaveAttribute('aria-current', 'true')
})

test('a category that the region lacks can be wished for', async ({ page }) => {
  // The address names category 5 and region 28. After the wish, the catalogue falls back to its
  // first category.
  await startAs(page, 'yijun', '/#/service/serviceCgyList/5/28')
  await button(page, '許願開放').click()
  await expect(page.getByText('Dovrin已收到您的許願！')).toBeVisible()
  await expect(category(page, '分類精選')).toHaveAttribute('aria-current', 'true')
})

test('a catalogue that fails to load says so and goes back', async ({ page }) => {
  // Has no limit on its use, so a repeated request fails as well.
  await page.route(/GetMainByRegionV2/, (route) => route.fulfill({ json: { Status: 0, Data: null } }))
  await startAs(page, 'yijun', '/#/service/serviceCgyList/')
  await expect(page.getByText('取得服務列表失敗')).toBeVisible()
  await expect(tab(page, '首頁')).toHaveAttribute('aria-current', 'page')
})

test('a member of a trial community gets an alert and no page', async ({ page }) => {
  await startAs(page, 'zhiming')
  await expect(tab(page, '首頁')).toBeVisible()
  // Opens the introduction by the app's own navigation, as a tap on a service elsewhere would. The
  // void drops the result, so nothing has to be passed back to the test.
  await inApp(
    page,
    async () => void (await import('@/shell/router/views')).openPage('serviceIntro', { serviceId: 101 }),
  )
  await expect(page.getByText('您的社區無此功能權限')).toBeVisible()
  await button(page, '確定').click()
  // Checked after the alert is closed, when an introduction opened behind it would show.
  await expect(button(page, '點我預約')).toHaveCount(0)
})

test('the delivery modes need a household', async ({ page }) => {
  await startAs(page, 'visitor', '/#/service/serviceMode/logistics')
  await expect(button(page, /黑貓宅急便寄件/)).toBeVisible()
  await button(page, /嘉里快遞寄件/).click()
  await expect(page.getByRole('dialog')).toContainText('社區')
  await expect(page.locator('#service-screen')).toBeHidden()
})
