/*
 * Calls the app's router functions inside the browser to put screens on top of each other, then
 * checks through the page what is visible, focused and tappable. The callbacks given to inApp
 * import the app's modules there and receive outer values as arguments. Covered are the order in
 * which Back uncovers the layers, a screen closed and reopened in the middle of a slide, and a
 * route parameter full of URL characters.
 */
import { expect } from '@playwright/test'
import { inApp, startAs, tab } from '../app.ts'
import { test } from '../test.ts'

test('the screens lie above the main view, and the back key leaves them page by page', async ({ page }) => {
  await startAs(page, 'visitor')
  await expect(tab(page, '首頁')).toBeVisible()
  await inApp(page, async () => {
    const { loginScreenOpen, openInFront, serviceScreenOpen } = await import('@/shell/router/screens')
    const { openPage } = await import('@/shell/router/views')
    // Opened first, yet it has to lie on top: Back further down removes this page first, then the
    // login screen, then the service screen.
    await openInFront(() => openPage('Button', {}, { view: 'alarmScreen' }))
    await serviceScreenOpen('Signs')
    await loginScreenOpen('/guideline/input')
  })
  const alarm = page.getByRole('heading', { name: 'Button 按鈕' })
  const login = page.getByRole('heading', { name: 'input 輸入框' })
  const service = page.getByRole('heading', { name: 'Signs 標籤/標示' })
  await alarm.click() // nothing covers it
  await expect(alarm).toBeFocused()
  // Each call tries to move the focus to a layer underneath. The proof is the check after the
  // loop, where the alarm heading must still hold it.
  for (const below of [tab(page, '首頁'), login, service]) await below.focus() // which is out of reach
  await expect(alarm).toBeFocused()

  await page.goBack()
  await expect(alarm).toHaveCount(0)
  await expect(login).toBeInViewport()
  // With each step back the focus has to move to the heading of the layer that is uncovered, not
  // just the picture.
  await expect(login).toBeFocused()
  await page.goBack()
  await expect(login).toHaveCount(0)
  await expect(service).toBeInViewport()
  await expect(service).toBeFocused()
  await page.goBack()
  await expect(service).toHaveCount(0)
  await expect(page.getByRole('heading', { name: 'Dovrin', exact: true })).toBeFocused()
  await expect(tab(page, '首頁')).toBeInViewport()

  await inApp(page, async () => {
    const { loginScreenOpen } = await import('@/shell/router/screens')
    // The login screen was left with another page in it, so opening it again must show the new
    // path and not the earlier page.
    await loginScreenOpen('/guideline/List')
  })
  await expect(page.getByRole('heading', { name: 'List', exact: true })).toBeInViewport()
})

for (const direction of ['forward', 'backward']) {
  test(`a screen that is reopened while a page slides ${direction} still takes taps`, async ({ page }) => {
    await startAs(page, 'visitor')
    await expect(tab(page, '首頁')).toBeVisible()
    await inApp(
      page,
      async (direction) => {
        const { backIn, serviceScreenClose, serviceScreenOpen } = await import('@/shell/router/screens')
        const { openPage, routerOf } = await import('@/shell/router/views')
        // Looks once per animation frame and has no limit of its own; a condition that is never
        // met ends with the test's timeout.
        const until = async (isMet: () => unknown) => {
          while (!isMet()) await new Promise(requestAnimationFrame)
        }
        await serviceScreenOpen('Signs')
        // The router refuses page changes while a transition runs, so the next page is opened only
        // when this flag is true again.
        await until(() => routerOf('serviceScreen').allowPageChange)
        // Not awaited, because the following steps have to happen while the page is still sliding.
        void openPage('Button', {}, { view: 'serviceScreen' })
        // For a backward slide the forward one must first finish; only then does going back start
        // the transition the test is after.
        if (direction === 'backward') {
          await until(() => routerOf('serviceScreen').allowPageChange)
          backIn('serviceScreen')
        }
        // The router sets this class for the duration of the slide, so closing and reopening right
        // after it falls into the middle of the movement.
        await until(() => document.querySelector(`#service-screen .router-transition-${direction}`))
        serviceScreenClose()
        await serviceScreenOpen('Signs')
      },
      direction,
    )
    const screen = page.locator('#service-screen')
    // The array form demands exactly one heading, so a page left over from the interrupted slide
    // would fail here.
    await expect(screen.locator('h1')).toHaveText(['Signs 標籤/標示'])
    await screen.getByRole('button', { name: '返回' }).tap()
    await expect(screen).toBeHidden()
  })
}

test('a page opens with whatever stands in its parameters', async ({ page }) => {
  await startAs(page, 'visitor')
  await expect(tab(page, '首頁')).toBeVisible()
  // Each special character can break a path: "% a" is no valid escape, the slash would split the
  // segment, and ? and # would start a query and a fragment.
  const id = '50% a/b?c=1#d'
  const received = inApp(
    page,
    async (id) => {
      const { openPageByText, routerOf } = await import('@/shell/router/views')
      const router = routerOf('main')
      // Gives the Signs route a parameter for this test only. The empty object keeps Object.assign
      // from throwing if no route is found.
      Object.assign(router.routes.find(({ name }) => name === 'Signs') ?? {}, { path: '/signs/:id' })
      await new Promise((resolve) => {
        // The listener is attached before the page is opened, so the event can not slip past.
        router.once('routeChanged', resolve)
        void openPageByText('Signs', { id })
      })
      return router.currentRoute.params.id
    },
    id,
  )
  expect(await received).toBe(id)
})
