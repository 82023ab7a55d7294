/*
 * Checks the last form of an order: buyer, place of service, invoice, payment, photos, referrer
 * and total. startCheckout and startStep open it directly with a prepared order, while orderShirts
 * walks through the earlier steps for the tests that need them behind the form. Several tests
 * leave the form for a sign-in, a verification, an address book or an earlier step, and check on
 * return what was kept and what was replaced. Others make a request fail and check that ordering
 * stays blocked until the data is there.
 */
import { expect, type Page } from '@playwright/test'
import welcome from '../../sandbox/welcome.json' with { type: 'json' }
import { calls, inApp, setFault } from '../app.ts'
import { enterPhone, fill, pause, press, sentCodes } from '../member/steps.ts'
import { answer } from '../settings/steps.ts'
import { test } from '../test.ts'
import { doubleTap } from '../ui/touch.ts'
import { chooseCard, field, orderButton, payWith, pickHousehold, pickPlace, section } from './checkoutSteps.ts'
import {
  addItem,
  agreeAndGoOn,
  arriveAt,
  button,
  dialog,
  leavesFree,
  next,
  startCheckout,
  startOrder,
  startStep,
  step,
} from './orderSteps.ts'

/**
 * The button's name holds the label as well as the amount, so it is found by the label and its
 * text is then compared with the sum.
 */
const total = (page: Page) => step(page).getByRole('button', { name: '訂單總額' })

/**
 * Opens one of the form's choices, picks the option whose whole text matches, and confirms. The
 * option is looked up in the open dialog, since the same words can also stand in the form.
 */
async function pick(page: Page, label: string, text: string) {
  await step(page).getByRole('combobox', { name: label }).click()
  await page.locator('dialog[open]').getByText(text, { exact: true }).click()
  await answer(page, '選擇')
}

/**
 * Goes to the form by way of the items and dates, so that a step back from it leads to the dates.
 * It takes the first day that can be chosen.
 */
async function orderShirts(page: Page) {
  await startOrder(page, 'orderLaundry')
  await addItem(page, '襯衫', 2)
  await page.getByRole('radio', { name: '吊掛' }).check()
  await agreeAndGoOn(page)
  await arriveAt(page, '期望服務日期')
  await step(page).getByRole('button', { name: /週/, disabled: false }).first().click()
  await next(page)
  await arriveAt(page, '訂購人資料')
}

test('after an expired session, the order goes on once its member has signed in again', async ({ page }) => {
  await page.clock.install()
  await orderShirts(page)
  await step(page).getByRole('textbox', { name: '備註' }).fill('有貓')
  // Ends the session from inside the app, as if it had expired, which closes the order while the
  // note has just been typed.
  await inApp(page, async () => (await import('@/backend/session/signOut')).endExpiredSession())
  await expect(page.locator('#service-screen')).toBeHidden()

  await enterPhone(page, '0912345678')
  await page.getByLabel('密碼', { exact: true }).fill(welcome.password)
  await pause(page)
  await press(page, '登入')
  await expect(page.getByText('已保留您剛才的訂購內容')).toBeVisible()
  // The order resumes ahead of the dates, so both steps are walked again before the note can be
  // checked.
  await next(page)
  await arriveAt(page, '期望服務日期')
  await next(page)
  await arriveAt(page, '訂購人資料')
  await expect(step(page).getByRole('textbox', { name: '備註' })).toHaveValue('有貓')
})

