/*
 * Covers the transaction PIN: setting, entering, changing and resetting it, and asking for it
 * before a payment or on behalf of the storefront. Most journeys start at a button that requests
 * the PIN and end at the result it prints, such as verified or cancelled; others start in the
 * settings. The steps for the pad and the phone check come from the shared helpers. The last tests
 * open another page during the entry, which must end it and put aside whatever asked for it.
 */
import { expect, type Page } from '@playwright/test'
import { calls, inApp, loseResponse, startAs, tab } from '../app.ts'
import { press } from '../member/steps.ts'
import { test } from '../test.ts'
import { tapOverlapping } from '../ui/touch.ts'
import { answer, enterPin, passPhoneCheck, row, sees, setNewPin, title } from './steps.ts'

/**
 * Six taps, one for each digit of a full entry.
 */
async function erase(page: Page) {
  for (let digit = 0; digit < 6; digit++) await press(page, '刪除')
}

test('a member without a PIN sets one before paying, and enters it once more', async ({ page }) => {
  await startAs(page, 'zhihao', '/#/guideline/Account')
  await press(page, '付款前驗證')
  await press(page, '前往設定')
  await page.setViewportSize({ width: 360, height: 540 })
  // On this low screen the whole key has to be visible, not just its edge, or a member could not
  // correct a digit.
  await expect(page.getByRole('button', { name: '刪除', exact: true })).toBeInViewport({ ratio: 1 })
  await enterPin(page, '設定交易 PIN 碼', '123456')
  await expect(page.getByText('請符合 PIN 碼規則重新輸入一次')).toBeVisible()
  await erase(page)
  await setNewPin(page, '739105')
  // Setting the PIN does not count as entering it, so the payment still asks.
  await enterPin(page, '請輸入交易 PIN 碼', '739105')
  await expect(page.getByText('結果：verified')).toBeVisible()
})

test('a PIN typed with two thumbs counts every digit, in its order', async ({ page }) => {
  await startAs(page, 'yijun', '/#/guideline/Account')
  await press(page, '付款前驗證')
  const pad = page.getByRole('dialog', { name: '請輸入交易 PIN 碼' })
  // Together with the 1 tapped afterwards, these digits make the PIN of this person. One lost or
  // swapped digit would keep the result from being verified.
  const keys = ['2', '8', '5', '0', '9'].map((digit) => pad.getByRole('button', { name: digit, exact: true }))
  await expect(pad).toBeVisible()
  await tapOverlapping(keys)
  // The sixth digit completes the entry without a confirming tap, so the count is checked while
  // one is missing.
  await expect(pad.getByRole('status')).toHaveText('已輸入 5 碼，共 6 碼')
  await pad.getByRole('button', { name: '1', exact: true }).tap()
  await expect(page.getByText('結果：verified')).toBeVisible()
})

test('a member who has forgotten the PIN resets it by SMS code', async ({ page }) => {
  await startAs(page, 'yijun', '/#/guideline/Account')
  await press(page, '付款前驗證')
  await enterPin(page, '請輸入交易 PIN 碼', '000000')
  await expect(page.getByText('PIN 碼錯誤，還有 4 次機會')).toBeVisible()
  await page.goBack() // the back key does not close the pad
  await press(page, '忘記 PIN 碼？')
  await passPhoneCheck(page, '0912345678')
  await setNewPin(page, '739105')
  await enterPin(page, '請輸入交易 PIN 碼', '739105')
  await expect(page.getByText('結果：verified')).toBeVisible()
})

test('a first PIN in the settings needs the phone check, and the same row then changes it', async ({ page }) => {
  await startAs(page, 'zhihao', '/#/setting/accountManage')
  await press(page, '交易 PIN 碼')
  await expect(page.getByText('尚未設定')).toBeVisible()
  await row(page, '設定／變更交易 PIN 碼').click()
  await passPhoneCheck(page, '0912345679')
  await setNewPin(page, '739105')
  await expect(page.getByText('已設定')).toBeVisible()
  // Now that a PIN exists, the same row asks for it instead of the phone check.
  await row(page, '設定／變更交易 PIN 碼').click()
  await enterPin(page, '請輸入交易 PIN 碼', '739105')
  await setNewPin(page, '480261')
})

