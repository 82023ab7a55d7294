/*
 * Drives the wallet of store cards in a browser: adding, scanning, editing, sharing, reordering
 * and deleting, with hosts down, answers late, refused or lost, and local storage full. The
 * helpers open a form or a menu and leave the final click to the test, so that it can first
 * intercept the request which that click sends. Some checks look past the page, decoding the
 * barcode on screen, counting the requests or changing cards as another phone would. Absence is
 * mostly checked after something else has appeared, because an empty page would pass too.
 */
import { expect, type Page } from '@playwright/test'
import { button, calls, currentPage, goBack, inApp, loseResponse, refuse, setFault, settled, startAs } from '../app.ts'
import { test } from '../test.ts'
import { swipe } from '../ui/touch.ts'
import { fakeCamera } from '../media/camera.ts'

const wallet = '/#/zoduzavo/memberCards'
/**
 * Limited to the region with all cards, because a card can also be listed under 最近使用 and the
 * locator would then match twice.
 */
const tile = (page: Page, name: string) => page.getByRole('region', { name: '全部卡片' }).getByRole('button', { name })
const popup = (page: Page) => page.locator('.popup.modal-in')
/**
 * `exact` is needed because role names match by substring otherwise: 新增 would also match a button
 * called 新增卡片.
 */
const popupButton = (page: Page, name: string) => popup(page).getByRole('button', { name, exact: true })
/**
 * The slide in view if there are several numbers, or the sole slide if there is one. The second
 * selector covers a single card that does not carry the active class.
 */
const shownCode = (page: Page) => currentPage(page).locator('.swiper-slide-active, .swiper-slide:only-child')

/** Holds an endpoint's requests back until the returned function is called. */
async function delay(page: Page, path: string) {
  // The empty function only satisfies the type. A promise runs its executor at once, so `release`
  // is already the real one when it is returned.
  let release = () => {}
  const released = new Promise<void>((resolve) => (release = resolve))
  // `fallback` hands the request to a handler registered earlier, so a delay can be laid over a
  // refusal for the same path. After the release the promise stays resolved, and later requests
  // are no longer held.
  await page.route(`**${path}*`, (route) => released.then(() => route.fallback()))
  return release
}

/** What a scanner reads from the code in view. */
async function scanShownCode(page: Page) {
  await expect(shownCode(page).getByRole('img')).toBeVisible()
  // Base64 turns the image into a string that can be passed to the page as an argument; the
  // callback runs there and cannot see the variables of the test.
  const screenshot = (await shownCode(page).screenshot()).toString('base64')
  return inApp(
    page,
    async (png) => {
      const decoder = await (await import('@/device/camera/decoder')).loadDecoder()
      // Undoes the base64: `atob` yields one character per byte, and its code is the byte, so the
      // first byte of a PNG, 137, comes back as 137.
      const codes = await decoder.detect(new Blob([Uint8Array.from(atob(png), (byte) => byte.charCodeAt(0))]))
      // Several codes would be joined by a comma and none would give an empty string, so an exact
      // comparison also proves that there is a single code.
      return codes.map(({ format, rawValue }) => `${format} ${rawValue}`).join()
    },
    screenshot,
  )
}

/**
 * Fills in the number by hand instead of scanning and stops at the form. The caller still has to
 * press 新增, once, twice or with a fault in place.
 */
async function startAdding(page: Page, store: string, code: string) {
  await button(page, '新增卡片').click()
  await popupButton(page, store).click()
  await button(page, '手動輸入代碼').click()
  await page.getByPlaceholder('請輸入或貼上代碼').fill(code)
  await button(page, '確定').click()
}

async function chooseFromMenu(page: Page, action: string) {
  await button(page, '卡片選項').tap() // after a swipe, framework7 ignores a mouse click
  await button(page, action).click()
}

