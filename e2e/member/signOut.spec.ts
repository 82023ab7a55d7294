/*
 * Checks that the end of a session, whether by the member, the server or another tab, clears what
 * the phone knows of the member and closes what was open. Before each test the hook signs in,
 * plants the member's name in the card cache and the bill store, connects the chat, and proves
 * with traces() that all this can be found; an empty result later therefore means cleared, not
 * merely never filled. The tests then end the session in different ways and compare the traces,
 * the open screens or the router history.
 */
import { expect, type Page } from '@playwright/test'
import { currentPage, endSession, inApp, startAs } from '../app.ts'
import { test } from '../test.ts'

/** What every member leaves on the phone sooner or later: a card, a chat, a bill at hand. */
const useFeatures = (page: Page) =>
  inApp(page, async () => {
    const { initChatConnection } = await import('@/backend/live/chatHub')
    const { insertStore, memberCardColumns } = await import('@/backend/cache/sqlite')
    const { useBillStore } = await import('@/payments/bills/billStore')
    // Each column gets the name, so traces() finds the card whichever columns are kept or read
    // back.
    await insertStore(
      'memberCardList',
      memberCardColumns.map(() => '張雅婷'),
    )
    Object.assign(useBillStore(), { billDetail: { payer: '張雅婷' } })
    // Kept on window because traces() runs in a later call and can reach this connection only
    // there; a reload of the page would lose it.
    Object.assign(window, { chat: await initChatConnection() })
  })

/** The places on this phone that know the member, and the state of the chat that they had open. */
const traces = (page: Page) =>
  inApp(page, async () => {
    const { $decrypt } = await import('@/base/storage')
    const { readStore } = await import('@/backend/cache/sqlite')
    const { useAppStore } = await import('@/backend/store/appStore')
    const { useBillStore } = await import('@/payments/bills/billStore')
    // Stored entries are searched decrypted, or as raw text where $decrypt returns nothing.
    const places: Record<string, unknown> = {
      ...Object.fromEntries(Object.entries(localStorage).map(([key, text]) => [key, $decrypt(text, key) || text])),
      ...useAppStore().$state,
      ...useBillStore().$state,
      cards: await readStore('*', 'memberCardList'),
    }
    const known = /張雅婷|yating|YT1225/
    // A field that is undefined is tested as the word "undefined" and doesn't match. The pattern
    // has no g flag, so test() starts at the beginning for each place.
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
  // More places than these four may know the member; these are the ones that must, or the later
  // comparison with an empty list would prove little.
  const known: unknown = expect.arrayContaining(['Membership', 'personalInfo', 'billDetail', 'cards'])
  expect(await traces(page)).toEqual({ known, chat: 'Connected' })
})

test('a member who signs out leaves nothing behind but the homes, which keep the theme of their builder', async ({
  page,
}) => {
  // A dialog is open after the start and has to go before the sign-out button can be used. The
  // bare role works only while a single dialog is open.
  await page.getByRole('dialog').getByRole('button', { name: '取消' }).click()
  await page.getByRole('button', { name: '登出當前會員' }).click()
  await page.getByRole('button', { name: '確定登出' }).click()
  await expect(page.getByRole('heading', { name: '註冊/登入' })).toBeInViewport()
  // Polled, because the clearing and the disconnecting may go on after the sign-in has come into
  // view.
  await expect.poll(() => traces(page)).toEqual(nothing)
  await expect(page.locator('html')).toHaveCSS('--dv-primary', '#8a4a26')
})

test('a session that the server has ended leaves nothing behind, and asks for a new sign-in', async ({ page }) => {
  await endSession(page)
  await page.getByRole('dialog', { name: '您已登出' }).getByRole('button', { name: '確定' }).click()
  await expect(page.getByRole('heading', { name: '註冊/登入' })).toBeInViewport()
  await expect.poll(() => traces(page)).toEqual(nothing)
})

/**
 * Each key completes the test title, and each function ends the session of the given page. The
 * second stores a profile with another a_type first and then starts the check itself.
 */
const endings = {
  expires: endSession,
  'turns out to be of another kind': (page: Page) =>
    inApp(page, async () => {
      ;(await import('@/base/storage')).$setLocalStorage('profileInfo', '{"pinfo":{"a_type":9}}')
      ;(await import('@/navigation/push/memberSync')).checkMemberSync()
    }),
}

