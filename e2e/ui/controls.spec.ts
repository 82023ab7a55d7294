/*
 * Tries the app's controls with fingers, mouse and keys, mostly on its guideline pages. The date
 * tests open a picker without awaiting it, turn its wheels, and await the answer after pressing
 * 完成, so the result shows what the gestures chose. Where something must not happen, the tests
 * first make sure that it could have: a sheet takes touches, or a message is on the screen.
 */
import { expect, type Locator, type Page } from '@playwright/test'
import { currentPage, goBack, inApp, startAs, tab } from '../app.ts'
import { test } from '../test.ts'
import { swipe } from './touch.ts'

async function swipeDown(title: Locator) {
  // The fields of a DOMRect are getters on its prototype and would be lost on the way out of the
  // page; toJSON makes a plain object of them.
  const { y } = await title.evaluate((element) => element.getBoundingClientRect().toJSON() as DOMRect)
  await swipe(title.page(), [195, y + 10], [195, 840])
}

test('a swipe or the backdrop closes a sheet, unless it is persistent', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/Button')
  const sheet = page.getByRole('dialog')
  // The ways that a persistent sheet must withstand. The close button isn't among them and is
  // added for the ordinary sheet alone.
  const ways = [
    () => swipeDown(sheet.getByRole('heading')),
    () => page.touchscreen.tap(195, 120),
    () => page.keyboard.press('Escape'),
    () => page.goBack(),
  ]
  for (const close of [...ways, () => sheet.getByRole('button', { name: '關閉' }).tap()]) {
    await page.getByRole('button', { name: '副標題、關閉鈕與疊放' }).tap()
    await sheet.getByRole('heading').tap({ trial: true }) // waits until the sheet takes touches
    await close()
    await expect(sheet).toBeHidden()
  }

  await page.getByRole('button', { name: '必須回答的面板' }).tap()
  await sheet.getByRole('heading').tap({ trial: true })
  for (const close of ways) await close()
  // A sheet that is sliding out can still be visible, so the class is checked instead.
  await expect(sheet).toContainClass('modal-in')
  await sheet.getByRole('button', { name: '我知道了' }).tap()
  await expect(sheet).toBeHidden()
})

test('a tool-tip stays on the screen and closes on a tap elsewhere; stars follow taps and keys', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/input')
  await page.getByRole('button', { name: '點數怎麼算' }).tap()
  await expect(page.getByRole('tooltip')).toBeInViewport({ ratio: 1 })
  await page.getByRole('radio', { name: '5 顆星' }).tap()
  await expect(page.getByRole('tooltip')).toBeHidden()
  // The tap has left the focus on the fifth star, so the key moves the choice to the fourth.
  await page.keyboard.press('ArrowLeft')
  await expect(page.getByRole('radio', { name: '4 顆星' })).toBeChecked()
})

test('a message about what is marked on a page leaves with the page', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/input')
  await inApp(page, async () =>
    (await import('@/ui/topTip')).showToptip({ text: '有項目未填完整', overTitle: true, closeTimeout: 0 }),
  )
  // Has to be seen first, as the count of zero below would also hold for a message that never
  // came.
  await expect(page.getByText('有項目未填完整')).toBeVisible()
  await goBack(page)
  await expect(page.getByText('有項目未填完整')).toHaveCount(0)
})

test("a tile shows the server's picture, and its own icon when that can't be loaded", async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/List')
  await expect(page.getByRole('button', { name: '圖示讀不到' }).locator('svg')).toBeVisible()
  // A picture that failed to load has a natural width of 0, though its element may be there.
  await expect(page.getByRole('button', { name: '伺服器圖示' }).locator('img')).toHaveJSProperty('naturalWidth', 100)
})

test('each kind of control shows that it is pressed', async ({ page }) => {
  await startAs(page, 'visitor', '/#/zoduzavo/trainTime')
  const form = currentPage(page)
  async function expectPressedLook(control: Locator) {
    // Hovering comes before the first picture, so that the two pictures differ by the press and
    // not by a hover style.
    await control.hover()
    const before = await control.screenshot()
    await page.mouse.down()
    // A soft check lets the remaining controls be tried after one fails, and the locator in the
    // message tells which it was.
    expect.soft((await control.screenshot()).equals(before), String(control)).toBe(false)
    // The button is released away from the control, so that no click follows and the page stays.
    await page.mouse.move(0, 0)
    await page.mouse.up()
  }
  await expectPressedLook(form.getByRole('button', { name: '返回' }))
  await expectPressedLook(form.getByText('對號列車', { exact: true }))
  await goBack(page)
  await expectPressedLook(tab(page, '社區'))
  await startAs(page, 'visitor', '/#/guideline/PagedList')
  await expectPressedLook(page.getByRole('tab', { name: '維修保養' }))
  await expectPressedLook(page.locator('.list-row').first())
})

