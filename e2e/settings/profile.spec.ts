/*
 * Drives the profile editing and sharing pages in a real browser and checks what the member sees,
 * what was sent, and what is there after a fresh start. Each test opens its page through startAs,
 * changes fields with rename, pickLargePhoto or direct clicks, and then waits for a message or a
 * row. Failures are armed just before the request they should hit, so the order of those lines
 * decides which request fails. Several tests start the app again before the last checks, because a
 * value that is merely held by the open form would prove nothing.
 */
import { expect, type Page } from '@playwright/test'
import {
  calls,
  failAfterwards,
  forgetCalls,
  inApp,
  loseNetwork,
  loseResponse,
  refuseOnce,
  returnToApp,
  startAs,
} from '../app.ts'
import { pause, press } from '../member/steps.ts'
import { test } from '../test.ts'
import { answer, row, sees, toggle } from './steps.ts'

/**
 * The row is found by its label and not by the current name, so this can be called repeatedly in
 * one test. It returns once the dialog has closed, but nothing is sent until the save button is
 * pressed.
 */
async function rename(page: Page, name: string) {
  await row(page, '使用者名稱').click()
  await page.locator('dialog[open]').getByRole('textbox').fill(name)
  await answer(page, '確定')
}

async function pickLargePhoto(page: Page) {
  // The browser itself draws the JPEG, so no image file is needed. The width of 2000 is well above
  // the limit of 800, which forces the app to shrink it.
  const photo = await page.evaluate(() =>
    Object.assign(document.createElement('canvas'), { width: 2000, height: 1500 }).toDataURL('image/jpeg'),
  )
  await press(page, '更換頭像')
  // The wait for the file chooser has to begin before the click that opens it, or the event could
  // pass unnoticed.
  const chooser = page.waitForEvent('filechooser')
  await answer(page, '選擇照片')
  // A data URL has the form "data:image/jpeg;base64,…", so the part after the comma is the content
  // of the file.
  const buffer = Buffer.from(photo.split(',')[1] ?? '', 'base64')
  await (await chooser).setFiles({ name: 'me.jpg', mimeType: 'image/jpeg', buffer })
}

test('a new name and a picture of at most 800 pixels are saved', async ({ page }) => {
  await startAs(page, 'yijun', '/#/setting/profileEdit')
  await rename(page, '小怡')
  await pickLargePhoto(page)
  // Leaving with unsaved changes asks first. Choosing to go on editing must keep both the new name
  // and the picture for the save below.
  await press(page, '返回')
  await answer(page, '繼續編輯')
  await press(page, '儲存')
  await sees(page, '資料修改成功')
  await startAs(page, 'yijun', '/#/setting/profileEdit')
  await expect(row(page, '小怡')).toBeVisible()
  // The picture was 2000 pixels wide, so exactly 800 shows that it was scaled down before it was
  // stored, and that it was not replaced by something smaller.
  await expect(row(page, '更換頭像').locator('img')).toHaveJSProperty('naturalWidth', 800)
  // The recipient name is a separate value and must not follow the new user name.
  await startAs(page, 'yijun', '/#/setting/profile')
  await expect(row(page, '社區收件姓名')).toContainText('林怡君')
})

test('a refused upload fails the save, and the name is not sent', async ({ page }) => {
  await startAs(page, 'yijun', '/#/setting/profileEdit')
  await rename(page, '小怡')
  await pickLargePhoto(page)
  await refuseOnce(page, '/Account/Pic')
  await press(page, '儲存')
  await sees(page, '資料修改失敗')
  // The empty list shows that the picture goes first and that its refusal stops the save before
  // the name is sent.
  expect(await calls(page, '/ServiceAccountSet/UpdateServiceAccountTransferEndByAccountData')).toEqual([])
})

