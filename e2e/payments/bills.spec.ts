/*
 * Takes bills from the list through barcodes, ATM details, card, wallet and the bank's app, mostly
 * while something changes on the way: another person pays, the host answers late or differently, a
 * push arrives or the app ends. Routes and held requests alter or delay what the host says, and
 * act settles bills from outside. Two rules run through the payment tests: no money moves on
 * outdated figures without a question, and a transfer that may have gone through is not repeated
 * without one. The bill 1001 of $3000 serves most of them, with $10 added for a transfer.
 */
import { expect, type Page } from '@playwright/test'
import { act, button, calls, currentPage, goBack, inApp, returnToApp, settled, startAs, tab } from '../app.ts'
import { press } from '../member/steps.ts'
import { test } from '../test.ts'
import { heading, holdRequests, openAddress, payBy, scanBarcodes } from './steps.ts'

// Without the clipboard permissions the test that copies the account could not read it back.
test.use({
  viewport: { width: 360, height: 780 },
  deviceScaleFactor: 2,
  permissions: ['clipboard-read', 'clipboard-write'],
})

/**
 * The pads for choosing, repeating and entering a PIN have the same digits. Matching the exact
 * heading makes the clicks wait for the right pad instead of landing on the one before.
 */
async function enterPin(page: Page, step: string, pin: string) {
  const pad = page.locator('dialog[open]', { has: page.getByRole('heading', { name: step, exact: true }) })
  for (const digit of pin) await pad.getByRole('button', { name: digit, exact: true }).click()
}

/**
 * Hands the push straight to the app, with no banner to tap. It concerns bill 1004, which is
 * another bill than the one being paid and shows a paid amount, so the tests can tell its page
 * apart.
 */
const tapPushOfPaidBill = (page: Page) =>
  inApp(page, async () => {
    const additionalData = { FeatureName: 'Bill', Id: '1004', foreground: false }
    ;(await import('@/navigation/push/receipt')).pushInfo({ message: '', additionalData })
  })

/** Opens the bill list from the wallet of a member whose communities have no bills online. The host answers later. */
async function openUndecidedList(page: Page) {
  await startAs(page, 'zhiming', '/#/walletIndex/')
  // Requests are held before the list is opened, and the count of 1 shows that the question is
  // under way. The caller then picks the moment of the answer with release.
  const communities = await holdRequests(page, '**/Bill/Community')
  await press(page, '社區管理費')
  await expect.poll(communities.count).toBe(1)
  return communities
}

test('whoever leaves the list before the bill host has answered is neither held up nor called back', async ({
  page,
}) => {
  const communities = await openUndecidedList(page)
  await goBack(page)
  await expect(heading(page, '錢包')).toBeVisible()
  communities.release()
  // Gives the late answer time to do harm: the wallet heading is checked before and after, so
  // being pulled back to the list would show.
  await page.waitForTimeout(500)
  await expect(heading(page, '錢包')).toBeVisible()
})

test('without bills online, the article also replaces a list that was covered when the answer came', async ({
  page,
}) => {
  const communities = await openUndecidedList(page)
  await settled(page)
  await openAddress(page, '/setting/')
  // The answer arrives while the settings cover the list. The first step back must show the
  // article in the list's place, and the second the wallet, with no list left in between.
  communities.release()
  await page.waitForTimeout(500)
  await goBack(page)
  await expect(page.getByText('管理費，用手機就能繳')).toBeVisible()
  await goBack(page)
  await expect(heading(page, '錢包')).toBeVisible()
})

test('a marked bill is pending in the list and leaves the badge', async ({ page }) => {
  await startAs(page, 'yijun')
  await tab(page, '錢包').click()
  await press(page, '社區管理費')
  await expect(page.getByRole('tab', { name: /當期/ })).toContainText('3')
  const row = page.getByRole('tabpanel').locator('.list-row').first()
  await row.click()
  await page.getByRole('checkbox', { name: '標註已繳費' }).click()
  await press(page, '確定')
  await expect(page.getByText('待銷帳金額')).toBeVisible()
  await expect(page.getByRole('checkbox', { name: '標註已繳費' })).toBeChecked()
  await page.goBack()
  await expect(row).toContainText('待銷帳')
  // Three bills were due and one is now marked, so the badge drops to 2 although the bill stays in
  // the list as pending.
  await expect(page.getByRole('tab', { name: /當期/ })).toContainText('2')
  const toolBadges = await inApp(page, async () => {
    const { communityMainServiceCommunitiesServiceBadge } = await import('@/backend/endpoints/communities')
    return (await communityMainServiceCommunitiesServiceBadge(2)).Data?.Communities
  })
  // The host's own count must agree with the tab: 2 for the first community and 0 for the second.
  expect(toolBadges).toMatchObject([{ BadgeTotal: 2 }, { BadgeTotal: 0 }])
})