test('a Google member is led to a phone account before the phone check', async ({ page }) => {
  await startAs(page, 'xinyu', '/#/setting/transactionPIN')
  await row(page, '設定／變更交易 PIN 碼').click()
  await sees(page, '需以手機號碼驗證')
  await answer(page, '升級綁定手機會員')
  await expect(page.getByRole('textbox', { name: '手機號碼' })).toBeVisible()
})

test('five wrong PINs lock it, and the phone check leads to a new one', async ({ page }) => {
  await startAs(page, 'yijun', '/#/setting/transactionPIN')
  await row(page, '設定／變更交易 PIN 碼').click()
  // Each wrong entry takes one chance: 4, 3, 2 and 1 are left after the first four, and the fifth
  // locks the PIN.
  for (const left of [4, 3, 2, 1]) {
    await enterPin(page, '請輸入交易 PIN 碼', '000000')
    await expect(page.getByText(`PIN 碼錯誤，還有 ${left} 次機會`)).toBeVisible()
    await erase(page)
  }
  await enterPin(page, '請輸入交易 PIN 碼', '000000')
  await expect(page.getByText('已失效，請重新設定')).toBeVisible()
  await press(page, '前往忘記 PIN 碼')
  await passPhoneCheck(page, '0912345678')
  await setNewPin(page, '739105')
  await row(page, '設定／變更交易 PIN 碼').click()
  await enterPin(page, '請輸入交易 PIN 碼', '739105')
  // The pad for a new PIN opens only if the one set after the lock has been accepted.
  await expect(title(page, '設定交易 PIN 碼')).toBeVisible()
})

test('a PIN that may have been saved is settled by the next entry, and the app never tries it out', async ({
  page,
}) => {
  await startAs(page, 'yijun', '/#/setting/transactionPIN')
  // The pattern ends with the address, so requests to the Verification path below it still get
  // through. The saving itself does not reach the sandbox, and an answer that is no JSON leaves
  // its outcome open.
  await page.route('**/v3/Account/TransactionPin', (route) => route.fulfill({ status: 502, body: '<html>' }))
  for (const entry of [1, 2]) {
    await row(page, '設定／變更交易 PIN 碼').click()
    // The old PIN is still right in the second round, because the new one was not stored.
    await enterPin(page, '請輸入交易 PIN 碼', '285091')
    await enterPin(page, '設定交易 PIN 碼', '739105')
    await enterPin(page, '再次輸入交易 PIN 碼', '739105')
    await sees(page, '新的 PIN 碼可能已經生效')
    await answer(page, '確定')
    // One verification for each round, namely the member's own entry. A further one would mean
    // that the app had tried the new PIN by itself.
    expect(await calls(page, '/v3/Account/TransactionPin/Verification')).toHaveLength(entry)
  }
})

test('a PIN that was reset on another phone counts at once, and without a network nobody is asked for a new one', async ({
  page,
}) => {
  await startAs(page, 'yijun', '/#/guideline/Account')
  await page.route('**/Account/PersonalInfo', async (route) => {
    const response = await route.fetch()
    const { Data, ...envelope } = (await response.json()) as { Data: object }
    // Only the status is replaced and the rest of the person stays as it was. The app shows this
    // status as a PIN that no longer holds.
    await route.fulfill({ response, json: { ...envelope, Data: { ...Data, TransactionPinStatus: 3 } } })
  })
  await press(page, '付款前驗證')
  await sees(page, '交易 PIN 碼已失效')
  await answer(page, '取消')
  // The real status has to be back before the network goes, so that the changed answer cannot
  // explain what follows.
  await page.unrouteAll()
  await page.context().setOffline(true)
  await press(page, '付款前驗證')
  await sees(page, '網路狀態異常')
  await expect(page.getByText('結果：cancelled')).toBeVisible()
  await page.context().setOffline(false)
  await press(page, '付款前驗證')
  // The sandbox itself has kept the PIN throughout, so the usual one is accepted once the network
  // is back.
  await enterPin(page, '請輸入交易 PIN 碼', '285091')
  await sees(page, '結果：verified')
})

