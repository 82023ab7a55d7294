/*
 * Works through a member's profile: recipient name, parcel privacy, home community, health data,
 * cards and the sign-out. Most tests set up a refusal or lose a response just before the step that
 * it should hit, then check that the screen agrees with what the host holds. A refusal means that
 * nothing was changed, whereas a lost response hides a change that did take place. The sign-out
 * tests go on to another tab or reload afterwards, to see that the homes are gone.
 */
import { expect, type Page } from '@playwright/test'
import { act, button, calls, expireSession, inApp, loseResponse, refuse, refuseOnce, startAs, tab } from '../app.ts'
import { chooseCard } from '../homeservice/checkoutSteps.ts'
import { startCheckout } from '../homeservice/orderSteps.ts'
import { test } from '../test.ts'

const dialog = (page: Page) => page.locator('dialog[open]')
const answer = (page: Page, name: string) => dialog(page).getByRole('button', { name }).click()
test('a member sets the recipient name, which must not be empty or too long', async ({ page }) => {
  await startAs(page, 'yijun', '/#/setting/profile')
  await button(page, '社區收件姓名').click()
  await expect(dialog(page)).toContainText('請務必填寫真實姓名')
  // Going back closes the notice and leaves the profile page open, as the same button is pressed
  // again next.
  await page.goBack()
  await button(page, '社區收件姓名').click()
  await answer(page, '確定')
  // A single space counts as empty, so the notice returns instead of a request.
  await dialog(page).getByRole('textbox').fill(' ')
  await answer(page, '確定')
  await expect(dialog(page)).toContainText('請務必填寫真實姓名')
  await answer(page, '確定')
  // 21 characters are too many. The dialog stays open with its field, so the name can be corrected
  // in place.
  await dialog(page).getByRole('textbox').fill('林'.repeat(21))
  await answer(page, '確定')
  await expect(page.getByText('超過字元數')).toBeVisible()
  await dialog(page).getByRole('textbox').fill('林小君')
  await answer(page, '確定')
  await expect(button(page, '社區收件姓名')).toContainText('林小君')
  // One call for the whole test so far: the blank and the overlong name were turned down before
  // they reached the host.
  expect(await calls(page, '/Account/SetPersonalPostalName')).toHaveLength(1)

  await button(page, '社區收件姓名').click()
  await answer(page, '確定')
  await dialog(page).getByRole('textbox').fill('林怡')
  // Changes the name on the host behind the open dialog, as another device would. The dialog still
  // works from the name it was opened with.
  await inApp(page, async () => {
    await (await import('@/backend/endpoints/account')).accountSetPersonalPostalName({ Name: '林怡君' })
  })
  await answer(page, '確定')
  // The app notices the change and shows the current name instead of overwriting it. Cancelling
  // then leaves the host's name in place.
  await expect(dialog(page)).toContainText('現在 林怡君')
  await answer(page, '取消')
  await expect(button(page, '社區收件姓名')).toContainText('林怡君')
})

test('the parcel privacy switch goes back when cancelled or refused, and is set again after a lost response', async ({
  page,
}) => {
  await startAs(page, 'yijun', '/#/setting/profile')
  const privacy = page.getByRole('switch', { name: '限本人接受包裹通知' })
  await privacy.click()
  await answer(page, '取消')
  // The switch starts out on, and a cancelled question puts it back.
  await expect(privacy).toBeChecked()

  await privacy.click()
  await answer(page, '確定')
  // The switch may flip before anything is sent, so the request is awaited before its state is
  // checked.
  await expect.poll(() => calls(page, '/Account/SetPersonalPostalPrivacy')).toHaveLength(1)
  await expect(privacy).not.toBeChecked()

  await refuse(page, '/Account/SetPersonalPostalPrivacy')
  await privacy.click()
  await answer(page, '確定')
  await expect(page.getByText('設定錯誤，請稍後再試')).toBeVisible()
  // The refused change was to turn it on again, so it has to fall back to off, the last state the
  // host accepted.
  await expect(privacy).not.toBeChecked()

  // Takes the refusal away, so that the next attempt can reach the host and lose just its
  // response.
  await page.unrouteAll()
  await loseResponse(page, '/Account/SetPersonalPostalPrivacy')
  await privacy.click()
  await answer(page, '確定')
  await expect(privacy).toBeChecked()
  await expect(dialog(page)).toBeHidden()
})

test('the household check leads on to the home community, and reports a failure', async ({ page }) => {
  await startAs(page, 'yijun', '/#/setting/profile')
  await button(page, '檢查戶別更新').click()
  await answer(page, '前往設定')
  await dialog(page).getByText('青禾居').click()
  await answer(page, '選擇')
  await expect(button(page, '現居 青禾居')).toBeVisible()

  // The same check as before, now refused, has to end in an error message and not in silence.
  await refuse(page, '/Valid/GetApiServiceAccountTabletByExternalMap')
  await button(page, '檢查戶別更新').click()
  await expect(dialog(page)).toContainText('發生了些錯誤')
})

test('a household from another phone is restored, and its community can become the home', async ({ page }) => {
  await startAs(page, 'zhihao', '/#/setting/profile')
  // Done after the start, so this phone doesn't know of the household until it checks for updates.
  await act(page, 'activateOnOtherPhone', { household: '901' })
  await button(page, '檢查戶別更新').click()
  await answer(page, '確定')
  await page.getByRole('checkbox', { name: 'A 棟 9 樓之 1' }).check()
  // The restore has to reach the question about the home community even though the answer to it
  // never arrives.
  await loseResponse(page, '/apiLoginTabletReturn')
  await dialog(page).locator('.footer-bar').getByRole('button').click()
  await answer(page, '前往設定')
  await dialog(page).getByText('青禾居').click()
  await answer(page, '選擇')
  await expect(button(page, '現居 青禾居')).toBeVisible()
})