test('a list that is refused offers a retry in its own tab', async ({ page }) => {
  // Only the first request for this tab is refused, so the retry gets a real answer. The other tab
  // keeps its count of 3, so one failure doesn't spoil both.
  await page.route('**/Bill/Expired*', (route) => route.fulfill({ json: { Status: 0 } }), { times: 1 })
  await startAs(page, 'yijun', '/#/billList/?tab=2')
  await expect(page.getByRole('tab', { name: /當期/ })).toContainText('3')
  await press(page, '再試一次')
  await expect(page.getByText('門禁磁扣工本費')).toBeVisible()
})

test('without bills online the list does not open, and the app stays usable', async ({ page }) => {
  await startAs(page, 'zhiming', '/#/walletIndex/')
  await press(page, '社區管理費')
  await expect(page.getByText('管理費，用手機就能繳')).toBeVisible()
  // A transition that never ended would leave its class behind. The tab tapped further down shows
  // that the app still reacts.
  await expect(page.locator('.router-transition')).toHaveCount(0)
  await press(page, '返回')
  await expect(heading(page, '錢包')).toBeVisible()
  await tab(page, '首頁').click()
  await expect(heading(page, '錢包')).toBeHidden()
})

test("a card payment on the bank's page settles the bill", async ({ page }) => {
  await startAs(page, 'yijun', '/#/billDetail/1001')
  await payBy(page, '信用卡繳費')
  await enterPin(page, '請輸入交易 PIN 碼', '285091')
  // The wait for the new window starts before the press that opens it and is awaited after it,
  // otherwise the event could be missed.
  const opened = page.context().waitForEvent('page')
  await press(page, '繼續前往')
  const bank = await opened
  await expect(bank.getByText('$3,000')).toBeVisible()
  await press(bank, '確認付款')
  await expect(bank.getByText('付款成功')).toBeVisible()
  await bank.close()
  const receipt = page.getByText('R100112031')
  await expect(receipt).toBeVisible()
  await press(page, '確定')
  await receipt.click({ trial: true, timeout: 3000 }) // no spinner covers what is known already
  await expect(heading(page, '繳費明細')).toBeVisible()
  await expect(page.getByRole('button', { name: '前往繳費' })).toHaveCount(0)
})

test('a member without a PIN sets one and enters it again before the card page is requested', async ({ page }) => {
  await startAs(page, 'zhihao', '/#/billDetail/1002')
  await payBy(page, '信用卡繳費')
  await press(page, '前往設定')
  await enterPin(page, '設定交易 PIN 碼', '739105')
  await enterPin(page, '再次輸入交易 PIN 碼', '739105')
  // Choosing and repeating the PIN only sets it. The payment still asks for it once more, so
  // setting one doesn't approve the payment as well.
  await press(page, '確定')
  await enterPin(page, '請輸入交易 PIN 碼', '739105')
  await expect(page.getByText('即將開啟外部付款頁面')).toBeVisible()
  await expect(page.getByText('手續費：$18')).toBeVisible()
  // The notice about the outside page and its fee is shown before anything is requested, so the
  // member can still turn back without a trace at the host.
  expect(await calls(page, '/Resident/Bill/1002/Payment')).toEqual([])
})