test('a card is added once, shared with the household, and deleted with all its copies', async ({
  page,
  browser,
  baseURL,
}) => {
  await startAs(page, 'yijun', wallet)
  await startAdding(page, '青葉藥妝', 'qy-2026/1')
  await popupButton(page, '新增').dblclick()
  await expect(shownCode(page)).toHaveText('qy-2026/1')
  await expect(currentPage(page).locator('.bar-code svg')).toHaveCount(2)
  // The double click above must not create a second card.
  expect(await calls(page, '/Card/InsertFamilyCard')).toHaveLength(1)

  await button(page, '分享給同戶親友').click()
  await popup(page).getByRole('checkbox', { name: '12 樓之 3' }).check()
  await popupButton(page, '分享').click()
  await expect(page.getByText('卡片由林怡君提供，已分享1戶')).toBeVisible()

  // A page from `browser.newPage` has a context of its own, without the first member's cookies and
  // storage. The shared card can only have come from the backend.
  const husband = await browser.newPage({ baseURL })
  await startAs(husband, 'zhihao', wallet)
  await tile(husband, '青葉藥妝').click()
  await chooseFromMenu(husband, '編輯卡片')
  await expect(popup(husband).getByLabel('卡片暱稱')).toHaveValue('林怡君的青葉藥妝卡')
  await husband.close()

  await chooseFromMenu(page, '刪除卡片')
  // There is a personal and a shared copy. Both have to be ticked, or the tile would remain for
  // the other one.
  for (const name of ['個人卡', '家庭卡']) await popup(page).getByRole('checkbox', { name }).check()
  await popupButton(page, '移除').click()
  await button(page, '確定').click()
  // Waits for the wallet to be shown again. Without this, the count of 0 below would also pass on
  // a page that has no tiles yet.
  await expect(tile(page, '好日超市')).toBeVisible()
  await expect(tile(page, '青葉藥妝')).toHaveCount(0)
})

test('with the hosts down, a link and the wallet still show the barcode', async ({ page }) => {
  await startAs(page, 'yijun', wallet)
  // The wallet has to have loaded once before the hosts go down, since the cards shown later can
  // only come from what the app has kept on the device.
  await expect(tile(page, '好日超市')).toBeVisible()
  await setFault(page, '*', 'offline')
  // Leaves the app first. Going directly from one `#` address to another changes only the
  // fragment, so the app would keep running with its cards still in memory.
  await page.goto('/sandbox/')
  await page.goto('/#redezedavared://mCard?id=1')
  await expect(shownCode(page)).toHaveText('HR20881234')
  // The printed number could be right above a wrong barcode, so the picture itself is decoded.
  expect(await scanShownCode(page)).toBe('code_39 HR20881234')
  await expect(page.getByText('尚未新增電子發票載具條碼')).toHaveCount(0)

  await page.goto('/sandbox/')
  await page.goto(wallet)
  // Both have to be there: the notice that loading failed, and the kept cards below it.
  await expect(currentPage(page).getByRole('alert')).toBeVisible()
  await tile(page, '晨光咖啡').click()
  await expect(shownCode(page)).toHaveText('CG-5178-0517')
})

test('a custom card is followed to its new number, and a refused edit changes nothing', async ({ page }) => {
  await startAs(page, 'yijun', wallet)
  await tile(page, '林怡君的其他卡').click()
  await chooseFromMenu(page, '編輯卡片')
  // The spaces have to be trimmed while the rest stays as typed. If the number were decoded as
  // part of an address, `%41` would become A and the result would be AA/B; the slash could also
  // split a path.
  await popup(page).getByLabel('卡號').fill(' A%41/B ')
  await popup(page).getByLabel('卡片暱稱').fill('巷口文具')
  await refuse(page, '/Card/UpdateFamilyCard')
  await popupButton(page, '儲存修改').click()
  await expect(page.getByText('部分卡片修改失敗')).toBeVisible()
  // Lifts the refusal. The form is still open with the typed values, so the same button now saves
  // them and the page follows the card to its new number.
  await page.unrouteAll()
  await popupButton(page, '儲存修改').click()
  await expect(shownCode(page)).toHaveText('A%41/B')

  await button(page, '修改載具條碼').click()
  await expect(currentPage(page).getByRole('textbox')).toBeVisible()
  await settled(page)
  // `void` makes the callback return nothing, so the result of `openPage` is neither awaited nor
  // passed back to the test.
  await inApp(page, async () => void (await import('@/shell/router/views')).openPage('zoduzavoInvoice'))
  await expect(page.locator('.member-card')).toHaveCount(0)
  await goBack(page)
  await expect(page.locator('.member-card')).toBeAttached()
  await goBack(page)
  await expect(currentPage(page).getByRole('heading', { name: '巷口文具' })).toBeVisible()
  await goBack(page)
  await page.getByRole('region', { name: '最近使用' }).getByRole('button', { name: '巷口文具' }).click()
  await expect(shownCode(page)).toHaveText('A%41/B')
})