test('a refused name is not reported as saved, and can be sent again', async ({ page }) => {
  // The clock is installed before the app loads, so that the app's timers run on it from the
  // start.
  await page.clock.install()
  await startAs(page, 'yijun', '/#/setting/profileEdit')
  await rename(page, '小怡')
  await refuseOnce(page, '/UpdateServiceAccountTransferEndByAccountData')
  await press(page, '儲存')
  await sees(page, '資料修改失敗')
  await pause(page)
  await press(page, '儲存')
  await sees(page, '資料修改成功')
})

for (const check of ['succeeds', 'fails'])
  test(`the former name can be saved again after a save that failed only for the app, if the check after it ${check}`, async ({
    page,
  }) => {
    await page.clock.install()
    await startAs(page, 'yijun', '/#/setting/profileEdit')
    await rename(page, '小怡')
    const path = '/ServiceAccountSet/UpdateServiceAccountTransferEndByAccountData'
    // The request really reaches the server, which stores the new name, but the app is told that
    // it failed. From here on the app and the server may disagree about the current name.
    await page.route(`**${path}`, async (route) => {
      await route.fetch()
      // With this read blocked too, the app can't find out which name the server now holds.
      if (check === 'fails') await page.route('**/Account/PersonalInfo', (read) => read.abort())
      await route.fulfill({ status: 500, json: { Status: 0, Data: null, ErrorMessage: { Code: 500000 } } })
    })
    await press(page, '儲存')
    await sees(page, '資料修改失敗')
    await page.unrouteAll()
    await pause(page)

    // This is the name the form was first loaded with. An app that still compared with that value
    // would see no change and send nothing, leaving the other name on the server.
    await rename(page, '林怡君')
    await returnToApp(page)
    await press(page, '儲存')
    await sees(page, '資料修改成功')
    await startAs(page, 'yijun', '/#/setting/profileEdit')
    await expect(row(page, '林怡君')).toBeVisible()
  })

test("another phone's changes are kept, and asked about in the same field", async ({ page }) => {
  await startAs(page, 'yijun', '/#/setting/profileEdit')
  await rename(page, '小怡')
  // Calls the app's own endpoint directly, so the open form isn't told of the change. The birthday
  // is the same each time, while name and gender come from the arguments, which inApp hands to the
  // page.
  const changeElsewhere = (userName: string, gender: string) =>
    inApp(
      page,
      async (profile) => {
        const { serviceAccountSetUpdateServiceAccountTransferEndByAccountData: save } =
          await import('@/backend/endpoints/memberAccounts')
        await save({ ...profile, birthday: '1990-05-06' })
      },
      { userName, gender },
    )
  // Going back to the loaded name leaves no edit of the name, so the name from the other phone may
  // replace it without a question.
  await rename(page, '林怡君')
  await changeElsewhere('阿怡', 'female')
  await returnToApp(page)
  await expect(row(page, '阿怡')).toBeVisible()
  // Now both sides change the same field: the form goes from 阿怡 to 小怡 while the server goes from
  // 阿怡 to 林怡君. Saving therefore has to ask, and shows the server's current value.
  await rename(page, '小怡')
  await changeElsewhere('林怡君', 'other')
  await press(page, '儲存')
  await sees(page, '現在 林怡君')
  await answer(page, '確定')
  await sees(page, '資料修改成功')
  await startAs(page, 'yijun', '/#/setting/profileEdit')
  // The name comes from this form, the birthday and gender from the other phone. Fields that were
  // not edited here must not be overwritten with old values.
  for (const value of ['小怡', '1990', '其他']) await expect(row(page, value)).toBeVisible()

  await startAs(page, 'yijun', '/#/setting/profileShared')
  await expect(toggle(page, '顯示地區與會員資訊')).toBeChecked()
  // Changes another setting behind the page's back. The toggle below must not undo it, although
  // the settings are saved together as one object.
  await inApp(page, async () => {
    const { getDiscussionShareSettings, putDiscussionShareSettings } = await import('@/backend/endpoints/account')
    const { Data } = await getDiscussionShareSettings()
    if (Data) await putDiscussionShareSettings({ ...Data, ReactNotificationEnabled: false })
  })
  await toggle(page, '顯示地區與會員資訊').click()
  await expect(row(page, '蚌與蝦心情通知')).toContainText('靜音通知')
})

