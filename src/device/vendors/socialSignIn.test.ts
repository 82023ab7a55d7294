/*
 * Checks how the answers and failures of Google and Facebook become one kind of outcome. Both
 * providers are mocks in place of `./socialSignIn.web`, so each test sets only what its provider
 * says and then calls the real sign-in function.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { signInWithFacebook, signInWithGoogle } from './socialSignIn'

/**
 * `vi.mock` is moved above the imports, so the mocks that it uses must be hoisted as well.
 */
const { google, facebook } = vi.hoisted(() => ({
  google: { login: vi.fn(), logout: vi.fn() },
  facebook: { getLoginStatus: vi.fn(), login: vi.fn(), getAccessToken: vi.fn(), api: vi.fn() },
}))
vi.mock('./socialSignIn.web', () => ({ google, facebook }))

/** There is a pause between signing out and in. */
async function askGoogle() {
  // With fake timers the pause takes no real time.
  vi.useFakeTimers()
  const answer = signInWithGoogle()
  await vi.runAllTimersAsync()
  vi.useRealTimers()
  return answer
}

beforeEach(() => {
  // A reset also removes the return values, so the defaults are set anew for each test.
  vi.resetAllMocks()
  facebook.getLoginStatus.mockReturnValue({ status: 'unknown' })
  facebook.getAccessToken.mockReturnValue({ token: 'fb-token' })
  facebook.api.mockReturnValue({ id: '7', name: '許家豪', picture: { data: { url: 'small.png' } } })
})

it('takes the address out of the name that Google gives, and fills what is missing with empty texts', async () => {
  google.login.mockReturnValue({ userId: '5', accessToken: 'g', displayName: '怡君 yi@x.tw', email: 'yi@x.tw' })
  const identity = { userId: '5', idToken: 'g', displayName: '怡君 ', email: 'yi@x.tw', imageUrl: '', gender: '' }
  expect(await askGoogle()).toEqual({ outcome: 'signedIn', identity, picture: '' })
})

it.each([
  [Object.assign(new Error(), { code: 12501 }), 'cancelled'],
  [new Error('The user canceled the sign-in flow.'), 'cancelled'],
  [new Error('7'), 'failed'],
])('reads what Google says instead of an account: %s', async (failure, outcome) => {
  // A cancellation shows either in the code 12501 or in the message; the bare message `7` is a
  // failure.
  google.login.mockRejectedValue(failure)
  expect(await askGoogle()).toEqual({ outcome })
})

it('knows that Google has signed the person out again', async () => {
  // Here the login succeeds, but with a text where the account should be.
  google.login.mockReturnValue('Logged user out')
  expect(await askGoogle()).toEqual({ outcome: 'refused' })
})

it('lets somebody who is still connected to Facebook choose again', async () => {
  // Only the first status is `connected`; a later question gets the default `unknown` again.
  facebook.getLoginStatus.mockReturnValueOnce({ status: 'connected' })
  expect(await signInWithFacebook()).toMatchObject({
    outcome: 'signedIn',
    identity: { userId: '7', idToken: 'fb-token', displayName: '許家豪', email: '', imageUrl: 'small.png' },
  })
  // The 7 is the id that the mocked `api` returns for the profile.
  expect(facebook.api).toHaveBeenCalledWith({ path: '/7/permissions', method: 'DELETE' })
  expect(facebook.login).toHaveBeenCalledOnce()
})

it('starts once more, and only once, when Facebook has let the sign-in lapse', async () => {
  // The token stays empty on both attempts, so the second one ends as failed instead of starting a
  // third.
  facebook.getAccessToken.mockReturnValue({ token: '' })
  expect(await signInWithFacebook()).toEqual({ outcome: 'failed' })
  expect(facebook.login).toHaveBeenCalledTimes(2)
})

it('stays silent when the person closes the window of Facebook', async () => {
  // The rejection is a plain object with an `errorCode`, not an `Error`. It must not lead to a
  // second attempt.
  facebook.login.mockRejectedValue({ errorCode: '4201' })
  expect(await signInWithFacebook()).toEqual({ outcome: 'cancelled' })
  expect(facebook.login).toHaveBeenCalledOnce()
})
