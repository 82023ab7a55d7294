/*
 * Checks how the app renews its member and device tokens, by counting the requests that reach the
 * sandbox. Each test starts from an open app whose own start-up calls are over, makes a token
 * expire, and sends calls through the app's `apiRequest`. Two tests use a second tab of the same
 * browser context, which shares the stored session with the first.
 */
import { expect, type Page } from '@playwright/test'
import { calls, expireSession, forgetCalls, inApp, startAs } from '../app.ts'
import { press, signIn } from '../member/steps.ts'
import { test } from '../test.ts'

/** Calls the main back end from inside the running app, some times at once. Resolves to how many succeeded, if all have. */
const callFromApp = (page: Page, path: string, caller: 'member' | 'device', times: number) =>
  inApp(
    page,
    async (call) => {
      const { apiRequest } = await import('@/backend/hosts')
      const answers = Array.from({ length: call.times }, () => apiRequest[call.caller].get(call.path))
      return (await Promise.all(answers)).length
    },
    { path, caller, times },
  )

/** Opens the app and lets it make its own calls, which would else be counted with ours. */
async function open(tab: Page, start: () => Promise<unknown>) {
  // The waits are set up before `start` runs, as a response that came earlier would be missed.
  const own = [/Account\/PersonalInfo/, /GetUserCommunityList/, /GetCampaignBanners/].map((path) =>
    tab.waitForResponse(path),
  )
  await Promise.all([...own, start()])
  await expect(tab.getByRole('heading', { name: '晴川苑' })).toBeVisible()
  await tab.waitForTimeout(3000) // the last start-up step begins up to 2.5 s after the first paint
}

async function expireMemberToken(page: Page) {
  await page.request.post('/sandbox/tokens', { data: { expire: 'member' } })
  // Only calls made after this point are counted, so the tests can expect exact numbers.
  await forgetCalls(page)
  await inApp(page, async () => {
    const { readMembership, storeMembership } = await import('@/backend/session/membership')
    // The app's own record runs out as well, so it can know that the token is old before a host
    // refuses it. The other fields stay as they are.
    storeMembership({ ...readMembership(), clientExpireDate: Date.now() })
  })
}

test.beforeEach(({ page }) => open(page, () => startAs(page, 'yijun')))

test('an expired member token is refreshed once for ten calls made together', async ({ page }) => {
  await expireMemberToken(page)

  expect(await callFromApp(page, '/Account/PersonalInfo', 'member', 10)).toBe(10)
  expect(await calls(page, '/Authentication/RefreshToken')).toHaveLength(1)
  expect(await calls(page, '/Account/PersonalInfo')).toHaveLength(10)
})

/** What one tab stores reaches the others a moment later. This makes the moment a long one. */
const hearLate = (tab: Page) =>
  tab.evaluate((key) => {
    // From here on, this tab reads the key from `heard`, not from the real storage.
    let heard = localStorage.getItem(key)
    Storage.prototype.getItem = function (name) {
      return name === key ? heard : ((this[name] as string | undefined) ?? null)
    }
    // A tab's own writes count at once; just those of other tabs are held back.
    Storage.prototype.setItem = function (name, text) {
      if (name === key) heard = text
      this[name] = text
    }
    addEventListener('storage', (event) => {
      // The event sent below is not trusted. Without this check, it would start another timer, and
      // so on every half second.
      if (event.key !== key || !event.isTrusted) return
      setTimeout(() => {
        heard = event.newValue
        // At the real event, a listener that read the key still got the old text, so it is told
        // again now that the new one can be read.
        dispatchEvent(new StorageEvent('storage', { key }))
      }, 500)
    })
  }, 'Membership')

test('two tabs refresh the member token once, however late one hears of the other', async ({ page, context }) => {
  const second = await context.newPage()
  await open(second, () => second.goto('/'))
  const tabs = [page, second]
  await Promise.all(tabs.map(hearLate))
  let letThrough = () => {}
  const bothWait = new Promise<void>((resolve) => (letThrough = resolve))
  // Holds the refresh requests of both tabs, so that neither can finish before the other has made
  // its call.
  await context.route('**/Authentication/RefreshToken', (route) => bothWait.then(() => route.continue()))
  await expireMemberToken(page)
  const record = (tab: Page) => tab.evaluate(() => localStorage.getItem('Membership'))
  // The second tab sees the expiry only after its 500 ms. Until then its record looks valid, and
  // it would have no reason to refresh.
  await expect.poll(async () => (await record(second)) === (await record(page))).toBe(true)

  const answers = Promise.all(tabs.map((tab) => callFromApp(tab, '/Account/PersonalInfo', 'member', 1)))
  // Both calls get 300 ms to reach the point of refreshing. The new record then needs another 500
  // ms to be heard in the other tab, which must still not send a refresh of its own.
  setTimeout(letThrough, 300)
  expect(await answers).toEqual([1, 1])
  expect((await calls(page, '/Authentication/RefreshToken')).map(({ status }) => status)).toEqual([200])
})

test('the next member gets no homes of the one whose session has ended in two tabs at once', async ({
  page,
  context,
}) => {
  const second = await context.newPage()
  await open(second, () => second.goto('/'))
  await expireSession(page)
  const answers = [page, second].map((tab) => callFromApp(tab, '/Account/PersonalInfo', 'member', 1).catch(() => 0))
  expect(await Promise.all(answers)).toEqual([0, 0])
  let tab = page // or the other one, which has told of the end
  const isTold = async () => {
    // Just one tab has to show the notice, so each round that does not find it moves on to the
    // other tab.
    if (!(await tab.getByRole('dialog', { name: '您已登出' }).isVisible())) tab = tab === page ? second : page
    return tab.getByRole('dialog', { name: '您已登出' }).isVisible()
  }
  await expect.poll(isTold).toBe(true)
  await press(tab, '確定')
  await signIn(tab, '0933667788')
  const homes = () => inApp(tab, async () => (await import('@/backend/store/appStore')).useAppStore().comInfo?.length)
  // Without a list, the length would be undefined; 0 means that there is a list and that it is
  // empty.
  await expect.poll(homes).toBe(0)
})

test('a device token refused once is renewed, and the call sent again', async ({ page }) => {
  await page.request.post('/sandbox/tokens', { data: { expire: 'device' } })
  await forgetCalls(page)

  expect(await callFromApp(page, '/Tablet/getUserCommunityTablet', 'device', 1)).toBe(1)
  expect(await calls(page, '/v3/Valid/CommunityUserAccessToken')).toHaveLength(1)
  // The app's own record was not touched, so the first call goes out with the old token and gets
  // 401; the repeated one gets 200. The caller sees one success.
  expect((await calls(page, '/Tablet/getUserCommunityTablet')).map(({ status }) => status)).toEqual([401, 200])
})
