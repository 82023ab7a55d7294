/*
 * Drives the app in a browser through the life of a household on a phone: activation by typed
 * serial, invitation link or scan, the choice of a home community, and leaving. Most tests begin
 * with startAs, which sets the member and often the address to open, then work through visible
 * controls and check the page, the logged calls or householdsOn. A fault must be in place before
 * the step it is meant to hit, and is lifted before a retry. Where a response is lost, the app is
 * expected to report what the back end really did, not a failure.
 */
import { expect, type Page } from '@playwright/test'
import welcome from '../../sandbox/welcome.json' with { type: 'json' }
import {
  act,
  calls,
  goBack,
  inApp,
  loseResponse,
  refuse,
  returnToApp,
  setFault,
  settled,
  startAs,
  tab,
} from '../app.ts'
import { enterPhone, fill, press } from '../member/steps.ts'
import { test } from '../test.ts'

/** The households that the back end has for this phone. */
const householdsOn = (page: Page) =>
  inApp(page, async () => {
    // Imported inside the callback because inApp works with the app's own modules. The result is
    // undefined when the answer has no Data, so a comparison with a list fails instead of passing
    // as "no households".
    const { tabletGetUserCommunityTablet } = await import('@/backend/endpoints/households')
    return (await tabletGetUserCommunityTablet()).Data?.map(({ tablet_note }) => tablet_note)
  })

/**
 * Matches nothing while the main view is in a transition, so an expectation on it waits until the
 * slide has ended and can't read the page that is leaving.
 */
const shownPage = (page: Page) => page.locator('.view-main:not(.router-transition) > .page-current')

/**
 * Picks the dialog by its text, so the right one is answered even if another is open. The button
 * name matches as a substring.
 */
const answer = (page: Page, question: string, name: string) =>
  page.getByRole('dialog').filter({ hasText: question }).getByRole('button', { name }).click()

/**
 * The app link travels in the hash, so it can be opened with the app or set while the app runs.
 * This serial stands for B 棟 12 樓之 4.
 */
const invitation = '/#redezedavared://acceptInvite?serialNum=DOVRIN88'

/**
 * Declining the restore matters to the callers: they expect the household just accepted to be the
 * only one on the phone.
 */
async function signIn(page: Page) {
  await enterPhone(page, '0933667788')
  await page.getByLabel('密碼', { exact: true }).fill(welcome.password)
  await page.waitForTimeout(1000) // the form ignores a second tap for a moment
  await press(page, '登入')
  await answer(page, '是否需要同步已開通戶別', '取消') // declines to restore his own household
}

/**
 * Stops after the press. Whether a refusal or a confirmation follows depends on the serial, and
 * the caller has to answer it.
 */
async function enterSerial(page: Page, serial: string) {
  await fill(page, '戶別開通序號', serial)
  await press(page, '開通')
}

test('a visitor activates a first household by serial', async ({ page }) => {
  await startAs(page, 'visitor')
  await tab(page, '社區').click()
  await shownPage(page).filter({ hasText: '尚未開通社區' }).getByRole('button', { name: '前往開通' }).last().click()
  await press(page, '輸入序號開通')
  // Each refusal has its own message: 'abc' has three characters and fails on length; 'a&b#cdef'
  // has eight, but its & and # would cut a query short if sent unescaped. Each dialog must be
  // closed before the next serial can be typed.
  for (const [serial, message] of [
    ['abc', '序號長度錯誤'],
    ['a&b#cdef', '您輸入的序號錯誤'],
    ['expired8', '您輸入的序號效期已過'],
  ] as const) {
    await enterSerial(page, serial)
    await answer(page, message, '確定')
  }
  // Lower case on purpose: the field turns it into DOVRIN88, the value the next test reads back.
  await enterSerial(page, 'dovrin88')
  await answer(page, '確定開通B 棟 12 樓之 4?', '確定')

  await expect(page.getByText('您已成功開通:【B 棟 12 樓之 4】')).toBeVisible()
  await press(page, '下一步，進行檢測')
  await expect(page.getByText('系統檢測您的通知設定正常')).toBeVisible()
  await press(page, '關閉')
  await tab(page, '社區').click()
  await expect(shownPage(page)).toContainText('晴川苑')
})

