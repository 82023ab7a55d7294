/*
 * Checks that a tap acts on what the user meant: not on something that has just opened, slid in or
 * taken the place of another control, while quick taps that are meant still count. Many tests
 * measure a control and then tap bare coordinates, because a locator's tap would wait until its
 * target is ready. Added styles stretch animations, so that the tap surely falls within them.
 * Fixed waits give an unwanted reaction time to appear before the check.
 */
import { expect, type Locator } from '@playwright/test'
import { button, calls, currentPage, inApp, settled, startAs, tab } from '../app.ts'
import { orderButton } from '../homeservice/checkoutSteps.ts'
import { openStep } from '../homeservice/orderSteps.ts'
import { holdRequests } from '../payments/steps.ts'
import { test } from '../test.ts'
import { doubleTap, tapInTurn, tapTwiceAt } from './touch.ts'

/** Without waiting until it takes taps. */
async function tapAtOnce(control: Locator) {
  // Nothing here waits for the control to hold still or to be enabled. A control without a box
  // would be tapped at (4, 4).
  const { x = 0, y = 0 } = (await control.boundingBox()) ?? {}
  await control.page().touchscreen.tap(x + 4, y + 4)
}

test('a double tap neither chooses in the sheet that it opens, nor opens the row below a closed message', async ({
  page,
}) => {
  await startAs(page, 'yijun', '/#/billDetail/1001')
  await doubleTap(button(page, '前往繳費'))
  const sheet = page.getByRole('dialog', { name: '選擇繳費方式' })
  // Long enough for a choice made by the second tap to close the sheet.
  await page.waitForTimeout(1000)
  await expect(sheet).toBeVisible()

  await startAs(page, 'yijun', '/#/guideline/PagedList')
  const message = page.getByRole('dialog', { name: '系統訊息' })
  const rows = page.getByRole('tabpanel')
  // A click on any row bubbles up to the pane and marks it. The mark stays, so it can be checked
  // after the message has gone.
  await rows.evaluate((pane) => pane.addEventListener('click', () => (pane.ariaLabel = 'tapped')))
  await inApp(page, async () => (await import('@/shell/dialogs/dialogs')).$alert('已儲存'))
  await doubleTap(message.getByRole('button'))
  await expect(message).toBeHidden()
  await expect(rows).not.toHaveAccessibleName('tapped')
})

