/*
 * Covers the game center, the claim of a prize, campaigns, and the page on which a device keeps
 * its rights. Games run in a website inside a dialog's iframe, while the number of plays and the
 * records belong to the app. Several tests share record 600, whose receiver address is read and
 * sent under the same path, so they tell the two apart by the request method.
 */
import { expect, type Page } from '@playwright/test'
import welcome from '../../sandbox/welcome.json' with { type: 'json' }
import { act, button, calls, currentPage, loseResponse, startAs, tab } from '../app.ts'
import { enterPhone, fill, press as pressIn } from '../member/steps.ts'
import { test } from '../test.ts'
import { answer, dialog, openTab, press } from './steps.ts'

const site = (page: Page) => page.frameLocator('dialog[open] iframe')
const game = (page: Page) => currentPage(page).getByRole('button', { name: /可遊玩次數/ })

async function fillAddress(page: Page) {
  // The order matters: the region can't be chosen before the city, as the first test shows.
  for (const [field, choice] of [
    ['縣市', '新北市'],
    ['區域', '板橋區'],
  ] as const) {
    await currentPage(page).getByRole('combobox', { name: field }).click()
    await dialog(page).getByText(choice, { exact: true }).click()
    await answer(page, '選擇')
  }
  await currentPage(page).getByPlaceholder('請輸入詳細地址').fill('文化路二段 88 號')
}

test('a game takes one play and adds its prize; a prize is claimed once', async ({ page }) => {
  await startAs(page, 'zhihao', '/#/gameCenter/gameCenter')
  await expect(game(page)).toContainText('3次')
  await game(page).click()
  await site(page).getByRole('button', { name: '刮一張' }).click()
  await expect(site(page).getByText('恭喜獲得Mobbo幣 20 點')).toBeVisible()
  await answer(page, '完成')
  // The count is read again after the game closes: three plays less the one just used.
  await expect(game(page)).toContainText('2次')

  await openTab(page, /遊戲紀錄/)
  await expect(currentPage(page).getByRole('article').first()).toContainText('Mobbo幣 20 點')
  await press(page, '填寫得獎資訊')
  await press(page, '送出')
  await expect(currentPage(page).getByText('仍有必填項目尚未填寫')).toBeVisible()
  // Asks for the region too early on purpose, and gets a hint instead of a list.
  await currentPage(page).getByRole('combobox', { name: '區域' }).click()
  await expect(dialog(page)).toContainText('請先選擇縣市')
  await answer(page, '確定')
  await fillAddress(page)
  // A single space counts as an empty address.
  await currentPage(page).getByPlaceholder('請輸入詳細地址').fill(' ')
  await press(page, '送出')
  await expect(currentPage(page).getByText('仍有必填項目尚未填寫')).toBeVisible()
  await currentPage(page).getByPlaceholder('請輸入詳細地址').fill('文化路二段 88 號')
  // A double tap must not send the address twice.
  await currentPage(page).getByRole('button', { name: '送出' }).dblclick()
  await expect(page.getByText('送出成功')).toBeVisible()
  await expect(currentPage(page).getByRole('tab', { name: '遊戲紀錄', exact: true })).toBeVisible()
  await expect(button(page, '填寫得獎資訊')).toHaveCount(0)
  const requests = await calls(page, '/v3.35/Game/GiftRecord/600/Receiver')
  // The form also reads from this path, so only the POST requests count.
  expect(requests.filter(({ method }) => method === 'POST')).toHaveLength(1)
})

async function sendAddressWithoutResponse(page: Page) {
  await startAs(page, 'zhihao', '/#/gameCenter/gameCenter')
  await openTab(page, /遊戲紀錄/)
  await press(page, '填寫得獎資訊')
  await fillAddress(page)
  // Set only after the form is filled in, so that just the sending is affected.
  await loseResponse(page, '/GiftRecord/600/Receiver')
  await press(page, '送出')
}

test('an address whose response is lost counts as sent', async ({ page }) => {
  await sendAddressWithoutResponse(page)
  await expect(page.getByText('送出成功')).toBeVisible()
  await expect(button(page, '填寫得獎資訊')).toHaveCount(0)
})