test('a typed serial is still there after a look at what links have opened', async ({ page }) => {
  await startAs(page, 'visitor', '/#/barcode/serialOpenTablet')
  await enterSerial(page, 'dovrin88')
  await expect(page.getByText('確定開通B 棟 12 樓之 4?')).toBeVisible()
  for (const [link, title] of [
    ['mCard', '行動卡夾'],
    ['GSP_v2', '油價'],
  ] as const) {
    // Changing only the hash keeps the document alive. A full load would lose the typed serial
    // whatever the app did.
    await page.evaluate((link) => void (location.hash = `redezedavared://${link}`), link)
    await expect(shownPage(page)).toContainText(title)
  }
  // One step back for each of the two pages that the links have opened above the form.
  await goBack(page)
  await goBack(page)
  await expect(page.getByLabel('戶別開通序號')).toHaveValue('DOVRIN88')
})

test('closing the news of a first household keeps a page that a link has opened below it', async ({ page }) => {
  await startAs(page, 'yijun')
  // Both are started in one callback, so the page opens while the news is still coming up.
  await inApp(page, async () => {
    ;(await import('@/community/households/householdPopups')).createSuccessOpenTablet('林怡君', 2)
    await (await import('@/shell/router/views')).openPage('calendar')
  })
  await expect(shownPage(page)).toContainText('行事曆')
  await settled(page)
  await press(page, '我知道了')
  await expect(page.getByRole('button', { name: '我知道了' })).toBeHidden()
  // Closing the news could also take a page off the history. Waiting here gives such a step time
  // to happen, so the check below can't pass too early.
  await settled(page)
  await expect(shownPage(page)).toContainText('行事曆')
})

test('an invitation opens although another one has just expired, and a page is sliding in', async ({ page }) => {
  await startAs(page, 'visitor')
  await tab(page, '首頁').click()
  const follow = (serial: string) =>
    page.evaluate((serial) => void (location.hash = `redezedavared://acceptInvite?serialNum=${serial}`), serial)
  // A locator is looked up at each use, so the same constant serves to see the dialog come and, at
  // the end, go.
  const expired = page.getByRole('dialog').filter({ hasText: '我知道了' })
  await follow('expired8')
  await expect(expired).toBeVisible()

  // Registered after the first check has been answered, so only the second invitation meets it.
  // The router is locked before the request goes on; the answer therefore arrives while page
  // changes are refused, and the app has to wait up to a second for its turn.
  await page.route('**/serialSnLoginCheckTablet*', async (route) => {
    await inApp(page, async () => {
      const router = (await import('@/shell/router/views')).routerOf('main')
      router.allowPageChange = false // as during a transition
      setTimeout(() => (router.allowPageChange = true), 1000)
    })
    await route.continue()
  })
  await follow('DOVRIN88')
  await expect(shownPage(page)).toContainText('B 棟 12 樓之 4')
  await expect(expired).toBeHidden()
})

test('a further household can become the home community after the page has gone', async ({ page }) => {
  await startAs(page, 'zhihao', '/#/barcode/serialOpenTablet')
  await enterSerial(page, '2468')
  await expect(page.getByText('已成功開通6 樓之 1')).toBeVisible()
  await expect(page.getByText('一個序號只能開通一支手機')).toBeHidden()
  // Pressed from the success message, which has to keep working although the page that started the
  // activation is gone.
  await press(page, '設定為現居')
  await expect(page.getByText('已變更現居社區')).toBeVisible()
})

