/*
 * These tests have the sandbox deliver pushes, to the open app or as one tapped before the app
 * starts, and check where a tap leads and which calls the app makes. `send` delivers to a running
 * app, and `answers` reads the statuses of the recorded calls. That record outlives a reload, so
 * tests clear it with `forgetCalls` where earlier calls would spoil a count. Where something must
 * not happen, a fixed wait comes before the check.
 */
import { expect, type Page } from '@playwright/test'
import welcome from '../../sandbox/welcome.json' with { type: 'json' }
import { calls, currentPage, endSession, forgetCalls, inApp, refuse, startAs, startWithPushes, tab } from '../app.ts'
import { enterPhone } from '../member/steps.ts'
import { test } from '../test.ts'

const order = {
  title: '訂單通知',
  message: '您的居家清潔已經排好了',
  additionalData: { FeatureName: 'serviceOrderDetail', Details: { orderId: 'A 1' } },
}
const storefront = (page: Page) => page.frameLocator('dialog[open] iframe').getByRole('heading').first()

/** How the sandbox has answered the calls so far. */
const answers = async (page: Page, path: string) => (await calls(page, path)).map(({ status }) => status)

/** The app is there to be reached. */
async function send(page: Page, push: object) {
  // Each poll posts the push again until the sandbox reports exactly one app. While the answer is
  // 0 nobody has received it, so repeating the post doesn't show it twice.
  const arrived = async () =>
    ((await (await page.request.post('/sandbox/pushes', { data: push })).json()) as { apps: number }).apps
  await expect.poll(arrived).toBe(1)
}

test('a new phone makes itself known, once', async ({ page }) => {
  await forgetCalls(page)
  await page.goto('/')
  await expect.poll(() => answers(page, '/v3.2/Valid/DeviceInfo')).toEqual([200])
  await page.reload()
  // The second RegisterCache call shows that the reloaded app has got as far as registering. Only
  // then does a single ValidDevice answer prove that the second start didn't repeat that call.
  await expect.poll(() => answers(page, '/NotificationBox/RegisterCache')).toHaveLength(2)
  expect(await answers(page, '/v3.46/Valid/ValidDevice')).toEqual([200])
})

test('a push shows while the app is open, and its tap leads to what it is about', async ({ page }) => {
  await startAs(page, 'yijun')
  await send(page, order)
  await page.getByRole('status').getByRole('button', { name: order.message }).click()
  await expect(storefront(page)).toBeVisible()
})

test('a push that is tapped just as the next one takes its place still opens', async ({ page }) => {
  await startWithPushes(page, 'yijun')
  await send(page, { title: '投票', message: '新的投票', additionalData: { FeatureName: 'vote' } })
  // The position is taken while the first push is showing, because the tap below has to land where
  // that push was.
  const { x = 0, y = 0 } = (await page.getByRole('status').getByRole('button').boundingBox()) ?? {}
  await send(page, order)
  // Looking for the new message and clicking happen in one go inside the page. A round trip to the
  // test would let the exchange of the two pushes finish first. The tap must still open the vote
  // page of the first push.
  await page.waitForFunction(
    ({ next, x, y }) => {
      if (!document.body.innerText.includes(next)) return false
      document.elementFromPoint(x, y)?.closest('button')?.click()
      return true
    },
    { next: order.message, x: x + 40, y: y + 20 },
  )
  await expect(currentPage(page).getByRole('heading', { level: 1 })).toHaveText('線上投票')
})

test('a push leaves the back button free', async ({ page }) => {
  await startAs(page, 'yijun', '/#/messageBox')
  await send(page, order)
  await expect(page.getByRole('status').getByRole('button', { name: order.message })).toBeVisible()
  const { x = 0, y = 0 } = (await currentPage(page).getByRole('button', { name: '返回' }).boundingBox()) ?? {}
  // The tap goes to a bare position, so a push lying over the button would receive it. A locator's
  // click would instead wait until the button is free.
  await page.touchscreen.tap(x + 20, y + 20)
  await expect(page.getByRole('navigation')).toBeVisible()
})

test('a tapped push leads on although an error that was asking to try again still has to be read', async ({ page }) => {
  await startAs(page, 'yijun')
  await send(page, order)
  // `void` drops the alert's result, so the step ends while the alert is still open.
  await inApp(page, async () => void (await import('@/shell/dialogs/dialogs')).$errorAlert(() => {}))
  await page.getByRole('status').getByRole('button', { name: order.message }).click()
  await expect(storefront(page)).toBeVisible()
  await expect(page.getByRole('dialog', { name: '請再試一次' })).toBeVisible()
})