for (const [ending, end] of Object.entries(endings)) {
  test(`all that a member has open is closed when the session ${ending}`, async ({ page }) => {
    // Takes one snapshot, from the store where it keeps the state and from the document otherwise.
    // The gift and the question are recognized by their text alone, so no other open element may
    // contain those words.
    const whatIsOpen = () =>
      inApp(page, async () => {
        const store = (await import('@/backend/store/appStore')).useAppStore()
        const { routerOf } = await import('@/shell/router/views')
        return {
          windows: store.browserInstances.length,
          upgradeSheet: (await import('@/shell/memberUpgrade/memberUpgrade')).isUpgradeSheetOpen(),
          serviceScreen: store.servicePageOpen,
          gift: document.body.textContent.includes('張雅婷'),
          question: document.body.textContent.includes('刪除住戶？'),
          sheet: document.querySelector('.sheet-modal.modal-in') !== null,
          main: routerOf('main').currentRoute.path,
          login: routerOf('loginScreen').currentRoute.path,
        }
      })
    await inApp(page, async () => {
      const { loginScreenOpen, serviceScreenOpen } = await import('@/shell/router/screens')
      ;(await import('@/shell/router/views')).routerOf('main').navigate('/guideline/Button', { animate: false })
      await serviceScreenOpen('emptyPage')
      await loginScreenOpen('/setting/changePassword')
      // The address is on the app's own origin, so no other site has to answer. The window is
      // hidden afterwards but still counts: browserInstances is expected to hold 1.
      const browser = await (await import('@/navigation/browser/browser')).Browser(`${location.origin}/favicon.svg`)
      if (browser) browser.hide()
      ;(await import('@/community/households/householdPopups')).createSuccessOpenTablet('張雅婷', 1)
      // Not awaited, since nobody answers the question: it has to stay open until the session
      // ends.
      void (await import('@/shell/dialogs/dialogs')).$confirm('刪除住戶？')
      // Like a sheet of the home page, it isn't unmounted when the other pages are left.
      const { app } = (await import('@/shell/router/views')).routerOf('main')
      // Looks once per frame until the sheet module has been added to the app; before that,
      // app.sheet.create would fail.
      while (!('sheet' in app)) await new Promise(requestAnimationFrame) // loaded with the page
      app.sheet.create({ content: '<div class="sheet-modal"></div>' }).open()
      // The terms take the place of the upgrade sheet, which stays open underneath.
      ;(await import('@/backend/store/appStore')).useAppStore().termsAgreementVisible = true
    })
    // Everything must be seen open before end() is called, otherwise the closed state below could
    // be met without anything having been closed.
    const open = { windows: 1, upgradeSheet: true, serviceScreen: true, gift: true, question: true, sheet: true }
    await expect.poll(whatIsOpen).toEqual({ ...open, main: '/guideline/Button', login: '/setting/changePassword' })
    await end(page)
    const closed = { windows: 0, upgradeSheet: false, serviceScreen: false, gift: false, question: false, sheet: false }
    await expect.poll(whatIsOpen).toEqual({ ...closed, main: '/', login: '/member/memberLogin' })
  })
}

test('no page of the member lies below the article that a forced sign-out can lead to', async ({ page }) => {
  await page.getByRole('dialog').getByRole('button', { name: '取消' }).click()
  await inApp(page, async () => {
    ;(await import('@/shell/router/views')).routerOf('main').navigate('/setting/changePassword', { animate: false })
    await (await import('@/shell/memberUpgrade/memberUpgrade')).memberUpgradeConfirmLogout('adDetail')
  })
  await expect(currentPage(page).locator('.server-html').first()).toBeVisible()
  // Read once, without polling, so the article must be visible first. Exactly two entries may
  // remain: the password page opened above must be gone from between them.
  const history = await inApp(page, async () => (await import('@/shell/router/views')).routerOf('main').history)
  expect(history).toEqual(['/', expect.stringMatching('/adDetail/')])
})

/**
 * These functions run in the page and can't use variables of this file, so each imports what it
 * needs.
 */
const moments = {
  'its code is still loading': async () => {
    const { endExpiredSession } = await import('@/backend/session/signOut')
    ;(await import('@/shell/router/views')).routerOf('main').navigate('/guideline/Account')
    // Nothing is awaited since navigate(), so the session ends before the code of the page can
    // arrive.
    endExpiredSession()
  },
  'it slides in': async () => {
    const { endExpiredSession } = await import('@/backend/session/signOut')
    const router = (await import('@/shell/router/views')).routerOf('main')
    // Registered before navigate(), so the event can't be missed. The session ends 50 ms after the
    // page begins to come in, while it is still moving.
    router.once('pageBeforeIn', () => setTimeout(endExpiredSession, 50))
    router.navigate('/guideline/Account')
  },
}

for (const [moment, openAndExpire] of Object.entries(moments)) {
  test(`a page is left too if the session ends while ${moment}`, async ({ page }) => {
    await page.getByRole('dialog').getByRole('button', { name: '取消' }).click()
    await inApp(page, openAndExpire)
    await page.getByRole('button', { name: '略過' }).click()
    await expect(page.getByRole('heading', { name: '註冊/登入' })).not.toBeInViewport()
    // The list has one entry, so a second heading, left by the account page, would fail here even
    // if it were hidden.
    await expect(page.locator('#main-view h1')).toHaveText(['Dovrin'])
  })
}

test('an account page that is still loading does not replace the new sign-in', async ({ page }) => {
  const loaded = page.waitForResponse(/ChangePassword.*\.js/)
  // Holds the page's code back until the new sign-in shows its welcome, which makes the late
  // arrival certain instead of a matter of speed.
  await page.route(/ChangePassword.*\.js/, async (route) => {
    await page.getByText('歡迎使用').waitFor()
    await route.continue()
  })
  await inApp(page, async () => {
    const { endExpiredSession } = await import('@/backend/session/signOut')
    // This has to resolve while the code is held back: if it waited for the page,
    // endExpiredSession() would not run and the welcome that releases the code would not come.
    await (await import('@/shell/router/screens')).loginScreenOpen('/setting/changePassword')
    endExpiredSession()
  })
  await loaded
  // Gives the late page time to take the place of the sign-in; without it, the check could pass
  // too early.
  await page.waitForTimeout(500)
  await expect(page.locator('#memberlogin-screen h1')).toHaveText(['註冊/登入'])
})

test('a sign-out in another tab leaves nothing in this one', async ({ page, context }) => {
  // A page of the same context shares localStorage with the first one, as two tabs of a browser
  // do.
  const other = await context.newPage()
  await other.goto('/')
  await expect(other.getByRole('dialog')).toBeVisible()
  await inApp(other, async () => (await import('@/shell/logout')).logout())
  const name = () =>
    inApp(page, async () => (await import('@/backend/store/appStore')).useAppStore().personalInfo?.Name)
  // toPass repeats the whole callback, also when reading the name throws. The name is undefined as
  // well once personalInfo itself is gone.
  await expect(async () => expect(await name()).toBeUndefined()).toPass({ timeout: 5000 })
})
