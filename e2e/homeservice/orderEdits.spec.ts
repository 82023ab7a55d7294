/*
 * Changes orders that already exist: quotations are accepted or rejected, and address, invoice and
 * photos are edited in dialogs over the order's page. An edit runs from the button in a section
 * through the dialog to the success message, and its result is read back from the same section.
 * Other tests refuse a request once, or interrupt a dialog with a push or the back key, to see
 * that input survives. After a successful edit, confirmed has to dismiss the message before the
 * next section is used.
 */
import { expect, type Page } from '@playwright/test'
import { goBack, refuseOnce, startAs, startWithPushes } from '../app.ts'
import { answer, isOn, sees } from '../settings/steps.ts'
import { test } from '../test.ts'
import { button, dialog } from './orderSteps.ts'

/**
 * Finds a section by part of its heading. includeHidden also accepts a heading outside the
 * accessibility tree, where a role query would otherwise miss it.
 */
const section = (page: Page, name: string) =>
  page.locator('.page-current .order-section', { has: page.getByRole('heading', { name, includeHidden: true }) })

async function confirmed(page: Page) {
  await sees(page, '您的訂單資訊已更改完成')
  await answer(page, '確定')
}

test('a member accepts one quotation with a code and points, and rejects another', async ({ page }) => {
  await startAs(page, 'yijun', '/#/service/serviceOrderDetail/46001')
  await button(page, '前往確認報價細節').first().click()
  await isOn(page, '報價資訊')
  const total = page.locator('.page-current .footer-bar strong')
  await expect(total).toHaveText('$2,740')
  await page.locator('.discount-input input').fill('HI100')
  await page.keyboard.press('Enter')
  // The code takes $100 off: 2,740 - 100 = 2,640.
  await expect(total).toHaveText('$2,640')
  await page.getByRole('switch').check()
  // innerText reads once and doesn't retry, so the test first waits until the points have changed
  // the total. The amount is then noted instead of fixed, and must turn up again on the order.
  await expect(total).not.toHaveText('$2,640')
  const amount = await total.innerText()
  // The second tap must neither disturb the booking nor lead anywhere but to the order.
  await button(page, '確認預約').dblclick()
  await isOn(page, '訂單詳情')
  await expect(section(page, '訂單明細')).toContainText(amount)
  await expect(section(page, '訂單明細')).toContainText('滿 1 件以上每件折扣 $100')
  await expect(button(page, '前往確認報價細節')).toHaveCount(0)
})

test('the button that rejects a quotation has one line on a small phone', async ({ page }) => {
  await page.setViewportSize({ width: 360, height: 740 })
  await startAs(page, 'jiahao', '/#/service/serviceOrderQuotationDetail/46002')
  const reject = button(page, '不接受報價')
  await expect(reject).toBeVisible()
  // A label that wraps would make the button taller than this.
  expect((await reject.boundingBox())?.height).toBe(52)
})

test('a failed rejection keeps its reason', async ({ page }) => {
  await startAs(page, 'jiahao', '/#/service/serviceOrderQuotationDetail/46002')
  await button(page, '不接受報價').click()
  const sheet = dialog(page, '請輸入不接受報價原因(非必填)')
  await sheet.getByRole('textbox').fill('材料費太高')
  // Only one request is refused, so the same tap succeeds the second time. The sheet has to stay
  // open in between with its text, as nothing is typed again.
  await refuseOnce(page, '/Reject')
  await sheet.getByRole('button', { name: '確定' }).click()
  await sees(page, '很抱歉，系統資料發送失敗，請再試一次')
  await answer(page, '確定')
  await expect(sheet.getByRole('textbox')).toHaveValue('材料費太高')
  await page.waitForTimeout(600) // a second tap right after the failure is ignored
  await sheet.getByRole('button', { name: '確定' }).click()
  await sees(page, '已不接受報價')
})

