/*
 * Shared steps and checks for tests that sign a member in. The checks compare the running app's
 * state with the stored membership, so a test notices when the two disagree. The steps go through
 * the visible form, and enterCode only works after a step that has made the back end send a code.
 */
import { expect, type Page } from '@playwright/test'
import { tab } from './app.ts'

/** Who the running app takes for signed in, and who the next start will find. */
export const member = (page: Page) =>
  page.evaluate(
    async ([store, membership]) => {
      // These imports run in the browser, so the paths come in as arguments, and the casts only
      // give them types.
      const { useAppStore } = (await import(store)) as typeof import('../src/backend/store/appStore.ts')
      const { readMembership } = (await import(membership)) as typeof import('../src/backend/membership.ts')
      const { loginType, personalInfo } = useAppStore()
      return { now: loginType, stored: readMembership()?.loginType ?? null, name: personalInfo?.Name ?? '' }
    },
    ['/src/backend/store/appStore.ts', '/src/backend/membership.ts'] as const,
  )
export const signedIn = (name: string) => ({ now: 3, stored: 3, name })
export const signedOut = { now: null, stored: null, name: '' }

/**
 * The match is exact because names contain one another: '確定' is also part of '確定登出'.
 */
export const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()
export const fill = (page: Page, name: string, text: string) =>
  page.getByRole('textbox', { name, exact: true }).fill(text)
export const isHome = (page: Page) => expect(tab(page, '首頁')).toBeInViewport()

export async function enterPhone(page: Page, phone: string) {
  await fill(page, '手機號碼', phone)
  await press(page, '下一步')
}

export async function enterCode(page: Page) {
  await expect(page.getByText('秒後重新發送').first()).toBeVisible()
  await page.waitForTimeout(1000) // until then, taps count as second taps on the button before
  // The last code in the list is the one typed. With an empty list the field stays empty.
  const sent = (await (await page.request.get('/sandbox/codes')).json()) as { code: string }[]
  await fill(page, '驗證碼', sent.at(-1)?.code ?? '')
  await press(page, '驗證手機號碼')
}
