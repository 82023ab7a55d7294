/*
 * Follows a member with a social sign-in through the upgrade to a phone account, by each kind of
 * number: one in use, one of a guest and a new one. startUpgrade() enters the number, and the
 * answer decides whether a password or a code is asked for next; isDone() then checks the result
 * both in the running app and after a reload. The later tests let calls fail or lose their
 * responses, and check that the member can repeat the step or ends up in the moved account. The
 * page fixture of steps.ts also watches each test for leaked secrets.
 */
import { expect, type Page } from '@playwright/test'
import welcome from '../../sandbox/welcome.json' with { type: 'json' }
import { inApp, loseNetwork, loseResponse, startAs } from '../app.ts'
import { enterCode, enterPhone, fill, isHome, member, pause, press, signedIn, test } from './steps.ts'

const heading = (page: Page, name: string) => expect(page.getByRole('heading', { name, exact: true })).toBeInViewport()

/**
 * The state before the upgrade: loginType 1 in the running app and in storage, where signedIn()
 * expects 3 in both.
 */
const social = { now: 1, stored: 1, name: '張雅婷' }

/**
 * Stops right after the number is sent, because the next step depends on the number.
 */
async function startUpgrade(page: Page, phone: string) {
  await startAs(page, 'yating')
  await press(page, '升級綁定手機會員')
  await heading(page, '手機帳號連結')
  await enterPhone(page, phone)
}

/**
 * fill() matches names exactly, so 密碼 doesn't also find 確認密碼. The button differs between a new
 * account and a forgotten password.
 */
async function setPassword(page: Page, password: string, button: string) {
  await fill(page, '密碼', password)
  await fill(page, '確認密碼', password)
  await press(page, button)
}

/** The account works from now on, and nobody asks for an upgrade any more. */
async function isDone(page: Page, name: string) {
  await isHome(page)
  expect(await member(page)).toEqual(signedIn(name))
  // Without the time of the last invitation, a new one isn't held back for being too recent, so
  // its absence below means something.
  await page.evaluate(() => localStorage.removeItem('memberUpgradeLatestAlertTime'))
  const loaded = page.waitForResponse('**/Account/PersonalInfo')
  await page.reload()
  await loaded
  // The count of dialogs is 0 at first in any case; the wait gives an invitation time to appear
  // after the profile has loaded.
  await page.waitForTimeout(300)
  await expect(page.getByRole('dialog')).toHaveCount(0)
  expect(await member(page)).toEqual(signedIn(name))
}

/** On another day, or another phone. */
async function signInAgain(page: Page, phone: string, password: string) {
  // Without Membership the next start finds nobody signed in. The result of the sign-in is left to
  // the caller, as a question may come first.
  await page.evaluate(() => localStorage.removeItem('Membership'))
  await page.reload()
  await enterPhone(page, phone)
  await fill(page, '密碼', password)
  await press(page, '登入')
}

test('to an account in use, by its password', async ({ page }) => {
  // Written with spaces and without the leading 0, this must lead to the same account as
  // 0933667788 in the tests below.
  await startUpgrade(page, '933 667 788')
  await fill(page, '密碼', 'Rainy5678')
  await press(page, '登入')
  await expect(page.getByRole('textbox', { name: '密碼' })).toHaveAccessibleDescription('密碼錯誤')
  await pause(page)
  await fill(page, '密碼', welcome.password)
  await press(page, '登入')
  await heading(page, '登入且連結成功')
  await page.goBack() // leads nowhere any more
  await press(page, '下一步')
  await press(page, '確認')
  await heading(page, '您仍可正常使用Dovrin')
  // Looked for inside the dialog, to tell it from the 確認 of the step that opened it.
  await page.getByRole('dialog').getByRole('button', { name: '確認' }).click()
  await heading(page, '會員升級完成')
  await expect(page.getByRole('button', { name: '查看優惠券' })).toHaveCount(0) // had its gift before
  await press(page, '回首頁')
  await isDone(page, '許家豪')
})

