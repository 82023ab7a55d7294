/*
 * Follows a postponed unbinding through its retries, on a fake clock and a fake back end. Each
 * test begins as a visitor, because unbindFormerMember sends nothing while somebody is signed in
 * or the login page is open. The stored mark decides whether a request is still due.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { fakeBackEnd, refused, success } from '../fakeBackEnd'
import { useAppStore } from '../store/appStore'
import { storeMembership } from './membership'
import { completeSignIn } from './signIn'
import { isUnbindingDue, unbindFormerMember, unbindLater } from './unbinding'

const store = useAppStore()
const unbind = '/v4/Authentication/apiLoginRemoveBind'

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
  storeMembership({ loginType: 0 })
  store.setLoginStatus()
})
afterEach(() => {
  store.loginPageOpen = false
  vi.useRealTimers()
})

// The failed first request leaves the mark, so a retry follows. The direct call at the end returns
// at once if the mark has gone, and so adds no third request.
it('takes a former member off the phone as soon as the host works again', async () => {
  let isFailing = true
  const { to } = fakeBackEnd({ [unbind]: () => (isFailing ? refused(500001, 500) : success(null)) })
  unbindLater()
  await vi.advanceTimersByTimeAsync(11_000)
  expect([to(unbind).length, isUnbindingDue()]).toEqual([1, true])
  isFailing = false
  await vi.advanceTimersByTimeAsync(31_000)
  await unbindFormerMember()
  expect([to(unbind).length, isUnbindingDue()]).toEqual([2, false])
})

// The open login page postpones the first attempt, and the sign-in then deletes the mark. Later
// attempts find nothing due, even with the page closed.
it('never takes the next member off the phone', async () => {
  const { to } = fakeBackEnd({ [unbind]: () => success(null) })
  unbindLater()
  store.loginPageOpen = true
  await vi.advanceTimersByTimeAsync(11_000)
  const date = '2020-01-01 10:00:00'
  const dates = { CreateDate: date, AccessTokenExpireDate: date, RefreshTokenExpireDate: date }
  await completeSignIn({ AccessToken: 'a.b.c', RefreshToken: 'refresh', ...dates })
  store.loginPageOpen = false
  await vi.advanceTimersByTimeAsync(100_000)
  expect([to(unbind).length, isUnbindingDue()]).toEqual([0, false])
})
