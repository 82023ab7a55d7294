/*
 * Takes an address through its life in the account and settings pages: adding, changing, deleting
 * and leaving it half typed. The first test walks one address through these steps while answers to
 * its saving and deletion are lost, and each step finds the result of the one before by its text.
 * The second leaves the form by links and by Back to see when the draft is kept. Back closes one
 * layer at a time, so the number and order of those calls matter.
 */
import { expect, type Page } from '@playwright/test'
import { currentPage, goBack, loseResponse, startAs } from '../app.ts'
import { press } from '../member/steps.ts'
import { test } from '../test.ts'

const field = (page: Page, name: string) => page.getByRole('textbox', { name })

async function choose(page: Page, list: string, name: string) {
  await page.getByRole('combobox', { name: list }).click()
  await press(page, name)
  // Waits until the list is gone, so that the next tap does not land on it.
  await expect(page.getByRole('dialog', { name: list })).toBeHidden()
}

test('a member adds an address, changes it and deletes it, although responses are lost', async ({ page }) => {
  await startAs(page, 'yijun', '/#/guideline/Account')
  await press(page, '新增地址')
  await field(page, '姓名').fill('陳美玲')
  await field(page, '電話').fill('04-2225 1234')
  // The hyphen and the space are dropped: 04-2225 1234 becomes 0422251234.
  await expect(field(page, '電話')).toHaveValue('0422251234')
  await press(page, '確定')
  // Confirming without a city ties the error to its field, where a screen reader finds it.
  await expect(page.getByRole('combobox', { name: '縣市' })).toHaveAccessibleDescription('縣市未填')

  const city = page.getByRole('combobox', { name: '縣市' })
  await city.click()
  await expect(page.getByRole('dialog', { name: '縣市' })).toBeVisible()
  await page.goBack() // closes the list only
  await expect(page.getByRole('dialog', { name: '新增地址' })).toBeVisible()
  await choose(page, '縣市', '臺中市')
  await choose(page, '行政區', '西屯區')
  // Nobody types the postal code; it follows from the city and the district.
  await expect(field(page, '郵遞區號')).toHaveValue('407')
  await field(page, '詳細地址').fill('市政路 12 號')
  await press(page, '確定')

  await page.getByRole('button', { name: /407 臺中市西屯區市政路 12 號/ }).click()
  await field(page, '詳細地址').fill('市政路 21 號')
  await page.goBack()
  await expect(page.getByText('要儲存更改內容嗎?')).toBeVisible()
  await page.goBack() // closes the question only
  await expect(page.getByText('要儲存更改內容嗎?')).toBeHidden()
  // Asks the question again, and this time it is answered with 是 below.
  await page.goBack()
  // Set up before the answer that saves. The changed address must show in the list although the
  // app gets no response.
  await loseResponse(page, '/EditRegisterAddress')
  await press(page, '是')

  await page.getByRole('button', { name: /市政路 21 號/ }).click()
  await press(page, '刪除地址')
  await loseResponse(page, '/EditRegisterAddress')
  await page.getByRole('dialog', { name: '系統訊息' }).getByRole('button', { name: '確定' }).click()
  await expect(page.getByText('刪除成功')).toBeVisible()
  await expect(page.getByRole('button', { name: /陳美玲/ })).toHaveCount(0)
})

test('a half-typed address outlives two tapped links, but not the choice to give it up', async ({ page }) => {
  await startAs(page, 'yijun', '/#/setting/profileAddress')
  await press(page, '新增常用地址')
  await field(page, '姓名').fill('陳美玲')
  for (const [link, title] of [
    ['mCard', '行動卡夾'],
    ['bill', '管理費'],
  ] as const) {
    // Each link opens a page on top of the form, so two steps back are needed afterwards.
    await page.evaluate((link) => (location.hash = `redezedavared://${link}`), link)
    await expect(currentPage(page).getByRole('heading', { level: 1 })).toContainText(title)
  }
  await goBack(page)
  await goBack(page)
  await press(page, '新增常用地址')
  await expect(field(page, '姓名')).toHaveValue('陳美玲')
  await page.goBack()
  await press(page, '捨棄')
  await press(page, '新增常用地址')
  // Giving up the form also drops its draft, unlike leaving it by a link.
  await expect(field(page, '姓名')).toHaveValue('')
})