// The two kinds of bill have their own pages, so both are tested. The amounts contain the fee of
// this way of paying: 1001 owes 3000 and its barcode ends in 3015, while a transfer of the same
// bill comes to 3010.
for (const { address, bank, account, amount } of [
  { address: '/billDetail/1001', bank: '807', account: '98765100101203', amount: '3015' },
  { address: '/billKGIDetail/2001', bank: '809', account: '81230200100801', amount: '1965' },
])
  test(`${address}: the barcodes can be scanned, and the ATM details copied`, async ({ page }) => {
    await startAs(page, 'yijun', `/#${address}`)
    await payBy(page, '超商繳費')
    // The second barcode carries the account and the third the amount, each at its end; the first
    // is only scanned.
    const [, second, third] = await scanBarcodes(page, 3)
    expect([second?.endsWith(account), third?.endsWith(amount)]).toEqual([true, true])
    await page.goBack()
    await payBy(page, 'ATM繳費')
    await expect(currentPage(page).getByText(new RegExp(`^${bank} \\(`))).toBeVisible()
    await press(page, '複製 繳款帳號')
    await expect(page.getByText('已複製至剪貼簿')).toBeVisible()
    expect(await page.evaluate(() => navigator.clipboard.readText())).toBe(account)
  })

test('a payment page below those of another bill keeps its own account', async ({ page }) => {
  await startAs(page, 'yijun', '/#/billDetail/1001')
  await payBy(page, 'ATM繳費')
  await expect(page.getByText('98765100101203')).toBeVisible()
  await openAddress(page, '/billKGIDetail/2001')
  await payBy(page, 'ATM繳費')
  await expect(page.getByText('81230200100801')).toBeVisible()
  await goBack(page)
  // Going back once uncovers the second bill, whose remark must be there exactly once. The next
  // step uncovers the first bill's ATM page, which must still show its own account and not the one
  // loaded last.
  await expect(page.getByText('A 棟自本期起改由銀行代收管理費。')).toHaveCount(1)
  await goBack(page)
  await expect(currentPage(page).getByText('98765100101203')).toBeVisible()
  await expect(page.getByText('81230200100801')).toHaveCount(0)
  await openAddress(page, '/billKGIDetail/2001')
  await payBy(page, 'ATM繳費')
  // The first bill is paid while its ATM page lies two pages down. Going back twice would normally
  // end on that page, but it has to be skipped in favour of the bill's receipt.
  await act(page, 'settleBill', { bill: '1001', way: 'card' })
  await goBack(page)
  await goBack(page)
  await expect(currentPage(page).getByText('本期含 B3 車位 112 號的清潔費。')).toBeVisible()
  await expect(heading(page, '繳費明細')).toBeVisible()
})

test('the barcodes of a bill that is known to be paid are not shown again', async ({ page }) => {
  await startAs(page, 'yijun', '/#/billDetail/1001')
  await payBy(page, '超商繳費')
  await expect(heading(page, '超商繳費')).toBeVisible()
  // Puts the same bill a second time above its own barcodes. Once it is paid, the step back must
  // not uncover them, as scanning them would pay again.
  await openAddress(page, '/billDetail/1001')
  await expect(heading(page, '帳單明細')).toBeVisible()
  await act(page, 'settleBill', { bill: '1001', way: 'store' })
  await expect(heading(page, '繳費明細')).toBeVisible()
  await goBack(page)
  await expect(page.getByText('繳費明細', { exact: true }).first()).toBeVisible()
  await expect(page.getByText('(條碼一)')).toHaveCount(0)
})

for (const { address, bill } of [
  { address: '/billDetail/1001', bill: '1001' },
  { address: '/billKGIDetail/2001', bill: '2001' },
])
  test(`${address}: a bill that a family member pays closes the open transfer page`, async ({ page }) => {
    await startAs(page, 'yijun', `/#${address}`)
    await payBy(page, '全盈+PAY轉帳 繳費')
    await expect(heading(page, '全盈+PAY轉帳繳費')).toBeVisible()
    // The app hears of this payment while the transfer page is open, without going back or
    // reloading, and has to leave the page by itself.
    await act(page, 'settleBill', { bill, way: 'card' })
    await expect(heading(page, '繳費明細')).toBeVisible()
    await expect(page.getByRole('button', { name: '前往繳費' })).toHaveCount(0)
  })

test("a bill's barcodes are left if it was paid while the app was away", async ({ page }) => {
  await startAs(page, 'yijun', '/#/billDetail/1001')
  await payBy(page, '超商繳費')
  await expect(heading(page, '超商繳費')).toBeVisible()
  // Somebody else pays it, and no push comes.
  await page.route('**/Resident/Bill/1001', async (route) => {
    const response = await route.fetch()
    const answer = (await response.json()) as { Data: object }
    await route.fulfill({ response, json: { ...answer, Data: { ...answer.Data, BillDiffAmount: 0 } } })
  })
  await returnToApp(page)
  await expect(heading(page, '繳費明細')).toBeVisible()
})