test('address, invoice and photos of an order can be changed', async ({ page }) => {
  await startAs(page, 'yijun', '/#/service/serviceOrderDetail/46151')
  await section(page, '訂購資訊').getByRole('button', { name: '更改' }).click()
  // Confirming is possible only once an address has been picked.
  await expect(dialog(page, '常用地址').getByRole('button', { name: '確定' })).toBeDisabled()
  await dialog(page, '常用地址').getByRole('radio').first().check()
  await dialog(page, '常用地址').getByRole('button', { name: '確定' }).click()
  await confirmed(page)
  await expect(section(page, '訂購資訊')).toContainText('文化路二段 88 號')

  await section(page, '發票').getByRole('button', { name: '更改' }).last().click()
  const invoice = dialog(page, '發票開立')
  await expect(invoice.getByRole('button', { name: '確定' })).toBeDisabled()
  await invoice.getByRole('combobox').click()
  await page.getByRole('radio', { name: '個人電子發票' }).check()
  await answer(page, '選擇')
  await invoice.getByRole('textbox', { name: 'E-mail' }).fill('not an address')
  // The malformed address keeps the dialog open with an alert, and correcting the field is enough
  // to send the form.
  await invoice.getByRole('button', { name: '確定' }).click()
  await expect(invoice.getByRole('alert')).toContainText('請輸入正確格式')
  await invoice.getByRole('textbox', { name: 'E-mail' }).fill('home@example.com')
  await invoice.getByRole('button', { name: '確定' }).click()
  await confirmed(page)
  await expect(section(page, '發票')).toContainText('home@example.com')

  await section(page, '上傳照片').getByRole('button', { name: '更改' }).click()
  const photos = dialog(page, '上傳照片')
  await photos.getByRole('button', { name: '刪除 照片1' }).click()
  await photos.getByRole('button', { name: '新增照片' }).click()
  // The wait starts before the tap that opens the chooser, since an event fired earlier would be
  // missed. It is awaited only when the file is handed over.
  const chooser = page.waitForEvent('filechooser')
  await answer(page, '選擇照片')
  // A screenshot serves as a real JPEG, so no image file has to be kept for the test.
  const buffer = await page.screenshot({ type: 'jpeg' })
  await (await chooser).setFiles({ name: 'lamp.jpg', mimeType: 'image/jpeg', buffer })
  await expect(photos.getByRole('img')).toHaveCount(2)
  // The added photo is stored before the deletion fails, and must not be sent twice.
  await refuseOnce(page, '/Order/DeleteOrderImgByConsumer')
  await photos.getByRole('button', { name: '確定' }).click()
  await sees(page, '編輯失敗')
  await photos.getByRole('button', { name: '返回' }).click()
  await sees(page, '是否放棄此次操作')
  await answer(page, '取消')
  await photos.getByRole('button', { name: '確定' }).click()
  await confirmed(page)
  // One photo was removed and one added, so the count is 2 as in the dialog. If the retry had sent
  // the new photo again, there would be 3.
  await expect(section(page, '上傳照片').getByRole('img')).toHaveCount(2)
})

test('a push asks before it closes an editor in which something has changed', async ({ page }) => {
  // Sends a push through the sandbox and taps its notice. The name is a pattern because the
  // button's label may hold more than the message.
  const tapPush = async () => {
    const additionalData = { FeatureName: 'Default', Details: { FeatureName: 'mCard' } }
    await page.request.post('/sandbox/pushes', { data: { title: '提醒', message: '記得帶卡', additionalData } })
    await button(page, /記得帶卡/).click()
  }
  const editor = dialog(page, '發票開立')
  const open = () => section(page, '發票').getByRole('button', { name: '更改' }).last().click()
  await startWithPushes(page, 'yijun', '/#/service/serviceOrderDetail/46151')
  await open()
  await expect(editor).toBeVisible()
  // Nothing has been changed in the editor yet, so the push leads straight to its page without a
  // question.
  await tapPush()
  await isOn(page, '行動卡夾')
  await goBack(page)

  await open()
  await editor.getByRole('combobox').click()
  await page.getByRole('radio', { name: '個人電子發票' }).check()
  await answer(page, '選擇')
  const mail = editor.getByRole('textbox', { name: 'E-mail' })
  await mail.fill('home@example.com')
  // Now the form holds input, so each tap on a push brings up the question. Staying keeps the
  // typed address, and only the second choice leaves.
  await tapPush()
  await answer(page, '留下')
  await expect(mail).toHaveValue('home@example.com')
  await tapPush()
  await answer(page, '離開並查看')
  await isOn(page, '行動卡夾')
})

test('the back key closes the address book after a tap on its disabled button', async ({ page }) => {
  await startAs(page, 'yijun', '/#/service/serviceOrderDetail/47001')
  await section(page, '訂購資訊').getByRole('button', { name: '更改' }).click()
  const addresses = dialog(page, '常用地址')
  // The single address is already the chosen one, so there is nothing to confirm and the button
  // stays disabled.
  await expect(addresses.getByRole('radio')).toBeChecked()
  await addresses.getByRole('radio').tap({ trial: true }) // waits until the popup takes taps
  await expect(addresses.getByRole('button', { name: '確定' })).toBeDisabled()
  // force skips the wait for an enabled button, which would otherwise run into the timeout.
  await addresses.getByRole('button', { name: '確定' }).tap({ force: true })
  await page.goBack()
  await expect(addresses).toBeHidden()
})