test('a first PIN counts as saved although the response is lost', async ({ page }) => {
  await startAs(page, 'zhihao', '/#/guideline/Account')
  await press(page, '付款前驗證')
  await press(page, '前往設定')
  await loseResponse(page, '/TransactionPin')
  await setNewPin(page, '739105')
  await enterPin(page, '請輸入交易 PIN 碼', '739105')
  await sees(page, '結果：verified')
})

test("the storefront gets the result of the member's PIN, and none for another member", async ({ page }) => {
  await startAs(page, 'yijun')
  await tab(page, '到府服務').click()
  const site = page.frameLocator('dialog[open] iframe')
  await expect(site.getByText('林怡君，您好')).toBeVisible()
  // The refusal reaches the site without any PIN being entered.
  await site.getByRole('button', { name: '以別的會員編號驗證' }).click()
  await expect(site.getByText('驗證結果：identity_mismatch')).toBeVisible()

  await site.getByRole('button', { name: '驗證交易 PIN 碼' }).click()
  // The pad belongs to the app and not to the site, so it is looked up on the page rather than in
  // the frame.
  await press(page, '取消')
  await expect(site.getByText('驗證結果：cancel')).toBeVisible()

  await site.getByRole('button', { name: '驗證交易 PIN 碼' }).click()
  await enterPin(page, '請輸入交易 PIN 碼', '285091')
  await expect(site.getByText('驗證結果：success')).toBeVisible()
})

/** Opens a page as a tapped push does. */
const openByPush = (page: Page, address: string) =>
  inApp(
    page,
    async (address) => {
      // The open screens are closed first, and this is awaited before the main view moves to the
      // new address.
      await (await import('@/shell/router/screens')).closeScreens()
      ;(await import('@/shell/router/views')).routerOf('main').navigate(address)
    },
    address,
  )

test('a PIN is not taken for a page that a push has covered, even with a page of the same name', async ({ page }) => {
  await startAs(page, 'yijun', '/#/guideline/Tool/18030501')
  await expect(page.getByText('未繳費').first()).toBeVisible()
  // Not awaited here, because the promise settles only when the entry ends. Waiting for it would
  // keep the test from opening the page that ends it.
  const outcome = inApp(page, async () => (await import('@/settings/pin/pinGate')).requirePin())
  await expect(title(page, '請輸入交易 PIN 碼')).toBeVisible()
  // Only the number at the end differs from the page that asked, so comparing the page names would
  // miss the change.
  await openByPush(page, '/guideline/Tool/21090302')
  await expect(title(page, '請輸入交易 PIN 碼')).toBeHidden()
  expect(await outcome).toBe('cancelled')
})

test('a push during the PIN entry shows its page, not the storefront', async ({ page }) => {
  await startAs(page, 'yijun')
  await tab(page, '到府服務').click()
  const site = page.frameLocator('dialog[open] iframe')
  await expect(site.getByText('林怡君，您好')).toBeVisible()
  await site.getByRole('button', { name: '驗證交易 PIN 碼' }).click()
  await expect(title(page, '請輸入交易 PIN 碼')).toBeVisible()
  await openByPush(page, '/guideline/Account')
  await expect(page.locator('iframe')).toBeHidden()
  // The tap shows that the page is usable, with neither the pad nor the storefront over it.
  await press(page, '新增地址')
})

test('a push to a page of the same name also puts the site aside that asked for the PIN', async ({ page }) => {
  await startAs(page, 'yijun', '/#/billDetail/1001')
  await expect(page.getByText('應繳金額')).toBeVisible()
  // The button lies hidden behind the bill, where an ordinary click would wait for it in vain. The
  // event is therefore sent to it directly.
  await page.getByRole('button', { name: '到府服務', includeHidden: true }).first().dispatchEvent('click')
  await page.frameLocator('dialog[open] iframe').getByRole('button', { name: '驗證交易 PIN 碼' }).click()
  await expect(title(page, '請輸入交易 PIN 碼')).toBeVisible()
  await openByPush(page, '/billDetail/1004')
  // The first bill shows an amount due and this one an amount paid, which tells the two pages
  // apart.
  await expect(page.getByText('已繳金額')).toBeVisible()
  await expect(page.locator('iframe')).toBeHidden()
})
