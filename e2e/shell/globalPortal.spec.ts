/*
 * Covers what floats over a page or takes room from it: the portal button with its panel, and the
 * ads at the top and bottom. Most checks compare bounding boxes, polled where the layout still
 * moves. Responses are held back by a promise that the test resolves itself, so that it can
 * measure the page before and after the data arrives. The last test applies the same measuring to
 * a list's scroll position.
 */
import { expect, type Page } from '@playwright/test'
import { currentPage, goBack, scrollToEnd, settled, startAs, tab } from '../app.ts'
import { test } from '../test.ts'

const openGuideline = (page: Page) => startAs(page, 'yijun', '/#/guideline/List')

test('the portal button goes where it is drawn, stays there, and leads to the other parts of the app', async ({
  page,
}) => {
  await openGuideline(page)
  const button = page.getByRole('button', { name: '捷徑' })
  const place = async () => {
    const { x = 0, y = 0 } = (await button.boundingBox()) ?? {}
    return [Math.round(x), Math.round(y)]
  }
  const { width, height } = page.viewportSize() ?? { width: 0, height: 0 }
  // A bounding box gives the top left corner, so the button's own 58 pixels are taken off along
  // with its distance from the edge. In a view 390 wide, x is 390 - 16 - 58 = 316.
  await expect.poll(place).toEqual([width - 16 - 58, height - 102 - 58])
  await expect.poll(async () => (await place())[1]).toBeLessThan(height - 102 - 58) // off the page's small buttons

  await button.hover()
  await page.mouse.down()
  await page.mouse.move(150, 400, { steps: 5 })
  // hover puts the pointer on the middle of the button, so its corner follows 29 pixels behind:
  // 121 and 371. On release it goes to the left edge, x = 16, and keeps its height. The drag must
  // not count as a click, hence no dialog.
  await expect.poll(place).toEqual([150 - 29, 400 - 29])
  await page.mouse.up()
  await expect.poll(place).toEqual([16, 400 - 29])
  await expect(page.getByRole('dialog')).toHaveCount(0)

  await page.getByText('下方廣告').scrollIntoViewIfNeeded()
  // Without a drag the button makes way for the page's content; once somebody has placed it,
  // scrolling must not move it.
  await expect.poll(place).toEqual([16, 400 - 29])

  await button.click()
  const panel = page.getByRole('dialog', { name: '想去哪裡呢？' })
  await expect(panel).toBeVisible()
  await page.goBack()
  await expect(panel).toBeHidden()
  // Closing the panel hands the focus back to the button that opened it, for people who use a
  // keyboard or a screen reader.
  await expect(button).toBeFocused()

  await button.click()
  await panel.getByRole('button', { name: '首頁' }).click()
  await expect(panel).toBeHidden()
  await expect(tab(page, '首頁')).toBeInViewport()
  await expect(button).toHaveCount(0)
})

test('the portal button rests on no rating or tag, wherever the page is scrolled to', async ({ page }) => {
  await startAs(page, 'yijun', '/#/communityStore/communityStoreList/18030501')
  await expect(page.getByRole('button', { name: '捷徑' })).toBeVisible()
  const covered = () =>
    page.evaluate(() => {
      const button = document.querySelector('.global-portal button:not(.away)')?.getBoundingClientRect()
      // Returns a text rather than an empty list, so that a missing button can't pass for one that
      // covers nothing.
      if (!button) return ['no button']
      const ratings = [...document.querySelectorAll('.page-current .store-row :is([role=img], .status-tag)')]
      return ratings.flatMap((each) => {
        const { left, right, top, bottom } = each.getBoundingClientRect()
        // Two boxes overlap when each begins before the other ends, on both axes. Edges that only
        // touch don't count.
        const isCovered = left < button.right && right > button.left && top < button.bottom && bottom > button.top
        return isCovered ? each.textContent : []
      })
    })
  const scroll = () =>
    page.evaluate(async () => {
      document.querySelector('.page-current .page-content')?.scrollBy(0, 30)
      await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve))) // the page has heard of it
    })
  await expect(page.locator('.store-row').first()).toBeVisible()
  for (let step = 0; step < 5; step++) {
    await scroll()
    await expect.poll(covered).toEqual([])
  }
})