test('an incomplete form is refused at its first fault, and so is an address outside the area', async ({ page }) => {
  await startCheckout(page, 'checkOutCleaning', 'zhihao')
  await expect(section(page, '服務位置').getByRole('combobox')).toHaveText('220 新北市 板橋區')
  const address = field(page, '服務位置', '詳細地址')
  await expect(address).toHaveValue('') // the community has entrances on two streets
  await address.fill('雙十路二段 15 號')
  await step(page).getByRole('textbox', { name: '備註' }).fill('有貓')
  await orderButton(page).click()
  await expect(page.getByText('有項目未填寫')).toBeVisible()
  await leavesFree(page, step(page).getByRole('heading', { name: '服務位置' }))
  // The view moves to the first fault from the top. The e-mail further down is marked too, so the
  // customer sees more than one fault per attempt.
  await expect(field(page, '服務位置', '姓名')).toBeInViewport()
  await expect(field(page, '發票類型', 'E-mail')).toHaveAttribute('aria-invalid', 'true')

  // Copies the buyer's details into the place of service, which removes the faults there and
  // leaves the area as the reason for the refusal.
  await page.getByRole('checkbox', { name: '同訂購人資料' }).check()
  await expect(field(page, '服務位置', '電話')).toHaveValue('0912345679')
  await pickPlace(page, '臺南市', '中西區')
  await orderButton(page).click()
  await expect(page.locator('dialog[open]')).toContainText('請更改服務位置')
  await answer(page, '更改地址')
  // The area is checked before anything is sent, so there must be no order request at all.
  expect(await calls(page, '/v2/Order/SetOrder')).toEqual([])
})

test('a step back and forward keeps the note, the invoice, the typed name, the street and the card', async ({
  page,
}) => {
  await orderShirts(page)

  // The invoice starts out with the member's mobile barcode. The test switches to a company
  // number, so that a form reset to its defaults would be noticed.
  await expect(field(page, '發票類型', '手機條碼')).toHaveValue('/YJ5.178')
  await field(page, '訂購人資料', '姓名').fill('林小君')
  await pickHousehold(page, /A 棟 8 樓之 1/, /雙十路/)
  await pick(page, '發票類型', '公司統一編號')
  await field(page, '發票類型', '統一編號').fill('12345675')
  await step(page).getByRole('textbox', { name: '備註' }).fill('領口有污漬')
  await chooseCard(page, '使用其他信用卡')
  // The card is chosen first and the method changed afterwards. On return Google Pay is selected,
  // and going back to the card shows that the choice of another card was kept as well.
  await payWith(page, 'Google Pay')
  await page.goBack()
  await arriveAt(page, '期望服務日期')
  await next(page)
  await arriveAt(page, '訂購人資料')

  await expect(section(page, '服務位置').getByRole('combobox')).toHaveText('220 雙十路二段 15 號 (A 棟 8 樓之 1)')
  // The two shirts cost 240 and the pick-up fee of 60 has a line of its own.
  await expect(section(page, '項目明細')).toContainText(/襯衫 x 2\s*\$ 240\s*電聯收件服務費 x 1\s*\$ 60/)
  await expect(field(page, '訂購人資料', '姓名')).toHaveValue('林小君')
  await expect(field(page, '發票類型', '統一編號')).toHaveValue('12345675')
  await expect(step(page).getByRole('textbox', { name: '備註' })).toHaveValue('領口有污漬')
  await expect(step(page).getByRole('radio', { name: 'Google Pay' })).toBeChecked()
  await expect(orderButton(page)).toBeEnabled()
  await payWith(page, '信用卡')
  await expect(button(page, '其他')).toBeVisible()
})

test('a double tap chooses the payment method that it is on, although the list moves', async ({ page }) => {
  await startCheckout(page, 'checkOutCleaning')
  await doubleTap(step(page).getByText('現金', { exact: true }))
  // The first tap moves the list, so the second could land on another method. The pause gives such
  // a wrong choice time to show, where an immediate check would pass too early.
  await page.waitForTimeout(500)
  await expect(step(page).getByRole('radio', { name: '現金' })).toBeChecked()
})

test('laundry is collected from the street that a resident chooses', async ({ page }) => {
  await startCheckout(page, 'checkOutLaundry', 'zhihao')
  const home = section(page, '服務位置').getByRole('combobox')
  // This resident has no preselected home, so the form asks for one. The street is part of the
  // choice, because the community has entrances on two.
  await expect(home).toHaveText('選擇社區')
  await pickHousehold(page, /晴川苑/, /雙十路/)
  await expect(home).toHaveText('220 雙十路二段 15 號 (B 棟 12 樓之 3)')
})

