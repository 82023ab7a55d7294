/*
 * Follows a member from the list of orders to the storefront, the vendor's chat, an order's page
 * and the rating form, and back. The tests change an order while the list is out of sight, through
 * the sandbox or on the order's own page, and then check that the list has caught up. The rating
 * tests go through stars, tags, comment and photos in that order, because each step opens the
 * next. What is kept after a failure or after leaving the form is checked by reopening it.
 */
import { expect, type Page } from '@playwright/test'
import { act, calls, goBack, inApp, refuseOnce, settled, startAs } from '../app.ts'
import { openAddress } from '../payments/steps.ts'
import { answer, isOn, row, sees, title } from '../settings/steps.ts'
import { test } from '../test.ts'
import { site } from './checkoutSteps.ts'
import { button, dialog } from './orderSteps.ts'

/**
 * Cards in hidden tabs or pages are left out. The text may be any part of the card, such as an
 * order number.
 */
const card = (page: Page, text: string) => page.locator('.order-card:visible', { hasText: text })
/**
 * Scores count from 1 and nth from 0, so four stars are nth(3).
 */
const star = (page: Page, score: number) =>
  page
    .locator('.page-current')
    .getByRole('radio')
    .nth(score - 1)

test('the order list leads to the storefront and the vendor, and shows what has happened meanwhile', async ({
  page,
}) => {
  await startAs(page, 'yijun', '/#/service/serviceOrderList/3')
  const ended = page.getByRole('tab', { name: '已結束' })
  await expect(ended).toHaveAttribute('aria-selected', 'true')
  await expect(ended).toContainText('未讀')
  await expect.poll(() => page.locator('.order-card:visible').count()).toBeGreaterThan(30)
  // More than one request for over 30 cards shows that the list arrives in portions.
  expect((await calls(page, '/v2/Order/GetOrderInfo')).length).toBeGreaterThan(1)

  await page.getByRole('tab', { name: '待確認' }).click()
  await expect(card(page, '46001')).toContainText('$2,840')
  await card(page, '46001').getByRole('button', { name: '水電修繕' }).click()
  await expect(site(page).getByText('水電修繕').first()).toBeVisible()

  // The order is finished while the storefront covers the list, so the card can only vanish if the
  // list is brought up to date on return.
  await act(page, 'finishOrder', { order: '46001' }) // meanwhile
  await button(page, '完成').click()
  await expect(card(page, '46001')).toHaveCount(0)

  await card(page, '46003').getByRole('button', { name: '水電修繕' }).click()
  await site(page).getByRole('link', { name: '聯絡廠商' }).click()
  await page.getByRole('textbox', { name: '請輸入訊息內容' }).fill('請問幾點會到？')
  await button(page, '送出').click()
  await expect(page.locator('.message-bubble')).toContainText('已讀')
  await button(page, '訂單詳情').click()
  await expect(site(page).getByText('水電修繕').first()).toBeVisible()

  await site(page).getByRole('link', { name: '在 App 查看訂單' }).click()
  await button(page, '所有訂單').click()
  await expect.poll(() => site(page).getByRole('listitem').count()).toBeGreaterThan(30)
})

test('a cancelled order is no longer to be paid when its page leads back to the list', async ({ page }) => {
  await startAs(page, 'yijun', '/#/service/serviceOrderList/')
  // The list has to show the order before it is cancelled. Otherwise it would load afterwards and
  // prove nothing about stale cards.
  await expect(card(page, '47001')).toBeVisible()
  await openAddress(page, '/service/serviceOrderDetail/47001')
  await button(page, '取消訂單').click()
  await dialog(page, '取消訂單').getByRole('radio', { name: '重複訂單' }).check()
  await dialog(page, '取消訂單').getByRole('button', { name: '確定' }).click()
  await sees(page, '客戶自行取消')
  await goBack(page)
  // Waits for another card first, so that the count of zero below isn't met by a list that is
  // still empty.
  await expect(card(page, '45502')).toBeVisible()
  await expect(card(page, '47001')).toHaveCount(0)
})

test("an answer without a list doesn't read as having no orders", async ({ page }) => {
  // The answer carries no error, yet has null where the list belongs. The page must treat this as
  // a failure, unlike an empty list.
  await page.route('**/v2/Order/GetOrderInfo*', (route) =>
    route.fulfill({ json: { Status: 1, Data: { Orders: null }, ErrorMessage: null } }),
  )
  await startAs(page, 'yijun', '/#/service/serviceOrderList/1')
  await sees(page, '取得訂單失敗')
  await expect(page.getByText('您目前沒有訂單')).toHaveCount(0)
})