test('a date wheel follows fingers, the mouse wheel, taps and keys, but not a screen reader that scrolls', async ({
  page,
}) => {
  await startAs(page, 'visitor', '/#/guideline/input')
  await page.setViewportSize({ width: 320, height: 700 })
  // Not awaited here, since the promise settles only after the picker is answered at the end of
  // the test.
  const answer = inApp(page, async () => {
    const { pickDate } = await import('@/device/dialogs/pickers')
    const date = await pickDate({ mode: 'datetime', date: new Date(2027, 0, 15, 2, 30), done: '完成' })
    return date && [date.getFullYear(), date.getMonth() + 1, date.getDate(), date.getHours(), date.getMinutes()]
  })
  const wheel = (name: string) => page.getByRole('listbox', { name, exact: true })
  const chosen = (name: string) => wheel(name).getByRole('option', { selected: true })
  await expect(chosen('時')).toHaveText('02')
  await page.addStyleTag({ content: '.device-wheel { letter-spacing: 0.5em }' }) // as wide as very large text
  await wheel('分').press('ArrowDown')
  await expect(chosen('分')).toBeInViewport({ ratio: 0.99 })

  // As a screen reader does for each option that it reads
  await wheel('時')
    .getByRole('option', { name: '20' })
    .evaluate((option) => option.scrollIntoView())
  // Gives a wrong change time to show. The hour is 02 already, so the check would otherwise pass
  // at once.
  await page.waitForTimeout(300)
  await expect(chosen('時')).toHaveText('02')

  await wheel('年').press('ArrowDown')
  await expect(chosen('年')).toHaveText('2028年')
  await wheel('月').getByRole('option', { name: '3月', exact: true }).click()
  await expect(chosen('月')).toHaveText('3月')
  await wheel('分').hover()
  // The arrow key has moved the minutes from 30 to 31, and 88 pixels turn the wheel by two more,
  // to 33.
  await page.mouse.wheel(0, 88)
  await expect(chosen('分')).toHaveText('33')
  const box = await wheel('日').boundingBox()
  const [x, y] = [(box?.x ?? 0) + 10, (box?.y ?? 0) + 110]
  await swipe(page, [x, y], [x, y - 88])
  // How far the wheel runs on after a swipe isn't fixed, so any other day will do, here and in the
  // answer.
  await expect(chosen('日')).not.toHaveText('15日')
  await page.getByRole('button', { name: '完成' }).tap()
  expect(await answer).toEqual([2028, 3, expect.any(Number), 2, 33])
})

const askForDate = (page: Page, limits: { min: string; max?: string }) =>
  inApp(
    page,
    async ({ min, max }) => {
      const { pickDate } = await import('@/device/dialogs/pickers')
      // The picker opens on the earliest date allowed, so its day is one that the user hasn't
      // chosen.
      const [date, end] = [new Date(min), max ? new Date(max) : undefined]
      return (await pickDate({ mode: 'date', date, min: date, max: end, done: '完成' }))?.toISOString()
    },
    limits,
  )

test('a new year or month opens on its first day if no day was chosen, or one past the last date', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/input')
  const wheel = (name: string) => page.getByRole('listbox', { name, exact: true })
  const chosen = (name: string) => wheel(name).getByRole('option', { selected: true })
  const min = '2026-12-31T00:00+08:00'

  const open = askForDate(page, { min })
  await expect(chosen('日')).toHaveText('31日')
  await wheel('年').press('ArrowDown')
  await expect(chosen('日')).toHaveText('1日')
  await page.getByRole('button', { name: '完成' }).click()
  // Midnight on 1 January 2027 at +08:00, written in UTC.
  expect(await open).toBe('2026-12-31T16:00:00.000Z')

  const limited = askForDate(page, { min, max: '2027-02-20T00:00+08:00' })
  await wheel('年').press('ArrowDown')
  await expect(chosen('月')).toHaveText('1月')
  await wheel('年').press('ArrowUp')
  // Back in 2026 the 31st is the one day that the minimum leaves.
  await expect(chosen('日')).toHaveText('31日')
  await wheel('年').press('ArrowDown')
  await wheel('日').press('End')
  await wheel('月').press('ArrowDown')
  await expect(chosen('月')).toHaveText('2月')
  await page.getByRole('button', { name: '完成' }).click()
  // End chose 31 January, but February stops at the 20th here. The day therefore goes to the
  // first, and midnight on 1 February at +08:00 is 16:00 UTC the day before.
  expect(await limited).toBe('2027-01-31T16:00:00.000Z')
})
