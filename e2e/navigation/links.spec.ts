/*
 * These tests put links into the address fragment, either as the app starts (through `startAs`) or
 * while it runs (through `follow`), and check which dialog, framed window or page results. The
 * middle tests end the session first and expect the link to open after a new sign-in. The later
 * ones wrap addresses with `rule` and check what leaves the app: requests, form addresses and
 * share texts must carry no member data unless the link is passed in as trusted. Listeners, routes
 * and stubs are set up before the step that triggers them, because the app may act on a link as
 * soon as it loads.
 */
import { expect, type Page } from '@playwright/test'
import { button, currentPage, expireSession, failAfterwards, goBack, inApp, settled, startAs, tab } from '../app.ts'
import { signIn } from '../member/steps.ts'
import { test } from '../test.ts'

/**
 * Assigning the fragment doesn't load the document again, so the link reaches the app that is
 * already running. Assigning the fragment that is already there fires no event, so following the
 * same link twice works only if the address has changed in between.
 */
const follow = (page: Page, link: string) => page.evaluate((link) => (location.hash = link), link)

const gift = 'redezedavared://Ticket_GET?Guid=5f0c7a10-2b8e-4c64-9d31-6b1d5a3e0003'

test('a gift that has come although the host fails is not reported as lost', async ({ page }) => {
  await startAs(page, 'yijun', `/#${gift}`)
  await failAfterwards(page, '/Gift/ExchangeOfficialGift', 500)
  await button(page, '立即接收').click()
  await expect(page.getByRole('dialog', { name: '獲得專屬好禮！' })).toBeVisible()
})

test('a member opens the gift of a link, once', async ({ page }) => {
  await startAs(page, 'yijun', `/#${gift}`)
  const offer = page.getByRole('dialog', { name: '拆禮物！' })
  await expect(offer).toBeFocused()
  // Back is pressed while the offer is open, and the next step still taps the button in that
  // offer, so the offer has to outlast Back.
  await page.goBack()
  await offer.getByRole('button', { name: '立即接收' }).click()

  const received = page.getByRole('dialog', { name: '獲得專屬好禮！' })
  await expect(received).toContainText('Mobbo幣 50 點')
  await received.getByRole('button', { name: '我知道了' }).click()
  await expect(received).toHaveCount(0)

  // The same link brings the same offer again. Only accepting it a second time tells the member
  // that the gift has already been received.
  await follow(page, gift)
  await offer.getByRole('button', { name: '立即接收' }).click()
  await expect(page.getByRole('dialog', { name: '您已領過囉' })).toBeVisible()
})

test('a link works while the app is open, and Back never repeats it', async ({ page }) => {
  await startAs(page, 'visitor', '/#redezedavared://LS_A_Intro?s_id=8')
  // The locator is evaluated anew at each use, so it serves both links, and a count of 0 means
  // that no open dialog holds a frame.
  const window = page.locator('dialog[open] iframe')
  await expect(window).toHaveAttribute('src', /category\/-1\/8/)
  await page.goBack()
  await expect(window).toHaveCount(0)

  // The id differs from the first link's, so a window left over from that one, with /-1/8 in its
  // address, can't satisfy the check for /-1/9.
  await follow(page, 'redezedavared://LS_A_Intro?s_id=9')
  await expect(window).toHaveAttribute('src', /category\/-1\/9/)
  await page.goBack()
  await expect(window).toHaveCount(0)
  // A trial click makes all the checks of a click without clicking, which proves that nothing
  // covers the tab. The next Back must then leave the app for the blank page that the browser tab
  // began with, so neither link may leave a history entry behind.
  await tab(page, '首頁').click({ trial: true })
  await page.goBack()
  await expect(page).toHaveURL('about:blank')
})

test('what is tapped while the session expires opens after the new sign-in', async ({ page }) => {
  await startAs(page, 'yijun', '/sandbox/')
  await expireSession(page)
  // Coming from /sandbox/, this loads the app afresh with its first link, after the session has
  // expired. The second link arrives later, over the sign-in page, and it is the one whose page is
  // expected after signing in.
  await page.goto('/#redezedavared://bill')
  await page.getByRole('dialog', { name: '您已登出' }).getByRole('button', { name: '確定' }).click()
  await page.waitForTimeout(1000)
  await follow(page, 'redezedavared://mCard?id=2')
  // This gives the link time to push the sign-in page aside. Without the pause the check below
  // could pass before the link has had any effect.
  await page.waitForTimeout(1000)
  await expect(page.getByRole('heading', { name: '註冊/登入' })).toBeInViewport()

  await signIn(page)
  await expect(currentPage(page).getByText('CG-5178-0517')).toBeVisible()
  // One step back has to uncover the home tab, so the page of the earlier `bill` link may not lie
  // in between.
  await goBack(page)
  await tab(page, '首頁').click({ trial: true })
})

