/*
 * Starts the app under good and bad conditions and checks that it reaches a usable first page. The
 * conditions include damaged storage, failing hosts, a wrong clock, a lost network and another
 * language. Most are put in place before the load or reload that is tested, because the app meets
 * them while starting. For a member, the heading with the community's name or the mark on the 個人
 * tab serves as evidence that the sign-in has survived.
 */
import { expect, type Route } from '@playwright/test'
import welcome from '../../sandbox/welcome.json' with { type: 'json' }
import { inApp, setFault, startAs, tab, watchErrors } from '../app.ts'
import { fill } from '../member/steps.ts'
import { test } from '../test.ts'

test('a visitor finds the five tabs, and an offer to activate a household', async ({ page }) => {
  await startAs(page, 'visitor')
  // The array checks number and order of the tabs as well. The last entry is a pattern, so its
  // button may hold more text than the name.
  await expect(page.getByRole('navigation').getByRole('button')).toHaveText([
    '首頁',
    '到府服務',
    '社區',
    '錢包',
    /個人/,
  ])
  await expect(tab(page, '首頁')).toHaveAttribute('aria-current', 'page')
  await expect(page.getByRole('heading', { name: '尚未開通社區' })).toBeVisible()

  await tab(page, '錢包').click()
  await expect(page.getByText('＊＊＊')).toBeVisible()
})

test('the home page comes back after other tabs, also for whoever came from a link with a query', async ({ page }) => {
  await startAs(page, 'yijun', '/?utm_source=mail')
  // The home tab comes last, so that it is reached by returning from other tabs and not by the
  // start itself.
  for (const name of ['錢包', '個人', '首頁']) {
    await tab(page, name).click()
    await expect(tab(page, name)).toHaveAttribute('aria-current', 'page')
  }
  await expect(page.getByRole('heading', { name: '晴川苑' })).toBeVisible()
})

test('a later start finds the member signed in, and their home selected', async ({ page }) => {
  await startAs(page, 'yijun')
  await expect(page.getByRole('heading', { name: '晴川苑' })).toBeVisible()
  // The mark is there for a quotation that only a signed-in member can ask for.
  await expect(tab(page, '個人')).toHaveAccessibleName(/有新消息/)
  const stored = await page.evaluate(() => ['Membership', 'control', 'comInfo'].map((key) => localStorage.getItem(key)))
  // Only letters, digits, _, + and / with closing = signs are allowed, so readable JSON fails on
  // its first brace or quote. A missing key gives null, which fails as well.
  for (const text of stored) expect(text).toMatch(/^[\w+/]+=*$/)

  await page.getByRole('button', { name: '切換社區' }).click()
  await page.getByRole('dialog').getByText('青禾居').click()
  await expect(page.getByRole('heading', { name: '青禾居' })).toBeVisible()
  // The switch to the other home is not kept: after a reload the first one is selected again.
  await page.reload()
  await expect(page.getByRole('heading', { name: '晴川苑' })).toBeVisible()
})

test('starts with whatever foreign texts lie in its storage', async ({ page }) => {
  await page.goto('/sandbox/')
  await page.evaluate(() => {
    // The text is JSON that breaks off inside a string, so JSON.parse throws on it. It is written
    // from a page of the same origin, which shares its storage with the app.
    for (const key of ['Membership', 'control', 'comInfo', 'language', 'ChatAuth']) localStorage.setItem(key, '{"x')
  })
  await page.goto('/')
  await expect(page.getByRole('button', { name: '開始探索Dovrin' })).toBeVisible()
})

test('starts with a damaged community list', async ({ page }) => {
  await startAs(page, 'yijun', '/sandbox/')
  // Unlike a broken text, this parses without error and is even an array; the trouble only starts
  // when its entry is read as a community.
  await page.evaluate(() => localStorage.setItem('comInfo', '[null]'))
  await page.goto('/')
  await expect(page.getByRole('heading', { name: '晴川苑' })).toBeVisible()
})

