/*
 * Opens web pages in a frame inside a dialog of the app: the storefront, partners and pages of
 * somebody else. The tests follow two things across that border: who learns that a member is
 * signed in, and what becomes of the page when it is closed, parked at the edge or left for a
 * push. site and close work on whichever dialog is open, while inApp reaches the app's own modules
 * to read the login state, sign out or open an address. Comparing both sides shows whether they
 * agree.
 */
import { expect, type Locator, type Page } from '@playwright/test'
import welcome from '../../sandbox/welcome.json' with { type: 'json' }
import { act, button, currentPage, inApp, settled, startAs, startWithPushes, tab } from '../app.ts'
import { enterAboutMe, enterPhone, fill, press, sentCodes } from '../member/steps.ts'
import { enterPin } from '../settings/steps.ts'
import { test } from '../test.ts'

/**
 * Looked up anew at each use, so the same call finds the storefront first and a partner's page
 * later. Playwright refuses to act on several matches, so only one web page may be open in a
 * dialog at a time.
 */
const site = (page: Page) => page.frameLocator('dialog[open] iframe')
/**
 * The button belongs to the app's dialog and not to the framed site, so it is found without going
 * through site.
 */
const close = (page: Page) => page.locator('dialog[open]').getByRole('button', { name: '完成' }).click()

/** Whether the app itself has a member. */
const isSignedIn = (page: Page) =>
  inApp(page, async () => {
    const { useAppStore } = await import('@/backend/store/appStore')
    return useAppStore().loginStatus
  })

/**
 * Resolves after the app's logout has finished, so the login state can be read right afterwards
 * without polling.
 */
const signOut = (page: Page) =>
  inApp(page, async () => {
    const { logout } = await import('@/shell/logout')
    await logout()
  })

/** People take their time; taps that follow at once count as one. */
async function openAgain(page: Page) {
  await page.waitForTimeout(500)
  await tab(page, '到府服務').click()
}

test('whoever signs in at the storefront is signed in to the app, and signs out of both', async ({ page }) => {
  await startAs(page, 'visitor')
  await tab(page, '到府服務').click()
  await expect(site(page).getByText('訪客，您好')).toBeVisible()
  await site(page).getByLabel('手機號碼').fill(welcome.phone)
  await site(page).getByLabel('密碼').fill(welcome.password)
  await site(page).getByRole('button', { name: '登入' }).click()
  await expect(site(page).getByText('林怡君，您好')).toBeVisible()
  // Signing in at the storefront leaves the app untouched while the page is open. The app takes
  // the member over after the page closes, and not necessarily at once, hence the poll below.
  expect(await isSignedIn(page)).toBe(false)
  await close(page)
  await expect.poll(() => isSignedIn(page)).toBe(true)

  await openAgain(page)
  await expect(site(page).getByText('林怡君，您好')).toBeVisible()
  await close(page)

  await signOut(page)
  expect(await isSignedIn(page)).toBe(false)
  await openAgain(page)
  // The app being signed out is not enough: the storefront must greet a visitor again, or the next
  // person on this phone would order as the former member.
  await expect(site(page).getByText('訪客，您好')).toBeVisible()
})

/**
 * The address travels as an argument of inApp, and the inner parameter of the same name is the one
 * the callback uses.
 */
const openWebPage = (page: Page, address: string) =>
  inApp(
    page,
    async (address) => {
      const { openWebPage } = await import('@/shell/webPages')
      await openWebPage(address)
    },
    address,
  )

test('an ad that leads to the storefront tells it who comes', async ({ page }) => {
  await startAs(page, 'yijun', '/#/vote/voteList')
  // Nobody signs in at the storefront in this test, so a greeting by name can only come from what
  // the app passed on.
  await page.locator('.device-ad').last().click()
  await expect(site(page).getByText('林怡君，您好')).toBeVisible()
})

test('partners learn who the member is, and forget it when the member signs out', async ({ page }) => {
  await startAs(page, 'yijun')
  await tab(page, '到府服務').click()
  await site(page).getByRole('link', { name: '計程車' }).click()
  await site(page).getByRole('button', { name: '用 Dovrin 帳號叫車' }).click()
  await expect(site(page).getByText('林怡君，您好')).toBeVisible()
  await close(page)

  await openWebPage(page, new URL('/hosts/flower-shop/', page.url()).href)
  // The app has a member here, but the shop still sees a visitor: a partner learns the name only
  // once its sign-in link is used.
  await expect(site(page).getByText('訪客，您好')).toBeVisible()
  await site(page).getByRole('link', { name: '用 Dovrin 帳號登入' }).click()
  await expect(site(page).getByText('林怡君，您好')).toBeVisible()
  await signOut(page)
  // The shop is opened afresh after signing out, so a greeting by name would mean that it still
  // held the former member's session.
  await openWebPage(page, new URL('/hosts/flower-shop/', page.url()).href)
  await expect(site(page).getByText('訪客，您好')).toBeVisible()
})

