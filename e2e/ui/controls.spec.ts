import { expect, type Locator } from '@playwright/test'
import { startAs } from '../app.ts'
import { test } from '../test.ts'
import { readyForTouch, swipe } from './touch.ts'

async function swipeDown(title: Locator) {
  const { y } = await title.evaluate((element) => element.getBoundingClientRect().toJSON() as DOMRect)
  await swipe(title.page(), [195, y + 10], [195, 840])
}

test('a swipe or the backdrop closes a sheet, unless it is persistent', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/Button')
  const sheet = page.getByRole('dialog')
  const ways = [
    () => swipeDown(sheet.getByRole('heading')),
    () => page.touchscreen.tap(195, 120),
    () => page.keyboard.press('Escape'),
    () => page.goBack(),
  ]
  for (const close of [...ways, () => sheet.getByRole('button', { name: '關閉' }).tap()]) {
    await page.getByRole('button', { name: '副標題、關閉鈕與疊放' }).tap()
    await expect(sheet.getByRole('heading')).toBeFocused()
    await readyForTouch(page)
    await close()
    await expect(sheet).toBeHidden()
  }

  await page.getByRole('button', { name: '必須回答的面板' }).tap()
  await expect(sheet.getByRole('heading')).toBeFocused()
  for (const close of ways) await close()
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
  await page.keyboard.press('ArrowLeft')
  await expect(page.getByRole('radio', { name: '4 顆星' })).toBeChecked()
})

test("a tile shows the server's picture, and its own icon when that can't be loaded", async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/List')
  await expect(page.getByRole('button', { name: '圖示讀不到' }).locator('svg')).toBeVisible()
  await expect(page.getByRole('button', { name: '伺服器圖示' }).locator('img')).toHaveJSProperty('naturalWidth', 100)
})