test('loads the communities and looks for outages without waiting for idle time', async ({ page }) => {
  // The replacement takes the callback and never runs it, so a request left to idle time would
  // never be sent and its wait would run out after 8 seconds.
  await page.addInitScript(() => Object.assign(window, { requestIdleCallback: () => 0 }))
  const paths = [/GetUserCommunityList/, /RegisterCache/, /Committee\/Unread/, /DovrinApp\/Message/]
  await Promise.all([...paths.map((path) => page.waitForRequest(path, { timeout: 8000 })), startAs(page, 'yijun')])
})

test('two tabs that start together register the phone once', async ({ page, context }) => {
  let registrations = 0
  // The route is set on the context and so counts for both tabs. The two seconds keep the first
  // registration open while the other tab is starting, which is when a second one could be sent.
  await context.route('**/Valid/ValidDevice', (call) => {
    registrations++
    setTimeout(() => void call.continue(), 2000)
  })
  const tabs = [page, await context.newPage()]
  await Promise.all([
    context.waitForEvent('response', (answer) => answer.url().includes('RegisterCache')),
    ...tabs.map((each) => each.goto('/')),
  ])
  // Leaves time for a late second registration, which the count would otherwise miss.
  await page.waitForTimeout(500)
  expect(registrations).toBe(1)
})

for (const fault of ['error', 'offline', 'nonsense', 'html', 'empty']) {
  test(`keeps the member signed in while every host answers with: ${fault}`, async ({ page }) => {
    await setFault(page, '*', fault)
    await startAs(page, 'yijun')
    await expect(page.getByRole('heading', { name: '晴川苑' })).toBeVisible()
    await page.waitForTimeout(500) // the idle tasks meet the fault
    await expect(page.getByRole('dialog')).toHaveCount(0)
    // Without a fault the call lifts the earlier one. The mark can then appear after the reload
    // only if the member was still signed in.
    await setFault(page, '*')
    await page.reload()
    await expect(tab(page, '個人')).toHaveAccessibleName(/有新消息/)
  })
}

/**
 * Three ways to fail: an error status, a successful status with JSON that breaks off, and a
 * handler that neither answers nor passes the request on, which leaves it pending.
 */
const brokenAnswers = [
  (call: Route) => call.fulfill({ status: 500 }),
  (call: Route) => call.fulfill({ body: '{"Status":1,"Data":{"Li' }),
  () => undefined, // the app gives up waiting
]

test('starts while any one host fails, sends broken JSON or never answers', async ({ browser }) => {
  // Five hosts times three answers make the fifteen; slow() triples the time limit.
  test.slow() // fifteen starts of the app
  async function startWithout(host: string) {
    const page = await browser.newPage()
    const noErrors = watchErrors(page)
    await page.addInitScript(() => {
      // The original timer is kept before it is replaced; a wrapper that called window.setTimeout
      // would call itself.
      const wait = setTimeout.bind(window)
      const requestTimeouts = [10_000, 20_000, 60_000]
      Object.assign(window, {
        // Only delays of exactly 10, 20 or 60 seconds shrink to 300 ms; a delay of 500 stays 500.
        // The 600 ms wait in the loop below therefore outlasts a shortened timeout.
        setTimeout: (work: () => void, ms = 0) => wait(work, requestTimeouts.includes(ms) ? 300 : ms),
      })
    })
    await startAs(page, 'yijun', '/sandbox/')
    for (const answer of brokenAnswers) {
      // Playwright asks the route added last first, so each answer takes over from the one before
      // without being removed.
      await page.route(`**/hosts/${host}/**`, answer)
      await Promise.all([page.waitForRequest(`**/hosts/${host}/**`), page.goto('/')])
      await page.waitForTimeout(600)
      await expect(page.getByRole('heading', { name: '晴川苑' })).toBeVisible()
    }
    noErrors()
    await page.close()
  }
  await Promise.all(['core', 'notifications', 'events', 'database', 'maintenance'].map(startWithout))
})