test('the health service gets the new height once the member agrees', async ({ page }) => {
  await startAs(page, 'yijun', '/#/guideline/Account')
  await button(page, '健康管理紀錄').click()
  await page.getByLabel('身高').fill('164.55')
  // The height alone isn't enough: the button stays disabled until the box is ticked.
  await expect(button(page, '前往量測')).toBeDisabled()
  await page.getByRole('checkbox', { name: '我同意' }).check()
  await button(page, '前往量測').click()
  // The health service receives one decimal: 164.55 arrives as 164.5.
  await expect(page.frameLocator('dialog[open] iframe').getByText('164.5 公分')).toBeVisible()
})

test('a member binds a card to pay with, and the window closes when she leaves the card pages', async ({ page }) => {
  const site = page.frameLocator('dialog[open] iframe')
  await startAs(page, 'yijun', '/#/setting/profile')
  await button(page, '信用卡綁定').click()
  await expect(site.getByText('晴川銀行 末四碼 4242')).toBeVisible()
  await page.goBack()
  await expect(dialog(page)).toHaveCount(0)

  await page.waitForTimeout(500) // a quicker second tap opens no second page
  await button(page, '信用卡綁定').click()
  await site.getByRole('link', { name: '新增信用卡' }).click()
  await expect(site.getByRole('button', { name: '綁定' })).toBeVisible()
  // The window's back button returns to the list of cards and keeps the window open: the link to
  // add one is pressed again right after.
  await answer(page, '返回')
  await site.getByRole('link', { name: '新增信用卡' }).click()
  await site.getByRole('button', { name: '綁定' }).click()
  await expect(site.getByText('末四碼 4444')).toBeVisible()
  // This link leads out of the card pages, and that closes the window without any button for it.
  await site.getByRole('link', { name: '逛逛到府服務' }).click()
  await expect(dialog(page)).toHaveCount(0)

  await startCheckout(page, 'checkOutCleaning')
  // The card was bound inside the frame, and the checkout has to offer it without a restart.
  await chooseCard(page, '4444')
  await expect(button(page, /\*4444/)).toBeVisible()
})

test('a refused sign-out changes nothing, and after the next one the profile is a visitor’s', async ({ page }) => {
  await startAs(page, 'yijun')
  await tab(page, '個人').click()
  const sheet = page.getByRole('dialog', { name: '重要登出提示' })
  async function signOut() {
    await button(page, '登出').click()
    await expect(sheet).toBeVisible()
    // Escape must not dismiss this sheet: its button is pressed right after, which would fail if
    // it had closed.
    await page.keyboard.press('Escape')
    await sheet.getByRole('button', { name: '登出' }).click()
  }
  // Refuses one attempt, so the second sign-out below meets a working host whose response is then
  // lost.
  await refuseOnce(page, '/v3/Authentication/Logout')
  await signOut()
  await page.getByRole('dialog', { name: '尚未登出' }).getByRole('button', { name: '確定' }).click()
  await loseResponse(page, '/v3/Authentication/Logout')
  await signOut()
  // The pattern accepts any value that isn't empty; it is enough that the home tab is marked as
  // current.
  await expect(tab(page, '首頁')).toHaveAttribute('aria-current', /.+/)
  await tab(page, '個人').click()
  await expect(button(page, '註冊/登入')).toBeVisible()
  // The member's own entries stay visible for a visitor but can't be pressed.
  await expect(button(page, /常用地址\s*會員限定/)).toBeDisabled()
  await expect(button(page, /^0\s*優惠券/)).toBeDisabled()
  await expect(page.getByText('您尚未開通社區')).toBeVisible()
})

test('the homes leave the phone for good, also when the host has ended the session before', async ({ page }) => {
  await startAs(page, 'yijun')
  await tab(page, '個人').click()
  await button(page, '登出').click()
  // The session ends while the question is already open, so the sign-out is sent without a valid
  // one.
  await expireSession(page)
  await page.getByRole('dialog', { name: '重要登出提示' }).getByRole('button', { name: '登出' }).click()
  await expect(tab(page, '首頁')).toHaveAttribute('aria-current', /.+/)
  // After a reload nothing is left in memory, so homes that were still in storage would show up
  // again.
  await page.reload()
  await tab(page, '個人').click()
  await expect(page.getByText('您尚未開通社區')).toBeVisible()
})

test('the homes have left the phone as well after a sign-out whose responses are all lost', async ({ page }) => {
  await startAs(page, 'yijun')
  await tab(page, '個人').click()
  // The host carries out the sign-out and the app then sees a broken connection. The route has no
  // limit, so repeated attempts fare the same.
  await page.route('**/v3/Authentication/Logout', (route) => route.fetch().then(() => route.abort()))
  await button(page, '登出').click()
  await page.getByRole('dialog', { name: '重要登出提示' }).getByRole('button', { name: '登出' }).click()
  await page.getByRole('dialog', { name: '尚未登出' }).getByRole('button', { name: '確定' }).click()
  // The app believes the member is still signed in. Opening the wallet is what brings out that the
  // session has ended.
  await tab(page, '錢包').click()
  await page.getByRole('dialog', { name: '您已登出' }).getByRole('button', { name: '確定' }).click()
  await button(page, '略過').click()
  await expect(page.getByText('尚未開通社區')).toBeVisible()
})