test('an invitation activates one other phone, whose owner signs in and gets the gift', async ({
  page,
  browser,
  baseURL,
  context,
}) => {
  // The test reads the copied message back from the clipboard, which needs a permission of its
  // own.
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await startAs(page, 'yijun', '/#/barcode/')
  await press(page, '邀請家庭成員')
  await press(page, '分享序號連結邀請家庭成員')
  await expect(page.getByText('複製成功')).toBeVisible()
  const message = await page.evaluate(() => navigator.clipboard.readText())
  expect(message).toContain('【晴川苑 - B 棟 12 樓之 3】')
  // The link is the last line of the message. The fallback only satisfies the type, as split gives
  // at least one element for a newline separator.
  const link = message.split('\n').at(-1) ?? ''

  // A separate context has its own storage, so this page acts as a second phone beside the first.
  // It is closed by hand at the end.
  const other = await (await browser.newContext({ baseURL, viewport: page.viewportSize() })).newPage()
  await startAs(other, 'visitor', link)
  await press(other, '確認開通邀請')
  await press(other, '前往會員註冊/登入')
  await signIn(other)
  await expect(other.getByText('嗨，許家豪！立即使用您的首次開通禮')).toBeVisible()
  await expect(other.getByText('恭喜您已完成戶別開通')).toBeHidden()
  await press(other, '我知道了')
  // A trial click checks that the tab could be clicked without clicking it, so it fails if a
  // dialog still covers the tab.
  await tab(other, '首頁').click({ trial: true })
  expect(await householdsOn(other)).toEqual(['B 棟 12 樓之 3'])

  // The serial is used up by now, so the same link must lead to the notice that it is no longer
  // valid.
  await other.goto(link)
  await expect(other.getByRole('heading', { name: '開通序號已失效' })).toBeVisible()
  await other.context().close()
})

// Makes one test per entry; the key completes the title and the function gets past the sign-in
// page.
for (const [way, passSignIn] of Object.entries({
  skipped: (page: Page) => page.getByText('略過').click(),
  done: signIn,
})) {
  test(`an invitation opened on a fresh install shows once the sign-in is ${way}`, async ({ page }) => {
    // Opened without startAs, so nothing is stored yet and the consents and the sign-in come
    // before the invitation.
    await page.goto(invitation)
    for (const name of ['服務條款', '隱私權政策', '個人資料使用授權說明'])
      await page.getByRole('checkbox', { name }).check()
    await press(page, '開始探索Dovrin')
    await passSignIn(page)
    await press(page, '確認開通邀請')
    await expect(page.getByText('恭喜您已完成戶別開通')).toBeVisible()
    expect(await householdsOn(page)).toEqual(['B 棟 12 樓之 4'])
  })
}

// Two ways to fail: the whole context goes offline, or the browser counts as online and only the
// activation request breaks.
for (const [trouble, setTrouble] of Object.entries({
  offline: (page: Page, isOn: boolean) => page.context().setOffline(isOn),
  'with a dead connection': (page: Page, isOn: boolean) =>
    isOn ? page.route('**/serialSnLogin?*', (route) => route.abort()) : page.unrouteAll(),
})) {
  test(`accepting ${trouble} blames the network, not the serial, and can be repeated`, async ({ page }) => {
    await startAs(page, 'zhiming', invitation)
    await expect(page.getByText('確認開通此戶別？')).toBeVisible()
    await setTrouble(page, true)
    await press(page, '確認開通邀請')
    await expect(page.getByText('網路狀態異常')).toBeVisible()
    await setTrouble(page, false)
    // The same button is pressed again without reopening the link, so the failure must have left
    // the invitation on screen and its serial usable.
    await press(page, '確認開通邀請')
    await expect(page.getByText('恭喜您已完成戶別開通')).toBeVisible()
  })
}

test('an activation and its gift whose responses are lost count as successes', async ({ page }) => {
  await startAs(page, 'zhiming', invitation)
  // Both losses are set up before the press, because the gift is requested as a consequence of the
  // activation.
  await loseResponse(page, '/serialSnLogin?*')
  await loseResponse(page, '/Gift/ExchangeOfficialGift')
  await press(page, '確認開通邀請')
  await expect(page.getByText('Mobbo為您送上首次開通禮')).toBeVisible()
  await expect(page.getByRole('dialog')).toContainText('晴川苑\u00a0\u00a0B 棟 12 樓之 4')

  await startAs(page, 'visitor', '/#/barcode/serialOpenTablet')
  await loseResponse(page, '/serialSnLogin?*')
  await enterSerial(page, '2468')
  await expect(page.getByText('您已成功開通:【6 樓之 1】')).toBeVisible()
  expect(await calls(page, '/Valid/serialSnLogin')).toHaveLength(2)
})