test('what is being typed is still there after a look at what a push has opened', async ({ page }) => {
  const lookAway = async () => {
    // Setting the fragment opens another page without a reload, so the app keeps running while the
    // form is left behind.
    await page.evaluate(() => void (location.hash = 'redezedavared://GSP_v2'))
    // Going back before the other page is there would close the form instead of returning to it.
    await expect(currentPage(page)).toContainText('油價')
    await goBack(page)
  }
  await startAs(page, 'yijun', wallet)
  await button(page, '新增卡片').click()
  await popupButton(page, '青葉藥妝').click()
  await button(page, '關閉').last().click() // the scanner
  await popup(page).getByLabel('卡號').fill('QY-2026')
  await lookAway()
  await expect(popup(page).getByLabel('卡號')).toHaveValue('QY-2026')
  await popupButton(page, '返回').click()
  await popupButton(page, '取消').click()

  await tile(page, '晨光咖啡').click()
  await chooseFromMenu(page, '編輯卡片')
  await popup(page).getByLabel('卡片暱稱').fill('樓下咖啡')
  await lookAway()
  await expect(popup(page).getByLabel('卡片暱稱')).toHaveValue('樓下咖啡')
})

test('an edit asks before it replaces the number from another phone, and says when the card is gone', async ({
  page,
}) => {
  await startAs(page, 'yijun', wallet)
  await tile(page, '好日超市').click()
  await chooseFromMenu(page, '編輯卡片')
  await popup(page).getByLabel('卡號').fill('HR1')
  // Changes the copies to HR2 as another phone would, while the form here was opened with
  // HR20881234 and now holds HR1. The ids are returned because the old number no longer finds the
  // copies when they are deleted below.
  const copies = await inApp(page, async () => {
    const { cardUpdateFamilyCard, requestCardList } = await import('@/backend/endpoints/cards')
    const cards = (await requestCardList()).Data?.CardList ?? []
    const copies = cards.filter(({ member_code }) => member_code === 'HR20881234')
    for (const { card_id, customize_name, code_type, personal, family_card_id: id } of copies)
      await cardUpdateFamilyCard({
        card_id: Number(card_id),
        customize_name,
        code_type,
        personal,
        id,
        member_code: 'HR2',
      })
    return copies.map(({ family_card_id: id, personal }) => ({ id, personal }))
  })
  await popupButton(page, '儲存修改').click()
  // The save notices that the backend has neither the number the form started from nor the one
  // typed. Cancelling leaves the form open, so it can be saved again after the deletion.
  await expect(page.getByText('現在 HR2')).toBeVisible()
  await button(page, '取消').last().click()
  await inApp(
    page,
    async (copies) => {
      const { cardDeleteFamilyCard } = await import('@/backend/endpoints/cards')
      for (const copy of copies) await cardDeleteFamilyCard(copy)
    },
    copies,
  )
  await popupButton(page, '儲存修改').click()
  await expect(page.getByText('此卡片已被移除')).toBeVisible()
  await button(page, '確定').click()
  // The store had a second number, and with the first one gone the page shows that one.
  await expect(shownCode(page)).toHaveText('HR19660925')
})