// Signing in with the same number returns to the page that was asked for, while another number
// ends on the start page.
for (const [phone, opened] of [
  ['0912345678', '個人'],
  ['0933667788', 'Dovrin'],
] as const) {
  test(`the page on which the session of 0912345678 has expired: ${phone} signs in and sees "${opened}"`, async ({
    page,
  }) => {
    await startAs(page, 'yijun')
    // Waiting for this button lets the start get through first. Otherwise the session could expire
    // under the calls of the start instead of under the tap on the tab.
    await expect(button(page, '毛孩專區')).toBeAttached()
    await expireSession(page)
    await tab(page, '個人').click()
    await page.getByRole('dialog', { name: '您已登出' }).getByRole('button', { name: '確定' }).click()
    await signIn(page, phone)
    const decline = page.getByRole('dialog').getByRole('button', { name: '取消' }) // to bring households over
    const main = page.locator('#memberlogin-screen')
    // Either the question appears or the sign-in screen hides, and `first` keeps the locator valid
    // if both hold. The check is for attachment because a hidden screen is never visible. It has
    // to come before `isVisible`, which answers at once without waiting.
    await expect(decline.or(main.filter({ visible: false })).first()).toBeAttached()
    if (await decline.isVisible()) await decline.click()
    await expect(main).toBeHidden()
    await settled(page)
    await page.waitForTimeout(500)
    await expect(page.locator('#main-view .page-current h1')).toHaveText(opened)
  })
}

const signOut = (page: Page) => inApp(page, async () => (await import('@/shell/logout')).logout())

// The function's name goes into the title. It keeps the two EVCharging cases apart, since
// Playwright rejects equal titles within a file.
for (const [link, opened, endSession] of [
  ['EVCharging?connectorSn=QC1001', 'B 棟 12 樓之 3', signOut],
  ['EVCharging?connectorSn=QC1001', 'B 棟 12 樓之 3', expireSession],
  ['orderFood?comId=21090302;tableNo=A2', 'A2', signOut],
  ['redeemCoupons?couponId=31', '兌換', signOut],
] as const)
  test(`after ${endSession.name}, the link "${link}" opens once the user has signed in`, async ({ page }) => {
    await startAs(page, 'yijun')
    await expect(button(page, '毛孩專區')).toBeAttached()
    await endSession(page)
    await follow(page, `redezedavared://${link}`)
    // The pattern accepts either label, so the same step serves both ways of ending the session.
    await page
      .getByRole('dialog')
      .getByRole('button', { name: /登入|確定/ })
      .click()
    await signIn(page)
    await expect(page.getByText(opened).first()).toBeVisible()
  })

/**
 * Encoding keeps the separators of the inner link from being read as parameters of the outer one:
 * `rule(6, 'a?b=1;c')` ends in `linkType=6;link=a%3Fb%3D1%3Bc`.
 */
const rule = (type: number, link: string) =>
  `redezedavared://linkRule?linkType=${type};link=${encodeURIComponent(link)}`
const asking = 'https://evil.test/?ZQTParam=c:code,u:uid'
/**
 * An address that still equals this one has not been prefilled. A prefilled one has the member's
 * name behind `entry.2=`, as the test of the way back checks.
 */
const formOn = (baseURL = '') =>
  `${baseURL}/hosts/outside-forms/forms/d/e/1/viewform?deviceCode=entry.1&name=entry.2&phoneNumber=entry.3`

/**
 * The link is built by a function because the address of the redirect page depends on `baseURL`,
 * which is known only inside a running test.
 */
type Attack = [name: string, link: (redirect: string) => string, arrivesAs: string]

const attacks: Attack[] = [
  ['the redirect page', (redirect) => rule(19, `${redirect}?page=thirdPartyLink&params1=${asking}`), asking],
  ['a second link rule', (redirect) => rule(19, `${redirect}?page=linkRule&params1=6&params2=${asking}`), asking],
]

