/*
 * Tries the sandbox's own page as a person would use it: its sample links, its action forms and
 * its push form. What is done there must show in the app, or in the status line of the page. The
 * last test triggers its action through `act` instead, while the app is running.
 */
import { expect } from '@playwright/test'
import { act, startAs, startWithPushes } from '../app.ts'
import { test } from '../test.ts'

test('a sample link opens its page as its person, in its view and with its state', async ({ page }) => {
  await page.goto('/sandbox/')
  await page.getByText('註冊、登入與會員升級').click()
  await page.getByRole('link', { name: '升級：忘記密碼，設定新密碼' }).click()
  // The click also shows that nothing lies over the form, since Playwright waits until the field
  // can receive it.
  await page.getByRole('textbox', { name: '確認密碼' }).click()
  await expect(page.getByRole('dialog')).toHaveCount(0)

  await page.goto('/sandbox/')
  await page.getByText('註冊、登入與會員升級').click()
  await page.getByRole('link', { name: '登入', exact: true }).click()
  // Being in the document is not enough: the login view must be the one scrolled into sight.
  await expect(page.locator('#memberlogin-screen').getByRole('heading', { name: '註冊/登入' })).toBeInViewport()
})

test('an action takes its inputs from a form, and says what has happened', async ({ page }) => {
  await page.goto('/sandbox/')
  await page.getByText('社區點數', { exact: true }).click()
  const form = page.getByRole('form', { name: '管理室發放點數' })
  await form.getByRole('combobox').selectOption('晴川苑 A 棟 8 樓之 1')
  await form.getByRole('button').click()
  await expect(page.getByRole('status')).toHaveText('這一戶現在有 310 點一般點數。')
})

test('a push of any feature can be sent with its details', async ({ page }) => {
  await startAs(page, 'yijun', '/sandbox/')
  await page.getByLabel('App 沒有開啟').check()
  const form = page.locator('#push')
  await form.getByLabel('內容').fill('規章更新了')
  await form.getByLabel('功能').fill('rulesDetail')
  await form.getByLabel('其他資料').fill('{ "StatuteId": 5201 }')
  await form.getByRole('button').click()
  await expect(page.getByRole('heading', { name: '晴川苑住戶規約' })).toBeVisible()
})

test('a household that the office activates appears in the running app', async ({ page }) => {
  await startWithPushes(page, 'visitor')
  await act(page, 'activateHousehold', { household: '1204' })
  // The heading may be on a view that is not showing, so it only has to exist.
  await expect(page.getByRole('heading', { name: '晴川苑', includeHidden: true })).toBeAttached()
})
