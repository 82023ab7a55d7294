import { expect, type Page } from '@playwright/test'
import { act, startAs } from '../app.ts'
import { test } from '../test.ts'

const row = (page: Page, title: string) => page.locator('.list-row', { hasText: title })

test('a picked photo is compressed, uploaded and shown from the server', async ({ page }) => {
  await startAs(page, 'yijun', '/#/guideline/Media')
  const add = page.getByRole('button', { name: '新增照片' })
  await add.scrollIntoViewIfNeeded()
  const buffer = await page.screenshot({ type: 'jpeg', quality: 100 })
  // Returns the capture attribute of the file input, which tells the two sources apart: null for
  // the photo library and environment for the rear camera.
  async function choose(source: string, file: { name: string; mimeType: string; buffer: Buffer }) {
    const opening = page.waitForEvent('filechooser')
    await add.click()
    await page.locator('dialog[open]').getByRole('button', { name: source }).click()
    const chooser = await opening
    const capture = await chooser.element().getAttribute('capture')
    await chooser.setFiles(file)
    return capture
  }

  // The bytes are the same JPEG as below; only the name and type say text, and that is enough for
  // the error.
  expect(await choose('選擇照片', { name: 'notes.txt', mimeType: 'text/plain', buffer })).toBeNull()
  await expect(page.getByText('相機或照片載入失敗，請再試一次。')).toBeVisible()
  expect(await choose('拍照', { name: 'door.jpg', mimeType: 'image/jpeg', buffer })).toBe('environment')
  const photo = page.getByRole('group', { name: '上傳照片' }).getByAltText('照片1')
  await expect(photo).toHaveJSProperty('naturalWidth', 390)
  const stored = await page.request.get((await photo.getAttribute('src')) ?? '')
  // The screenshot is taken at quality 100, so a stored file of less than half its size shows that
  // it was compressed before it was kept.
  expect((await stored.body()).length).toBeLessThan(buffer.length / 2)
  await photo.click()
  await expect(page.getByRole('dialog', { name: '照片瀏覽' })).toBeVisible()
})

test("the payment sheet's outcomes are told apart", async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/Media')
  const outcomes = { Visa: 'token', 沒有取得: 'noToken', 發生錯誤: 'failed', 不支援: 'unavailable', 取消: 'cancelled' }
  // Each round expects another word than the one before, so a result left over from the last round
  // can't satisfy it.
  for (const [name, outcome] of Object.entries(outcomes)) {
    await row(page, '選擇付款卡片').click()
    await page.locator('dialog[open]').getByRole('button', { name }).click()
    await expect(row(page, '選擇付款卡片')).toContainText(outcome)
  }
})

test('another app starts once the sandbox has installed it, and an event downloads as a file', async ({ page }) => {
  await startAs(page, 'visitor', '/#/guideline/Media')
  await row(page, '開啟對講機App').click()
  await expect(row(page, '開啟對講機App')).toContainText('notInstalled')
  await act(page, 'toggleApp', { app: 'com.zqt.intercom' })
  await row(page, '開啟對講機App').click()
  await page.getByRole('dialog', { name: 'Dovrin對講機' }).getByRole('button').click()
  await expect(row(page, '開啟對講機App')).toContainText('launched')

  const download = page.waitForEvent('download')
  await row(page, '加入行事曆').click()
  expect((await download).suggestedFilename()).toMatch(/\.ics$/)
  await expect(row(page, '加入行事曆')).toContainText('added')
})
