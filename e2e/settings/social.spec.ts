/*
 * Links and removes social accounts and retries a failed data transfer, checking the messages and
 * where the member ends up. The link helper goes through the provider's account choice, and act or
 * refuseOnce decides beforehand how the server will answer. Each refusal is used up by one
 * attempt, so it has to be armed again before the next.
 */
import { expect, type Page } from '@playwright/test'
import { act, refuseOnce, settled, startAs, tab } from '../app.ts'
import { pause, press, test } from '../member/steps.ts'
import { answer, row, sees } from './steps.ts'

async function link(page: Page, provider: string) {
  await row(page, `${provider} 帳號連結`).click()
  await page.getByRole('button', { name: '周文彬' }).click()
}

test('a social account is linked, and stays while its data is moving', async ({ page }) => {
  await startAs(page, 'zhihao', '/#/setting/socialAccountLink')
  await link(page, 'Google')
  await sees(page, '帳號連結成功')
  await expect(row(page, '查看資料移轉進度')).toBeVisible()
  // The same row now offers removal, because the account is linked.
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
  await answer(page, '取消')
  // Press and check are repeated together until the transfer is seen running. The short inner
  // timeout lets a press without effect be tried again soon.
  await expect(async () => {
    await press(page, '失敗資料重試移轉')
    await expect(page.getByText('移轉中').first()).toBeVisible({ timeout: 1000 })
  }).toPass()
  await answer(page, '確定')
  await expect(row(page, '帳號管理').first()).toBeVisible()
  // A trial click checks that the tab could be clicked, with nothing covering it, but doesn't
  // leave the page.
  await tab(page, '首頁').click({ trial: true })
})

test('after a retry, Back leads home even if the transfer was not opened from the profile', async ({ page }) => {
  await startAs(page, 'yijun', '/#/setting/dataTransferProgress')
  await press(page, '失敗資料重試移轉')
  await answer(page, '確定')
  await expect(row(page, '帳號管理').first()).toBeVisible()
  await settled(page)
  // The transfer page was opened directly, so there is no profile page behind it. Back must still
  // reach the home tab.
  await page.goBack()
  await expect(tab(page, '首頁')).toHaveAttribute('aria-current', 'page')
})

test('a refused link says why, and never blames Google for Facebook', async ({ page }) => {
  await startAs(page, 'zhihao', '/#/setting/socialAccountLink')
  for (const [code, message] of [
    ['500005', '重要資料轉換失敗'],
    ['401005', 'Google 登入失敗'],
    ['403001', '此手機已綁定過相同第三方帳號'],
  ] as const) {
    await act(page, 'refuseNextLink', { code })
    await link(page, 'Google')
    await sees(page, message)
  }
  await refuseOnce(page, '/ServiceAccountPhoneBindExternal')
  await link(page, 'Google')
  await answer(page, '取消')
  // The same code gave a Google message above. For Facebook it has to give the general one.
  await act(page, 'refuseNextLink', { code: '401005' })
  await link(page, 'Facebook')
  await sees(page, '發生了些錯誤')
  await answer(page, '取消')
  // None of the refused attempts may leave a link behind, so both rows still say that they are not
  // linked.
  await expect(row(page, '尚未連結')).toHaveCount(2)
})

test('a Facebook link is removed only if the server agrees, and can be made again', async ({ page }) => {
  await startAs(page, 'guowei', '/#/setting/socialAccountLink')
  // A locator looks the row up again at each use, so it stays valid while the row's text changes.
  const facebook = row(page, 'Facebook 帳號連結')
  await refuseOnce(page, '/DeleteServiceAccountExternalMap')
  await facebook.click()
  await answer(page, '移除')
  await answer(page, '取消')
  // After the refusal the link must still be there, or the second removal below could not be
  // offered.
  await pause(page)
  await facebook.click()
  await answer(page, '移除')
  await sees(page, '已解除與 Facebook 的連結')
  await answer(page, '確定')
  await expect(facebook).toContainText('尚未連結')
  await link(page, 'Facebook')
  await expect(facebook).toContainText('已連結')
})