test("the total follows the household's contact fee, and the details sheet agrees", async ({ page }) => {
  await startCheckout(page, 'checkOutParcels')
  await pickHousehold(page, /B 棟 12 樓之 3/, /文化路/)
  await expect(total(page)).toContainText('$260')
  // Refusing to leave the parcel at the community adds 50, so 260 becomes 310.
  await page.getByRole('checkbox', { name: '我不想要寄放包裹' }).check()
  await expect(total(page)).toContainText('$310')
  await pickHousehold(page, /青禾居/)
  await expect(section(page, '服務位置')).toContainText('請親自將包裹交給快遞')
  // This household hands the parcel to the courier in person, so the 50 is dropped. The next one
  // brings it back without another tick, which shows that the refusal is remembered.
  await expect(total(page)).toContainText('$260')
  await pickHousehold(page, /A 棟 8 樓之 1/, /文化路/)
  await total(page).click()
  // The sheet has to arrive at the same sum: 310 - 0 = 310.
  await expect(dialog(page, '付款詳情')).toContainText(/小計 :\s*\$310.*優惠折抵 :\s*- \$0.*訂單總額\s*\$310/)
})

test('without the households nothing can be ordered, until a retry has loaded them', async ({ page }) => {
  // Fails one request and lets later ones through, so the retry in the alert can succeed.
  await page.route('**/Consumer/GetCommunityInfo', (route) => route.abort(), { times: 1 })
  await startStep(page, 'serviceCheckout', 'checkOutParcels', 'yijun')
  await expect(step(page).getByRole('alert')).toBeVisible()
  await expect(orderButton(page)).toBeDisabled()
  await step(page).getByRole('alert').getByRole('button').click()
  await expect(orderButton(page)).toBeEnabled()
  await expect(total(page)).toContainText('$260')
})

test('nothing can be ordered before the pick-up fee is known', async ({ page }) => {
  await page.route('**/ContactPickupFee', (route) => route.abort(), { times: 1 })
  await startStep(page, 'serviceCheckout', 'checkOutLaundry', 'yijun')
  await expect(step(page).getByRole('alert')).toBeVisible()
  // Choosing a household must not unlock the order while its fee is unknown, nor may the form
  // mention a meeting at the door yet.
  await pickHousehold(page, /A 棟 8 樓之 1/, /文化路/)
  await expect(orderButton(page)).toBeDisabled()
  await expect(section(page, '服務位置')).not.toContainText('門口碰面')
  await step(page).getByRole('alert').getByRole('button').click()
  await expect(orderButton(page)).toBeEnabled()
  await expect(total(page)).toContainText('$300')
})

test("a member's number leads a visitor to the sign-in, and the typed address joins the address book", async ({
  page,
}) => {
  await startCheckout(page, 'checkOutCleaning', 'visitor')
  // Typed while still a visitor, so these details have to outlast the change to a member.
  await field(page, '服務位置', '姓名').fill('許媽媽')
  await field(page, '服務位置', '電話').fill('0222550011')
  await pickPlace(page, '臺北市', '大安區')
  await field(page, '服務位置', '詳細地址').fill('和平東路一段 5 號')
  await button(page, '點此前往驗證').click()
  await fill(page, '手機號碼', '0933667788')
  await button(page, '確定').click()
  // The number belongs to a member, so the verification ends in an offer to sign in, not in a
  // code.
  await answer(page, '立即前往')

  await expect(page.locator('#memberlogin-screen')).toBeVisible()
  await enterPhone(page, '0933667788')
  await page.getByLabel('密碼', { exact: true }).fill(welcome.password)
  await page.waitForTimeout(1000) // the form ignores a second tap for a moment
  await button(page, '登入').click()
  await button(page, '取消').click() // the member's households stay on the other phone

  // The leading 0 gives way to the country code, 0933667788 becoming (+886) 933667788. The sign-in
  // and the reload of the order take time, hence the longer limit.
  await expect(section(page, '訂購人資料')).toContainText('(+886) 933667788', { timeout: 15_000 })
  await expect(field(page, '訂購人資料', '姓名')).toHaveValue('許家豪')
  await expect(field(page, '發票類型', 'E-mail')).toHaveValue('jiahao.hsu@example.com')
  await expect(section(page, '項目明細')).toContainText('x 2')
  await button(page, '選擇常用地址').click()
  // The address typed as a visitor is now an entry of the member's address book, and is the one
  // selected.
  await expect(page.getByRole('radio', { name: /許媽媽.*106 臺北市大安區和平東路/ })).toBeChecked()
})

