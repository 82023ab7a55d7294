/*
 * Fills a signed-in member's phone with personal data, ends the session, and checks that none of
 * it can still be found. The setup before each test first proves that the search does find the
 * data, so that an empty result later means removal. One test then ends the session with the
 * button and the other with expired tokens; both compare with the same expected result.
 */
import { expect, test, type Page } from '@playwright/test'
import { startAs } from './app.ts'

/**
 * The order must match the paths in `modules`, because the helpers pick each module by its
 * position. The cast from unknown hides a mismatch from the type checker.
 */
type Modules = [
  typeof import('../src/base/storage.ts'),
  typeof import('../src/backend/live/chatHub.ts'),
  typeof import('../src/backend/cache/sqlite.ts'),
  typeof import('../src/backend/store/appStore.ts'),
]
const modules = ['base/storage', 'backend/live/chatHub', 'backend/cache/sqlite', 'backend/store/appStore']

/** What every member leaves on the phone sooner or later: a card, a chat, a bill at hand. */
const useFeatures = (page: Page) =>
  page.evaluate(
    async (addresses) => {
      const loaded = await Promise.all(addresses.map((address) => import(address) as Promise<unknown>))
      const [, { initChatConnection }, { insertStore, memberCardColumns }, { useAppStore }] = loaded as Modules
      await insertStore(
        'memberCardList',
        memberCardColumns.map(() => '張雅婷'),
      )
      useAppStore().setBillDetail({ payer: '張雅婷' })
      // Kept on the window so that `traces` can read its state after the sign-out. Reloading the
      // page would lose it.
      Object.assign(window, { chat: await initChatConnection() })
    },
    modules.map((name) => `/src/${name}.ts`),
  )

/** The places on this phone that know the member, and the state of the chat that they had open. */
const traces = (page: Page) =>
  page.evaluate(
    async (addresses) => {
      const loaded = await Promise.all(addresses.map((address) => import(address) as Promise<unknown>))
      const [{ $decrypt }, , { readStore }, { useAppStore }] = loaded as Modules
      // A text that `$decrypt` turns into nothing is searched as it stands. An entry of the app
      // store replaces a localStorage key of the same name.
      const places: Record<string, unknown> = {
        ...Object.fromEntries(Object.entries(localStorage).map(([key, text]) => [key, $decrypt(text, key) || text])),
        ...useAppStore(),
        cards: await readStore('*', 'memberCardList'),
      }
      const known = /張雅婷|yating|YT1225/
      return {
        known: Object.keys(places).filter((name) => known.test(JSON.stringify(places[name]))),
        chat: (window as unknown as { chat: { state: string } }).chat.state,
      }
    },
    modules.map((name) => `/src/${name}.ts`),
  )

const nothing = { known: [], chat: 'Disconnected' }

test.beforeEach(async ({ page }) => {
  await startAs(page, 'yating')
  await expect(page.locator('html')).toHaveCSS('--dv-primary', '#8a4a26')
  await useFeatures(page)
  // Other places may know the member too, but these four must.
  const known: unknown = expect.arrayContaining(['Membership', 'personalInfo', 'billDetail', 'cards'])
  expect(await traces(page)).toEqual({ known, chat: 'Connected' })
})
test.afterEach(({ request }) => request.post('/sandbox/reset'))

test('a member who signs out leaves nothing behind', async ({ page }) => {
  await page.getByRole('dialog').getByRole('button', { name: '取消' }).click()
  await page.getByRole('button', { name: '登出當前會員' }).click()
  await page.getByRole('button', { name: '確定登出' }).click()
  await expect(page.getByRole('heading', { name: '註冊/登入' })).toBeInViewport()
  await expect(page.locator('html')).toHaveCSS('--dv-primary', '#0a746b')
  // Polled, since the clearing may still be going on when the heading comes into view.
  await expect.poll(() => traces(page)).toEqual(nothing)
})

test('a session that the server has ended leaves nothing behind, and asks for a new sign-in', async ({ page }) => {
  // Both have to expire: with a working refresh token, the call below could simply get a new
  // member token.
  for (const expire of ['member', 'refresh']) await page.request.post('/sandbox/tokens', { data: { expire } })
  await page.evaluate(async (module) => {
    const { refreshMemberToken } = (await import(module)) as typeof import('../src/backend/session/tokens.ts')
    await refreshMemberToken()
  }, '/src/backend/session/tokens.ts')
  await page.getByRole('button', { name: '再試一次' }).click()
  await expect(page.getByRole('heading', { name: '註冊/登入' })).toBeInViewport()
  await expect.poll(() => traces(page)).toEqual(nothing)
})
