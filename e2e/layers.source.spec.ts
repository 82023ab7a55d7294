/*
 * Opens two layers through the app's own module, not through buttons, and checks their stacking by
 * what is in the viewport. The service screen is opened first and the login above it, so the first
 * step back must remove only the login and the second the service screen.
 */
import { expect, test } from '@playwright/test'
import { tab } from './app.ts'

test('login and service screen lie above the main view, and the back key leaves them page by page', async ({
  page,
}) => {
  await page.goto('/')
  await expect(tab(page, '首頁')).toBeVisible()
  await page.evaluate(async (module) => {
    const { loginScreenOpen, serviceScreenOpen } = (await import(module)) as typeof import('../src/shell/layers.ts')
    await serviceScreenOpen('Signs')
    await loginScreenOpen('/guideline/input')
  }, '/src/shell/layers.ts')
  const login = page.getByRole('heading', { name: 'input 輸入框' })
  const service = page.getByRole('heading', { name: 'Signs 標籤/標示' })
  await expect(login).toBeInViewport()

  await page.goBack()
  await expect(login).toHaveCount(0)
  await expect(service).toBeInViewport()
  await page.goBack()
  await expect(service).toHaveCount(0)
  await expect(tab(page, '首頁')).toBeInViewport()

  // Opens the login once more, since a layer must still work after it was left with the back key.
  await page.evaluate(async (module) => {
    const { loginScreenOpen } = (await import(module)) as typeof import('../src/shell/layers.ts')
    await loginScreenOpen('/guideline/List')
  }, '/src/shell/layers.ts')
  await expect(page.getByRole('heading', { name: 'List', exact: true })).toBeInViewport()
})
