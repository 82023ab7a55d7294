/*
 * Tests how phone numbers and e-mail addresses are verified, for members who change them and for
 * guests on the way to the checkout. The usual path is password, new number, then the code, which
 * typeCode takes from the list of sent codes. Around that path the tests lose responses, cut the
 * network, let codes expire or reach the sending limit. Many of them then check the account page
 * or the recorded calls, because a message alone doesn't show what the server did.
 */
import { expect, type Page } from '@playwright/test'
import welcome from '../../sandbox/welcome.json' with { type: 'json' }
import { act, calls, inApp, loseNetwork, loseResponse, startAs } from '../app.ts'
import { enterPhone, fill, member, pause, press, sentCodes, signedIn, test } from '../member/steps.ts'
import { answer, isOn, row, sees, toggle } from './steps.ts'

async function typeCode(page: Page, button: string, code?: string) {
  // This waits for at least one code, not for a new one. After a resend, a test must first wait
  // for the longer list, or the old code could be typed.
  await expect.poll(() => sentCodes(page)).not.toEqual([])
  await fill(page, '驗證碼', code ?? (await sentCodes(page)).at(-1) ?? '')
  await pause(page)
  await press(page, button)
}

test('a member moves the account to a new number', async ({ page }) => {
  await startAs(page, 'yijun', '/#/setting/accountManage')
  await row(page, '0912***678').click()
  await fill(page, '密碼', 'Wrong1234')
  await press(page, '下一步')
  await sees(page, '密碼錯誤')
  await fill(page, '密碼', welcome.password)
  await press(page, '下一步')
  await enterPhone(page, '0912345679')
  await sees(page, '號碼已註冊')
  await answer(page, '確定')
  // The number is typed without its leading zero. The app shows it as +886-987***321 here and as
  // 0987***321 on the account page, so both forms mean the same number.
  await enterPhone(page, '987654321')
  await sees(page, '+886-987***321')
  await typeCode(page, '驗證手機號碼', 'abcdef')
  await sees(page, '驗證碼錯誤')
  await typeCode(page, '驗證手機號碼')
  await sees(page, '驗證成功')
  await expect(row(page, '0987***321')).toBeVisible()
  // One call for the wrong code and one for the right one.
  expect(await calls(page, '/Account/ChangeAccountPhone')).toHaveLength(2)

  await startAs(page, 'visitor', '/sandbox/')
  // Removes the stored membership so that the app opens signed out. Signing in with the new number
  // then proves that the server knows it.
  await page.evaluate(() => localStorage.removeItem('Membership'))
  await page.goto('/')
  await enterPhone(page, '0987654321')
  await fill(page, '密碼', welcome.password)
  await pause(page)
  await press(page, '登入')
  await expect.poll(() => member(page)).toEqual(signedIn('林怡君'))
})

/**
 * Expects the password page to be open, and returns only when the page for the new number is
 * shown.
 */
async function confirmPassword(page: Page) {
  await pause(page)
  await fill(page, '密碼', welcome.password)
  await press(page, '下一步')
  await isOn(page, '設定手機號碼')
}

async function enterNewPhone(page: Page) {
  await startAs(page, 'yijun', '/#/setting/accountManage')
  await row(page, '0912***678').click()
  await confirmPassword(page)
  await enterPhone(page, '0987654321')
}

test('a number counts as changed even if the response was lost', async ({ page }) => {
  await enterNewPhone(page)
  await loseResponse(page, '/Account/ChangeAccountPhone')
  await typeCode(page, '驗證手機號碼')
  await sees(page, '驗證成功')
  await expect(row(page, '0987***321')).toBeVisible()
})

test('a number that was changed as the network went away is found once the network is back', async ({
  page,
  context,
}) => {
  await enterNewPhone(page)
  await loseNetwork(page, '/Account/ChangeAccountPhone')
  await typeCode(page, '驗證手機號碼')
  await sees(page, '可能已經成功')
  // The connection has to be back before the dialog is answered and the button pressed again.
  await context.setOffline(false)
  await answer(page, '確定')
  await pause(page)
  await press(page, '驗證手機號碼')
  await sees(page, '驗證成功')
  // The second press must recognise that the number is already changed; sending the code again
  // would make this two calls.
  expect(await calls(page, '/Account/ChangeAccountPhone')).toHaveLength(1)
})

