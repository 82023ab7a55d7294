/*
 * Follows members who delete their account or set a password, above all when the response to the
 * request gets lost. The app then has to find out what happened or admit that it does not know,
 * without claiming a success or a failure. `deleteAccount` walks through the whole popup and
 * leaves the result to the test, and `isVisitor` checks the state after a deletion.
 */
import { expect, type Page } from '@playwright/test'
import welcome from '../../sandbox/welcome.json' with { type: 'json' }
import { calls, loseResponse, startAs, tab } from '../app.ts'
import { fill, member, pause, press } from '../member/steps.ts'
import { test } from '../test.ts'
import { answer, row, sees } from './steps.ts'

/**
 * Goes as far as the last confirmation. The caller reads the outcome, which may be a deletion or a
 * refusal. On the way, the popup must show the account name in the given form, with a phone number
 * masked.
 */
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

async function isVisitor(page: Page) {
  await sees(page, '會員帳號已刪除')
  await answer(page, '確定')
  // A trial click taps nothing. It only waits until the tab could be tapped, so no popup or dialog
  // may still cover it.
  await tab(page, '首頁').click({ trial: true })
  expect(await member(page)).toMatchObject({ stored: 0, name: '' })
}

for (const [person, accountName] of [
  ['zhihao', '+886912***679'],
  ['peishan', 'peishan.tsai@example.com'],
] as const)
  test(`${person} deletes the account and is a visitor on the home page`, async ({ page }) => {
    await deleteAccount(page, person, accountName)
    await isVisitor(page)
  })

test('an account counts as deleted although the response is lost', async ({ page }) => {
  await loseResponse(page, '/DeleteAccountByCheckEcHasProcessOrder')
  await deleteAccount(page, 'zhihao', '+886912***679')
  await isVisitor(page)
})

test('an order in progress keeps the account, and the back key steps out of the popup', async ({ page }) => {
  await deleteAccount(page, 'yijun', '+886912***678')
  await sees(page, '您尚有流程進行中的訂單')
  await answer(page, '我知道了')
  expect(await member(page)).toMatchObject({ stored: 3 })
  // The first step back leads from the confirmation to the question about the reason, the second
  // out of the popup.
  await page.goBack()
  await sees(page, '請幫助我們瞭解')
  await page.goBack()
  await row(page, '刪除帳號').click({ trial: true })
})

/** That of the alarms at home covers the first rows. */
const closeAlarmNotice = (page: Page) =>
  page.getByRole('alert').filter({ hasText: '廚房瓦斯偵測' }).getByRole('button', { name: '關閉' }).click()

test('a guest sets a first password, which counts even if the response was lost', async ({ page }) => {
  await startAs(page, 'shufen', '/#/setting/accountManage')
  await closeAlarmNotice(page)
  await row(page, '設定密碼').click()
  await fill(page, '新密碼', 'Sunny5678')
  await fill(page, '確認密碼', 'Sunny5678')
  await loseResponse(page, '/Account/SetNewPasswordByGuest')
  await press(page, '確定')
  await sees(page, '設定成功')
  await expect(row(page, '變更密碼')).toBeVisible()
})

test('a second password is not called set if the first one was', async ({ page }) => {
  await startAs(page, 'shufen', '/#/setting/accountManage')
  await closeAlarmNotice(page)
  await row(page, '設定密碼').click()
  // Only the first check is cut off. After the first password the app therefore cannot tell
  // whether it was saved, while after the second one the check gets through and finds a password.
  await page.route('**/CheckIsGuestMemberByPhone*', (route) => route.abort(), { times: 1 })
  for (const password of ['Sunny5678', 'Rainy5678']) {
    await loseResponse(page, '/Account/SetNewPasswordByGuest')
    await fill(page, '新密碼', password)
    await fill(page, '確認密碼', password)
    await press(page, '確定')
    await sees(page, password === 'Sunny5678' ? '無法確認是否成功' : '這個帳號已經有密碼了')
    await answer(page, '確定')
    await page.waitForTimeout(1000) // the form ignores a second tap for a moment
  }
  await expect(row(page, '變更密碼')).toBeVisible()
})

test('a password that may have changed is neither called wrong nor tried out', async ({ page }) => {
  // The clock must be in place before the app starts, so that the app's timers run on it.
  await page.clock.install()
  await startAs(page, 'yijun', '/#/setting/changePassword')
  await fill(page, '舊密碼', welcome.password)
  await fill(page, '新密碼', 'Rainy5678')
  await fill(page, '確認密碼', 'Rainy5678')
  await loseResponse(page, '/ChangePassword')
  for (const attempt of [1, 2]) {
    await press(page, '下一步')
    await answer(page, '確定')
    await sees(page, '密碼可能已經變更')
    await answer(page, '確定')
    await pause(page)
    // The count grows by one with each confirmation, so the app does not repeat the request by
    // itself.
    expect(await calls(page, '/Account/ChangePassword')).toHaveLength(attempt)
  }
  // The app could have tried the new password to learn which one holds, but it sends no such
  // request.
  expect(await calls(page, '/Account/EnterPasswordAgain')).toEqual([])
})
