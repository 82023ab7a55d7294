import { expect } from '@playwright/test'
import { inApp, startAs, tab } from '../app.ts'
import { test } from '../test.ts'

test('keys alone reach what shows and nothing else', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/Button')
  await expect(page.getByRole('heading', { name: 'Button 按鈕' })).toBeFocused()
  await expect(tab(page, '首頁')).toHaveCount(0)

  const opener = page.getByRole('button', { name: '底部面板與兩個按鈕' })
  const sheet = page.getByRole('dialog', { name: '取消這次預約？' })
  await opener.dblclick()
  await expect(sheet.getByRole('heading')).toBeFocused()
  await sheet.getByRole('paragraph').click()
  await page.keyboard.press('Tab')
  await expect(sheet.getByRole('button', { name: '取消' })).toBeFocused()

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
