/*
 * Checks that the app renews an expired token once, even when ten calls or two tabs need it
 * together, and that a refused device call is repeated. The tests send requests through the app's
 * own module inside the page, then compare the calls on record. The record is emptied after the
 * start-up calls, so that the counts cover what the test set off.
 */
import { expect, test, type Page } from '@playwright/test'
import { calls, forgetCalls, startAs } from './app.ts'

/** Calls the main back end from inside the running app, some times at once, and tells how it went. */
const callFromApp = (page: Page, path: string, caller: 'member' | 'device', times: number) =>
  page.evaluate(
    async ({ module, ...call }) => {
      const { apiRequest } = (await import(module)) as typeof import('../src/backend/hosts.ts')
      // All requests start before any answer is awaited, so that they meet the expired token
      // together.
      const answers = Array.from({ length: call.times }, () => apiRequest[call.caller].get(call.path))
      return (await Promise.all(answers)).map(({ data }) => data.Status)
    },
    { module: '/src/backend/hosts.ts', path, caller, times },
  )

async function expireMemberToken(page: Page) {
  await page.waitForTimeout(500) // the app's own calls are over
  await page.request.post('/sandbox/tokens', { data: { expire: 'member' } })
  // Has to come before the stored date changes, or a refresh that the change sets off could be
  // missing from the record.
  await forgetCalls(page)
  await page.evaluate(async (module) => {
    const { readMembership, storeMembership } = (await import(module)) as typeof import('../src/backend/membership.ts')
    // The sandbox has now ended the token on its side; this makes the app's own record run out as
    // well.
    storeMembership({ ...readMembership(), clientExpireDate: Date.now() })
  }, '/src/backend/membership.ts')
}

test.afterEach(({ request }) => request.post('/sandbox/faults', { data: { host: 'core' } }))

test('an expired member token is refreshed once for ten calls made together', async ({ page }) => {
  await startAs(page, 'yijun')
  await expect(page.getByRole('heading', { name: '晴川苑' })).toBeVisible()
  await expireMemberToken(page)

  expect(await callFromApp(page, '/Account/PersonalInfo', 'member', 10)).toEqual(Array(10).fill(1))
  expect(await calls(page, '/Authentication/RefreshToken')).toHaveLength(1)
  expect(await calls(page, '/Account/PersonalInfo')).toHaveLength(10)
})

/** What one tab stores reaches the others a moment later. This makes the moment a long one. */
const hearLate = (tab: Page, key: string) =>
  tab.evaluate((key) => {
    // From here on this tab reads a frozen value for the key, and the real one for other keys.
    let heard = localStorage.getItem(key)
    Storage.prototype.getItem = function (name) {
      return name === key ? heard : ((this[name] as string | undefined) ?? null)
    }
    addEventListener('storage', (event) => {
      // The event sent below is not trusted. Without this check it would be delayed and sent again
      // without end.
      if (event.key !== key || !event.isTrusted) return
      setTimeout(() => {
        heard = event.newValue
        dispatchEvent(new StorageEvent('storage', { key }))
      }, 500)
    })
  }, key)

test('two tabs refresh the member token once, however late one hears of the other', async ({ page, context }) => {
  await startAs(page, 'yijun')
  const second = await context.newPage()
  await second.goto('/')
  await expect(second.getByRole('heading', { name: '晴川苑' })).toBeVisible()
  await expireMemberToken(page)
  const record = (tab: Page) => tab.evaluate(() => localStorage.getItem('Membership'))
  // The second tab must have the expired record before its view is frozen, or it would go on with
  // the earlier one.
  await expect.poll(async () => (await record(second)) === (await record(page))).toBe(true)
  await hearLate(second, 'Membership')

  // The refresh takes about 300 ms and its news another 500 ms, so the second tab calls while the
  // first is refreshing and still reads the old record at about 700 ms.
  await page.request.post('/sandbox/faults', { data: { host: 'core', fault: 'slow', ms: 300 } })
  // Waiting starts before the calls do, so that the request can't slip by.
  const refreshing = page.waitForRequest('**/Authentication/RefreshToken')
  const answers = await Promise.all([
    callFromApp(page, '/Account/PersonalInfo', 'member', 1),
    refreshing.then(() => callFromApp(second, '/Account/PersonalInfo', 'member', 1)),
  ])
  expect(answers).toEqual([[1], [1]])
  expect((await calls(page, '/Authentication/RefreshToken')).map(({ status }) => status)).toEqual([200])
})

test('a device token refused once is renewed, and the call sent again', async ({ page }) => {
  await startAs(page, 'yijun')
  await expect(page.getByRole('heading', { name: '晴川苑' })).toBeVisible()
  await page.request.post('/sandbox/tokens', { data: { expire: 'device' } })
  await forgetCalls(page)

  expect(await callFromApp(page, '/Tablet/getUserCommunityTablet', 'device', 1)).toEqual([1])
  expect(await calls(page, '/v3/Valid/CommunityUserAccessToken')).toHaveLength(1)
  // Nothing in the app's own records was changed, so it learns of the expiry from the 401 and then
  // repeats the call.
  expect((await calls(page, '/Tablet/getUserCommunityTablet')).map(({ status }) => status)).toEqual([401, 200])
})
