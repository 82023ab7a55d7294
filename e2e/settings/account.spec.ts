import { expect, type Page } from '@playwright/test'
import { loseResponse, startAs, tab } from '../app.ts'
import { fill, member, press } from '../member/steps.ts'
import { test } from '../test.ts'
import { answer, row, sees } from './steps.ts'

async function deleteAccount(page: Page, person: string, accountName: string) {
  await startAs(page, person, '/#/setting/accountManage')
  await row(page, '進階帳號管理').click()
  await row(page, '刪除帳號').click()
  await answer(page, '下一步')
  await page.getByRole('radio', { name: '其他原因' }).click()
  await press(page, '下一步')
  await sees(page, '請說明其他原因')
  await fill(page, '刪除原因', '要出國了')
  await press(page, '下一步')
  await expect(page.locator('.popup').getByText(accountName)).toBeVisible()
  await press(page, '確認刪除帳號')
  await answer(page, '刪除')
}

for (const [person, accountName] of [
  ['zhihao', '+886912***679'],
  ['peishan', 'peishan.tsai@example.com'],
] as const)
  test(`${person} deletes the account and is a visitor on the home page`, async ({ page }) => {
    await deleteAccount(page, person, accountName)
    await sees(page, '會員帳號已刪除')
    await answer(page, '確定')
    await tab(page, '首頁').click({ trial: true })
    expect(await member(page)).toMatchObject({ stored: 0, name: '' })
  })

test('an order in progress keeps the account, and the back key steps out of the popup', async ({ page }) => {
  await deleteAccount(page, 'yijun', '+886912***678')
  await sees(page, '您尚有流程進行中的訂單')
  await answer(page, '我知道了')
  expect(await member(page)).toMatchObject({ stored: 3 })
  await page.goBack()
  await sees(page, '請幫助我們瞭解')
  await page.goBack()
  await row(page, '刪除帳號').click({ trial: true })
})

test('a guest sets a first password, which counts even if the response was lost', async ({ page }) => {
  await startAs(page, 'shufen', '/#/setting/accountManage')
  await row(page, '設定密碼').click()
  await fill(page, '新密碼', 'Sunny5678')
  await fill(page, '確認密碼', 'Sunny5678')
  await loseResponse(page, '/Account/SetNewPasswordByGuest')
  await press(page, '確定')
  await sees(page, '設定成功')
  await expect(row(page, '變更密碼')).toBeVisible()
})
