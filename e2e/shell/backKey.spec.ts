/*
 * Back is pressed here in two ways: through the browser's own history with goBack, and by calling
 * onBackPage inside the app where a press has to fall within an animation. The tests build up
 * pages, sheets, popups, web pages and full screens, then check that one press removes just the
 * topmost layer. Many of them finish with a tap on what should now be free, since Playwright
 * refuses to tap an element that something else covers. Layers that no button on the page opens
 * are opened through the router modules, by way of inApp.
 */
import { expect } from '@playwright/test'
import { currentPage, inApp, settled, startAs, tab } from '../app.ts'
import { test } from '../test.ts'

// Three presses undo three layers in turn: the sheet, the guideline page, then the app itself. The
// app is started right on the guideline's address, yet the second press must still find the home
// tab beneath it.
test('the back key closes what is on top first, then goes back, then leaves', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/Button')
  const guideline = page.getByRole('heading', { name: 'Button 按鈕' })
  await page.getByRole('button', { name: '底部面板與兩個按鈕' }).click()
  const sheet = page.getByRole('dialog')
  await expect(sheet).toBeVisible()

  await page.goBack()
  await expect(sheet).toBeHidden()
  await expect(guideline).toBeVisible()

  await page.goBack()
  await expect(guideline).toHaveCount(0)
  await expect(tab(page, '首頁')).toHaveAttribute('aria-current', 'page')

  await page.goBack()
  // The blank page is what the tab showed before the app, so an extra history entry left by the
  // sheet would fail this check.
  await expect(page).toHaveURL('about:blank')
})

test('a second Back that follows at once stays in the app', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/Button')
  await page.getByRole('button', { name: '底部面板與兩個按鈕' }).click()
  await expect(page.getByRole('dialog')).toBeVisible()
  // Both calls run in one task, so the app can't react to the first before the second is made. Two
  // goBack calls would each wait for their navigation.
  await page.evaluate(() => {
    history.back()
    history.back()
  })
  await expect(tab(page, '首頁')).toHaveAttribute('aria-current', 'page')
  await tab(page, '首頁').tap()
})

test('the back key leaves a web page inside the app before it leaves the page below', async ({ page }) => {
  // Init scripts run before the page's own, so the app never gets to see the deleted function.
  await page.addInitScript(() => Reflect.deleteProperty(URL, 'canParse')) // as on phones with iOS 16
  await startAs(page, 'visitor')
  await tab(page, '到府服務').dblclick() // a second tap opens no second one
  // A frame locator is strict: if the double tap had opened two iframes, the check below would
  // fail instead of picking one.
  const storefront = page.frameLocator('iframe').getByText('居家清潔')
  await expect(storefront).toBeVisible()
  await page.goBack()
  await expect(storefront).toHaveCount(0)
  await expect(tab(page, '首頁')).toBeVisible()
})

test('the back key still leaves once web pages have filled the tab’s history', async ({ page }) => {
  await startAs(page, 'visitor')
  await page.evaluate(() => {
    // Chromium holds at most 50 entries per tab, so 47 bring the visits below close to the limit,
    // where a push no longer makes history.length grow. No URL is given, so every added entry
    // keeps the address and state of the current one.
    while (history.length < 47) history.pushState(history.state, '')
  })
  for (let visits = 0; visits < 4; visits++) {
    await tab(page, '到府服務').tap()
    await expect(page.frameLocator('iframe').getByText('居家清潔')).toBeVisible()
    await page.goBack()
    await expect(page.locator('iframe')).toHaveCount(0)
    await page.waitForTimeout(500) // a quicker second tap opens no second page
  }
  await page.goBack()
  await expect(page).toHaveURL('about:blank')
})

for (const view of ['main', 'serviceScreen'] as const)
  test(`the back key closes stacked sheets and popups from the top, in the view ${view}`, async ({ page }) => {
    // The same guideline is reached in two ways: as a page of the main view by its address, or in
    // the service screen opened over the start page.
    await startAs(page, 'visitor', view === 'main' ? '/#/guideline/Button' : '/')
    if (view === 'serviceScreen')
      await inApp(page, async () => (await import('@/shell/router/screens')).serviceScreenOpen('Button'))
    await page.getByRole('button', { name: '副標題、關閉鈕與疊放' }).tap()
    await page.getByRole('button', { name: '招牌雞腿飯' }).tap()
    await page.getByRole('button', { name: '過敏原與營養標示' }).tap()

    // Listed from the bottom up, in the order of opening. The count is compared before pop
    // shortens the list, so the rounds expect 3, 2 and 1 open layers, and each taps the heading of
    // the top one.
    const titles = ['購物車', '招牌雞腿飯', '過敏原與營養標示']
    while (titles.length) {
      await expect(page.locator('.sheet-modal.modal-in, .popup.modal-in')).toHaveCount(titles.length)
      await page.getByRole('dialog', { name: titles.pop() }).getByRole('heading').first().tap() // nothing covers it
      await page.goBack()
    }
    await expect(page.getByRole('dialog')).toHaveCount(0)
    // The page's own button must still work after three presses of Back, which shows that closing
    // the layers has not used up the step that leads off the page.
    await page.getByRole('button', { name: '返回' }).tap()
    await expect(page.getByRole('heading', { name: 'Button 按鈕' })).toHaveCount(0)
    await tab(page, '首頁').tap()
  })