test('a number that the host has changed late is no number of somebody else', async ({ page }) => {
  await enterNewPhone(page)
  await loseResponse(page, '/Account/ChangeAccountPhone')
  // Answers one read of the account with the former number, as if the change had not happened yet.
  // Later reads are untouched and show the new number.
  await page.route(
    '**/Account/PersonalInfo',
    async (route) => {
      const { Data, ...envelope } = (await (await route.fetch()).json()) as { Data: object }
      await route.fulfill({ json: { ...envelope, Data: { ...Data, PhoneAccount: '0912345678' } } })
    },
    { times: 1 },
  )
  await typeCode(page, '驗證手機號碼')
  await sees(page, '發生了些錯誤')
  await answer(page, '確定')
  await confirmPassword(page)
  // No code is typed this time. The number already belongs to this account, so it has to count as
  // success and not as taken by another member.
  await enterPhone(page, '0987654321')
  await sees(page, '驗證成功')
  await expect(row(page, '0987***321')).toBeVisible()
})

test('three wrong codes lead back to the password, and an expired code stays for a resend', async ({ page }) => {
  await startAs(page, 'yijun', '/#/setting/changeAccount')
  await confirmPassword(page)
  await enterPhone(page, '0987654321')
  for (const code of ['aaaaaa', 'bbbbbb']) {
    await typeCode(page, '驗證手機號碼', code)
    await expect(page.getByRole('textbox', { name: '驗證碼' })).toHaveAttribute('aria-invalid', 'true')
  }
  // The third wrong code ends the attempt, while the first two just mark the field as invalid.
  await typeCode(page, '驗證手機號碼', 'cccccc')
  await sees(page, '失敗已達上限')
  await answer(page, '確定')
  await confirmPassword(page)
  await enterPhone(page, '0987654321')
  // Makes sure that the second code has been sent, since typeCode would also be content with the
  // first.
  await expect.poll(() => sentCodes(page)).toHaveLength(2)
  await act(page, 'expireCodes')
  await typeCode(page, '驗證手機號碼')
  await sees(page, '驗證碼失效 請點擊重發驗證碼')
})

for (const [action, message] of [
  ['expireCodes', '此頁面停留過久'],
  ['toggleCodeLimit', '申請已達上限'],
] as const)
  test(`the phone change ends with "${message}"`, async ({ page }) => {
    await startAs(page, 'yijun', '/#/setting/accountManage')
    await row(page, '0912***678').click()
    await confirmPassword(page)
    // Applied after the password was accepted, so it is the request for the new number that fails.
    await act(page, action)
    await enterPhone(page, '0987654321')
    await sees(page, message)
    await answer(page, '確定')
    await isOn(page, '帳號管理')
    // Ending the phone change must not sign the member out.
    expect(await member(page)).toEqual(signedIn('林怡君'))
  })

test('leaving right after a verification does not close the page before it too', async ({ page }) => {
  await startAs(page, 'zhihao', '/#/setting/accountManage')
  await row(page, '未設定 Email').click()
  await fill(page, 'E-mail', 'zhihao@example.com')
  await press(page, '確定')
  await expect.poll(() => sentCodes(page)).toHaveLength(1)
  await fill(page, '驗證碼', (await sentCodes(page)).join(''))
  // Stops the page's clock, so the delayed return after the success message stays pending while
  // the test goes back by itself.
  await page.clock.pauseAt((await page.evaluate(() => Date.now())) + 10_000)
  await press(page, '驗證E-mail')
  await sees(page, '驗證成功')
  await page.goBack()
  // Gives the page half a second of its own time to finish going back, without reaching the
  // delayed return.
  await page.clock.runFor(500)
  await isOn(page, '帳號管理')
  await row(page, '進階帳號管理').click({ trial: true })
  // With the clock running again, a return that was not cancelled would now fire and close the
  // account page as well.
  await page.clock.resume()
  await page.waitForTimeout(2000) // longer than the delay before going back
  await isOn(page, '帳號管理')
})