// Runs once with a member and once without, since the page must get nothing in either case. The
// last check also shows that the visit changed no login state: true is expected for yijun, false
// for the visitor.
for (const person of ['yijun', 'visitor'])
  test(`a page of somebody else learns nothing, whatever it asks for: ${person}`, async ({ page }) => {
    await startAs(page, person)
    await expect(tab(page, '首頁')).toBeVisible()
    // The same port under another host name makes this a different origin from the app, unlike the
    // shop pages, whose addresses are built from the app's own.
    await openWebPage(page, `http://hostile.localhost:${new URL(page.url()).port}/hosts/hostile/`)
    await expect(site(page).getByText('拿到的資料：沒有')).toBeVisible()
    await close(page)
    expect(await isSignedIn(page)).toBe(person !== 'visitor')
  })

test('a page of somebody else signs nobody in at a partner without a question', async ({ page }) => {
  await startAs(page, 'yijun')
  await expect(tab(page, '首頁')).toBeVisible()
  await openWebPage(page, `http://hostile.localhost:${new URL(page.url()).port}/hosts/hostile/`)
  await site(page).getByRole('link', { name: '領取獎品' }).click()
  // The locator is evaluated at each use, so it finds each new question in turn. The port is left
  // open because it depends on where the tests run.
  const question = page.getByRole('dialog').filter({ hasText: /登入 localhost:\d+，是否繼續/ })
  await question.getByRole('button', { name: '取消' }).click()
  await site(page).getByRole('link', { name: '領取獎品' }).click()
  await question.getByRole('button', { name: '登入' }).click()
  await expect(site(page).getByText('林怡君，您好')).toBeVisible()
  // The member has agreed once by now. Going back and following the link again must raise the
  // question anew, so consent covers one sign-in and not the later ones.
  await page.evaluate(() => history.back())
  await site(page).getByRole('link', { name: '領取獎品' }).click()
  await expect(question).toBeVisible()
})

test('whoever has closed a page is asked nothing more about it', async ({ page }) => {
  await startAs(page, 'yijun')
  await expect(tab(page, '首頁')).toBeVisible()
  await openWebPage(page, `http://hostile.localhost:${new URL(page.url()).port}/hosts/hostile/`)
  // A promise runs its executor at once, so answer already holds the real resolve function when
  // the route is set up. Requests to this address then wait until the test calls answer.
  let answer = () => {}
  const isClosed = new Promise<void>((resolve) => (answer = resolve))
  await page.route('**/OAuthClient*', (route) => isClosed.then(() => route.continue()))
  // Both waits in this test are registered before the step that causes their event, as a request
  // or response that has already passed would not be seen.
  const isAsked = page.waitForRequest('**/OAuthClient*')
  await site(page).getByRole('link', { name: '領取獎品' }).click()
  await isAsked
  await close(page)
  const isAnswered = page.waitForResponse('**/OAuthClient*')
  answer()
  await isAnswered
  // A late question would need a moment to appear. Without this pause the count of zero could pass
  // before the app had dealt with the answer.
  await page.waitForTimeout(500)
  await expect(page.locator('dialog[open]')).toHaveCount(0)
})

test('a question about a page goes away when a push leads elsewhere', async ({ page }) => {
  await startAs(page, 'yijun')
  await expect(tab(page, '首頁')).toBeVisible()
  await openWebPage(page, `http://hostile.localhost:${new URL(page.url()).port}/hosts/hostile/`)
  await site(page).getByRole('link', { name: '領取獎品' }).click()
  await expect(page.getByRole('dialog').filter({ hasText: '是否繼續' })).toBeVisible()
  const additionalData = { FeatureName: 'postal', Details: { ComId: '18030501', tab: 'A' } }
  await page.request.post('/sandbox/pushes', {
    data: { title: '包裹通知', message: '有 1 件您的包裹', additionalData },
  })
  await button(page, '有 1 件您的包裹').click()
  // The count covers the question and the web page behind it, so neither may stay above the
  // parcels.
  await expect(page.locator('dialog[open]')).toHaveCount(0)
  await expect(currentPage(page).getByRole('heading', { name: '包裹' })).toBeVisible()
})