test('a failed transfer signs the member out only by its own button', async ({ page }) => {
  const json = { Status: 0, Data: null, ErrorMessage: { Code: 500005, Description: '' } }
  // Stays in force to the end of the test, so the second try fails like the first.
  await page.route('**/ServiceAccountTransferToHasPhone', (route) => route.fulfill({ status: 500, json }))
  await startUpgrade(page, '0933667788')
  await fill(page, '密碼', welcome.password)
  await press(page, '登入')
  const dialog = page.getByRole('dialog', { name: '手機連結失敗' })
  await expect(dialog.getByRole('button')).toHaveText(['前往註冊/登入', '再試一次'])
  // Going back only closes the dialog. The password step is still there with its text, so 登入 can
  // be pressed again at once.
  await page.goBack()
  await expect(dialog).toHaveCount(0)
  await pause(page)
  await press(page, '登入')
  // Waiting starts before the tap, so the request can't be missed. It also proves that a second
  // try was sent, since the dialog alone could be the one from before.
  const secondTry = page.waitForRequest('**/ServiceAccountTransferToHasPhone')
  await press(page, '再試一次')
  await secondTry
  await expect(dialog).toBeVisible()
  // Two failures, and a way back between them, have left the old sign-in untouched.
  expect(await member(page)).toEqual(social)
  await press(page, '前往註冊/登入')
  await heading(page, '註冊/登入')
})

test('to the account of a guest, by a code', async ({ page }) => {
  await startUpgrade(page, '0966012012')
  await enterCode(page)
  await heading(page, '手機帳號連結成功')
  await press(page, '下一步')
  await press(page, '確認')
  // This account has no birthday yet, so the form has to be completed before it can be confirmed.
  // Both pickers are accepted with the value they open with.
  await expect(page.getByRole('button', { name: /生日/ })).toContainText('請輸入生日')
  await page.getByRole('button', { name: /生日/ }).click()
  await press(page, '完成')
  await page.getByRole('button', { name: /性別/ }).click()
  await press(page, '選擇')
  await press(page, '確認')
  await expect(page.getByRole('button', { name: '查看優惠券' })).toBeVisible()
  await press(page, '回首頁')
  // The name of the guest's account is kept, while a new account, as in the next test, takes over
  // the name of the member.
  await isDone(page, '王淑芬')
})

test('to a new account, whose number is proved by a code', async ({ page }) => {
  await startUpgrade(page, '0900555666')
  await enterCode(page)
  await expect(page.getByText('使用 0900555666 的號碼')).toBeVisible()
  await press(page, '繼續')
  await setPassword(page, 'Sunny1234', '完成註冊')
  await heading(page, '手機帳號連結成功')
  await press(page, '下一步')
  await press(page, '確認')
  await press(page, '回首頁')
  await isDone(page, '張雅婷')
  await signInAgain(page, '0900555666', 'Sunny1234')
  await isHome(page)
})

test('to an account in use, whose password is forgotten', async ({ page }) => {
  await startUpgrade(page, '0933667788')
  await press(page, '忘記密碼？')
  await enterCode(page)
  // The page fixture looks for this very password in console messages and request addresses;
  // another one here would not be watched for.
  await setPassword(page, 'Rainy5678', '確定')
  await heading(page, '登入且連結成功')
  await press(page, '下一步')
  await press(page, '確認')
  await page.getByRole('dialog').getByRole('button', { name: '確認' }).click()
  await press(page, '回首頁')
  await isDone(page, '許家豪')
  await signInAgain(page, '0933667788', 'Rainy5678')
  await press(page, '取消') // the question about other homes
  await isHome(page)
})

