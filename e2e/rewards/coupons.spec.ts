/*
 * Covers coupons from the code that grants them to the service that takes them. The tests start on
 * a deep link, work in the app's popup or in the website shown in a dialog's iframe, and compare
 * the page with the requests that were sent. Lost, refused or replaced responses play the host's
 * failures and changes made elsewhere.
 */
import { expect, type Page } from '@playwright/test'
import { button, calls, currentPage, loseResponse, refuse, returnToApp, startAs } from '../app.ts'
import { test } from '../test.ts'
import { answer, dialog, openTab, press } from './steps.ts'

/**
 * Matches only a popup that is open, so a count of 0 means that it has closed.
 */
const popup = (page: Page) => page.locator('.popup.modal-in')
const site = (page: Page) => page.frameLocator('dialog[open] iframe')
const section = (page: Page, name: string) => currentPage(page).locator('section').filter({ hasText: name })

async function enterCode(page: Page, code: string) {
  await popup(page).getByRole('textbox').fill(code)
  await page.keyboard.press('Enter')
}

test('a wrong code says why; a right one gives its coupons once', async ({ page }) => {
  await startAs(page, 'yijun', '/#/myBonus')
  await press(page, '輸入代碼')
  await expect(popup(page).getByRole('textbox')).toBeFocused()
  // Differs from the valid code below only in its lower case, hence the hint about capital
  // letters.
  await enterCode(page, 'coupon')
  await expect(popup(page)).toContainText('請注意英文大小寫')
  await popup(page).getByRole('textbox').focus()
  await popup(page).getByRole('button', { name: '刪除' }).click()
  await expect(popup(page).getByRole('textbox')).toHaveValue('')
  // Emptying the field takes the message away, too.
  await expect(popup(page)).not.toContainText('請注意英文大小寫')
  await enterCode(page, 'HI100')
  await expect(popup(page)).toContainText('請在訂購中做使用')
  await enterCode(page, 'COUPON')
  await expect(popup(page)).toContainText('恭喜您成功獲得優惠券')
  await popup(page).getByRole('button', { name: '完成' }).click()
  // Allows for white space between the number and its unit.
  await expect(currentPage(page)).toContainText(/生活服務4\s*張/)

  await press(page, '輸入代碼')
  // The same code a second time is refused.
  await enterCode(page, 'COUPON')
  await expect(popup(page)).toContainText('您已經領取過這個優惠')
  await enterCode(page, 'MOBBO')
  await popup(page).getByRole('button', { name: '返回' }).click()
  await expect(button(page, /1,430/)).toBeVisible()
})

test('a code whose response is lost gives its coupons, and says so', async ({ page }) => {
  await startAs(page, 'yijun', '/#/myTickets/')
  await press(page, '輸入代碼')
  // Set once the popup is open, just before the code that needs it. The host still handles the
  // request, so the app has to find out without the answer that the coupons arrived.
  await loseResponse(page, '/GetAndExchangeIntegrateDiscountCode')
  await enterCode(page, 'COUPON')
  await expect(page.getByText('這個優惠已存入您的帳戶')).toBeVisible()
  await expect(popup(page)).toHaveCount(0)
  await expect(currentPage(page)).toContainText(/生活服務4\s*張/)
})

test('a coupon leads to the services that take it, and expired ones stay hidden', async ({ page }) => {
  await startAs(page, 'yijun', '/#/myTickets/')
  const airConditioner = currentPage(page).getByRole('article').filter({ hasText: '冷氣清洗' })
  await airConditioner.getByRole('button', { name: '使用規則' }).click()
  await expect(popup(page)).toContainText('來自 Dovrin 的禮物')
  // A double tap may look up the services only once, as the count of calls below shows.
  await popup(page).getByRole('button', { name: '立即使用' }).dblclick()
  await expect(site(page).getByRole('heading').first()).toBeVisible()
  await expect(page.locator('dialog[open] iframe')).toHaveAttribute('src', /category\/-1\/201\?isFromTicket=1/)
  expect(await calls(page, '/Ticket/GetTicketInfoWithServiceNameInfo')).toHaveLength(1)
  await answer(page, '完成')
  await expect(popup(page)).toHaveCount(0)

  await expect(section(page, '三個月內已失效').getByRole('article')).toHaveCount(2)
  await press(page, '清除所有失效優惠券')
  await expect(section(page, '三個月內已失效')).toHaveCount(0)
  await page.reload()
  // Waits for the list first; before it has loaded, the expired section would be missing in any
  // case.
  await expect(section(page, '生活服務').first()).toBeVisible()
  await expect(section(page, '三個月內已失效')).toHaveCount(0)
})