test('a push reloads the list that it is about, which stays as the reader has left it', async ({ page }) => {
  await startAs(page, 'yijun', '/#/rules/rulesList/18030501')
  const type = currentPage(page).getByRole('button', { expanded: false }).first()
  // The name has to be read before the click: `type` looks for the first collapsed button, and
  // after the click that would be a different one.
  const name = await type.innerText()
  await type.click()
  await forgetCalls(page)
  await send(page, { title: '規章', message: '規章更新了', additionalData: { FeatureName: 'rulesDetail' } })
  await expect.poll(() => answers(page, '/Statute/GetList')).toEqual([200])
  await expect(currentPage(page).getByRole('button', { expanded: true })).toHaveText(name)
})

test('a tapped push starts the app and leads on', async ({ page }) => {
  // The tap is recorded before the app starts, so the app finds it waiting during its start.
  await page.request.post('/sandbox/pushes/tapped', { data: order })
  await startAs(page, 'yijun')
  await expect(storefront(page)).toBeVisible()
})

for (const [next, opened] of [
  ['the same member', '我的包裹'],
  ['a visitor', 'Dovrin'],
] as const)
  test(`a push that starts the app after the session has expired: ${next} sees "${opened}"`, async ({ page }) => {
    await startAs(page, 'yijun')
    await expect(tab(page, '首頁')).toBeVisible()
    await endSession(page)
    const additionalData = { FeatureName: 'postal', Details: { ComId: '18030501', tab: 'A' } }
    // The push belongs to the member whose session has ended. After the reload it may open the
    // parcels only for that member; a visitor has to end on the start page.
    await page.request.post('/sandbox/pushes/tapped', { data: { title: '包裹', message: '您的包裹', additionalData } })
    await page.reload()
    await expect(page.getByRole('heading', { name: '註冊/登入' })).toBeInViewport()
    await page.waitForTimeout(1000) // the push has come by then
    if (next === 'a visitor') await page.getByText('略過').click()
    else {
      await enterPhone(page, welcome.phone)
      await page.getByLabel('密碼', { exact: true }).fill(welcome.password)
      await page.waitForTimeout(1000) // the form ignores a second tap for a moment
      await page.getByRole('button', { name: '登入', exact: true }).click()
    }
    await expect(page.locator('#memberlogin-screen')).toBeHidden()
    await page.waitForTimeout(1000)
    await expect(currentPage(page).locator('h1')).toHaveText(opened)
  })

const tested = '/Device/NotificationSuccessCallback'

test('the app finds out by itself that pushes reach the phone', async ({ page }) => {
  await forgetCalls(page)
  await startAs(page, 'yijun')
  await expect.poll(() => answers(page, tested)).toEqual([200])
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await page.reload()
  // A missing second call can't be polled for, so the test waits and then expects one
  // NotificationCheck for both starts together.
  await page.waitForTimeout(1500)
  expect(await answers(page, '/Device/NotificationCheck')).toEqual([200])
})

test('a phone that pushes no longer reach registers anew, and keeps its households on a weak network', async ({
  page,
}) => {
  test.slow()
  await startAs(page, 'yijun')
  // The first check has to be finished before the stored id changes, or its calls would mix with
  // those of the new registration.
  await expect.poll(() => answers(page, tested)).toEqual([200])
  await refuse(page, '/Valid/RegisterDevicePlugin')
  await page.evaluate(() => localStorage.setItem('_capuid', 'restored-phone'))
  // The first two requests for the access token fail and later ones go through, so the app has to
  // try more than twice to get its token.
  await page.route('**/Valid/CommunityUserAccessToken', (route) => route.abort(), { times: 2 })
  await forgetCalls(page)
  await page.reload()
  const phone = page.getByRole('textbox', { name: '手機號碼' })
  await expect(phone).toHaveValue(welcome.phone, { timeout: 15_000 })
  // Only the last answer counts here, so earlier attempts may have failed.
  expect((await answers(page, '/v3.33/Valid/synchronizeTablet')).at(-1)).toBe(200)
  await expect.poll(() => answers(page, tested)).toEqual([200])
  await page.getByRole('dialog', { name: '您已登出' }).getByRole('button').click()
  await page.getByText('略過').click()
  await expect(page.getByRole('heading', { name: '晴川苑' })).toBeVisible()
})