test('a phone that an outage kept from registering does so when somebody wants to sign in', async ({ page }) => {
  await page.goto('/sandbox/')
  await page.evaluate(() => localStorage.setItem('termsAgreementConsentTime', '1'))
  await page.route('**/hosts/core/**', (call) => call.fulfill({ status: 500 }))
  // The failed answer has to be in before the route is lifted, or the registration at start might
  // still succeed.
  await Promise.all([page.waitForResponse('**/Valid/ValidDevice'), page.goto('/')])
  await page.unroute('**/hosts/core/**')

  await fill(page, '手機號碼', welcome.phone)
  // toPass repeats this whole function for up to ten seconds. Each round clicks the last button
  // with either label and gives the password field one second, so a round that comes too early is
  // simply tried again.
  const tryAgain = async () => {
    await page
      .getByRole('button', { name: /^(下一步|再試一次)$/ })
      .last()
      .click()
    await expect(page.getByRole('textbox', { name: '密碼' })).toBeVisible({ timeout: 1000 })
  }
  await expect(tryAgain).toPass({ timeout: 10_000 })
})

for (const days of [-1, 1]) {
  test(`keeps the member signed in when the phone's clock is wrong by ${days} day`, async ({ page }) => {
    // The script runs in the page before the app's own. With -1 it shifts Date.now by -86,400,000
    // ms, a full day back; the offset is passed as an argument because the function can not see
    // outer variables there.
    await page.addInitScript((milliseconds) => {
      const now = Date.now.bind(Date)
      Date.now = () => now() + milliseconds
    }, days * 86_400_000)
    await startAs(page, 'yijun')
    await expect(tab(page, '個人')).toHaveAccessibleName(/有新消息/)
    await expect(page.getByRole('dialog')).toHaveCount(0)
  })
}

test('says that the network is gone, and stops saying so when it is back', async ({ page, context }) => {
  await startAs(page, 'visitor')
  const tip = page.getByRole('alert').filter({ hasText: '未連接至網路' })
  await page.locator('#service-screen').waitFor({ state: 'attached' }) // the start-up chunk has arrived
  await context.setOffline(true)
  await expect(tip).toBeVisible()
  await inApp(page, async () => (await import('@/shell/dialogs/dialogs')).$showToast('網路狀態異常'))
  await expect(page.getByRole('status').filter({ hasText: '網路狀態異常' })).toBeVisible()
  await expect(tip).toBeHidden() // the toast is in its place
  // The tip has to return by itself once the toast has gone, since the network is still away.
  await expect(tip).toBeVisible()
  await context.setOffline(false)
  await expect(tip).toHaveCount(0)
})

test('checks the network on return from the background', async ({ page }) => {
  await Promise.all([page.waitForResponse(/GetSystemMaintenance/), startAs(page, 'visitor')])
  // Changes what the browser reports without firing an offline event, so the app can notice only
  // by looking again.
  await page.evaluate(() => void Object.defineProperty(navigator, 'onLine', { value: false }))
  // The event is sent anew in each round, so one that is fired before the app listens costs half a
  // second and not the test.
  await expect(async () => {
    await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
    await expect(page.getByRole('alert').filter({ hasText: '未連接至網路' })).toBeVisible({ timeout: 500 })
  }).toPass({ timeout: 5000 })
})

test('starts in Chinese when the English texts can not be loaded', async ({ page }) => {
  await startAs(page, 'visitor')
  await page.evaluate(() => localStorage.setItem('language', 'en'))
  // Aborting the request makes the load of the English texts fail while the stored language still
  // says en. The tab is then looked up by its Chinese name.
  await page.route('**/assets/english-*.js', (route) => route.abort())
  await page.reload()
  await expect(tab(page, '首頁')).toBeVisible()
})

test('speaks English when told to', async ({ page }) => {
  await startAs(page, 'visitor')
  await page.evaluate(() => localStorage.setItem('language', 'en'))
  await page.reload()
  await expect(tab(page, 'Home')).toBeVisible()
  await expect(page.locator('html')).toHaveAttribute('lang', 'en')
})