test('an invitation whose check gets no answer is tried again, and no ad comes before it', async ({ page }) => {
  // Starts on the sandbox page so that the storage entry below is written before the app loads and
  // reads it.
  await startAs(page, 'zhiming', '/sandbox/')
  await page.evaluate(() => localStorage.setItem('adModalStatus', '{}'))
  let checks = 0
  await page.route('**/serialSnLoginCheckTablet*', async (route) => {
    // The counter is read before it is raised: the first check sees 0 and is aborted after the
    // delay, later ones see 1 or more and go through.
    if (checks++) return route.continue()
    await new Promise((resolve) => setTimeout(resolve, 3000)) // long enough for the ad
    return route.abort()
  })
  await page.goto(invitation)
  await expect(page.getByRole('dialog', { name: '請再試一次' })).toBeVisible()
  await expect(page.getByText('下次再說')).toHaveCount(0)
  await page.evaluate(() => {
    // Also for a moment, while the page slides in.
    new MutationObserver(() => {
      // The mark stays on the body after the ad has gone, so one look at the end is enough.
      // Attributes aren't observed, so setting it doesn't trigger the observer again.
      if (document.body.innerText.includes('下次再說')) document.body.dataset.ad = 'shown'
    }).observe(document.body, { childList: true, subtree: true })
  })
  await press(page, '再試一次')
  await expect(page.getByText('確認開通此戶別？')).toBeVisible()
  await expect(page.locator('body')).not.toHaveAttribute('data-ad')
})

test('an invitation that was being accepted when the app ended can be finished by its link', async ({ page }) => {
  await startAs(page, 'zhiming', invitation)
  // Resolves once the back end has answered. The answer is never passed on, so the app is still
  // waiting when the page is left. The route applies once, which lets the later attempt through.
  const isCarriedOut = new Promise<void>((resolve) => {
    void page.route('**/serialSnLogin?*', (route) => route.fetch().then(() => resolve()), { times: 1 })
  })
  await press(page, '確認開通邀請')
  await isCarriedOut
  // Leaving for another document ends the running app. Going straight to the invitation could be a
  // mere hash change, which would keep it alive.
  await page.goto('/sandbox/')

  await page.goto(invitation)
  await expect(page.getByText('確認開通此戶別？')).toBeVisible()
  await press(page, '確認開通邀請')
  await expect(page.getByText('Mobbo為您送上首次開通禮')).toBeVisible()
  await expect(page.getByRole('dialog')).toContainText('晴川苑\u00a0\u00a0B 棟 12 樓之 4')
  // The button was pressed twice, yet one activation call is expected: the second acceptance has
  // to recognise the household as already activated.
  expect(await calls(page, '/Valid/serialSnLogin')).toHaveLength(1)

  await page.goto('/sandbox/')
  await page.goto(invitation)
  await expect(page.getByRole('heading', { name: '開通序號已失效' })).toBeVisible()
})

test('a refused change of the home community is reported as a failure, a lost response is not', async ({ page }) => {
  await refuse(page, '**/SetUserDefaultCommunity/*')
  await startAs(page, 'yijun', '/#/communityInfo/communityInfo/21090302')
  const isHome = page.getByRole('switch', { name: '設為現居社區' })
  await isHome.click()
  await expect(page.getByText('變更現居社區失敗，請稍後再試')).toBeVisible()
  // The switch must fall back after the refusal, or it would show a home community that the back
  // end doesn't have.
  await expect(isHome).not.toBeChecked()

  // The refusal has to be lifted first, as it covers the same endpoint as the lost response.
  await page.unrouteAll()
  await loseResponse(page, '/SetUserDefaultCommunity/21090302')
  await isHome.click()
  await expect(page.getByText('已變更現居社區')).toBeVisible()
  await expect(isHome).toBeChecked()
})

