/*
 * Covers the settings that concern the phone rather than the account: push permission and its
 * self-test, door codes, cache, screenshots, sharing, system information and language. Several
 * tests run as different people, because what a page offers depends on whether somebody is a
 * visitor or gets e-mails. Where a page is left, the tests check where the member ends up.
 */
import { expect } from '@playwright/test'
import { calls, currentPage, inApp, startAs, tab } from '../app.ts'
import { fill, press } from '../member/steps.ts'
import { test } from '../test.ts'
import { answer, isOn, row, sees, toggle } from './steps.ts'

test('the push switch shows the true permission where no system settings open', async ({ page }) => {
  await startAs(page, 'yijun', '/#/setting/')
  await expect(toggle(page, 'APP推播通知')).toBeChecked()
  await toggle(page, 'APP推播通知').click()
  await answer(page, '我知道了')
  // The tap leads only to a message, so the switch has to go on showing the permission as it is.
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
  // The form is still open after the refusal, and the complete code replaces the short one.
  await fill(page, '代碼', 'edge-18012603-lobby')
  await press(page, '確定')
  await answer(page, '選擇')
  // The request goes out some time after the choice, hence the polling. The list must match in
  // length too, so the lock is called exactly once.
  await expect.poll(() => calls(page, '/v4.9/ElectricLock')).toMatchObject([{ status: 200 }])
})

for (const [person, about] of [
  ['yijun', 'who gets e-mails'],
  ['jiahao', 'whom it asks about e-mails first'],
] as const)
  test(`closing the result of the push self-test leads back to the settings, for somebody ${about}`, async ({
    page,
  }) => {
    await startAs(page, person, '/#/setting/')
    await row(page, 'APP推播通知檢查').click()
    await press(page, '開始檢查')
    // The self-test gets up to 20 seconds to come to its result.
    await expect(page.getByText('系統檢測您的通知設定正常')).toBeVisible({ timeout: 20_000 })
    await press(page, '關閉')
    // The second person is first asked about e-mails, and reaches the settings only after an
    // answer.
    if (person !== 'yijun') await answer(page, '是')
    await isOn(page, '設定')
  })

test('the result of the push self-test is gone once it has led to the e-mail switch', async ({ page }) => {
  await startAs(page, 'jiahao', '/#/setting/notificationDesc/success')
  await press(page, '開啟E-mail通知')
  await isOn(page, '設定')
  // Going back must not bring up the result again, so it leads to the home page.
  await page.goBack()
  await expect(tab(page, '首頁')).toBeInViewport()
})

test('the result of the push self-test sends no visitor to the e-mail settings of members', async ({ page }) => {
  await startAs(page, 'visitor', '/#/setting/notificationDesc/fail')
  await sees(page, '可能會造成收不到推播情形')
  await expect(page.getByRole('button', { name: '查看設定教學' })).toBeVisible()
  // The text above has been seen by now, so the page is drawn and the missing e-mail part means
  // something.
  await expect(page.getByText('E-mail')).toHaveCount(0)
  await press(page, '關閉')
  await expect(tab(page, '首頁')).toBeInViewport()
})

test('a visitor clears the cache and allows screenshots, which is remembered', async ({ page }) => {
  await startAs(page, 'visitor', '/#/setting/')
  await press(page, '清除')
  await answer(page, '清除')
  await sees(page, '快取清除完成')
  await answer(page, '確定')
  await toggle(page, '允許螢幕截圖').click()
  await sees(page, '如有截圖留存')
  // Leaving for another document makes the next step load the app anew. A change of the hash alone
  // would keep it running, and the switch would prove nothing about storage.
  await page.goto('/sandbox/')
  await page.goto('/#/setting/')
  await expect(toggle(page, '允許螢幕截圖')).toBeChecked()
})

test('the download link is shared, and the system information is copied with its ids masked', async ({
  page,
  context,
}) => {
  const clipboard = () => page.evaluate(() => navigator.clipboard.readText())
  await context.grantPermissions(['clipboard-read', 'clipboard-write'])
  await startAs(page, 'yijun', '/#/appInfo/')
  await row(page, '分享App').click()
  await expect.poll(clipboard).toMatch(/便利的生活：\s+http/)
  await row(page, '系統資訊').click()
  await press(page, '複製')
  await sees(page, '複製成功')
  const code = await inApp(page, async () => (await import('@/base/deviceRecord')).$getLocalStorageControl('code'))
  const lines = (await clipboard()).trim().split('\n')
  expect(lines).toHaveLength(9)
  // The first and last five characters stay readable: a code ABCDEFGHIJKLMNOP would be copied as
  // ABCDE*****LMNOP.
  expect(lines[0]).toBe(`Code: ${code.slice(0, 5)}*****${code.slice(-5)}`)
})

test('the lab page switches the language at once', async ({ page }) => {
  await startAs(page, 'yijun', '/#/rdLab/')
  await press(page, 'English')
  await expect(currentPage(page)).toContainText('目前語系：English')
  await press(page, 'Back')
  // The tab bar has changed its language as well, without a new start of the app.
  await expect(tab(page, 'Home')).toBeVisible()
})