test('the wallet closes when somebody else pays the bill', async ({ page }) => {
  await startAs(page, 'yijun', '/#/billDetail/1001')
  await payBy(page, '全盈+PAY轉帳 繳費')
  await press(page, '全盈+PAY轉帳')
  await expect(page.getByText('金額 $3010')).toBeVisible()
  await act(page, 'settleBill', { bill: '1001', way: 'card' })
  // The wallet must not stay open for a bill that is settled, because confirming there would pay
  // it twice.
  await expect(page.getByText('金額 $3010')).toHaveCount(0)
  await expect(heading(page, '繳費明細')).toBeVisible()
})

test('an e-wallet transfer starts once, with the amount, the account and the cleaned memo', async ({ page }) => {
  await startAs(page, 'yijun', '/#/billKGIDetail/2002')
  await payBy(page, '全盈+PAY轉帳 繳費')
  // Hides the imported helper of the same name within this test.
  const button = page.getByRole('button', { name: '全盈+PAY轉帳', exact: true })
  await button.click()
  const wallet = page.locator('dialog[open]', { hasText: '轉入帳號' })
  await expect(wallet).toContainText('銀行代碼 809轉入帳號 81230000000801金額 $5000備註 電梯更新基金第2期')
  // The button ignores double taps for a while, so the second tap comes after that time and has to
  // be stopped by the open transfer itself. It is dispatched as an event because the wallet's
  // dialog covers the button and a normal click would not get through.
  await page.waitForTimeout(1100)
  await currentPage(page).locator('.footer-bar button').dispatchEvent('click')
  await press(page, '確認轉帳')
  await expect(page.getByText('銷帳作業處理中')).toBeVisible()
  await press(page, '確定')
  await expect(heading(page, '帳單明細')).toBeVisible()
  expect(await calls(page, '/v3.5/FamilyMart/PlusPay/Token')).toHaveLength(1)
})

test('a transfer without an answer may have paid, and does not read as a sign-in problem', async ({ page }) => {
  await startAs(page, 'yijun', '/#/billDetail/1001')
  await payBy(page, '全盈+PAY轉帳 繳費')
  await press(page, '全盈+PAY轉帳')
  await press(page, '錢包沒有回應')
  // Silence from the wallet is no refusal: the money may be gone. The bill is settled meanwhile,
  // and confirming the notice must lead to the receipt and not to another try.
  await expect(page.getByText('可能已經扣款')).toBeVisible()
  await act(page, 'settleBill', { bill: '1001', way: 'wallet' })
  await press(page, '確定')
  await expect(heading(page, '繳費明細')).toBeVisible()
  await expect(page.getByRole('button', { name: '前往繳費' })).toHaveCount(0)
})

// The first word of outcome ends the transfer and the second confirms the notice after it.
// Confirmed, unanswered and handed over to the bank's app all count as possibly paid.
for (const { way, start, outcome } of [
  { way: '全盈+PAY轉帳 繳費', start: '全盈+PAY轉帳', outcome: ['確認轉帳', '確定'] },
  { way: '全盈+PAY轉帳 繳費', start: '全盈+PAY轉帳', outcome: ['錢包沒有回應', '確定'] },
  { way: '玉山行動銀行App轉帳 繳費', start: '啟動玉山行動銀行App 轉帳', outcome: ['瞭解', '確定'] },
])
  test(`a transfer that the bank may not have booked is not sent twice: ${way}, ${outcome[0]}`, async ({ page }) => {
    await startAs(page, 'yijun', '/#/billDetail/1001')
    await act(page, 'toggleApp', { app: 'com.esunbank' })
    await payBy(page, way)
    await press(page, start)
    for (const answer of outcome) await press(page, answer)
    // After silence the app stays on the transfer page, so the second try can be made right there.
    // The other outcomes lead back to the bill by themselves.
    if (outcome[0] === '錢包沒有回應') {
      await page.waitForTimeout(1100) // the button ignores double taps
      await press(page, start)
      await expect(page.getByText('可能已經付過款')).toBeVisible()
      await press(page, '取消')
      await goBack(page)
    }
    // The record of the attempt must outlast the running app, or a restart would allow a second
    // payment without a question.
    await page.reload() // phones end an app in the background
    for (const next of [way, 'ATM繳費']) {
      await payBy(page, next)
      // For the same way of paying, the question comes when the transfer is started, but for the
      // ATM it comes on choosing it. That is why only the former needs the extra press here and
      // the step back below.
      if (next === way) await press(page, start)
      // Part of the text is enough to match, so this accepts both the certain wording and the one
      // that says the bill may have been paid.
      await expect(page.getByText('已經付過款')).toBeVisible()
      await press(page, '取消')
      if (next === way) await goBack(page)
    }
    await expect(heading(page, '帳單明細')).toBeVisible()
  })

