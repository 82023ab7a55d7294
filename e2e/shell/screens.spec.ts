import { expect } from '@playwright/test'
import { inApp, startAs, tab } from '../app.ts'
import { test } from '../test.ts'

test('login and service screen lie above the main view, and the back key leaves them page by page', async ({
  page,
}) => {
  await startAs(page, 'visitor')
  await expect(tab(page, '首頁')).toBeVisible()
  await inApp(page, async () => {
    const { loginScreenOpen, serviceScreenOpen } = await import('@/shell/router/screens')
    await serviceScreenOpen('Signs')
    await loginScreenOpen('/guideline/input')
  })
  const login = page.getByRole('heading', { name: 'input 輸入框' })
  const service = page.getByRole('heading', { name: 'Signs 標籤/標示' })
  await expect(login).toBeInViewport()
  await expect(login).toBeFocused()
  await tab(page, '首頁').focus() // which is out of reach below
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
    await loginScreenOpen('/guideline/List')
  })
  await expect(page.getByRole('heading', { name: 'List', exact: true })).toBeInViewport()
})

test('a page opens with whatever stands in its parameters', async ({ page }) => {
  await startAs(page, 'visitor')
  await expect(tab(page, '首頁')).toBeVisible()
  const id = '50% a/b?c=1#d'
  const received = inApp(
    page,
    async (id) => {
      const { openPageByText, routerOf } = await import('@/shell/router/views')
      const router = routerOf('main')
      Object.assign(router.routes.find(({ name }) => name === 'Signs') ?? {}, { path: '/signs/:id' })
      await new Promise((resolve) => {
        router.once('routeChanged', resolve)
        void openPageByText('Signs', { id })
      })
      return router.currentRoute.params.id
    },
    id,
  )
  expect(await received).toBe(id)
})
