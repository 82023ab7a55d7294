/*
 * Goes through the ways to receive an invoice: company number, phone barcode and donation. A test
 * fills in the form of one way and then looks at the list, where the default is marked. The later
 * tests disturb this with a push, a failed list, lost responses or a change from another phone,
 * and check that the member's input and the stored data both survive.
 */
import { expect } from '@playwright/test'
import { act, goBack, inApp, loseResponse, refuseOnce, startAs, startWithPushes } from '../app.ts'
import { fill, press } from '../member/steps.ts'
import { test } from '../test.ts'
import { answer, isOn, row, sees, toggle } from './steps.ts'

test('the default stays with the company invoice, which then cannot be cleared', async ({ page }) => {
  await startAs(page, 'zhihao', '/#/setting/invoiceSetting')
  await row(page, '公司統一編號').click()
  await fill(page, 'E-mail', 'zhihao@example.com')
  // Typed with a space inside, which the form has to accept.
  await fill(page, '統一編號', '0459 5257')
  await press(page, '確定')
  await expect(row(page, '公司統一編號')).toContainText('預設')

  await row(page, '手機條碼載具').click()
  await fill(page, '手機條碼', 'invalid')
  await press(page, '確定')
  await sees(page, '此為無效的手機條碼')
  await answer(page, '確定')
  // Unlike the invalid one before, this barcode is saved. The message only asks the member to
  // check it, and answering it leads back to the list.
  await fill(page, '手機條碼', 'nocheck')
  await press(page, '確定')
  await sees(page, '請自行檢核手機條碼')
  await answer(page, '確定')
  await expect(row(page, '手機條碼載具')).not.toContainText('預設')

  await row(page, '公司統一編號').click()
  await press(page, '清除設定')
  await sees(page, '無法清除資訊')
})

test('whoever follows a push behind the message about an unchecked barcode can still correct it', async ({ page }) => {
  await startWithPushes(page, 'zhihao', '/#/setting/invoiceSetting')
  await row(page, '手機條碼載具').click()
  await fill(page, '手機條碼', 'nocheck')
  await press(page, '確定')
  await sees(page, '請自行檢核手機條碼')
  await act(page, 'deliverParcel', { household: '1203' })
  await page.getByRole('button', { name: /件您的包裹/ }).click()
  // The message was still open when the push was tapped. Once it is answered, the parcels show,
  // and going back leads to the form instead of the list.
  await answer(page, '確定')
  await isOn(page, '我的包裹')
  await goBack(page)
  await fill(page, '手機條碼', 'AB12345')
  await press(page, '確定')
  await isOn(page, '電子發票設定')
  await row(page, '手機條碼載具').click()
  // The barcode was typed without its leading slash, which is there after saving.
  await expect(page.getByRole('textbox', { name: '手機條碼' })).toHaveValue('/AB12345')
})

test("a way's page loads the settings itself when the list has failed", async ({ page }) => {
  // Only one request fails, and it is the one of the list. The donation page can then load the
  // settings for itself.
  await refuseOnce(page, '/Invoice/List')
  await startAs(page, 'yijun', '/#/setting/invoiceSetting')
  await row(page, '捐贈發票').click()
  await expect(toggle(page, '設定為預設')).not.toBeChecked()
  const unit = page.getByRole('radio', { name: '介惠基金會' })
  await page.getByText('介惠基金會').click()
  await expect(unit).toBeChecked()
  // A second tap clears the choice, which a plain radio button would not do.
  await page.getByText('介惠基金會').click()
  await expect(unit).not.toBeChecked()
  await unit.click()
  await press(page, '返回')
  // Leaving with an unsaved choice brings up a question, and the yes saves it, as the later look
  // at the same page shows.
  await answer(page, '是')
  await isOn(page, '電子發票設定')
  await expect(row(page, '手機條碼載具')).toContainText('預設')
  await row(page, '捐贈發票').click()
  await expect(unit).toBeChecked()
  await press(page, '清除設定')
  await answer(page, '確定')
  await isOn(page, '電子發票設定')
})

test('what was saved or cleared counts, even if the response was lost', async ({ page }) => {
  await startAs(page, 'zhihao', '/#/setting/invoiceSetting')
  await row(page, '公司統一編號').click()
  await fill(page, 'E-mail', 'zhihao@example.com')
  await fill(page, '統一編號', '04595257')
  await loseResponse(page, '/Invoice/Company')
  await press(page, '確定')
  await sees(page, '資料新增成功')
  await row(page, '公司統一編號').click()
  // Clearing sends a request of its own, so its response has to be lost separately.
  await loseResponse(page, '/Invoice/Company')
  await press(page, '清除設定')
  await answer(page, '確定')
  await isOn(page, '電子發票設定')
  await expect(row(page, '公司統一編號')).not.toContainText('預設')
})

test("another phone's change of the same setting is kept, and asked about if both have changed a field", async ({
  page,
}) => {
  await startAs(page, 'zhihao', '/#/setting/invoiceCompanyTaxID')
  await fill(page, 'E-mail', 'zhihao@example.com')
  await fill(page, '統一編號', '04595257')
  // Plays the other phone: it saves past the open form, which still holds the older state. Both
  // sides have filled in the e-mail differently but the same tax number, so the question is about
  // the e-mail.
  await inApp(page, async () => {
    const { postInvoiceCompany } = await import('@/backend/endpoints/invoices')
    await postInvoiceCompany({ Email: 'office@example.com', TaxIDNumber: '04595257', IsDefault: true })
  })
  await press(page, '確定')
  await sees(page, '現在 office@example.com')
  await answer(page, '取消')
  // Declining has kept the form and its input, so confirming asks once more.
  await press(page, '確定')
  await answer(page, '確定')
  await sees(page, '資料修改成功')

  await startAs(page, 'zhihao', '/#/setting/invoiceCompanyTaxID')
  await fill(page, 'E-mail', 'new@example.com')
  await inApp(page, async () => {
    const { putInvoiceCompany } = await import('@/backend/endpoints/invoices')
    await putInvoiceCompany({ Email: 'zhihao@example.com', TaxIDNumber: '12345675', IsDefault: true })
  })
  await press(page, '確定')
  await sees(page, '資料修改成功')
  const settings = await inApp(page, async () => (await import('@/backend/endpoints/invoices')).invoiceList())
  // Each side changed one field, and both changes are kept: the e-mail from this form and the tax
  // number from the other phone. That is why no question came up.
  expect(settings.Data?.Company).toEqual({ Email: 'new@example.com', TaxIDNumber: '12345675' })
})