test('a guest comes back from the verification with a verified number', async ({ page }) => {
  await startCheckout(page, 'checkOutCleaning', 'visitor')
  await field(page, '訂購人資料', '姓名').fill('周以安')
  // Tried before the verification on purpose, to see the order held back by the unverified number.
  await orderButton(page).click()
  await expect(section(page, '訂購人資料')).toContainText('會員電話未驗證')
  await button(page, '點此前往驗證').click()
  await fill(page, '手機號碼', '0987654321')
  await button(page, '確定').click()
  // The code is sent some time after the tap. Reading the list at once could find it empty, so the
  // test waits for an entry and then takes the latest.
  await expect.poll(() => sentCodes(page)).not.toEqual([])
  await fill(page, '驗證碼', (await sentCodes(page)).at(-1) ?? '')
  await page.waitForTimeout(1000)
  await button(page, '驗證手機號碼').click()
  await expect(section(page, '訂購人資料')).toContainText(/0987654321\s*已驗證/)
  await expect(field(page, '訂購人資料', '姓名')).toHaveValue('周以安')

  await page.getByRole('checkbox', { name: '同訂購人資料' }).check()
  await pickPlace(page, '臺南市', '中西區')
  await field(page, '服務位置', '詳細地址').fill('府前路一段 58 號')
  await orderButton(page).click()
  // The form is left for the community setup, so the buyer's section has to disappear.
  await answer(page, '設定社區')
  await expect(section(page, '訂購人資料')).toBeHidden()
})

test('an empty address book asks for an address, which then fills the form', async ({ page }) => {
  await startCheckout(page, 'checkOutCleaning', 'zhihao')
  // Set once the form has loaded, so that it hits the address book and not the checkout itself.
  await setFault(page, 'core', 'error')
  await button(page, '選擇常用地址').click()
  const book = dialog(page, '常用地址').first()
  await expect(book.getByRole('alert')).toBeVisible()
  await setFault(page, 'core')
  await book.getByRole('alert').getByRole('button').click()

  // Told apart from the address book beneath it by its postcode box. It opens by itself when the
  // retry finds no entries.
  const editor = page.getByRole('dialog').filter({ has: page.getByRole('textbox', { name: '郵遞區號' }) })
  await editor.getByRole('textbox', { name: '姓名' }).fill('張爸爸')
  await editor.getByRole('textbox', { name: '電話' }).fill('0911222333')
  // The editor has two choices: the first is the city and the last the district, which depends on
  // the city and so comes second.
  await editor.getByRole('combobox').first().click()
  await button(page, '臺北市').click()
  await editor.getByRole('combobox').last().click()
  await button(page, '信義區').click()
  await editor.getByRole('textbox', { name: '地址' }).fill('松仁路 7 號')
  await editor.getByRole('button', { name: '確定' }).click()
  // The new entry is selected at once, but the form is filled only after the book is confirmed
  // too.
  await expect(page.getByRole('radio', { name: /張爸爸/ })).toBeChecked()
  await expect(editor).toBeHidden()
  await book.getByRole('button', { name: '確定' }).click()
  await expect(section(page, '服務位置').getByRole('combobox')).toHaveText('110 臺北市 信義區')
  await expect(field(page, '服務位置', '電話')).toHaveValue('0911222333')
})

test('whoever has no saved address and adds none is back on the checkout after one step', async ({ page }) => {
  await startCheckout(page, 'checkOutCleaning', 'zhihao')
  await button(page, '選擇常用地址').click()
  await expect(page.getByRole('textbox', { name: '郵遞區號' })).toBeVisible()
  // A single step back has to close the editor and the empty book under it, or the customer would
  // face a list without entries.
  await page.goBack()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(step(page).getByRole('heading', { name: '服務位置' })).toBeVisible()
})