test("a store's second number can become the first, and stays the first after an edit", async ({ page }) => {
  await startAs(page, 'yijun', wallet)
  await tile(page, '好日超市').click()
  await expect(currentPage(page).locator('.swiper-initialized')).toBeVisible()
  // A swipe before the slider is ready, or while the page is still moving, would not turn the
  // slide. The finger goes 260 pixels to the left, from 320 to 60, which brings in the second
  // number.
  await settled(page)
  await swipe(page, [320, 200], [60, 200])
  await expect(shownCode(page)).toHaveText('HR19660925')
  await chooseFromMenu(page, '設為預設條碼')
  await expect(currentPage(page).locator('.swiper-slide')).toHaveText(['HR19660925', 'HR20881234'])
  await expect(shownCode(page)).toHaveText('HR19660925')

  await chooseFromMenu(page, '編輯卡片')
  await popup(page).getByLabel('卡號').fill('HR19660926')
  await popupButton(page, '儲存修改').click()
  // An edit must not send the card to the back: the changed number keeps the first place it was
  // given above.
  await expect(currentPage(page).locator('.swiper-slide')).toHaveText(['HR19660926', 'HR20881234'])
  await goBack(page)
  await button(page, '發票載具').click()
  await expect(page.getByRole('dialog', { name: '電子發票載具條碼' }).getByRole('img')).toBeVisible()
})

test('the first card asks for a name, and a refused card stays in the form', async ({ page }) => {
  await startAs(page, 'yuxuan', wallet)
  await expect(page.getByText('快來建立第一張卡吧！')).toBeVisible()
  await button(page, '新增卡片').click()
  await page.getByPlaceholder('請輸入您的真實姓名').fill('吳雨萱')
  await button(page, '送出').click()
  await popup(page).getByRole('searchbox').fill('沒有這家')
  // The search matches no store, yet 其他 is still offered, so a card of an unlisted store can be
  // added.
  await popupButton(page, '其他').click()
  await expect(page.getByRole('dialog', { name: '掃描條碼' })).toBeVisible()
  await page.keyboard.press('Escape')
  await popup(page).getByLabel('卡號').fill('A#1')
  await popupButton(page, '新增').click()
  await expect(page.getByText('無效的卡號')).toBeVisible()
  await button(page, '確定').click()

  await popup(page).getByLabel('卡號').fill('A1')
  await refuse(page, '/Card/InsertFamilyCard')
  await popupButton(page, '新增').click()
  await expect(page.getByText('操作異常，請重新嘗試')).toBeVisible()
  await page.unrouteAll()
  await popupButton(page, '新增').click()
  await expect(page.getByText('「吳雨萱的其他卡」是此店家的名稱嗎？')).toBeVisible()
  await button(page, '不是').click()
  await expect(shownCode(page)).toHaveText('A1')
  // Escape closed the scanner, not its own button, so the flag in the store is read directly to
  // see that it has followed.
  expect(await inApp(page, async () => (await import('@/backend/store/appStore')).useAppStore().isScannerOpen)).toBe(
    false,
  )
})

test('a scanned QR code is saved and shown as a QR code', async ({ page }) => {
  await startAs(page, 'yijun', wallet)
  // The camera has to be replaced before the scanner opens and asks for one.
  const show = await fakeCamera(page)
  await show('bk-2026/77')
  await button(page, '新增卡片').click()
  await popupButton(page, '書間書店').click()
  await expect(popup(page).getByLabel('卡號')).toHaveValue('bk-2026/77', { timeout: 15_000 })
  await popupButton(page, '新增').click()
  await expect(popup(page)).toHaveCount(0)
  // Polls because a picture taken while the page is still moving may not decode yet. The format is
  // part of the comparison, so the same text in a bar code would fail.
  await expect.poll(() => scanShownCode(page)).toBe('qr_code bk-2026/77')
})