test('the portal button stays under a finger while a list arrives, and the tap counts', async ({ page }) => {
  let answer = () => {}
  // The promise runs its callback at once, so answer is the real resolver before the route can be
  // asked. Until it is called, the request for the stores hangs.
  const answered = new Promise<void>((resolve) => (answer = resolve))
  await page.route('**/Stores/FilterOrigLocationStoreList*', async (route) => {
    await answered
    await route.continue()
  })
  await startAs(page, 'yijun', '/#/communityStore/communityStoreList/18030501')
  const button = page.getByRole('button', { name: '捷徑' })
  await button.hover()
  const before = await button.boundingBox()
  await page.mouse.down()
  answer()
  await expect(page.locator('.store-row').first()).toBeVisible()
  await page.waitForTimeout(600) // the button moves once the page has come to rest
  expect(await button.boundingBox()).toEqual(before)
  // The press was at the middle, 29 pixels in from the corner; this point is 30 in. One pixel of
  // movement must still be a tap, not a drag.
  await page.mouse.move((before?.x ?? 0) + 30, (before?.y ?? 0) + 30)
  await page.mouse.up()
  await expect(page.getByRole('dialog', { name: '想去哪裡呢？' })).toBeVisible()
})

test('an ad has its room while it is awaited, and none when there is none', async ({ page }) => {
  let answer = () => {}
  const answered = new Promise<void>((resolve) => (answer = resolve))
  await page.route('**/ads/dovrin-listtop-banner?*', async (route) => {
    await answered
    // A null answer stands for no ad. The title then moves up by the 100 pixels that were kept
    // free.
    await route.fulfill({ json: null })
  })
  await openGuideline(page)
  const title = page.getByText('列表標題')
  const top = async () => (await title.boundingBox())?.y ?? 0
  await expect(title).toBeVisible()
  const before = await top()
  answer()
  await expect.poll(top).toBe(before - 100)

  const mainView = page.locator('#main-view')
  const height = async () => (await mainView.boundingBox())?.height
  const full = page.viewportSize()?.height ?? 0
  await page.getByText('下方廣告').click()
  const ad = page.getByRole('complementary').getByRole('button', { name: /AD$/ })
  await expect(ad).toBeVisible()
  // The bottom ad shortens the main view by 50 pixels instead of lying over it. The second click
  // on the same row takes the ad away and gives the full height back.
  expect(await height()).toBe(full - 50)
  await ad.click()
  await expect(page.getByRole('dialog', { name: '到府服務' })).toBeVisible()
  await page.goBack()
  await page.getByText('下方廣告').click()
  await expect.poll(height).toBe(full)
})

test('the bottom ad is gone when a page without one slides in, so that its buttons stay in place', async ({ page }) => {
  await startAs(page, 'jiahao', '/#/vote/voteList')
  await expect(page.getByRole('complementary')).toBeVisible()
  // Started before the click and awaited after it, so that the brief transition isn't missed. The
  // result is wrapped in an object because a bare false would keep waitForFunction waiting.
  const isAdShown = page.waitForFunction(() =>
    document.querySelector('#main-view.router-transition-forward')
      ? { value: !!document.querySelector('aside') }
      : null,
  )
  await page.getByRole('button', { name: /垃圾集中場/ }).click()
  expect(await (await isAdShown).jsonValue()).toEqual({ value: false })
  await expect(page.getByRole('button', { name: /開始投票/ })).toBeVisible()
})

test('a list that was scrolled to its end is still there after a step back', async ({ page }) => {
  await startAs(page, 'yijun', '/#/billList/')
  const bill = currentPage(page).locator('.list-row').last()
  await expect(bill).toBeVisible()
  await scrollToEnd(currentPage(page).locator('.page-content'))
  const top = async () => (await bill.boundingBox())?.y
  await expect(currentPage(page).locator('.list-top-ad')).toBeHidden() // it folds away, which moves the rows
  await bill.click({ trial: true }) // waits until the rows have slid in
  const before = (await top()) ?? 0
  await bill.click()
  await expect(page.getByRole('heading', { name: '管理費', exact: true })).toBeHidden()
  await goBack(page)
  await settled(page)
  // A precision of -1 allows a difference of less than 5 pixels.
  await expect.poll(top).toBeCloseTo(before, -1)
})