test('a web page leads into the app, and the app back to it', async ({ page }) => {
  await startAs(page, 'yijun')
  await expect(tab(page, '首頁')).toBeVisible()
  const shop = new URL('/hosts/flower-shop/', page.url()).href
  // URLSearchParams escapes the referrer's colon and slashes as well as the title, so the result
  // can be put into the address as it is.
  const way = new URLSearchParams({ page: 'index', referrer: shop, title: '請重新登入 Dovrin' })
  await openWebPage(page, new URL(`/hosts/in-app-pages/app_redirect.html?${way}`, page.url()).href)
  await page.getByRole('button', { name: 'localhost' }).click()
  await expect(site(page).getByRole('heading', { name: '巷口花店' })).toBeVisible()
  // The way back is used up once it has been taken; left in place, it would offer to lead to the
  // page that is already open.
  await expect(page.getByRole('button', { name: 'localhost' })).toHaveCount(0)
})

test('the way back to a web page covers no title, neither of the page nor of a popup above it', async ({ page }) => {
  await startAs(page, 'yijun')
  await expect(tab(page, '首頁')).toBeVisible()
  const way = new URLSearchParams({ page: 'Cal', referrer: new URL('/hosts/flower-shop/', page.url()).href })
  await openWebPage(page, new URL(`/hosts/in-app-pages/app_redirect.html?${way}`, page.url()).href)
  const wayBack = page.locator('.top-tip')
  // Positions are read only after the page has settled, because a sliding page reports passing
  // coordinates. The title must start at or below the lower edge of the tip: with the tip at y 10
  // and 40 high, from 50 on. If the tip has no box, NaN makes the comparison fail instead of
  // letting it pass unnoticed.
  const isBelow = async (title: Locator) => {
    await expect(title).toBeVisible()
    await settled(page)
    const tip = await wayBack.boundingBox()
    expect((await title.boundingBox())?.y).toBeGreaterThanOrEqual(tip ? tip.y + tip.height : NaN)
  }
  await isBelow(currentPage(page).getByRole('heading', { name: '行事曆' }))
  await currentPage(page).getByRole('button', { name: '管委會例會' }).click()
  // Page and popup have a heading of the same name, so the search is limited to the open popup.
  await isBelow(page.locator('.popup.modal-in').getByRole('heading', { name: '行事曆' }))
})

test('after a web page, one press of Back is enough, also in a tab with a full history', async ({ page }) => {
  await startAs(page, 'visitor')
  await page.evaluate(() => {
    // Chromium keeps about 50 entries in a tab's history. Once it is full, history.length no
    // longer grows, so steps counted by its length would come out wrong. Pushing the current state
    // again keeps the app where it is.
    for (let entry = 0; entry < 50; entry++) history.pushState(history.state, '')
  })
  await tab(page, '到府服務').click()
  // Following a link inside the frame adds to the history that the tab shares with it. Those steps
  // must not be left for the member to go back through later.
  await site(page).getByRole('link', { name: '居家清潔' }).first().click()
  await expect(site(page).getByRole('button').first()).toBeVisible()
  await close(page)
  await tab(page, '個人').click()
  await currentPage(page).getByRole('button', { name: '設定', exact: true }).click()
  await settled(page)
  await page.goBack()
  await expect(tab(page, '個人')).toBeInViewport()
})

test('a web page can wait at the edge of the screen', async ({ page }) => {
  await startAs(page, 'visitor')
  await tab(page, '到府服務').click()
  // The half-typed number marks this very document: a page that was loaded again on return would
  // show an empty field.
  await site(page).getByLabel('手機號碼').fill('0912')
  await page.getByRole('button', { name: '稍後再看' }).click()
  await expect(page.locator('dialog[open]')).toHaveCount(0)
  const handle = page.getByRole('button', { name: '回到到府服務' })
  // The handle lies at the left edge, so x plus width is how far it reaches into the page: x 0 and
  // width 16 give 16, the most that is allowed.
  const { x = 0, width = 0 } = (await handle.boundingBox()) ?? {}
  expect(x + width).toBeLessThanOrEqual(16) // the margin of pages: it covers no text
  await handle.click()
  await expect(site(page).getByLabel('手機號碼')).toHaveValue('0912')
  await page.goBack()
  await expect(page.locator('dialog[open]')).toHaveCount(0)
  await expect(tab(page, '首頁')).toBeVisible()
})