test("a member's cards are gone at sign-out, before the server has answered", async ({ page }) => {
  await startAs(page, 'yijun', wallet)
  await expect(tile(page, '晨光咖啡')).toBeVisible()
  // The returned release function is not kept, so the list stays unanswered for the rest of the
  // test. The tiles have to vanish without waiting for it.
  await delay(page, '/Card/GetCardList')
  await inApp(page, async () => (await import('@/shell/logout')).logout())
  await expect(tile(page, '晨光咖啡')).toHaveCount(0)

  await page.goto('/sandbox/')
  await page.goto('/#redezedavared://mCard?id=2')
  await expect(page.getByText('尚未新增電子發票載具條碼')).toBeVisible()
  await settled(page)
  // The link is opened in a newly loaded app, so a card that had survived on the device would show
  // up here.
  await expect(currentPage(page).locator('.member-card')).toHaveCount(0)
})

test('Back during a slow save does not leave the old number on the card', async ({ page }) => {
  await startAs(page, 'yijun', wallet)
  await tile(page, '晨光咖啡').click()
  await chooseFromMenu(page, '編輯卡片')
  await popup(page).getByLabel('卡號').fill('CG-1')
  const answer = await delay(page, '/Card/UpdateFamilyCard')
  await popupButton(page, '儲存修改').click()
  // Back closes the form while the save is still held. The answer arrives only after that, and the
  // card has to take the new number although its form is gone.
  await page.goBack()
  await page.waitForTimeout(1000) // long enough for the popup to close
  answer()
  await expect(shownCode(page)).toHaveText('CG-1')
})

test('double taps share and delete once, and a refused copy is reported', async ({ page }) => {
  await startAs(page, 'yijun', wallet)
  await tile(page, '晨光咖啡').click()
  await button(page, '分享給同戶親友').click()
  await popup(page).getByRole('checkbox', { name: '12 樓之 3' }).check()
  await popupButton(page, '分享').dblclick()
  await expect(page.getByText('已分享1戶')).toBeVisible()
  expect(await calls(page, '/Card/InsertFamilyCard')).toHaveLength(1)

  await chooseFromMenu(page, '刪除卡片')
  for (const name of ['個人卡', '家庭卡']) await popup(page).getByRole('checkbox', { name }).check()
  // Answers the first deletion with a failure without passing it on; `times: 1` lets the next one
  // through. One copy is deleted and one remains, which is what the notice has to say.
  await page.route('**/Card/DeleteFamilyCard*', (route) => route.fulfill({ json: { Status: 0 } }), { times: 1 })
  await popupButton(page, '移除').click()
  await button(page, '確定').dblclick()
  await page.locator('dialog', { hasText: '有部分會員卡刪除不完全' }).getByRole('button').click()
  // `exact` excludes the longer text that ends with the number of homes, so this proves that the
  // card is no longer shared.
  await expect(page.getByText('卡片由林怡君提供', { exact: true })).toBeVisible()
  expect(await calls(page, '/Card/DeleteFamilyCard')).toHaveLength(1)
})

test('what was shared, changed or deleted without a response shows on the card', async ({ page }) => {
  const closeWarning = () => page.locator('dialog', { hasText: '可能已經成功' }).getByRole('button').click()
  await startAs(page, 'yijun', wallet)
  await tile(page, '晨光咖啡').click()
  await button(page, '分享給同戶親友').click()
  await popup(page).getByRole('checkbox', { name: '12 樓之 3' }).check()
  await loseResponse(page, '/Card/InsertFamilyCard')
  await popupButton(page, '分享').click()
  await closeWarning()
  await expect(page.getByText('已分享1戶')).toBeVisible()
  await expect(popup(page)).toHaveCount(0)

  await chooseFromMenu(page, '編輯卡片')
  await popup(page).getByLabel('卡號').fill('CG-2')
  await loseResponse(page, '/Card/UpdateFamilyCard')
  await popupButton(page, '儲存修改').click()
  await closeWarning()
  // The form is still open on top, so this asks only that the slide with the new number is in the
  // page, not that it can be seen.
  await expect(shownCode(page).filter({ hasText: 'CG-2' })).toBeAttached()
  // The backend already has CG-2. Saving it again has to close the form without treating that
  // number as a change from another phone.
  await popupButton(page, '儲存修改').click()
  await expect(popup(page)).toHaveCount(0)

  await chooseFromMenu(page, '刪除卡片')
  await popup(page).getByRole('checkbox', { name: '家庭卡' }).check()
  await loseResponse(page, '/Card/DeleteFamilyCard')
  await popupButton(page, '移除').click()
  await button(page, '確定').click()
  await closeWarning()
  await expect(page.getByText('卡片由林怡君提供', { exact: true })).toBeVisible()
})