test('a full rating with photos is shown in the list and on the order', async ({ page }) => {
  await startAs(page, 'yijun', '/#/service/serviceOrderList/3')
  await card(page, '46101').getByRole('button', { name: '評價' }).click()
  await isOn(page, '滿意度評價')

  // A low score and its tag come first, to be replaced. Raising the score to 5 drops that tag,
  // which is why the next button is disabled again until another is chosen.
  await star(page, 2).check()
  await button(page, '遲到').click()
  await star(page, 5).check()
  await expect(button(page, '下一步')).toBeDisabled()
  await button(page, '細心負責').click()
  await row(page, '查看更多標籤').click()
  await dialog(page, '更多標籤').getByRole('button', { name: '耐心解說' }).click()
  await dialog(page, '更多標籤').getByRole('button', { name: '確認' }).click()
  await expect(row(page, '耐心解說')).toHaveAttribute('aria-pressed', 'true')
  await page.getByPlaceholder('留一些評論').fill('水垢全清掉了，謝謝！')
  await button(page, '下一步').click()

  const picker = dialog(page, '選擇評價照片')
  await picker.getByRole('checkbox').first().check()
  await picker.getByRole('tab', { name: '服務前' }).click()
  await picker.getByRole('checkbox').first().check()
  // One photo from each of two tabs makes 2, so the choice in the first tab survives the switch to
  // the second.
  await picker.getByRole('button', { name: '送出 (2/9)' }).click()

  await refuseOnce(page, '/Order/SetOrderScoreByTagAndPicture')
  await button(page, '送出評價').click()
  await sees(page, '送出評價失敗，請重新嘗試')
  await answer(page, '確定')
  // The label still counts 2 after the refused attempt, without any photo being picked again.
  await picker.getByRole('button', { name: '送出 (2/9)' }).click()
  await button(page, '送出評價').click()
  await isOn(page, '訂單詳情')

  await sees(page, '您已獲得 50 點 Mobbo幣！')
  await button(page, '我知道了').click()
  await button(page, '我的評價').click()
  await sees(page, '水垢全清掉了，謝謝！')
  // The pattern would also find the tag of the low score, and the array demands exactly these two
  // texts in this order.
  await expect(dialog(page, '我的評價').getByText(/細心負責|耐心解說|遲到/)).toHaveText(['細心負責', '耐心解說'])
  await expect(dialog(page, '我的評價').getByRole('button', { name: /評價照片/ })).toHaveCount(2)
  await page.goBack()
  await expect(dialog(page, '我的評價')).toBeHidden()
  // The first step back only closed the dialog. This one leaves the order for the list, not for
  // the finished rating form.
  await page.goBack()
  await expect(card(page, '46101')).toContainText('您的評價 5')
  await expect(card(page, '46101').getByRole('button', { name: '評價', exact: true })).toHaveCount(0)
})

test('leaving the rating asks first, and keeps only the stars for the next time', async ({ page }) => {
  await startAs(page, 'yijun', '/#/service/serviceRating/46104')
  await star(page, 4).check()
  await page.goBack()
  await expect(title(page, '離開評價')).toBeVisible()
  await button(page, '繼續評價').click()
  await expect(title(page, '離開評價')).toBeHidden()
  await page.goBack()
  await expect(title(page, '離開評價')).toBeVisible()
  // Going back while the question is open counts as leaving.
  await page.goBack()
  await expect(page.getByRole('heading', { name: '滿意度評價' })).toHaveCount(0)

  // The first round leaves a comment behind, and the second finds the field empty with the stars
  // still set. Its empty text shows that leaving asks even when no comment was typed.
  for (const text of ['很準時', '']) {
    await settled(page)
    await inApp(page, async () =>
      (await import('@/shell/router/views')).openPage('serviceRating', { orderId: '46104' }),
    )
    await expect(star(page, 4)).toBeChecked()
    const note = page.getByPlaceholder('留一些評論')
    await expect(note).toHaveValue('')
    await note.fill(text)
    await page.goBack()
    await button(page, '下次再填').click()
  }
})