test('the e-mail switch leads to the verification, and works after it', async ({ page }) => {
  await startAs(page, 'zhihao', '/#/setting/')
  await toggle(page, 'Email通知').click()
  await answer(page, '確定')
  await fill(page, 'E-mail', 'zhihao@example.com')
  await press(page, '確定')
  await typeCode(page, '驗證E-mail')
  await isOn(page, '設定')
  // Verifying the address doesn't turn the notification on; the member has to press the switch
  // again.
  await expect(toggle(page, 'Email通知')).not.toBeChecked()
  await toggle(page, 'Email通知').click()
  await expect.poll(() => calls(page, '/Account/SetPersonalMailNotify')).toMatchObject([{ status: 200 }])
  await expect(toggle(page, 'Email通知')).toBeChecked()
  await loseResponse(page, '/Account/SetPersonalMailNotify')
  await toggle(page, 'Email通知').click()
  // One call from the first press, plus the lost one and its repeat, makes three.
  await expect.poll(() => calls(page, '/Account/SetPersonalMailNotify')).toHaveLength(3) // sent once more
  await expect(toggle(page, 'Email通知')).not.toBeChecked()
  await startAs(page, 'zhihao', '/#/setting/accountManage')
  await expect(row(page, 'zh****@example.com').getByRole('img', { name: '已驗證' })).toBeVisible()
})

test('a verified number is refused in its nine-digit form too, and no response is not an expired code', async ({
  page,
}) => {
  await startAs(page, 'yijun', '/#/setting/verificationMobilePhone?userType=member')
  // This is the member's own number, 0912345678, without the leading zero.
  await fill(page, '手機號碼', '912345678')
  await press(page, '確定')
  await sees(page, '請輸入尚未驗證過的手機號碼')
  await fill(page, '手機號碼', '0987654321')
  await press(page, '確定')
  await page.route('**/Verification/SMSAuthenticate', (route) => route.abort())
  await typeCode(page, '驗證手機號碼')
  await sees(page, '發生了些錯誤')
  // An aborted request says nothing about the code, so the member must not be told that it has
  // expired.
  await expect(page.getByText('驗證碼失效')).toHaveCount(0)
})

test("a guest can't use a member's number, and hands a verified one to the checkout", async ({ page }) => {
  await startAs(page, 'visitor', '/#/setting/verificationMobilePhone?userType=guest')
  for (const [phone, message, button] of [
    ['0988000111', '此手機號碼已有刪除會員紀錄', '換個號碼'],
    ['0912345678', '當前手機號碼已存在會員資料', '取消'],
  ] as const) {
    await fill(page, '手機號碼', phone)
    await press(page, '確定')
    await sees(page, message)
    await answer(page, button)
  }
  // Both numbers must be turned down before a code is sent to them.
  expect(await sentCodes(page)).toEqual([])
  await fill(page, '手機號碼', '987654321')
  await press(page, '確定')
  await typeCode(page, '驗證手機號碼')
  // Reads the app's store inside the page, where the checkout data of the guest is kept.
  const handedOver = () =>
    inApp(
      page,
      async () => (await import('@/backend/store/appStore')).useAppStore().guestPurchase.createGuestAccountData,
    )
  const [Code] = await sentCodes(page)
  // The number was typed with nine digits and must be handed over as 0987654321. The last value
  // differs from run to run, so only its length of at least 20 characters is checked.
  await expect.poll(handedOver).toEqual({ Phone: '0987654321', Code, VerificationCode: expect.stringMatching(/.{20}/) })
})

test('a guest at the sending limit is told so', async ({ page }) => {
  await startAs(page, 'visitor', '/#/setting/verificationMobilePhone?userType=guest')
  // The limit is set before the number is sent, so the very first request for a code meets it.
  await act(page, 'toggleCodeLimit')
  await fill(page, '手機號碼', '0987654321')
  await press(page, '確定')
  await sees(page, '申請已達上限')
})
