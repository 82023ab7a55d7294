import { expect, type Page } from '@playwright/test'
import { calls, startAs, tab } from '../app.ts'
import { fill, member, press } from '../member/steps.ts'
import { test } from '../test.ts'
import { answer, isOn, refuseOnce, row, sees, toggle } from './steps.ts'

async function deleteAccount(page: Page, person: string) {
  await startAs(page, person, '/#/setting/accountManage')
  await row(page, '進階帳號管理').click()
  await row(page, '刪除帳號').click()
  await answer(page, '下一步')
  await page.getByRole('radio', { name: '其他原因' }).click()
  await press(page, '下一步')
  await sees(page, '請說明其他原因')
  await fill(page, '刪除原因', '要出國了')
  await press(page, '下一步')
  await press(page, '確認刪除帳號')
  await answer(page, '刪除')
}

test('a member deletes the account and is a visitor on the home page', async ({ page }) => {
  await deleteAccount(page, 'zhihao')
  await sees(page, '會員帳號已刪除')
  await answer(page, '確定')
  await tab(page, '首頁').click({ trial: true })
  expect(await member(page)).toMatchObject({ stored: 0, name: '' })
})

test('an order in progress keeps the account, and the back key steps out of the popup', async ({ page }) => {
  await deleteAccount(page, 'yijun')
  await sees(page, '您尚有流程進行中的訂單')
  await answer(page, '我知道了')
  expect(await member(page)).toMatchObject({ stored: 3 })
  await page.goBack()
  await sees(page, '請幫助我們瞭解')
  await page.goBack()
  await row(page, '刪除帳號').click({ trial: true })
})

test('a social account is linked, and stays while its data is moving', async ({ page }) => {
  await startAs(page, 'zhihao', '/#/setting/socialAccountLink')
  await row(page, 'Google 帳號連結').click()
  await page.getByRole('button', { name: '周文彬' }).click()
  await sees(page, '帳號連結成功')
  await expect(row(page, '查看資料移轉進度')).toBeVisible()
  await row(page, 'Google 帳號連結').click()
  await answer(page, '移除')
  await sees(page, '資料移轉中無法移除')
})

test('a failed transfer is retried, which leads back to the profile', async ({ page }) => {
  await startAs(page, 'yijun')
  await tab(page, '個人').click()
  for (const name of ['帳號管理', '社群帳號連結', '查看資料移轉進度', '其他資料']) await row(page, name).click()
  await sees(page, '移轉失敗')
  await refuseOnce(page, '/ServiceAccountTransferReStart')
  await press(page, '失敗資料重試移轉')
  await answer(page, '再試一次')
  await expect(async () => {
    await press(page, '失敗資料重試移轉')
    await expect(page.getByText('移轉中').first()).toBeVisible({ timeout: 1000 })
  }).toPass()
  await answer(page, '確定')
  await expect(row(page, '帳號管理').first()).toBeVisible()
  await tab(page, '首頁').click({ trial: true })
})

test('the push switch shows the true permission where no system settings open', async ({ page }) => {
  await startAs(page, 'yijun', '/#/setting/')
  await expect(toggle(page, 'APP推播通知')).toBeChecked()
  await toggle(page, 'APP推播通知').click()
  await answer(page, '我知道了')
  await expect(toggle(page, 'APP推播通知')).toBeChecked()
  await row(page, '介面廣告設定').click()
  await toggle(page, '顯示介面廣告').click()
  await sees(page, '已隱藏介面廣告')
  await expect(toggle(page, '顯示介面廣告')).not.toBeChecked()
})

test('a door code opens the lock for the chosen household', async ({ page }) => {
  await startAs(page, 'guowei', '/#/appInfo/')
  await row(page, 'Dovrin門禁測試使用').click()
  await press(page, '手動輸入代碼')
  await fill(page, '代碼', 'lobby')
  await press(page, '確定')
  await sees(page, '無效，請掃描正確的條碼')
  await answer(page, '確定')
  await fill(page, '代碼', 'edge-18012603-lobby')
  await press(page, '確定')
  await answer(page, '選擇')
  await expect.poll(() => calls(page, '/v4.9/ElectricLock')).toMatchObject([{ status: 200 }])
})

test('closing the result of the push self-test leads back to the settings', async ({ page }) => {
  await startAs(page, 'yijun', '/#/setting/')
  await row(page, 'APP推播通知檢查').click()
  await press(page, '開始檢查')
  await expect(page.getByText('系統檢測您的通知設定正常')).toBeVisible({ timeout: 20_000 })
  await press(page, '關閉')
  await answer(page, '是')
  await isOn(page, '設定')
})