test('after the app has ended during a transfer, it says so and leads to the bill, which asks', async ({ page }) => {
  await startAs(page, 'yijun', '/#/billDetail/1001')
  await payBy(page, '全盈+PAY轉帳 繳費')
  await press(page, '全盈+PAY轉帳')
  await expect(page.getByText('金額 $3010')).toBeVisible()
  // Ends the app with the wallet still open and no outcome known. On the next start it has to
  // mention the payment unasked.
  await page.reload()
  await expect(page.getByText('可能已經扣款')).toBeVisible()
  await press(page, '查看')
  await payBy(page, '全盈+PAY轉帳 繳費')
  await press(page, '全盈+PAY轉帳')
  await expect(page.getByText('可能已經付過款')).toBeVisible()
})

test('whoever pays again on purpose is asked once, and the bill is read again first', async ({ page }) => {
  await startAs(page, 'yijun', '/#/billDetail/1001')
  await payBy(page, '全盈+PAY轉帳 繳費')
  await press(page, '全盈+PAY轉帳')
  await press(page, '確認轉帳')
  await press(page, '確定')
  await expect(currentPage(page)).toContainText('待銷帳金額')
  await payBy(page, '全盈+PAY轉帳 繳費')
  await expect(heading(page, '全盈+PAY轉帳繳費')).toBeVisible()

  const reload = page.waitForResponse('**/Resident/Bill/1001')
  // Refuses the one reload that the settled bill causes, so the page goes on showing the old
  // state. Awaiting that response makes sure the refusal is used up here and not by the next
  // reading.
  await page.route('**/Resident/Bill/1001', (route) => route.fulfill({ json: { Status: 0 } }), { times: 1 })
  await act(page, 'settleBill', { bill: '1001', way: 'card' })
  await reload
  await press(page, '全盈+PAY轉帳')
  // Agreeing to pay again isn't the last word. The bill is read once more, this time successfully,
  // and turns out to be paid, so the wallet stays closed.
  await press(page, '再付一次')
  await expect(heading(page, '繳費明細')).toBeVisible()
  await expect(page.getByText('轉入帳號')).toHaveCount(0)
})