test('a double tap on "next" leaves the next step to be read', async ({ page }) => {
  await startAs(page, 'yijun', '/#/orderFood/21090302/A2')
  await button(page, '選購 檸檬塔').tap()
  await button(page, '新增至購物清單').tap()
  await doubleTap(button(page, '下一步'))
  await page.waitForTimeout(1000)
  await expect(button(page, '確認訂購')).toBeVisible()
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('a double tap on a tab doesn’t choose the one that scrolls there', async ({ page }) => {
  await startAs(page, 'yijun', '/#/facility/facilityList/18030501')
  const leisure = page.getByRole('tab', { name: '休閒類' })
  await doubleTap(leisure)
  await page.waitForTimeout(1000)
  // If the second tap had chosen the tab that scrolled under the finger, this one would no longer
  // be selected.
  await expect(leisure).toHaveAttribute('aria-selected', 'true')
})

test('a double tap removes one dish from the cart', async ({ page }) => {
  await startAs(page, 'yijun', '/#/orderFood/21090302/A2')
  for (const dish of ['手工豆花', '檸檬塔']) {
    await button(page, `選購 ${dish}`).tap()
    await button(page, /^新增至購物清單/).tap()
  }
  await button(page, /總額/).tap()
  const removals = page.getByRole('dialog').getByRole('button', { name: '刪除' })
  await doubleTap(removals.last())
  await page.waitForTimeout(1000)
  // Two dishes were added, so one left means one removal. None left would mean that the second tap
  // had removed the other dish as well.
  await expect(removals).toHaveCount(1)
})

test('a double tap on a button doesn’t press the one that takes its place', async ({ page }) => {
  await startAs(page, 'yijun', '/#/service/serviceOrderDetail/46101')
  await button(page, '下次再說').tap()
  await page.getByRole('radio', { name: '4 顆星' }).tap()
  await doubleTap(button(page, '送出'))
  await expect(button(page, '送出')).toHaveCount(0)
  // The button has gone by now; the wait lets a press on whatever replaced it take effect.
  await page.waitForTimeout(1000)
  await expect(page.getByRole('heading', { name: '訂單詳情' })).toBeVisible()
})

test('quick taps at different places all count, while a sheet closes or a page slides', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/Button')
  const next = page.getByText('底部面板與兩個按鈕') // the sheet hides its role
  await button(page, '副標題、關閉鈕與疊放').tap()
  const sheet = page.getByRole('dialog', { name: '購物車' })
  const close = sheet.getByRole('button', { name: '關閉' })
  await tapInTurn([close, next])
  // This dialog belongs to the second button, so the tap on it counted although the sheet was just
  // closing.
  await expect(page.getByRole('dialog', { name: '取消這次預約？' })).toBeVisible()

  await startAs(page, 'yijun')
  await tapInTurn([tab(page, '社區'), tab(page, '錢包'), tab(page, '個人')])
  await expect(tab(page, '個人')).toHaveAttribute('aria-current', 'page')

  await startAs(page, 'visitor', '/#/guideline/input')
  const fourStars = page.getByRole('radio', { name: '4 顆星' })
  // A trial click waits until the star holds still and can be pressed, but doesn't press it, so
  // the position measured next is final.
  await fourStars.click({ trial: true })
  const { x = 0, y = 0, width = 0 } = (await fourStars.boundingBox()) ?? {}
  // With a star 40 wide at x = 200, the taps fall at 232 and 248: one on the fourth star and one
  // on the fifth, only 16 pixels apart. The height is taken to equal the width.
  for (const side of [-8, 8]) await page.touchscreen.tap(x + width + side, y + width / 2)
  await expect(page.getByRole('radio', { name: '5 顆星' })).toBeChecked()
})

test('the back button can be tapped again soon after the page before has slid in', async ({ page }) => {
  await startAs(page, 'yijun', '/#/announcement/announcementList/18030501')
  await button(page, '本週六清洗水塔').tap()
  await expect(page.getByText('儲水須知')).toBeVisible()
  await settled(page)
  // Measured once for both taps, as the back button of the list has the same place.
  const { x = 0, y = 0 } = (await currentPage(page).getByRole('button', { name: '返回' }).boundingBox()) ?? {}
  await page.touchscreen.tap(x + 24, y + 24)
  // The first tap leads back to the list. The second must wait for the end of that slide, but only
  // 200 ms longer, and then leads home.
  await page.waitForFunction(() => !document.querySelector('.router-transition'))
  await page.waitForTimeout(200)
  await page.touchscreen.tap(x + 24, y + 24)
  await expect(tab(page, '首頁')).toHaveAttribute('aria-current', 'page')
})

test('a second tap on the back button opens nothing on the home page', async ({ page }) => {
  await startAs(page, 'yijun')
  await button(page, /件包裹/).tap()
  const back = currentPage(page).getByRole('button', { name: '返回' })
  await settled(page)
  const { x = 0, y = 0 } = (await back.boundingBox()) ?? {}
  await tapTwiceAt(page, [x + 24, y + 24], 350)
  await page.waitForTimeout(500)
  // The first tap goes home; anything opened there by the second would take the place of this
  // tab's page.
  await expect(tab(page, '首頁')).toHaveAttribute('aria-current', 'page')
})

test('a tap while a new page slides in presses nothing on it', async ({ page }) => {
  await startAs(page, 'yijun', '/#/billList/')
  const bill = currentPage(page)
    .getByRole('button', { name: /管理費.*未繳費/ })
    .first()
  await bill.click({ trial: true })
  // With step-start the new page jumps to its final place at once, while the transition still
  // lasts three seconds. The footer can thus be hit at its real position in mid-slide.
  const inPlaceAtOnce = 'animation-duration: 3s !important; animation-timing-function: step-start !important'
  await page.addStyleTag({ content: `.router-transition-forward > .page { ${inPlaceAtOnce} }` })
  await bill.tap()
  const pay = page.locator('.footer-bar', { hasText: '前往繳費' })
  await expect(pay).toBeVisible()
  const { x = 0, y = 0 } = (await pay.boundingBox()) ?? {}
  await page.touchscreen.tap(x + 60, y + 40)
  // Proves that the tap came during the transition. Without this the test could pass by tapping
  // too late or too early.
  await expect(page.locator('.router-transition')).toHaveCount(1)
  await settled(page)
  await page.waitForTimeout(500)
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('a tap presses nothing that has come under the finger before it is lifted', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/Button')
  const opener = button(page, '全螢幕視窗')
  await opener.click({ trial: true })
  const { x = 0, y = 0 } = (await opener.boundingBox()) ?? {}
  // The touchscreen's tap sends start and end together. The DevTools session sends them apart, so
  // that the page can change in between.
  const screen = await page.context().newCDPSession(page)
  const touchPoints = [{ x: x + 20, y: y + 20 }]
  // The finger comes down while the opener can't be hit, and is lifted after the opener has come
  // back under it.
  await opener.evaluate((element) => (element.style.pointerEvents = 'none'))
  await screen.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints })
  await opener.evaluate((element) => (element.style.pointerEvents = ''))
  await screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await page.waitForTimeout(500)
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('a question that comes by itself is not answered by a tap that was meant for the page', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/Button')
  await page.addStyleTag({ content: '.device-modal > * { animation-duration: 2s !important }' })
  // The promise of $confirm settles with the answer, so it is dropped here; waiting for it would
  // block the test.
  await inApp(page, async () => void (await import('@/shell/dialogs/dialogs')).$confirm('要繼續嗎？'))
  const question = page.getByRole('dialog')
  const answer = question.getByRole('button').last()
  const { x = 0, y = 0 } = (await answer.boundingBox()) ?? {}
  await page.touchscreen.tap(x + 20, y + 20)
  await page.waitForTimeout(500)
  await expect(question).toBeVisible()
  // The same button must work once the question has settled, which shows that the first tap was
  // ignored for its timing and not its place.
  await answer.tap()
  await expect(question).toBeHidden()
})

test('an impatient second tap chooses nothing in the sheet that has slid in, and charges no card', async ({ page }) => {
  await startAs(page, 'yijun', '/#/service/serviceOrderDetail/45501')
  // The sheet is ready after two seconds but its buttons only after six, so the card and the
  // confirm button can each be tapped too early.
  await page.addStyleTag({
    content: `.sheet-modal > * { animation-duration: 2s !important }
      .sheet-modal .app-button { animation-duration: 6s !important }`,
  })
  const charges = () => calls(page, '/v2/Order/PaymentByCardToken')
  await button(page, '前往付款').tap()
  const sheet = page.getByRole('dialog', { name: '信用卡付款' })
  const [card, confirm] = [sheet.getByRole('radio').last(), sheet.getByRole('button', { name: '確認' })]
  await expect(sheet.getByRole('heading')).toBeFocused()
  await tapAtOnce(card)
  // Waits until the sheet takes taps, without closing it. By then the early tap on the card would
  // have shown.
  await sheet.getByRole('button', { name: '關閉' }).tap({ trial: true })
  await expect(card).not.toBeChecked()
  await tapAtOnce(confirm)
  await page.waitForTimeout(500)
  await expect(sheet).toBeVisible()
  expect(await charges()).toEqual([])
  // An ordinary tap waits for the button, and the single charge shows that payment does work.
  await confirm.tap()
  await expect.poll(charges).toHaveLength(1)
})

test('an order is sent only once it could be read, however long it takes to load', async ({ page }) => {
  await startAs(page, 'yijun')
  const loading = await holdRequests(page, '**/Order/GetChannelTypes*')
  await openStep(page, 'serviceCheckout', 'checkOutCleaning')
  const confirm = orderButton(page)
  await expect(confirm).toBeVisible()
  await page.addStyleTag({ content: '.app-button { animation-duration: 2s !important }' })
  // As long as the button's animation. A delay counted from when the button first appeared would
  // be over now, so the tap below tests one that starts when the order has loaded.
  await page.waitForTimeout(2000)
  loading.release()
  await expect(confirm).toBeEnabled()
  await tapAtOnce(confirm)
  await page.waitForTimeout(500)
  // The tap came right after the button was enabled, before anyone could have read the order.
  expect(await calls(page, '/v2/Order/SetOrder')).toEqual([])
  await confirm.tap()
  await expect(page.getByRole('dialog', { name: '您的訂單已成立！' })).toBeVisible()
})

test('a second tap where a sheet was orders nothing', async ({ page }) => {
  await startAs(page, 'yijun')
  await openStep(page, 'serviceCheckout', 'checkOutCleaning')
  const confirm = orderButton(page)
  // The order button is measured before the sheet covers it, because the two taps are aimed at its
  // place.
  await confirm.tap({ trial: true })
  const { x = 0, y = 0, width = 0, height = 0 } = (await confirm.boundingBox()) ?? {}
  await button(page, '晴川銀行 *4242').tap()
  const sheet = page.getByRole('dialog', { name: '信用卡付款' })
  await sheet.getByRole('button', { name: '確認' }).tap({ trial: true })
  // The first tap closes the sheet, as the next check shows, and the second falls on the order
  // button that lay beneath.
  await tapTwiceAt(page, [x + width / 2, y + height / 2], 900)
  await expect(sheet).toBeHidden()
  await page.waitForTimeout(500)
  expect(await calls(page, '/v2/Order/SetOrder')).toEqual([])
  await confirm.tap()
  await expect(page.getByRole('dialog', { name: '您的訂單已成立！' })).toBeVisible()
})

test('whoever keeps tapping is heard as soon as the sheet takes taps', async ({ page }) => {
  await startAs(page, 'yijun', '/#/billDetail/1001')
  await page.addStyleTag({ content: '.sheet-modal > * { animation-duration: 1s !important }' })
  const opener = button(page, '前往繳費')
  await opener.click({ trial: true })
  const { x = 0, y = 0 } = (await opener.boundingBox()) ?? {}
  // The same place is tapped again and again, with 350 ms between taps, whether the sheet is ready
  // or not.
  const tap = async () => {
    await page.touchscreen.tap(x + 40, y + 20)
    await page.waitForTimeout(350)
  }
  await tap()
  const way = page.getByRole('dialog').getByRole('button', { name: '玉山行動銀行' })
  await expect(way).toBeVisible()
  // Unlike evaluate, evaluateAll doesn't wait for a match. Once the sheet has gone it gets an
  // empty list and gives false, which ends the loop.
  const ignoresTaps = () =>
    way.evaluateAll((rows) => rows.some((row) => getComputedStyle(row).pointerEvents === 'none'))
  while (await ignoresTaps()) await tap()
  if (await way.isVisible()) await tap() // unless the last one was heard
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('a keyboard answers a question at once', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/Button')
  const answer = await inApp(page, async () => {
    const asked = (await import('@/shell/dialogs/dialogs')).$confirm('要繼續嗎？')
    // Looks again at each frame and clicks from inside the page, so that the answer comes as soon
    // as the button exists. A scripted click has no touch before it, just like one made with a
    // key.
    while (!document.querySelector('dialog[open] button')) await new Promise(requestAnimationFrame)
    document.querySelector<HTMLElement>('dialog[open] button:last-child')?.click()
    return asked
  })
  // The last button is the one that agrees.
  expect(answer).toBe(true)
})

test('a tap beside a box, which the browser counts for the box, is never ignored', async ({ page }) => {
  await startAs(page, 'yijun', '/#/messageBox/')
  await button(page, '編輯').click()
  await button(page, '我的提醒').click()
  const all = page.getByRole('checkbox', { name: '全選' })
  await all.click({ trial: true })
  const { x = 0, y = 0, width = 0 } = (await all.boundingBox()) ?? {}
  for (let tap = 1; tap <= 12; tap++) {
    // Four pixels to the right of the box, level with its middle if it is square.
    await page.touchscreen.tap(x + width + 4, y + width / 2)
    // The box starts empty, so odd taps check it and even ones clear it: tap 1 on, tap 2 off, up
    // to tap 12. One ignored tap would put the order out of step and fail at once.
    await expect(all).toBeChecked({ checked: tap % 2 === 1, timeout: 1000 })
    await page.waitForTimeout(600)
  }
})