// The first two rows open the same page, which needs both endpoints: a refusal of either one must
// bring up the retry.
for (const [address, endpoint, content] of [
  ['communityPoint/1203/total', 'GetTabletPoint', '總點數'],
  ['communityPoint/1203/total', 'TabletPointRecord', '總點數'],
  ['communityDevice/1203', 'getProfileDevice', '其他同戶開通裝置'],
] as const) {
  test(`a refused ${endpoint} offers a retry instead of an empty page`, async ({ page }) => {
    await refuse(page, `**/${endpoint}*`)
    await startAs(page, 'yijun', `/#/communityInfo/${address}`)
    const retry = shownPage(page).getByRole('alert').getByRole('button')
    await expect(retry).toBeVisible()
    await expect(page.getByText(content)).toBeHidden()
    await page.unrouteAll()
    await retry.click()
    await expect(page.getByText(content)).toBeVisible()
  })
}

test('a member accepts an invitation once, and closing the result leads home', async ({ page }) => {
  await startAs(page, 'zhiming', invitation)
  // The second click comes before the first can be answered, so a repeated tap must not send the
  // serial twice; the call count at the end proves it.
  await page.getByRole('button', { name: '確認開通邀請' }).dblclick()
  await expect(page.getByText('Mobbo為您送上首次開通禮')).toBeVisible()
  await page.goBack()
  await tab(page, '首頁').click({ trial: true })
  expect(await calls(page, '/Valid/serialSnLogin')).toHaveLength(1)
})

test('scanning another phone activates the chosen households on it', async ({ page }) => {
  await startAs(page, 'yijun', '/#/barcode/')
  const shown = await page.request.post('/sandbox/actions/showOtherPhone', { data: { household: '801' } })
  // Finds the code by its shape in the reply: 171 base64 characters and one "=", 172 in all, which
  // is 43 groups of four or 128 bytes. Without a match the code is empty.
  const [code = ''] = /[\w+/]{171}=/.exec(await shown.text()) ?? []
  await page.getByRole('tab', { name: '同戶開通掃描' }).click()
  await press(page, '掃描開通')
  await press(page, '立即掃描開通')
  // Typing the code takes the place of the camera.
  await press(page, '手動輸入代碼')
  await fill(page, '代碼', code)
  await page.keyboard.press('Enter')
  await page.getByRole('checkbox', { name: 'C 棟 3 樓之 7' }).check()
  await page.getByRole('checkbox', { name: 'A 棟 8 樓之 1' }).check()
  await press(page, '已選擇 2 戶')

  const result = page.getByRole('dialog', { name: '開通成功！' })
  await expect(result).toContainText('晴川苑 A 棟 8 樓之 1')
  await expect(result).not.toContainText('青禾居')
})

test('community info leads to points and phones, and a household can be left despite a lost response', async ({
  page,
}) => {
  await startAs(page, 'yijun', '/#/communityInfo/communityInfo/18030501')
  const row = (name: string) => page.getByRole('button', { name }).first()
  await row('點數管理').click()
  await press(page, '查看更多')
  await expect(page.getByRole('button', { name: '收合' })).toBeVisible()
  await page.goBack()
  await row('已開通裝置與載具').click()
  await expect(page.getByText('iPhone 15', { exact: true })).toBeVisible()
  await page.getByRole('button', { name: '返回' }).last().click()

  await loseResponse(page, '/removeTabletValid')
  await row('離開戶別').click()
  await press(page, '確定離開')
  await answer(page, '離開戶別提醒', '確定離開')
  // The label counts down, so the number of seconds is matched by pattern. The button stays
  // disabled meanwhile, and the next expectation gets more time for the same reason.
  await expect(page.getByRole('button', { name: /解除開通中\( \d+ 秒\)/ })).toBeDisabled()
  await expect(page.getByText('已解除戶別')).toBeVisible({ timeout: 10_000 })
  await press(page, '離開')
  await tab(page, '首頁').click({ trial: true })
  // Two of this member's three households remain, and the order counts in the comparison.
  expect(await householdsOn(page)).toEqual(['A 棟 8 樓之 1', 'C 棟 3 樓之 7'])
})

test('without the permission, a first activation leads to the notification settings', async ({ page }) => {
  // Switched before the start, so the app finds the permission missing from the beginning.
  await act(page, 'togglePushPermission')
  await startAs(page, 'visitor', '/#/barcode/serialOpenTablet')
  await enterSerial(page, '24682468')
  await expect(page.getByText('您的通知設定尚未開啟')).toBeVisible()
  await expect(page.getByRole('button', { name: '下一步，進行檢測' })).toBeHidden()
})