test('a refused name does not open the list of stores', async ({ page }) => {
  await startAs(page, 'yuxuan', wallet)
  await refuse(page, '/Account/SetPersonalPostalName')
  await button(page, '新增卡片').click()
  await page.getByPlaceholder('請輸入您的真實姓名').fill('吳雨萱')
  await button(page, '送出').click()
  await expect(page.getByText('尚未設定成功')).toBeVisible()
  // Checked after the message, when a list of stores that opened regardless would have had its
  // chance to appear.
  await expect(popup(page)).toHaveCount(0)
})

test('a wallet that failed to load goes back, but not from a page that was opened meanwhile', async ({ page }) => {
  await refuse(page, '/Card/GetCardList')
  await startAs(page, 'yijun', wallet)
  await expect(page.getByText('取得卡片失敗，請稍後再試')).toBeVisible()
  await expect(button(page, '新增卡片')).toHaveCount(0)

  // Laid over the refusal from the start of the test, so the held request is still refused, but
  // only once `answer` is called.
  const answer = await delay(page, '/Card/GetCardList')
  await settled(page)
  await inApp(page, async () => void (await import('@/shell/router/views')).openPage('memberCards'))
  await expect(button(page, '新增卡片')).toBeVisible()
  await settled(page)
  // Covers the wallet while its request is pending. When the failure then arrives, going back
  // would close this page, not the wallet.
  await inApp(page, async () => void (await import('@/shell/router/views')).openPage('zoduzavoInvoice'))
  await expect(currentPage(page).getByText('領獎注意事項')).toBeVisible()
  answer()
  await page.waitForTimeout(1500) // longer than the delay before going back
  await expect(currentPage(page).getByText('領獎注意事項')).toBeVisible()
})

test('with a full disk the wallet still opens, and a sign-out still leaves no card behind', async ({
  page,
  context,
}) => {
  await startAs(page, 'yijun', wallet)
  await expect(tile(page, '晨光咖啡')).toBeVisible()
  const database = '**/sqlite.worker*'
  await context.route(database, async (route) => {
    const response = await route.fetch()
    // A worker has its own globals, so replacing `put` in the page would not reach it. The line is
    // put in front of the worker's script instead, and writes then fail as on a full disk.
    const full = `IDBObjectStore.prototype.put = () => { throw new DOMException('Full', 'QuotaExceededError') };`
    await route.fulfill({ response, body: full + (await response.text()) })
  })
  // The worker is already running with the original script; only a reload fetches it through the
  // route above.
  await page.reload()
  await expect(tile(page, '晨光咖啡')).toBeVisible()
  await startAdding(page, '書間書店', 'BK2026')
  await popupButton(page, '新增').click()
  await expect(shownCode(page)).toContainText('BK2026')

  await inApp(page, async () => (await import('@/shell/logout')).logout())
  await expect(currentPage(page).locator('.member-card')).toHaveCount(0)
  await context.unroute(database)
  // With the backend offline and the database script restored, cards found after the reload could
  // only be ones left on the device.
  await setFault(page, 'core', 'offline')
  await page.reload()
  const left = () => inApp(page, async () => (await import('@/backend/cache/memberCards')).readCards())
  await expect.poll(left).toEqual([])
})