test('a picture and a name are saved although a response is lost and the host then fails', async ({ page }) => {
  await startAs(page, 'yijun', '/#/setting/profileEdit')
  await rename(page, '小怡')
  await pickLargePhoto(page)
  await loseResponse(page, '/Account/Pic')
  await failAfterwards(page, '/UpdateServiceAccountTransferEndByAccountData', 500)
  await press(page, '儲存')
  await sees(page, '資料修改成功')
})

test("neither the name prompt's hint nor blanks become the name", async ({ page }) => {
  await startAs(page, 'yijun', '/#/setting/accountManage')
  await page.route('**/Account/PersonalInfo', (route) =>
    route.fulfill({ json: { Status: 1, Data: { Name: '', IsReceivedGift: true } } }),
  )
  // Makes the app read the account while the route above answers with an empty name.
  await inApp(page, async () => {
    await (await import('@/backend/endpoints/account')).accountPersonalInfo()
  })
  // Going from one hash to another would not reload the document. The detour through a different
  // page makes the app start anew.
  await page.goto('/sandbox/')
  await page.goto('/#/setting/profileEdit')
  await row(page, '未設定名稱').click()
  // The hint has to be a placeholder only; as a value it would be saved by the confirmation that
  // follows.
  await expect(page.getByPlaceholder('請輸入使用者名稱')).toHaveValue('')
  await answer(page, '確定')
  await rename(page, '  ')
  await expect(row(page, '未設定名稱')).toBeVisible()
})

test('completing the profile brings the upgrade gift', async ({ page }) => {
  await startAs(page, 'meiling', '/#/setting/profileEdit')
  await press(page, '下次提醒')
  await press(page, '確認，領取升級禮')
  await sees(page, '請輸入生日')
  await row(page, '生日').click()
  // The picker is confirmed as it opens, so its preselected date must count as a birthday.
  await answer(page, '完成')
  await row(page, '性別').click()
  await answer(page, '選擇')
  await press(page, '確認，領取升級禮')
  await sees(page, '會員升級完成')
})

test('sharing settings can be changed only once they are loaded, and a refused change is undone', async ({ page }) => {
  const path = '/v3.34/Discussion/ShareSettings'
  /** The settings are read before they are saved, at the same address. */
  const letReadingPass = () => page.route(`**${path}`, (route) => route.continue(), { times: 1 })
  const showInfo = toggle(page, '顯示地區與會員資訊')
  // Armed before the page opens, so it hits the first load. No toggle may appear until the retry
  // has brought real settings.
  await refuseOnce(page, path)
  await startAs(page, 'yijun', '/#/setting/profileShared')
  await sees(page, '發生了些錯誤')
  await expect(showInfo).toHaveCount(0)
  await press(page, '再試一次')
  await expect(showInfo).toBeChecked()
  await refuseOnce(page, path)
  await letReadingPass()
  await showInfo.click()
  await sees(page, '變更顯示地區與會員資訊失敗')
  await expect(showInfo).toBeChecked()
  // Drops the calls made so far, so that the count below covers just one click.
  await forgetCalls(page)
  await loseResponse(page, path)
  await letReadingPass()
  await showInfo.click()
  await expect.poll(() => calls(page, path)).toHaveLength(3) // read, sent, and sent once more
  await expect(showInfo).not.toBeChecked()

  await loseNetwork(page, path)
  await letReadingPass()
  await showInfo.click()
  await answer(page, '確定')
  await page.context().setOffline(false)
  // The setting was off before this click. It must end up on, because the change is kept once the
  // network is back, unlike the refused one above.
  await expect(showInfo).toBeChecked()
})