for (const [name, link, arrivesAs] of attacks)
  test(`a link from outside gets no data by way of ${name}`, async ({ page, context, baseURL }) => {
    const received: string[] = []
    // The route belongs to the context, so it also catches requests from a page that opens in a
    // new tab, and it answers them without using the network.
    await context.route(/^https:/, (route) => {
      received.push(route.request().url())
      return route.fulfill({ contentType: 'text/html', body: '' })
    })
    await startAs(page, 'yijun', `/#${link(`${baseURL}/hosts/in-app-pages/app_redirect.html`)}`)
    // The address has to arrive letter for letter, with `c:code,u:uid` still a request and no
    // values filled in.
    await expect.poll(() => received).toEqual([arrivesAs])
  })

test("a link from outside gets no data by way of a stranger's form", async ({ page, context, baseURL }) => {
  const form = formOn(baseURL)
  // Listening starts before the app does, since the request could otherwise be over before anyone
  // waits for it.
  const opened = context.waitForEvent('request', (request) => request.url().includes('/outside-forms/'))
  await startAs(page, 'yijun', `/#${rule(6, form)}`)
  expect((await opened).url()).toBe(form)
})

test('a foreign page gets no form prefilled by way of the redirect page', async ({ page, baseURL }) => {
  const form = formOn(baseURL)
  await startAs(page, 'yijun', `/#${rule(6, `http://hostile.localhost:${new URL(baseURL ?? '').port}/hosts/hostile/`)}`)
  // The form has `&` signs of its own, so it must be encoded to stay whole inside `params2`.
  const next = `${baseURL}/hosts/in-app-pages/app_redirect.html?page=linkRule&params1=6&params2=${encodeURIComponent(form)}`
  const hostile = page.frameLocator('dialog[open] iframe').getByRole('heading')
  // The code runs in the frame of the foreign page, so `location` is that frame's own and the
  // navigation comes from the foreign page, not from the app.
  await hostile.evaluate((_, next) => location.assign(next), next)
  await expect(page.locator('dialog[open] iframe')).toHaveAttribute('src', form)
})

test('the way back to a web page prefills no form, but a link from a server does', async ({ page, baseURL }) => {
  const form = formOn(baseURL)
  const query = new URLSearchParams({ page: 'index', referrer: form })
  await startAs(page, 'yijun', `/#${rule(6, `${baseURL}/hosts/in-app-pages/app_redirect.html?${query}`)}`)
  await page.getByRole('button', { name: 'localhost' }).click()
  const window = page.locator('dialog[open] iframe')
  await expect(window).toHaveAttribute('src', form)
  await page.getByRole('button', { name: '完成' }).click()

  // Here the link is handed over as trusted, which is what allows prefilling. Replacing `/1/` by
  // `/2/` gives the form another address than the one opened before.
  await inApp(
    page,
    async (Path) => (await import('@/navigation/links/reactions')).toggleReaction({ Path }, { trusted: true }),
    `app://linkRule?${new URLSearchParams({ linkType: '6', link: form.replace('/1/', '/2/') })}`,
  )
  await expect(window).toHaveAttribute('src', new RegExp(`entry.2=${encodeURIComponent('林怡君')}`))
})

test('a link puts no token into the share sheet', async ({ page, baseURL }) => {
  const shared: string[] = []
  // The recorder and the stub must exist before `startAs`, because an init script takes effect
  // only on pages loaded after it was added.
  await page.exposeFunction('recordShare', (text: string) => shared.push(text))
  await page.addInitScript('navigator.share = ({ text }) => recordShare(text)')
  await startAs(page, 'yijun', '/#redezedavared://Comm?link=v3news?ZQTMethod=share&title=hello')
  const text = '我在Dovrin看到【hello】分享給你!｜社區情報站'
  await expect.poll(() => shared).toEqual([text])
  await follow(page, rule(6, `${baseURL}/hosts/storefront/home&ZQTMethod=share&title=hello`))
  await expect.poll(() => shared).toEqual([text, text])
})

test('a web page cannot embed a second, signed-in copy of the app', async ({ page, baseURL }) => {
  await startAs(page, 'yijun', `/#${rule(6, `${baseURL}/hosts/hostile/`)}`)
  const hostile = page.frameLocator('dialog[open] iframe')
  await hostile.locator('body').evaluate(async (body) => {
    const frame = body.appendChild(Object.assign(document.createElement('iframe'), { src: '/' }))
    // An empty `#app` would pass at once, before the embedded copy has run. Waiting for the load
    // and another second gives it the chance to start, so that staying empty means something.
    await new Promise((resolve) => (frame.onload = () => setTimeout(resolve, 1000)))
  })
  await expect(hostile.frameLocator('iframe').locator('#app')).toBeEmpty()
})
