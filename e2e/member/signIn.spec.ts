/*
 * Walks through the ways to sign up, sign in and reset a password, including lost responses,
 * failing servers and an offline phone. Most tests open the sign-in screen with openSignIn, fill
 * in the form through the shared steps, and end by comparing the member in the running app with
 * the one stored for the next start. Faults are set just before the press that should meet them
 * and lifted before the retry. The pauses between two presses matter, because a press that follows
 * too soon can count as a second tap.
 */
import { expect, type Page } from '@playwright/test'
import welcome from '../../sandbox/welcome.json' with { type: 'json' }
import { endSession, inApp, loseResponse, returnToApp, setFault, startAs } from '../app.ts'
import {
  enterAboutMe,
  enterCode,
  enterPhone,
  fill,
  isHome,
  member,
  pause,
  press,
  signedIn,
  signedOut,
  test,
} from './steps.ts'

/** A phone that the back end knows, and on which nobody has signed in or skipped that yet. */
async function openSignIn(page: Page) {
  await startAs(page, 'visitor', '/sandbox/')
  // Removed before the app is loaded at '/', so that it starts without a membership and asks for a
  // sign-in.
  await page.evaluate(() => localStorage.removeItem('Membership'))
  await page.goto('/')
  await expect(page.getByRole('heading', { name: '註冊/登入' })).toBeInViewport()
}

async function enterDetails(page: Page) {
  await enterCode(page)
  await enterAboutMe(page)
}

async function forgetPassword(page: Page) {
  await openSignIn(page)
  // The number comes without its leading 0, which the form must accept too.
  await enterPhone(page, '933667788')
  await press(page, '忘記密碼？')
}

/**
 * The confirmation can differ from the password, so that a test can provoke the mismatch.
 */
async function enterNewPassword(page: Page, confirmation = 'Rainy5678') {
  await press(page, '確定') // the phone number
  await enterCode(page)
  await fill(page, '密碼', 'Rainy5678')
  await fill(page, '確認密碼', confirmation)
}

test('a newcomer signs up with a code, and is still signed in after a restart', async ({ page }) => {
  await openSignIn(page)
  // Ten digits, but not beginning with 09, so the form must refuse it and put the focus back on
  // the field.
  await enterPhone(page, '0812345678')
  await expect(page.getByRole('textbox', { name: '手機號碼' })).toBeFocused()
  await expect(page.getByRole('textbox', { name: '手機號碼' })).toHaveAccessibleDescription('請輸入正確格式 0900123456')

  // Country code, blank and hyphens must all be sorted out: the number is shown as 0900***666.
  await enterPhone(page, '+886 900-555-666')
  await expect(page.getByText('0900***666')).toBeVisible()
  await enterDetails(page)
  // With 9 characters the length is within 8 to 12, so it is the hyphen that gets this password
  // refused.
  await fill(page, '密碼', 'Sunny-123')
  await press(page, '註冊')
  await expect(page.getByRole('textbox', { name: '密碼' })).toHaveAccessibleDescription(/密碼須為英數8至12位數/)
  await fill(page, '密碼', 'Sunny1234')
  await press(page, '註冊')
  await expect(page.getByText('註冊成功')).toBeVisible()
  await page.goBack() // must not ask about an unfinished sign-up
  await isHome(page)
  expect(await member(page)).toEqual(signedIn('新住戶'))
  await page.reload()
  await isHome(page)
  expect(await member(page)).toEqual(signedIn('新住戶'))
})

test('a member mistypes the password, signs in, and brings a home over', async ({ page }) => {
  await openSignIn(page)
  await enterPhone(page, welcome.phone)
  await fill(page, '密碼', 'Rainy5678')
  await press(page, '登入')
  await expect(page.getByRole('textbox', { name: '密碼' })).toHaveAccessibleDescription('密碼錯誤')
  // A wrong password must leave nothing behind, neither in the running app nor in storage.
  expect(await member(page)).toEqual(signedOut)
  await pause(page)
  await fill(page, '密碼', welcome.password)
  await page.keyboard.press('Enter')

  await press(page, '確定')
  await page.getByRole('checkbox', { name: 'C 棟 3 樓之 7' }).check()
  await press(page, '已選擇 1 戶')
  await press(page, '確定')
  await expect(page.getByRole('heading', { name: '青禾居' })).toBeInViewport()
  expect(await member(page)).toEqual(signedIn('林怡君'))
})

test('a forgotten password is replaced by a new one', async ({ page }) => {
  await forgetPassword(page)
  // The two entries differ in the last digit only. The focus must land on the confirmation, and
  // correcting that field alone must be enough.
  await enterNewPassword(page, 'Rainy5679')
  await press(page, '確定')
  await expect(page.getByRole('textbox', { name: '確認密碼' })).toBeFocused()
  await fill(page, '確認密碼', 'Rainy5678')
  await press(page, '確定')
  await expect(page.getByText('密碼設定成功')).toBeVisible()
  await isHome(page)
  expect(await member(page)).toEqual(signedIn('許家豪'))
})