test('the push self-test keeps the households when it registers the phone anew', async ({ page }) => {
  await startAs(page, 'yijun', '/#/setting/notificationCheck')
  await expect(page.getByRole('button', { name: '開始檢查' })).toBeVisible()
  await act(page, 'setPushTrouble', { trouble: 'staleDevice' })
  await press(page, '開始檢查')
  await expect(page.getByText('系統檢測您的通知設定正常')).toBeVisible({ timeout: 20_000 })
  // One synchronisation call has to carry all three households over to the new registration.
  expect(await calls(page, '/v3.33/Valid/synchronizeTablet')).toHaveLength(1)
  expect(await householdsOn(page)).toHaveLength(3)

  // The new registration belongs to nobody until the member signs in again.
  await press(page, '關閉')
  await page.getByRole('dialog', { name: '您已登出' }).getByRole('button').click()
  await expect(page.getByRole('button', { name: '下一步' })).toBeVisible()
})

test('saved addresses are listed masked, and reload after a change', async ({ page }) => {
  await startAs(page, 'yijun', '/#/setting/profileAddress')
  // The asterisks are escaped because they are part of the masked number.
  await page.getByRole('button', { name: /0912\*\*\*678.*預設/ }).click()
  await page.getByRole('textbox', { name: '姓名' }).fill('林小姐')
  await press(page, '確定')
  await expect(page.getByRole('button', { name: /林小姐/ })).toBeVisible()
})

test('a new phone shows its barcode once it is registered, and offers to try again', async ({ page }) => {
  await startAs(page, 'visitor')
  // Set after startAs, so the start itself succeeds and only the later registration fails.
  await setFault(page, 'core', 'error')
  await page.evaluate(() => localStorage.removeItem('control'))
  // The detour makes the next address load the app afresh, so that it notices the removed entry; a
  // changed hash alone wouldn't restart it.
  await page.goto('/sandbox/')
  await page.goto('/#/barcode/')
  const card = shownPage(page).locator('.code-card')
  await expect(card).toContainText('請管理室人員掃描條碼')
  const retry = card.getByRole('button', { name: '再試一次' })
  await expect(retry).toBeVisible({ timeout: 20_000 })
  // Called without a kind of fault, this lifts it, so the retry can succeed.
  await setFault(page, 'core')
  await retry.click()
  await expect(card.getByRole('button', { name: '點擊條碼放大' })).toBeVisible()
  await shownPage(page).getByRole('tab', { name: '同戶開通掃描' }).click()
  await expect(card.getByRole('button', { name: '點擊QR Code放大' })).toBeVisible()
})

test('without pushes, a household is there after the barcode, and gone after a return', async ({ page }) => {
  // With the pushes cut off, the app must find out by itself what has changed: first on leaving
  // the barcode, later on coming back to the app.
  await page.route('**/sandbox/pushes?*', (route) => route.abort())
  await startAs(page, 'visitor')
  await tab(page, '社區').click()
  await shownPage(page).filter({ hasText: '尚未開通社區' }).getByRole('button', { name: '前往開通' }).last().click()
  await expect(page.getByRole('button', { name: '點擊條碼放大' })).toBeVisible()
  await act(page, 'activateHousehold', { household: '1204' })
  await goBack(page)
  await expect(tab(page, '首頁')).toBeVisible()
  await tab(page, '社區').click()
  await expect(shownPage(page)).toContainText('晴川苑')

  await settled(page)
  // Opens a page that belongs to the household's community, to show that it is closed too once the
  // household is gone.
  await inApp(page, async () => (await import('@/shell/router/views')).openPage('visitorRecord', { comId: '18030501' }))
  await expect(shownPage(page)).toContainText('訪客紀錄')
  await act(page, 'cancelBinding', { household: '1204' })
  await returnToApp(page)
  await expect(shownPage(page)).not.toContainText('訪客紀錄')
  await tab(page, '社區').click()
  await expect(shownPage(page)).toContainText('尚未開通社區')
})
