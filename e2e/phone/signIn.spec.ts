/*
 * Signs in through Google and Facebook with a fake SocialLogin plugin. openSignIn brings a known
 * phone to the sign-in screen, the test sets or changes the plugin's answers and taps a provider,
 * and isHome confirms that the screen has gone. What is sent out is checked on the requests
 * themselves.
 */
import { expect, type Page } from '@playwright/test'
import { button, startAs } from '../app.ts'
import { onPhones } from './test.ts'

/** A phone that the back end knows, and on which nobody has signed in yet. */
async function openSignIn(page: Page) {
  // Starts on another page than the app, so that the membership is gone from storage before the
  // app first reads it.
  await startAs(page, 'visitor', '/sandbox/')
  await page.evaluate(() => localStorage.removeItem('Membership'))
  await page.goto('/')
  await expect(page.getByRole('heading', { name: '註冊/登入' })).toBeInViewport()
}

/** After the question about other homes. */
async function isHome(page: Page) {
  await page.getByRole('dialog').getByRole('button', { name: '取消' }).click()
  await expect(page.getByRole('heading', { name: '註冊/登入' })).not.toBeInViewport()
}

onPhones('Google sign-in can be cancelled, and succeeds the next time', async (phone, page) => {
  Object.assign(phone.answers, {
    'SocialLogin.initialize': {},
    'SocialLogin.logout': {},
    'SocialLogin.login': () => {
      throw Object.assign(new Error('Google Sign-In cancelled by user'), { code: 'USER_CANCELLED' })
    },
  })
  await openSignIn(page)
  await button(page, 'Google').click()
  await expect.poll(() => phone.calls('SocialLogin.login')).toHaveLength(1)
  await page.waitForTimeout(1500) // a second tap doesn't count at once
  // Cancelling is no error, so no dialog may appear. The wait above also gives one time to show
  // up.
  await expect(page.getByRole('dialog')).toHaveCount(0)

  phone.answers['SocialLogin.login'] = {
    provider: 'google',
    result: {
      responseType: 'online',
      accessToken: { token: 'token-of-google-yijun' },
      idToken: null,
      profile: { id: 'google-yijun', name: '林怡君', email: 'yijun.lin@example.com', imageUrl: null },
    },
  }
  // Listens before the tap, as the request may follow at once.
  const login = page.waitForRequest('**/ServiceAccountSet/Login')
  await button(page, 'Google').click()
  // Google's idToken is null here, so the back end gets the access token under that name.
  expect((await login).postDataJSON()).toMatchObject({
    loginType: 'GooglePlus',
    externalParam: { userId: 'google-yijun', idToken: 'token-of-google-yijun' },
  })
  await isHome(page)
})

onPhones('Facebook forgets an earlier sign-in before it asks again', async (phone, page) => {
  // Starts as true for the earlier sign-in; the logout answer below sets it to false.
  let isLoggedIn = true
  const revoked: (string | null)[] = []
  await page.route('https://graph.facebook.com/**', async (route) => {
    // Adds two entries for each request, its path and its body, so the two strings expected at the
    // end stand for a single request.
    revoked.push(new URL(route.request().url()).pathname, route.request().postData())
    await route.fulfill({ json: { success: true } })
  })
  // Of the provider's special calls only getProfile succeeds; the others are denied.
  Object.assign(phone.answers, {
    'SocialLogin.initialize': {},
    'SocialLogin.isLoggedIn': () => ({ isLoggedIn }),
    'SocialLogin.logout': () => void (isLoggedIn = false),
    'SocialLogin.login': () => ({ provider: 'facebook', result: {} }),
    'SocialLogin.getAuthorizationCode': { accessToken: 'fb-token' },
    'SocialLogin.providerSpecificCall': ({ call }: { call: string }) =>
      call === 'facebook#getProfile' ? { profile: { id: 'facebook-jiahao', name: '許家豪' } } : { status: 'denied' },
  })
  await openSignIn(page)
  await button(page, 'Facebook').click()
  await isHome(page)
  // The path holds the id from getProfile, and the body the token from getAuthorizationCode.
  expect(revoked).toEqual(['/facebook-jiahao/permissions', 'method=delete&access_token=fb-token'])
  expect(phone.calls('SocialLogin.login')).toHaveLength(1)
})