test('an address that another phone deletes is replaced by no other one', async ({ page }) => {
  // Changes the address book through the app's own endpoints, past the open dialog, and then makes
  // the pages load again. The function runs in the browser and can't see the test's variables, so
  // the change is handed over as an argument.
  const changeBook = (change: 'add' | 'delete') =>
    inApp(
      page,
      async (change) => {
        const { accountEditRegisterAddress, accountGetUserAddress, accountRegisterAddress } =
          await import('@/backend/endpoints/account')
        const { reloadPages } = await import('@/shell/page/useLoad')
        const entries = (await accountGetUserAddress()).Data ?? []
        const place = { PostNumber: '110', City: '臺北市', Area: '信義區', Address: '松仁路 7 號' }
        const entry = entries.find(({ Name }) => Name === '林媽媽')
        if (change === 'add')
          await accountRegisterAddress({ Name: '林媽媽', Phone: '0911222333', ...place, IsDefault: 0 })
        else if (entry) await accountEditRegisterAddress({ ...entry, IsDefault: -1 })
        reloadPages()
      },
      change,
    )
  await startCheckout(page, 'checkOutCleaning')
  await changeBook('add')
  await button(page, '選擇常用地址').click()
  const book = dialog(page, '常用地址').first()
  await book.getByRole('radio', { name: /林媽媽/ }).check()
  // Deleted while the book is open and the entry is ticked. The book has to say so and wait for a
  // new choice, as confirming another address unasked would send the service to the wrong place.
  await changeBook('delete')
  await expect(book.getByRole('status')).toHaveText('您選擇的地址已經刪除，請重新選擇。')
  await expect(book.getByRole('button', { name: '確定' })).toBeDisabled()
  await book.getByRole('radio').first().check()
  await expect(book.getByRole('status')).toHaveCount(0)
  await expect(book.getByRole('button', { name: '確定' })).toBeEnabled()
})

test('a required photo is asked for, and one over 8 MB is refused', async ({ page }) => {
  await startCheckout(page, 'checkOutLamp')
  await orderButton(page).click()
  await expect(button(page, '新增照片')).toHaveAttribute('aria-invalid', 'true')
  // A screenshot serves as a real image, so that it can be displayed after the upload.
  const photo = await page.screenshot({ type: 'jpeg' })
  // The first file has 8 × 1,048,576 + 1 = 8,388,609 bytes, one more than allowed. Both have the
  // same name and type, and the accepted one comes last so that it remains in the form.
  for (const buffer of [Buffer.alloc(8 * 1_048_576 + 1), photo]) {
    await button(page, '新增照片').click()
    // The wait has to begin before the tap that opens the file chooser.
    const chooser = page.waitForEvent('filechooser')
    await answer(page, '選擇照片')
    await (await chooser).setFiles({ name: 'lamp.jpg', mimeType: 'image/jpeg', buffer })
    if (buffer !== photo) await expect(page.getByText('上傳照片單張最多可為8MB')).toBeVisible()
  }
  await expect(page.getByRole('img', { name: '照片1' })).toBeVisible()
  // One upload for two files: the large one is refused before it is sent.
  expect(await calls(page, '/Order/UpdateOrderImgWarterMark')).toHaveLength(1)
})

test("an offline entry shows the total and the link's referrer, and can order once it is online", async ({
  page,
  context,
}) => {
  await startCheckout(page, 'checkOutReferred', 'zhihao')
  // The order is prepared online first. The form is then opened again without a network, so the
  // total can come only from what the app already holds.
  await context.setOffline(true)
  await inApp(page, async () => (await import('@/shell/router/screens')).serviceScreenOpen('serviceCheckout'))
  await expect(step(page).getByRole('alert')).toContainText('網路狀態異常')
  await expect(total(page)).toContainText('$3,360')
  await expect(orderButton(page)).toBeDisabled()

  await context.setOffline(false)
  // The form recovers by itself when the network returns, without a tap on the retry.
  await expect(orderButton(page)).toBeEnabled()
  await expect(field(page, '推薦人', '推薦人')).toHaveValue('許家豪')
  // A referrer that came with the link is fixed, and it also sets the answer to how the customer
  // heard of the service.
  await expect(field(page, '推薦人', '推薦人')).toBeDisabled()
  await expect(section(page, '如何得知本服務').getByRole('combobox')).toHaveText('親友推薦')
})