test('every server that fails is told, and the step works when it is repeated', async ({ page }) => {
  test.slow()
  const refusal = { status: 500, json: { Status: 0, Data: null, ErrorMessage: { Code: 500000, Description: '' } } }
  // Leaves the error without repeating the call; the caller presses the step's button again.
  const retry = async () => {
    await press(page, '取消')
    await expect(page.getByRole('dialog')).toHaveCount(0)
    await pause(page) // until then, taps count as second taps
  }
  /** The step's own button, once while the call fails and once more. */
  async function repeat(path: string, button: string, before: object) {
    // The last star also covers a query after the path.
    await page.route(`**${path}*`, (route) => route.fulfill(refusal))
    await press(page, button)
    await expect(page.getByRole('dialog', { name: '請再試一次' })).toBeVisible()
    await page.unroute(`**${path}*`)
    // The failed call must not have changed who is signed in, neither in the app nor in storage.
    expect(await member(page)).toEqual(before)
    await retry()
  }

  await startAs(page, 'yating')
  await press(page, '升級綁定手機會員')
  // The number is filled in only once: it has to outlast 略過 here and 返回 further down.
  await fill(page, '手機號碼', '0900555666')
  await press(page, '略過')
  await press(page, '繼續升級')
  // Each repeat() ends before the successful tap, which the next line makes. Here the second 下一步
  // gets past CheckInputPhoneInfo and fails at SendRegisterVerifictionCode, which shows that the
  // first call works again.
  await repeat('/CheckInputPhoneInfo', '下一步', social)
  await repeat('/SendRegisterVerifictionCode', '下一步', social)
  await press(page, '返回')
  await press(page, '確定')
  await press(page, '下一步')
  // Fails once and then lets calls through, because enterCode() presses the button itself and so
  // doesn't fit into repeat().
  await page.route('**/VerifictionCode', (route) => route.fulfill(refusal), { times: 1 })
  await enterCode(page)
  await retry()
  // The code is still in its field, so the same button goes on from there; the number is checked
  // once more after the code.
  await repeat('/CheckInputPhoneInfo', '驗證手機號碼', social)
  await press(page, '驗證手機號碼')
  await press(page, '繼續')
  // setPassword() would press the button too, before repeat() could make the call fail.
  await fill(page, '密碼', 'Sunny1234')
  await fill(page, '確認密碼', 'Sunny1234')
  await repeat('/CheckInputPhoneInfo', '完成註冊', social)
  await repeat('/ServiceAccountCreateNewPhoneTransfer', '完成註冊', social)
  // No retry() follows this failure: the upgrade has to go on to its next step without the
  // member's help.
  await page.route('**/Account/PersonalInfo', (route) => route.fulfill(refusal), { times: 1 })
  await press(page, '完成註冊')
  await press(page, '下一步')

  await expect(page.getByRole('button', { name: /使用者名稱/ })).toContainText('張雅婷')
  // From here on the account has moved, so a failure must leave the new sign-in in place. One
  // button leads through four calls, and each line fails the next of them.
  await repeat('/UpdateServiceAccountTransferEndByAccountData', '確認', signedIn('張雅婷'))
  await repeat('/GetServiceAccountTransferGiftGuid', '確認', signedIn('張雅婷'))
  await repeat('/GetOfficialGiftByGUID', '確認', signedIn('張雅婷'))
  await repeat('/ExchangeOfficialGiftAndUpdateReceivedGift', '確認', signedIn('張雅婷'))
  await press(page, '確認')
  await press(page, '回首頁')
  await isDone(page, '張雅婷')
})

test('an account that has moved by its password is signed in to, although the response is lost', async ({ page }) => {
  await startUpgrade(page, '0933667788')
  await fill(page, '密碼', welcome.password)
  // Set up just before the tap that sends the transfer. The server carries it out, but the app
  // gets no answer and has to find out by itself.
  await loseResponse(page, '/ServiceAccountTransferToHasPhone')
  await press(page, '登入')
  await heading(page, '登入且連結成功')
  expect(await member(page)).toEqual(signedIn('許家豪'))
})

test('an account that has moved by a new password is signed in to, although the response is lost', async ({ page }) => {
  await startUpgrade(page, '0933667788')
  await press(page, '忘記密碼？')
  await enterCode(page)
  // On this way the lost answer is that of the new password, not that of a separate transfer.
  await loseResponse(page, '/ReNewPassword')
  await setPassword(page, 'Rainy5678', '確定')
  await heading(page, '登入且連結成功')
  expect(await member(page)).toEqual(signedIn('許家豪'))
})

test('an account that has moved without the phone hearing of it opens by its number and password', async ({
  page,
  context,
}) => {
  await startUpgrade(page, '0900555666')
  await enterCode(page)
  await press(page, '繼續')
  // Unlike a lost response, this leaves the phone offline, so the app can't ask what became of the
  // transfer and can only say that it may have succeeded.
  await loseNetwork(page, '/ServiceAccountCreateNewPhoneTransfer')
  await setPassword(page, 'Sunny1234', '完成註冊')
  await expect(page.getByText('可能已經成功')).toBeVisible()
  await press(page, '確定')
  // Back online, the app learns that its old session is over, and the dialog below says so.
  await context.setOffline(false)
  await page.getByRole('dialog', { name: '您已登出' }).getByRole('button').click()
  await heading(page, '註冊/登入')
  await enterPhone(page, '0900555666')
  await fill(page, '密碼', 'Sunny1234')
  await press(page, '登入')
  await isHome(page)
  expect(await member(page)).toEqual(signedIn('張雅婷'))
  await expect(page.getByRole('heading', { name: '青禾居' })).toBeVisible() // her home is still there

  // The profile is still to be confirmed: the next invitation leads there, also from the middle of a booking.
  await page.evaluate(() => localStorage.removeItem('memberUpgradeLatestAlertTime'))
  await page.reload()
  // Opens a service screen above the home page, so the invitation has to lead away from there.
  await inApp(page, async () => (await import('@/shell/router/screens')).serviceScreenOpen('Button'))
  await press(page, '去升級認證領好禮')
  await press(page, '確認，領取升級禮')
  await press(page, '回首頁')
  await isDone(page, '張雅婷')
})