test('the details of a coupon close when it has been used on another phone', async ({ page }) => {
  await startAs(page, 'yijun', '/#/myTickets/')
  const coupon = currentPage(page).getByRole('article').filter({ hasText: '冷氣清洗' })
  await coupon.getByRole('button', { name: '使用規則' }).click()
  await expect(popup(page)).toContainText('來自 Dovrin 的禮物')
  await returnToApp(page)
  // One load at the start and one on the return to the app. The popup stays, as the coupon is
  // still in the list.
  await expect.poll(() => calls(page, '/Ticket/NotUsedTicket')).toHaveLength(2)
  await expect(popup(page)).toBeVisible()
  // From now on the list is empty, as if the coupon had been used on another phone.
  await page.route('**/Ticket/NotUsedTicket*', (route) =>
    route.fulfill({ json: { Status: 1, Data: [], ErrorMessage: null } }),
  )
  await returnToApp(page)
  await expect(page.getByText('這張優惠券已經使用或失效')).toBeVisible()
  await expect(popup(page)).toHaveCount(0)
})

test('from a service one gets back to the list of those that take the coupon, until an order is filled in', async ({
  page,
}) => {
  await startAs(page, 'yijun', '/#/myTickets/')
  const laundry = currentPage(page).getByRole('article').filter({ hasText: '到府洗衣' }).first()
  await laundry.getByRole('button', { name: '立即使用' }).click()
  const openService = async () => {
    await site(page).getByRole('link', { name: '棉被送洗' }).click()
    await site(page).getByRole('link', { name: '在 App 預約' }).click()
  }
  // Goes through the website in the iframe to the booking page in the app, which then offers the
  // way back to the list.
  await openService()
  await button(page, '服務列表').click()
  await openService()
  await expect(button(page, '服務列表')).toBeVisible()
  // Once the order form is open, the way back to the list has to be gone.
  await press(page, '點我預約')
  await expect(button(page, '服務列表')).toHaveCount(0)
})

test('a coupon for another region opens nothing', async ({ page }) => {
  await startAs(page, 'jiahao', '/#/myTickets/')
  const card = currentPage(page).getByRole('article').filter({ hasText: '離島宅配' })
  await card.getByRole('button', { name: '立即使用' }).click()
  await expect(dialog(page)).toContainText('該服務無法於您所在的區域使用')
})

test('the history is the same in English, and marks returned coupons', async ({ page }) => {
  // The language has to be stored before the app starts, so it is set by an init script.
  await page.addInitScript(() => localStorage.setItem('language', 'en'))
  await startAs(page, 'yijun', '/#/myTickets/')
  await openTab(page, 'History')
  const rows = currentPage(page).getByRole('article')
  await expect(rows).toHaveCount(5)
  await expect(rows.filter({ hasText: 'Returned' })).toHaveCount(1)
})

test('a failed load is not "no coupons"', async ({ page }) => {
  // Set before the start, so that already the first load fails.
  await refuse(page, '/Ticket/NotUsedTicket')
  await startAs(page, 'yijun', '/#/myTickets/')
  await expect(currentPage(page)).toContainText('再試一次')
  // An empty list and a failed one must not look alike, or users would believe that their coupons
  // are gone.
  await expect(currentPage(page)).not.toContainText('您還沒擁有任何優惠券')
})

test('residents of a trial community are told that points and coupons are closed to them', async ({ page }) => {
  await startAs(page, 'zhiming', '/#redezedavared://myTickets')
  // Each dialog is answered before the next link, so the second check can't be met by the first
  // dialog.
  for (const link of ['myTickets', 'myBonus']) {
    await page.goto(`/#redezedavared://${link}`)
    await expect(dialog(page)).toContainText('您的社區無此功能權限')
    await answer(page, '確定')
  }
})