test('a new account and a new password are not lost with their response', async ({ page }) => {
  await openSignIn(page)
  await enterPhone(page, '0900555666')
  await enterDetails(page)
  await fill(page, '密碼', 'Sunny1234')
  // The account is created but the app never hears of it. It must still find out, and end with the
  // member signed in.
  await loseResponse(page, '/CreateNewPhone')
  await press(page, '註冊')
  await expect(page.getByText('註冊成功')).toBeVisible()
  expect(await member(page)).toEqual(signedIn('新住戶'))

  // This goes through openSignIn again, which removes the membership, so the second half starts
  // signed out.
  await forgetPassword(page)
  await enterNewPassword(page)
  await loseResponse(page, '/ReNewPassword')
  await press(page, '確定')
  await expect(page.getByText('密碼設定成功')).toBeVisible()
  expect(await member(page)).toEqual(signedIn('許家豪'))
})

test('a new account keeps the password whose response was lost, and the sign-up says so', async ({ page }) => {
  await openSignIn(page)
  await enterPhone(page, '0900555666')
  await enterDetails(page)
  await loseResponse(page, '/CreateNewPhone')
  // Only the first sign-in attempt is cut off. Together with the lost response, it leaves the app
  // unable to tell whether the account exists.
  await page.route('**/ServiceAccountSet/Login', (route) => route.abort(), { times: 1 })
  // In the first round the outcome is unknown. In the second the account already exists with
  // Sunny1234, so the different password must not replace it, and the message points to the
  // earlier one.
  for (const [password, explanation] of [
    ['Sunny1234', '無法確認是否成功'],
    ['Rainy5678', '請用您先前輸入的密碼登入'],
  ] as const) {
    await fill(page, '密碼', password)
    await press(page, '註冊')
    await expect(page.getByText(explanation)).toBeVisible()
    await press(page, '確定')
    await pause(page)
  }
  await press(page, '下一步') // the phone number is still there
  // Signing in with the first password proves which of the two was kept.
  await fill(page, '密碼', 'Sunny1234')
  await press(page, '登入')
  await isHome(page)
  expect(await member(page)).toEqual(signedIn('新住戶'))
})

test('the password reset stays on its step when offline, and when only the sign-in fails', async ({
  page,
  context,
}) => {
  await forgetPassword(page)
  await expect(page.getByRole('heading', { name: '忘記密碼' })).toBeInViewport()
  await context.setOffline(true)
  await press(page, '確定')
  await expect(page.getByText('網路狀態異常')).toBeVisible()
  await expect(page.getByRole('heading', { name: '忘記密碼' })).toBeVisible()
  await context.setOffline(false)

  await enterNewPassword(page)
  const json = { Status: 0, Data: null, ErrorMessage: { Code: 401000, Description: '' } }
  // Only the sign-in is answered with 401, so the new password can be set while the sign-in after
  // it fails.
  await page.route('**/ServiceAccountSet/Login', (route) => route.fulfill({ status: 401, json }))
  await press(page, '確定')
  await press(page, '取消')
  // The route has no limit on its uses, so it must be taken away before the second try can
  // succeed.
  await page.unroute('**/ServiceAccountSet/Login')
  await pause(page)
  await press(page, '確定')
  await expect(page.getByText('密碼設定成功')).toBeVisible()
  await page.goBack() // must not ask about giving up
  await isHome(page)
  expect(await member(page)).toEqual(signedIn('許家豪'))
})

test('a guest signs in with a code and sets a first password', async ({ page }) => {
  await openSignIn(page)
  await enterPhone(page, '0966012012')
  await enterCode(page)
  await press(page, '取消') // the question about other homes
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(page.getByRole('heading', { name: '設定密碼' })).toBeInViewport()
  await fill(page, '新密碼', 'Sunny1234')
  await fill(page, '確認密碼', 'Sunny1234')
  await press(page, '確定')
  await isHome(page)
  expect(await member(page)).toEqual(signedIn('王淑芬'))
})

async function resendCode(page: Page) {
  await pause(page)
  await press(page, '重發驗證碼')
  // Messages from earlier rounds may still be on the page, so the last one is checked.
  await expect(page.getByText('驗證碼已發送', { exact: true }).last()).toBeVisible()
}

test('a guest whose code was used up by a lost response gets a new one at once', async ({ page }) => {
  await openSignIn(page)
  await enterPhone(page, '0966012012')
  // The code can be used up at either of two requests. Each round loses one response, expects the
  // hint to ask for a new code, and requests it. The next enterCode then picks up the newest
  // entry.
  for (const lost of ['/SMSAuthenticateForGuest', '/ServiceAccountSet/Login']) {
    await loseResponse(page, lost)
    await enterCode(page)
    await expect(page.getByRole('textbox', { name: '驗證碼' })).toHaveAccessibleDescription(/請點擊重發驗證碼/)
    await resendCode(page)
  }
  await enterCode(page)
  await press(page, '取消') // the question about other homes
  await expect(page.getByRole('heading', { name: '設定密碼' })).toBeInViewport()
})