test('a web page waits at the edge of the screen while a push leads elsewhere', async ({ page }) => {
  await startWithPushes(page, 'yijun')
  await openWebPage(page, new URL('/hosts/wish-forms/product', page.url()).href)
  await site(page).getByLabel('我的願望').fill('在地小農的雞蛋')
  await act(page, 'deliverParcel', { household: '1203' })
  await button(page, /管理室有 \d+ 件您的包裹/).click()
  await expect(currentPage(page).getByRole('heading', { name: '包裹' })).toBeVisible()
  await expect(page.locator('dialog[open]')).toHaveCount(0)
  await button(page, '回到localhost').click()
  // The wish was never sent, so finding it again proves that the page was kept and not reloaded.
  await expect(site(page).getByLabel('我的願望')).toHaveValue('在地小農的雞蛋')
})

test('a web page that asks for the PIN waits, and hears that a push has cancelled the request', async ({ page }) => {
  await startWithPushes(page, 'yijun')
  await tab(page, '到府服務').click()
  await expect(site(page).getByText('林怡君，您好')).toBeVisible()
  await site(page).getByRole('button', { name: '驗證交易 PIN 碼' }).click()
  await expect(page.getByRole('dialog', { name: '請輸入交易 PIN 碼' })).toBeVisible()
  await act(page, 'deliverParcel', { household: '1203' })
  await button(page, /管理室有 \d+ 件您的包裹/).click()
  await expect(currentPage(page).getByRole('heading', { name: '包裹' })).toBeVisible()
  await expect(page.locator('dialog[open]')).toHaveCount(0)
  await button(page, '回到到府服務').click()
  // The push took the PIN dialog away, and the site has to be told so, or it would wait for a
  // result for good. The second request then shows that a cancelled one doesn't block the next.
  await expect(site(page).getByText('驗證結果：cancel')).toBeVisible()
  await site(page).getByRole('button', { name: '驗證交易 PIN 碼' }).click()
  await enterPin(page, '請輸入交易 PIN 碼', '285091')
  await expect(site(page).getByText('驗證結果：success')).toBeVisible()
})

/**
 * Stops where the app asks the visitor for a phone number. The tests that use it continue by
 * password, by a new password or by signing up, and all must end at the shop.
 */
async function signInForPartner(page: Page) {
  await startAs(page, 'visitor')
  await expect(tab(page, '首頁')).toBeVisible()
  await openWebPage(page, new URL('/hosts/flower-shop/', page.url()).href)
  await site(page).getByRole('link', { name: '用 Dovrin 帳號登入' }).click()
}

test('a visitor signs in for a partner, and comes back to it as a member', async ({ page }) => {
  await signInForPartner(page)
  // The app's field gets the number without its first character, whereas the storefront's form was
  // given the whole number.
  await page.getByRole('textbox', { name: '手機號碼' }).fill(welcome.phone.slice(1))
  await page.getByRole('button', { name: '下一步' }).click()
  await page.getByRole('textbox', { name: '密碼' }).fill(welcome.password)
  await page.keyboard.press('Enter')
  // Declining the question that follows the sign-in must not cost the visitor the way back to the
  // partner.
  await page.getByRole('button', { name: '取消' }).click()
  await expect(site(page).getByText('林怡君，您好')).toBeVisible()
})

async function typeCode(page: Page) {
  await expect(page.getByText('已發送一封 6 碼的驗證碼簡訊到')).toBeVisible()
  await page.waitForTimeout(1000) // taps that follow at once count as one
  // The notice above says that a message has gone out, so the list is read only then. Its last
  // entry is the newest code.
  await fill(page, '驗證碼', (await sentCodes(page)).at(-1) ?? '')
  await press(page, '驗證手機號碼')
}

test('whoever has to set a new password on the way to a partner gets there too', async ({ page }) => {
  await signInForPartner(page)
  await enterPhone(page, '933667788')
  await press(page, '忘記密碼？')
  await press(page, '確定')
  await typeCode(page)
  await fill(page, '密碼', 'Rainy5678')
  await fill(page, '確認密碼', 'Rainy5678')
  await page.waitForTimeout(1000)
  await press(page, '確定')
  await expect(site(page).getByText('許家豪，您好')).toBeVisible()
})

test('whoever has to sign up on the way to a partner gets there too', async ({ page }) => {
  await signInForPartner(page)
  // This number leads straight to a code and then to personal details, without a password being
  // asked for first, which is the path of somebody new.
  await enterPhone(page, '900555666')
  await typeCode(page)
  await enterAboutMe(page)
  await fill(page, '密碼', 'Sunny1234')
  await press(page, '註冊')
  await expect(site(page).getByText('新住戶，您好')).toBeVisible()
})