test('an address can be entered if the host has an empty one', async ({ page }) => {
  const receiver = { Name: '', Phone: '', Address: '' }
  // Only reading is answered here; the address that is sent goes on to the usual handler.
  await page.route('**/GiftRecord/600/Receiver', (route) =>
    route.request().method() === 'GET' ? route.fulfill({ json: { Status: 1, Data: receiver } }) : route.fallback(),
  )
  await startAs(page, 'zhihao', '/#/gameCenter/gameCenter')
  await openTab(page, /遊戲紀錄/)
  await press(page, '填寫得獎資訊')
  await expect(page.getByPlaceholder('請輸入詳細地址')).toBeVisible()
  // Leaves the form and opens it again, to show that the empty address doesn't count as sent on
  // the second visit either.
  await page.goBack()
  await press(page, '填寫得獎資訊')
  await fillAddress(page)
  await press(page, '送出')
  await expect(page.getByText('送出成功')).toBeVisible()
})

test('a second address is not called sent if the first one stays', async ({ page }) => {
  // The route reads this at each request, so setting it to false later lets reading through again.
  let isUnreachable = true
  await page.route('**/GiftRecord/600/Receiver', (route) =>
    isUnreachable && route.request().method() === 'GET' ? route.abort() : route.fallback(),
  )
  await sendAddressWithoutResponse(page)
  // The response is lost and the address can't be read back, so the app can claim neither success
  // nor failure. In the test above reading works, and the address counts as sent.
  await expect(dialog(page)).toContainText('無法確認是否成功')
  await answer(page, '確定')
  await currentPage(page).getByPlaceholder('請輸入詳細地址').fill('中山路 1 號')
  isUnreachable = false
  await page.waitForTimeout(1000) // the form ignores a second tap for a moment
  await press(page, '送出')
  // Now the first address can be read. It differs from the one just entered, so the app must not
  // report the second as sent.
  await expect(dialog(page)).toContainText('得獎資訊已經送出過')
  await answer(page, '確定')
  // The first address, put together from the choices in fillAddress, stays in force.
  await expect(currentPage(page).getByText('新北市板橋區文化路二段 88 號')).toBeVisible()
  await expect(button(page, '送出')).toHaveCount(0)
})

test('a visitor sees the games, and signs in to play', async ({ page }) => {
  await startAs(page, 'visitor', '/#/gameCenter/gameCenter')
  await currentPage(page).getByRole('button', { name: '遊戲封面圖' }).first().click()
  await expect(dialog(page)).toContainText('註冊/登入')
  await page.keyboard.press('Escape')
  await openTab(page, /遊戲紀錄/)
  await press(page, '前往登入')
  await enterPhone(page, '0912345679')
  await page.waitForTimeout(1000)
  await fill(page, '密碼', welcome.password)
  await pressIn(page, '登入')
  await pressIn(page, '取消') // the member's households stay on the other phone
  await expect(page.locator('#memberlogin-screen')).toBeHidden({ timeout: 15_000 })
  await expect(currentPage(page).getByRole('article').first()).toContainText('陶瓷快煮壺')
  await openTab(page, '遊戲列表')
  // After signing in, the list has to show the member's own number of plays without a restart.
  await expect(game(page)).toContainText('3次')
})

test('campaigns open at the asked page and lead into the app', async ({ page }) => {
  // The link asks for page 2, and the tab expected below has to be selected without a tap.
  await startAs(page, 'yijun', '/#redezedavared://campaign-banner?pageId=2')
  await expect(currentPage(page).getByRole('tab', { name: '社區充電' })).toHaveAttribute('aria-selected', 'true')
  await openTab(page, '本月活動')
  await press(page, '刮刮卡天天玩')
  await expect(currentPage(page).getByRole('tab', { name: '遊戲列表' })).toBeVisible()
})

test('a push warns before the rights end, and its page is left by a decision', async ({ page }) => {
  await startAs(page, 'yijun')
  // The action may fail at first. Turning a rejection into false lets the poll try again until it
  // succeeds.
  await expect
    .poll(() =>
      act(page, 'announceRemoval').then(
        () => true,
        () => false,
      ),
    )
    .toBe(true)
  await page
    .getByRole('status')
    .getByRole('button', { name: /社區服務的使用權限/ })
    .click()
  // Matches a date with its weekday, such as 03/15(日), whatever the day of the test is.
  await expect(currentPage(page).getByText(/系統將於\d\d\/\d\d\([日一二三四五六]\)解除此裝置/)).toBeVisible()
  // Going back asks a question first, and the answer chosen here stays on the page. Only the
  // decision after it leads home.
  await press(page, '返回')
  await answer(page, '是，在本頁進行保留')
  await press(page, '確認，保留本裝置使用權限')
  await expect(dialog(page)).toContainText('本裝置社區服務使用權限已保留！')
  await answer(page, '確認')
  await expect(tab(page, '首頁')).toBeVisible()
})
