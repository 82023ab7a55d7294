import { expect, type Page } from '@playwright/test'
import { inApp, startAs } from '../app.ts'
import { test } from '../test.ts'

/** What every member leaves on the phone sooner or later: a card, a chat, a bill at hand. */
const useFeatures = (page: Page) =>
  inApp(page, async () => {
    const { initChatConnection } = await import('@/backend/live/chatHub')
    const { insertStore, memberCardColumns } = await import('@/backend/cache/sqlite')
    const { useBillStore } = await import('@/payments/bills/billStore')
    await insertStore(
      'memberCardList',
      memberCardColumns.map(() => '張雅婷'),
    )
    Object.assign(useBillStore(), { billDetail: { payer: '張雅婷' } })
    Object.assign(window, { chat: await initChatConnection() })
  })

/** The places on this phone that know the member, and the state of the chat that they had open. */
const traces = (page: Page) =>
  inApp(page, async () => {
    const { $decrypt } = await import('@/base/storage')
    const { readStore } = await import('@/backend/cache/sqlite')
    const { useAppStore } = await import('@/backend/store/appStore')
    const { useBillStore } = await import('@/payments/bills/billStore')
    const places: Record<string, unknown> = {
      ...Object.fromEntries(Object.entries(localStorage).map(([key, text]) => [key, $decrypt(text, key) || text])),
      ...useAppStore(),
      ...useBillStore(),
      cards: await readStore('*', 'memberCardList'),
    }
    const known = /張雅婷|yating|YT1225/
    return {
      known: Object.keys(places).filter((name) => known.test(JSON.stringify(places[name]))),
      chat: (window as unknown as { chat: { state: string } }).chat.state,
    }
  })

const nothing = { known: [], chat: 'Disconnected' }

test.beforeEach(async ({ page }) => {
  await startAs(page, 'yating')
  await expect(page.locator('html')).toHaveCSS('--dv-primary', '#8a4a26')
  await useFeatures(page)
  const known: unknown = expect.arrayContaining(['Membership', 'personalInfo', 'billDetail', 'cards'])
  expect(await traces(page)).toEqual({ known, chat: 'Connected' })
})

test('a member who signs out leaves nothing behind', async ({ page }) => {
  await page.getByRole('dialog').getByRole('button', { name: '取消' }).click()
  await page.getByRole('button', { name: '登出當前會員' }).click()
  await page.getByRole('button', { name: '確定登出' }).click()
  await expect(page.getByRole('heading', { name: '註冊/登入' })).toBeInViewport()
  await expect(page.locator('html')).toHaveCSS('--dv-primary', '#0a746b')
  await expect.poll(() => traces(page)).toEqual(nothing)
})

test('a session that the server has ended leaves nothing behind, and asks for a new sign-in', async ({ page }) => {
  for (const expire of ['member', 'refresh']) await page.request.post('/sandbox/tokens', { data: { expire } })
  await inApp(page, async () => {
    const { refreshMemberToken } = await import('@/backend/session/tokens')
    await refreshMemberToken()
  })
  await page.getByRole('button', { name: '再試一次' }).click()
  await expect(page.getByRole('heading', { name: '註冊/登入' })).toBeInViewport()
  await expect.poll(() => traces(page)).toEqual(nothing)
})