test('a wallet without a bank account opens instead of the transfer, and closing it leads back, without a doubt', async ({
  page,
}) => {
  await startAs(page, 'yijun', '/#/billDetail/1001')
  await payBy(page, '全盈+PAY轉帳 繳費')
  await press(page, '全盈+PAY轉帳')
  await expect(page.getByText('金額 $3010')).toBeVisible()
  await press(page, '尚未綁定銀行帳戶（1302）')
  // The wallet reported that it has no bank account, so no money can have moved. The second try
  // must therefore reach the amount without the question about an earlier payment.
  await press(page, '關閉錢包')
  await expect(heading(page, '帳單明細')).toBeVisible()
  await payBy(page, '全盈+PAY轉帳 繳費')
  await press(page, '全盈+PAY轉帳')
  await expect(page.getByText('金額 $3010')).toBeVisible()
  await press(page, '尚未綁定銀行帳戶（1302）')
  // Waits until the wallet has reported the missing account. Reloading earlier would end the app
  // during a transfer whose outcome is unknown, which is a different case.
  await expect(button(page, '關閉錢包')).toBeVisible()
  await page.reload() // whoever ends the app there isn't told of a payment either
  await expect(button(page, '前往繳費')).toBeVisible()
  await page.waitForTimeout(3000) // the notice of an interrupted payment comes when the app is idle
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

/** From now on, the host lists so much of the $3000 as paid. */
const bookPart = (page: Page, paid: number) =>
  page.route('**/Resident/Bill/1001', async (route) => {
    const response = await route.fetch()
    const answer = (await response.json()) as { Data: object }
    // The difference is negative as long as something is owed: with 1000 paid it is 1000 - 3000 =
    // -2000, which the transfer page shows as $2,010 with its fee.
    const Data = { ...answer.Data, BillActualAmount: paid, BillDiffAmount: paid - 3000 }
    await route.fulfill({ response, json: { ...answer, Data } })
  })

test('a part that somebody else pays right before a transfer is not taken for the transfer', async ({ page }) => {
  await startAs(page, 'yijun', '/#/billDetail/1001')
  await act(page, 'toggleApp', { app: 'com.esunbank' })
  await payBy(page, '玉山行動銀行App轉帳 繳費')
  await expect(heading(page, '玉山行動銀行App轉帳')).toBeVisible()
  // The 1000 is booked before the transfer starts, so it must count as known already. If it were
  // taken for the transfer, the ATM page would open without the question expected at the end.
  await bookPart(page, 1000)
  await press(page, '啟動玉山行動銀行App 轉帳')
  await expect(page.getByText('原本 $3,010 現在 $2,010')).toBeVisible()
  for (const answer of ['確定', '瞭解', '確定']) await press(page, answer)
  await payBy(page, 'ATM繳費')
  await expect(page.getByText('可能已經付過款')).toBeVisible()
})

test("the rest of a bill is paid unasked once the part that was transferred in the bank's app is booked", async ({
  page,
}) => {
  await startAs(page, 'yijun', '/#/billDetail/1001')
  await act(page, 'toggleApp', { app: 'com.esunbank' })
  await payBy(page, '玉山行動銀行App轉帳 繳費')
  await press(page, '啟動玉山行動銀行App 轉帳')
  await press(page, '瞭解')
  // This time the booking comes after the transfer, so the risen amount accounts for it. Although
  // 1000 of the 3000 is still open, the doubt is settled and the ATM page opens without a
  // question.
  await bookPart(page, 2000)
  await page.reload()
  await payBy(page, 'ATM繳費')
  await expect(heading(page, 'ATM繳費')).toBeVisible()
})

test("the bank's app is started once, with the cipher text unchanged", async ({ page }) => {
  await startAs(page, 'yijun', '/#/billDetail/1001')
  await act(page, 'toggleApp', { app: 'com.esunbank' })
  await payBy(page, '玉山行動銀行App轉帳 繳費')
  // Holding the request keeps the start unfinished long enough for a second tap to fall into it.
  const encryption = await holdRequests(page, '**/Bill/Encryption/*')
  await press(page, '啟動玉山行動銀行App 轉帳')
  await expect.poll(encryption.count).toBe(1)
  await page.waitForTimeout(1100)
  // Sent as a plain event, so it reaches the button even if something covers it. The count at the
  // end shows that it caused no second request.
  await currentPage(page).locator('.footer-bar button').dispatchEvent('click')
  encryption.release()
  // Account, colon and amount make 19 characters, so their base64 text ends in two equals signs.
  // These must reach the bank's app as they are and not percent-encoded. The address need not be
  // visible, only present.
  await expect(
    page.getByText(`esunlaunch://function=Transfer?info=${btoa('98765100101203:3010')}&channel=dovrin`),
  ).toBeAttached()
  expect(encryption.count()).toBe(1)
})

test('a push closes the wallet only after a question, and nothing goes back from its page', async ({ page }) => {
  await startAs(page, 'yijun', '/#/billDetail/1001')
  await payBy(page, '全盈+PAY轉帳 繳費')
  await press(page, '全盈+PAY轉帳')
  await expect(page.getByText('金額 $3010')).toBeVisible()
  await tapPushOfPaidBill(page)
  // Staying keeps the same transfer open and drops the push, so it has to be tapped again for the
  // second answer.
  await press(page, '繼續付款')
  await expect(page.getByText('金額 $3010')).toBeVisible()
  await tapPushOfPaidBill(page)
  await press(page, '離開')
  await expect(heading(page, '繳費明細')).toBeVisible()
  await expect(page.locator('dialog[open]')).toHaveCount(0)
  // The pushed bill lies above the transfer page, so one step back ends there. Closing the wallet
  // must not have gone back a page of its own, or this step would land too far.
  await goBack(page)
  await expect(heading(page, '全盈+PAY轉帳繳費')).toBeVisible()
})

test('a push that is tapped below the open wallet opens once the outcome of the transfer has been read', async ({
  page,
}) => {
  await startAs(page, 'yijun', '/#/billDetail/1001')
  await payBy(page, '全盈+PAY轉帳 繳費')
  await press(page, '全盈+PAY轉帳')
  await expect(page.getByText('金額 $3010')).toBeVisible()
  await tapPushOfPaidBill(page)
  await expect(page.getByText('全盈+PAY 還在付款')).toBeVisible()
  // On a phone, the wallet's own screens lie above the question.
  await page.getByRole('button', { name: '確認轉帳', includeHidden: true }).dispatchEvent('click')
  // The question goes away without an answer because the transfer it asked about has ended. The
  // outcome is shown first, and the pushed bill opens only after it has been confirmed.
  await expect(page.getByText('全盈+PAY 還在付款')).toHaveCount(0)
  await expect(heading(page, '全盈+PAY轉帳繳費')).toBeVisible()
  await press(page, '確定')
  await expect(currentPage(page)).toContainText('已繳金額')
})

test('a push that is tapped while a transfer is being prepared opens its bill once the wallet is closed', async ({
  page,
}) => {
  await startAs(page, 'yijun', '/#/billDetail/1001')
  await payBy(page, '全盈+PAY轉帳 繳費')
  const token = await holdRequests(page, '**/PlusPay/Token')
  await press(page, '全盈+PAY轉帳')
  await expect.poll(token.count).toBe(1)
  // The push arrives when the wallet is requested but not yet open. It must not break off the
  // preparation: the wallet still appears after the release, and the push follows once it is
  // closed.
  await tapPushOfPaidBill(page)
  token.release()
  await expect(page.getByText('金額 $3010')).toBeVisible()
  await press(page, '取消轉帳')
  await expect(currentPage(page)).toContainText('已繳金額')
  await expect(page.locator('dialog[open]')).toHaveCount(0)
})

test('a bill that could not be reloaded can not be paid until it is', async ({ page }) => {
  await startAs(page, 'yijun', '/#/billDetail/1001')
  await payBy(page, 'ATM繳費')
  await expect(heading(page, 'ATM繳費')).toBeVisible()
  // Going back makes the app read the bill again, and this one reading is refused. Payment stays
  // disabled until a retry succeeds, as the amount shown may be outdated.
  await page.route('**/Resident/Bill/1001', (route) => route.fulfill({ json: { Status: 0 } }), { times: 1 })
  await goBack(page)
  await expect(page.getByRole('button', { name: '前往繳費' })).toBeDisabled()
  await press(page, '再試一次')
  await expect(page.getByRole('button', { name: '前往繳費' })).toBeEnabled()
})

test("a cancelled bill shows the host's reason and closes", async ({ page }) => {
  await startAs(page, 'wenhua', '/#/billList/')
  await page.getByText('已作廢的管理費').click()
  await expect(page.getByText('這張帳單已作廢')).toBeVisible()
  await press(page, '確定')
  await expect(heading(page, '管理費')).toBeVisible()
})

test('offline, the list says so and closes, and no payment starts', async ({ page, context }) => {
  await startAs(page, 'yijun', '/#/walletIndex/')
  await press(page, '社區管理費')
  await page.getByRole('tabpanel').locator('.list-row').first().click()
  await expect(page.getByText('應繳金額')).toBeVisible()
  // The connection is cut only after the bill has loaded, so its amount stays readable while the
  // ways to pay are not offered.
  await context.setOffline(true)
  await press(page, '前往繳費')
  await expect(page.getByText('網路狀態異常').first()).toBeVisible()
  await expect(page.getByRole('button', { name: 'ATM繳費' })).toBeHidden()
  await expect(currentPage(page).getByText('應繳金額')).toBeVisible()
})

test('a transfer goes to the account and with the fee that the bill has now, after a question', async ({ page }) => {
  await startAs(page, 'yijun', '/#/billDetail/1001')
  await payBy(page, '全盈+PAY轉帳 繳費')
  await expect(page.getByText('98765100101203')).toBeVisible()
  await page.route('**/Resident/Bill/1001', async (route) => {
    const response = await route.fetch()
    // The first mention of the account is changed, and each fee of exactly 10; the word boundary
    // leaves a fee of 100 alone. The transfer then comes to 3000 + 25 = 3025.
    const body = (await response.text())
      .replace('98765100101203', '98765100101299')
      .replaceAll(/"HandlingFee":10\b/g, '"HandlingFee":25')
    await route.fulfill({ response, body })
  })
  await press(page, '全盈+PAY轉帳')
  await expect(page.getByText('繳款帳號 原本 98765100101203 現在 98765100101299')).toBeVisible()
  await expect(page.getByText('原本 $3,010 現在 $3,025')).toBeVisible()
  await press(page, '確定')
  await expect(page.locator('dialog[open]', { hasText: '轉入帳號' })).toContainText('轉入帳號 98765100101299金額 $3025')
})

test('whoever pays a bill that somebody at home has just marked as paid is told first', async ({ page }) => {
  await startAs(page, 'yijun', '/#/billDetail/1001')
  await payBy(page, '信用卡繳費')
  await enterPin(page, '請輸入交易 PIN 碼', '285091')
  // The PIN has been entered and the notice is open, so the change falls between the member's last
  // look and the payment. The press that follows has to read the bill again to notice it.
  await page.route('**/Resident/Bill/1001', async (route) => {
    const response = await route.fetch()
    await route.fulfill({ response, body: (await response.text()).replace('"MarkPaid":false', '"MarkPaid":true') })
  })
  await press(page, '繼續前往')
  await expect(page.getByText('標註已繳費 原本 否 現在 是')).toBeVisible()
  await press(page, '取消')
  // Cancelling the question leaves no payment request at the host, even though the PIN was
  // accepted.
  expect(await calls(page, '/Resident/Bill/1001/Payment')).toEqual([])

  await payBy(page, '全盈+PAY轉帳 繳費')
  await press(page, '全盈+PAY轉帳')
  await expect(page.getByText('金額 $3010')).toBeVisible() // it was marked before
})

// What is owed is a negative difference, so -3500 means $3,500 still to pay, and 0 means nothing.
// The first case must ask, the second must refuse.
for (const [change, owed, words] of [
  ['has risen', '-3500', '原本 $3,000 現在 $3,500'],
  ['was paid on another phone', '0', '這筆款項目前不需要付款'],
] as const)
  test(`a bill that ${change} doesn't lead to the bank, nor to the wallet, without a word`, async ({ page }) => {
    // Called only when the page already shows the old bill, so that the app meets the new figure
    // in its last check before paying. Within the test this function hides the loop's text of the
    // same name.
    const change = () =>
      page.route('**/Resident/Bill/1001', async (route) => {
        const response = await route.fetch()
        const body = (await response.text()).replace(/"BillDiffAmount":"?-[\d.]+"?/, `"BillDiffAmount":${owed}`)
        await route.fulfill({ response, body })
      })
    await startAs(page, 'yijun', '/#/billDetail/1001')
    await payBy(page, '信用卡繳費')
    await enterPin(page, '請輸入交易 PIN 碼', '285091')
    await change()
    await press(page, '繼續前往')
    await expect(page.getByText(words)).toBeVisible()
    expect(await calls(page, '/Resident/Bill/1001/Payment')).toEqual([])

    // The bill has to load unchanged again for the second half. With the route still in place, the
    // page would open with the new figure and there would be no difference to tell of.
    await page.unroute('**/Resident/Bill/1001')
    await startAs(page, 'yijun', '/#/billDetail/1001')
    await payBy(page, '全盈+PAY轉帳 繳費')
    await change()
    await press(page, '全盈+PAY轉帳')
    // The transfer adds its fee of 10 to both figures, so $3,000 becomes $3,010 and $3,500 becomes
    // $3,510. The words for a paid bill contain neither and stay as they are.
    await expect(page.getByText(words.replace('3,000', '3,010').replace('3,500', '3,510'))).toBeVisible()
  })