test('the back key belongs to a sheet or popup that was opened again while it slid out', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/Button')
  for (const name of ['底部面板與兩個按鈕', '全螢幕視窗']) {
    await page.getByRole('button', { name }).click()
    await expect(page.getByRole('dialog')).toBeVisible()
    await inApp(
      page,
      async (name) => {
        const { onBackPage } = await import('@/shell/router/backKey')
        const opener = [...document.querySelectorAll('button')].find(({ textContent }) => textContent.trim() === name)
        // The first press starts the closing, the click opens the same layer again while it is
        // still moving, and the second press must close it for good. The pause between them is a
        // single timer turn, much shorter than a slide. The click is made on the element itself
        // because the layer may still cover the button.
        for (const press of [onBackPage, () => opener?.click(), onBackPage]) {
          press()
          await new Promise((resolve) => setTimeout(resolve))
        }
      },
      name,
    )
    await expect(page.getByRole('dialog')).toHaveCount(0)
    await page.getByRole('heading', { name: 'Button 按鈕' }).tap() // nothing covers it
  }
})

test('a login screen opened from a sheet covers it, and a page that is left takes its sheet along', async ({
  page,
}) => {
  await startAs(page, 'visitor', '/#/guideline/Button')
  await page.getByRole('button', { name: '副標題、關閉鈕與疊放' }).tap()
  const cart = page.getByRole('dialog', { name: '購物車' })
  // The focus arrives with the sheet, so waiting for it keeps the login screen from being opened
  // too early.
  await expect(cart.getByRole('heading')).toBeFocused()
  await inApp(page, async () => (await import('@/shell/router/screens')).loginScreenOpen())
  const phone = page.locator('#memberlogin-screen').getByRole('textbox')
  // This tap succeeds only if the login screen lies above the cart.
  await phone.tap()
  await page.goBack()
  await expect(phone).toBeHidden()
  await expect(cart).toBeVisible()

  // The cart belongs to the guideline page. Once goHome leaves that page, the sheet must go too,
  // or it would cover the home tab that is tapped next.
  await inApp(page, async () => (await import('@/shell/router/views')).goHome())
  await expect(cart).toHaveCount(0)
  await tab(page, '首頁').tap()
})

test('open sheets make way for another page, and come back in their order', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/Button')
  await page.getByRole('button', { name: '副標題、關閉鈕與疊放' }).tap()
  await page.getByRole('button', { name: '招牌雞腿飯' }).tap()
  await page.getByRole('button', { name: '過敏原與營養標示' }).tap()
  // The promise of openPage is dropped, so the call returns without waiting for the page to
  // arrive.
  await inApp(page, async () => void (await import('@/shell/router/views')).openPage('Signs')) // as a push would
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await page.getByRole('heading', { name: 'Signs 標籤/標示' }).tap()

  // The first press leaves the Signs page and brings the sheets back with the last one on top;
  // each later press closes one and uncovers the next.
  for (const title of ['過敏原與營養標示', '招牌雞腿飯', '購物車']) {
    await page.goBack()
    await page.getByRole('dialog', { name: title }).getByRole('heading').first().tap() // nothing covers it
  }
})

test('the login screen covers a service screen that was opened over a sheet', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/Button')
  await page.getByRole('button', { name: '必須回答的面板' }).tap()
  await inApp(page, async () => (await import('@/shell/router/screens')).serviceScreenOpen('Signs'))
  // The button lies under the service screen by now, so the event is sent to it directly, without
  // a check of what is on top.
  await page.getByRole('button', { name: '我知道了' }).dispatchEvent('click')
  await inApp(page, async () => (await import('@/shell/router/screens')).loginScreenOpen())
  // A tap would prove nothing: it passes through the inert service screen.
  const zIndex = (id: string) => page.locator(id).evaluate((element) => Number(getComputedStyle(element).zIndex))
  expect(await zIndex('#memberlogin-screen')).toBeGreaterThan(await zIndex('#service-screen'))
})

test('the back key leaves a page that still slides in, once it stands, and only that page', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/List')
  await expect(page.getByRole('heading', { name: 'List' })).toBeVisible()
  await inApp(page, async () => {
    const { openPage, routerOf } = await import('@/shell/router/views')
    const { onBackPage } = await import('@/shell/router/backKey')
    const pressTwice = () => {
      onBackPage()
      onBackPage()
    }
    // The listeners are set before openPage, or the start of the slide could be missed. The timer
    // lets the router finish its own work for that event first. Both presses then fall into the
    // slide and must count as one: Signs goes, List stays.
    await new Promise((resolve) => {
      routerOf('main').once('pageBeforeIn', () => setTimeout(pressTwice))
      routerOf('main').once('pageAfterIn', resolve)
      void openPage('Signs')
    })
  })
  await expect(page.getByRole('heading', { name: 'Signs 標籤/標示' })).toHaveCount(0)
  await settled(page)
  await expect(currentPage(page).getByRole('heading', { name: 'List' })).toBeVisible()
})

test('going home, as after an expired session, waits for a page that slides in', async ({ page }) => {
  await startAs(page, 'visitor')
  await tab(page, '首頁').tap()
  await inApp(page, async () => {
    const { goHome, openPage, routerOf } = await import('@/shell/router/views')
    await new Promise((resolve) => {
      // goHome is called in mid-slide. If it were dropped, Signs would remain; if it cut into the
      // slide, the main view could end up without a current page, which the last line checks.
      routerOf('main').once('pageBeforeIn', () => setTimeout(goHome))
      routerOf('main').once('pageAfterIn', resolve)
      void openPage('Signs')
    })
  })
  await expect(page.getByRole('heading', { name: 'Signs 標籤/標示' })).toHaveCount(0)
  await expect(page.locator('#main-view .page-current')).toBeVisible()
})
