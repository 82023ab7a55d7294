import { expect, type Page } from '@playwright/test'
import welcome from '../../sandbox/welcome.json' with { type: 'json' }
import { inApp, tab } from '../app.ts'
import { test as base } from '../test.ts'

const newPassword = 'Rainy5678'

/** For people who sign in: no error is left behind, and no secret where somebody could read it later. */
export const test = base.extend({
  page: async ({ page }, use) => {
    const readable: string[] = []
    page.on('console', (message) => readable.push(message.text()))
    page.on('request', (request) => readable.push(request.url()))
    await page.clock.install()
    await page.emulateMedia({ reducedMotion: 'reduce' })
    await page.route('**/builderSplash.webp', (route) => route.abort()) // would cover every start for a while
    await use(page)
    if (page.isClosed()) return // by a mode that ends the app
    const secrets = [welcome.password, newPassword, ...(await sentCodes(page)), ...(await memberTokens(page))]
    expect(readable.filter((text) => secrets.some((secret) => text.includes(secret)))).toEqual([])
  },
})

const memberTokens = (page: Page) =>
  inApp(page, async () => {
    const { readMembership } = await import('@/backend/session/membership')
    const { AccessToken, RefreshToken } = readMembership() ?? {}
    return AccessToken && RefreshToken ? [AccessToken, RefreshToken] : []
  })

/** Who the running app takes for signed in, and who the next start will find. */
export const member = (page: Page) =>
  inApp(page, async () => {
    const { useAppStore } = await import('@/backend/store/appStore')
    const { readMembership } = await import('@/backend/session/membership')
    const { loginType, personalInfo } = useAppStore()
    return { now: loginType, stored: readMembership()?.loginType ?? null, name: personalInfo?.Name ?? '' }
  })
export const signedIn = (name: string) => ({ now: 3, stored: 3, name })
export const signedOut = { now: null, stored: null, name: '' }

export const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()
export const fill = (page: Page, name: string, text: string) =>
  page.getByRole('textbox', { name, exact: true }).fill(text)

/** For a moment after each answer, taps count as second taps on the button before; and good news stay to be read. */
export const pause = (page: Page) => page.clock.fastForward(1000)

/** The sign-in has gone, and nothing else lies above the home page. */
export async function isHome(page: Page) {
  await pause(page)
  await expect(page.locator('#memberlogin-screen')).toBeHidden()
  await tab(page, '首頁').click({ trial: true })
}

export async function enterPhone(page: Page, phone: string) {
  await fill(page, '手機號碼', phone)
  await press(page, '下一步')
}

export async function signIn(page: Page, phone = welcome.phone) {
  await enterPhone(page, phone)
  await fill(page, '密碼', welcome.password)
  await page.waitForTimeout(1000) // the form ignores a second tap for a moment
  await press(page, '登入')
}

export async function sentCodes(page: Page) {
  const sent = (await (await page.request.get('/sandbox/codes')).json()) as { code: string }[]
  return sent.map(({ code }) => code)
}

export async function enterCode(page: Page) {
  await expect(page.getByText('已發送一封 6 碼的驗證碼簡訊到')).toBeVisible()
  await pause(page)
  await fill(page, '驗證碼', (await sentCodes(page)).at(-1) ?? '')
  await press(page, '驗證手機號碼')
}

/** At a sign-up: everything but the password. */
export async function enterAboutMe(page: Page) {
  await fill(page, '使用者名稱', '新住戶')
  await page.getByRole('combobox', { name: '生日' }).click()
  await press(page, '完成')
  await page.getByRole('combobox', { name: '性別' }).click()
  await page.getByRole('radio', { name: '女' }).check()
  await press(page, '選擇')
}
