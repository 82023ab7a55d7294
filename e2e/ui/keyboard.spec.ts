/*
 * Drives the app mostly by key presses and checks, after each step, which element holds the focus.
 * The tests start through startAs with a user and often an address, then open and leave sheets,
 * dialogs and pages, expecting the focus on the new heading or field and later back near the
 * button that was pressed. Within a test the order counts, because every focus check builds on the
 * step before it. The group at the end runs without touch support and uses the mouse.
 */
import { expect } from '@playwright/test'
import { button, inApp, setFault, startAs, tab } from '../app.ts'
import { test } from '../test.ts'
import { swipe } from './touch.ts'

test('keys alone reach what shows and nothing else', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/Button')
  await expect(page.getByRole('heading', { name: 'Button 按鈕' })).toBeFocused()
  await expect(tab(page, '首頁')).toHaveCount(0)

  const opener = page.getByRole('button', { name: '底部面板與兩個按鈕' })
  const sheet = page.getByRole('dialog', { name: '取消這次預約？' })
  // Both clicks go to the same spot, and the sheet must still be open with its heading focused
  // after the second one.
  await opener.dblclick()
  await expect(sheet.getByRole('heading')).toBeFocused()
  // Tab is pressed after a click on plain text, so the next stop has to be found from there and
  // must still lie inside the sheet.
  await sheet.getByRole('paragraph').click()
  await page.keyboard.press('Tab')
  await expect(sheet.getByRole('button', { name: '取消' })).toBeFocused()

  // The alert opens on top of the sheet. The first Escape may close only the alert, and the second
  // closes the sheet and hands the focus back to its opener.
  await inApp(page, async () => {
    const { $alert } = await import('@/shell/dialogs/dialogs')
    $alert('')
  })
  const alert = page.getByRole('dialog', { name: '系統訊息' })
  await expect(alert).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(alert).toHaveCount(0)
  await expect(sheet).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(opener).toBeFocused()

  await page.getByRole('button', { name: '全螢幕視窗' }).press('Enter')
  await expect(page.getByRole('heading', { name: '新增地址' })).toBeFocused()
  await page.keyboard.press('Escape')
  await expect(page.getByRole('button', { name: '全螢幕視窗' })).toBeFocused()
})

test('a key counts after the page has been scrolled by a finger', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/Button')
  await swipe(page, [200, 600], [200, 300])
  await page.getByRole('button', { name: '全螢幕視窗' }).press('Enter')
  await expect(page.getByRole('heading', { name: '新增地址' })).toBeFocused()
})

test('Enter ends a question with what was typed after its text, and presses nothing behind it', async ({ page }) => {
  await startAs(page, 'yijun', '/#/setting/profileEdit')
  const name = page.getByRole('button', { name: /使用者名稱/ })
  await name.click()
  const question = page.getByRole('dialog')
  await expect(question.getByRole('textbox')).toBeFocused()
  // Nothing clears the field first, so the typed characters must end up behind the name that is
  // already there.
  await page.keyboard.type('媽媽')
  await page.keyboard.press('Enter')
  await expect(name).toContainText('林怡君媽媽')
  await expect(name).toBeFocused()
  // By now the focus is back on the button that asked the question. If the same Enter also pressed
  // that button, a dialog would be open again here.
  await expect(question).toHaveCount(0)

  // Who only types needs no focus ring.
  await expect(name).toHaveCSS('outline-style', 'none')
  await page.keyboard.press('Tab')
  await expect(page.locator(':focus')).toHaveCSS('outline-style', 'solid')
})

test('the Tab key leads past a looping carousel, whose focused slide is on the screen', async ({ page }) => {
  await startAs(page, 'yijun', '/#/billDetail/1001')
  const ads = page.locator('.ad-bill').getByRole('button')
  await expect(ads.first()).toBeVisible()
  const pay = page.getByRole('button', { name: '前往繳費' })
  const shown: string[] = []
  // The limit of 30 presses makes a carousel that holds the focus fail at the check on the pay
  // button instead of looping forever.
  for (let steps = 0; steps < 30; steps++) {
    await page.keyboard.press('Tab')
    if (await pay.evaluate((button) => button === document.activeElement)) break
    const ad = page.locator('.ad-bill button:focus')
    // Stops outside the carousel are passed over, so only ads are collected.
    if (!(await ad.count())) continue
    await expect(ad).toBeInViewport({ ratio: 0.99 })
    shown.push((await ad.getByRole('img').getAttribute('alt')) ?? '')
  }
  await expect(pay).toBeFocused()
  // There must be as many stops as ad buttons: with three ads, three entries. Going round the loop
  // again would give more, a skipped slide fewer.
  expect(shown).toHaveLength(await ads.count())
})

test('the focus returns with a page, and stays nearby when the pressed button disappears', async ({ page }) => {
  await startAs(page, 'yijun', '/#/setting/')
  const row = page.getByRole('button', { name: '介面廣告設定' })
  await row.press('Enter')
  await expect(page.locator('.page-current h1')).toBeFocused()
  await page.goBack()
  await expect(row).toBeFocused()

  // The fault is set before the bill list opens, so the list fails and offers a retry. It is
  // lifted before Enter, so that the retry can succeed and its button vanish.
  await setFault(page, '*', 'error')
  await startAs(page, 'yijun', '/#/billList/')
  const retry = page.getByRole('button', { name: '再試一次' })
  await expect(retry).toBeVisible()
  await setFault(page, '*')
  await retry.press('Enter')
  await expect(retry).toHaveCount(0)
  // A focused element that is removed leaves the focus on the body, and this count would then be
  // 0.
  await expect(page.locator('.page-current .page-content :focus')).toHaveCount(1)
})

test('the focus is never lost: after a sheet that led on to a dialog, and on pages opened from the tab bar', async ({
  page,
}) => {
  await startAs(page, 'yijun', '/#/billDetail/1001')
  const pay = button(page, '前往繳費')
  await pay.press('Enter')
  await button(page, '信用卡繳費').press('Enter')
  const pinPad = page.getByRole('dialog', { name: '請輸入交易 PIN 碼' })
  await expect(pinPad).toBeVisible()
  // Waits until the sheet has finished closing, so that the focus afterwards is judged without it.
  await expect(page.locator('.sheet-modal:is(.modal-in, .modal-out)')).toHaveCount(0)
  await pinPad.getByRole('button', { name: '取消' }).press('Enter')
  await expect(pinPad).toHaveCount(0)
  await expect(pay).toBeFocused()

  await startAs(page, 'yijun')
  await button(page, /^我的社區/).press('Enter')
  await expect(page.getByRole('heading', { name: '社區', exact: true })).toBeFocused()
  await tab(page, '社區').focus()
  await button(page, /公佈欄/)
    .first()
    .evaluate((tile: HTMLElement) => tile.click()) // a screen reader leaves the focus where it is
  await expect(page.getByRole('heading', { name: '公佈欄' })).toBeFocused()
})

test.describe('without a touch screen', () => {
  test.use({ hasTouch: false })

  test('the app starts, and a mouse opens a page', async ({ page }) => {
    await startAs(page, 'visitor')
    await tab(page, '社區').click()
    await expect(tab(page, '社區')).toHaveAttribute('aria-current', 'page')
  })
})