test('a guest whose code was used up to take off the homes of another member is told so', async ({ page }) => {
  await startAs(page, 'yijun')
  await page.locator('#service-screen').waitFor({ state: 'attached' }) // the start-up chunk has arrived
  await endSession(page)
  await page.getByRole('dialog', { name: '您已登出' }).getByRole('button').click()
  await enterPhone(page, '0966012012')
  await enterCode(page)
  // The code was spent on removing the former member's homes, so the sign-in needs a second one,
  // and the message has to say why.
  const reason = '前一位會員的戶別已從這支手機移除，請重發驗證碼再登入一次'
  await expect(page.getByRole('textbox', { name: '驗證碼' })).toHaveAccessibleDescription(reason)
  await resendCode(page)
  await enterCode(page)
  await press(page, '取消') // the question about other homes
  await expect(page.getByRole('heading', { name: '設定密碼' })).toBeInViewport()
})

test('social accounts: cancelled, unlinked, failing, and at last a linked one', async ({ page }) => {
  await openSignIn(page)
  // Without a name this matches any dialog, which is how the test checks that none is open.
  const dialog = (name?: string) => page.getByRole('dialog', { name })
  const choose = async (service: string, account: string) => {
    await press(page, service)
    await press(page, account)
  }
  await choose('Google', '取消')
  await expect(dialog()).toHaveCount(0)
  await pause(page)
  await choose('Google', '周文彬 wenbin.chou@example.com（尚未連結）')
  await expect(dialog('尚未連結手機會員')).toBeVisible()
  await page.goBack() // leads nowhere here
  await press(page, '確認')
  await pause(page)
  await choose('Facebook', '登入時發生錯誤')
  await expect(dialog('請再試一次')).toBeVisible()
  await press(page, '取消')
  // After a cancelled, an unlinked and a failing attempt, the app must still be fully signed out.
  expect(await member(page)).toEqual(signedOut)
  await pause(page)
  await choose('Facebook', '許家豪 jiahao.hsu@example.com')
  await press(page, '取消')
  await isHome(page)
  expect(await member(page)).toEqual(signedIn('許家豪'))
})

test('a server that fails on the way leaves the member signed in or signed out, never between', async ({ page }) => {
  await openSignIn(page)
  await enterPhone(page, welcome.phone)
  await fill(page, '密碼', welcome.password)
  // The answer to the sign-in is unusable, so the member must end up signed out in both places.
  await setFault(page, 'accounts', 'nonsense')
  await press(page, '登入')
  await press(page, '取消')
  expect(await member(page)).toEqual(signedOut)

  await setFault(page, 'accounts')
  // Now the sign-in itself works and only the other service fails. The member counts as signed in,
  // but with an empty name, because the profile could not be read.
  await setFault(page, 'core', 'error')
  await pause(page)
  await press(page, '登入')
  await isHome(page)
  expect(await member(page)).toEqual(signedIn(''))
  await setFault(page, 'core')
  await page.reload()
  // Polled, because the name arrives only once the profile has loaded after the restart.
  await expect.poll(() => member(page)).toEqual(signedIn('林怡君'))
})

test('a member who skips a new sign-in leaves no page open', async ({ page }) => {
  await startAs(page, 'yijun', '/#/setting/profileEdit')
  await expect(page.locator('#main-view .page-current')).toContainText('林怡君')
  await inApp(page, async () => (await import('@/shell/router/screens')).loginScreenOpen())
  await page.getByRole('button', { name: '略過' }).click()
  // A list with one entry demands exactly one heading, so a profile page left open in the main
  // view would fail here.
  await expect(page.locator('#main-view h1')).toHaveText(['Dovrin'])
})

test('a visitor who goes on while the host fails is soon no longer taken for the former member', async ({ page }) => {
  // Asks the host, not the app's store, whom it takes for the member.
  const hostsMember = () =>
    inApp(page, async () => {
      const { profileGetProfileInfo } = await import('@/backend/community/communityList')
      return (await profileGetProfileInfo()).pinfo?.a_uid
    })
  await startAs(page, 'yijun')
  await page.locator('#service-screen').waitFor({ state: 'attached' }) // the start-up chunk has arrived
  await endSession(page)
  await page.getByRole('dialog', { name: '您已登出' }).getByRole('button').click()
  // The request that would release the former member at the host fails, yet the visitor must be
  // able to go on.
  await page.route('**/apiLoginRemoveBind', (route) => route.abort())
  await press(page, '略過')
  await press(page, '確定')
  await isHome(page)
  // Confirms that the host still holds the former member, so the change below can only come from a
  // later attempt.
  expect(await hostsMember()).toBe('yijun')
  await page.unrouteAll()
  // With the route gone, coming back to the app must be enough to make it try again.
  await returnToApp(page)
  await expect.poll(hostsMember).not.toBe('yijun')
})
