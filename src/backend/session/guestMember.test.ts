/*
 * Checks when the guest question goes to the server and when the stored answer is enough. The
 * tests share one store, so each begins with a signed-in member and cleared guest flags.
 */
import { beforeEach, expect, it } from 'vitest'
import { fakeBackEnd, refused, success } from '../fakeBackEnd'
import { checkIsGuestMemberByPhone } from './guestMember'
import { storeMembership } from './membership'
import { useAppStore } from '../store/appStore'

const path = '/Account/CheckIsGuestMemberByPhone'
const store = useAppStore()

beforeEach(async () => {
  storeMembership({ loginType: 3 })
  store.setLoginStatus()
  // Without a phone number this clears both flags and asks nothing.
  await checkIsGuestMemberByPhone()
})

// A member found not to be a guest isn't asked about again, which makes one request; a guest is
// asked about on each call, which makes two.
it.each([
  [false, 1],
  [true, 2],
])('of a member who is a guest: %s, it asks twice for guests only', async (IsGuestMember, calls) => {
  const { sent } = fakeBackEnd({ [path]: () => success({ IsGuestMember }) })
  await checkIsGuestMemberByPhone('0912345678')
  await checkIsGuestMemberByPhone('0912345678')
  expect(sent.map(({ url }) => url)).toEqual(Array(calls).fill(`/core/api${path}?Phone=0912345678`))
  expect(store.isGuestMember).toBe(IsGuestMember)
})

it('a failure changes nothing, so that the next call asks again', async () => {
  fakeBackEnd({ [path]: () => success({ IsGuestMember: true }) })
  await checkIsGuestMemberByPhone('0912345678')
  fakeBackEnd({ [path]: () => refused(500000, 500) })
  await checkIsGuestMemberByPhone('0912345678')
  // The failed call returns before it writes either flag, so the earlier answer stands.
  expect(store.isGuestMember).toBe(true)
})

it('an answer about a former member is dropped', async () => {
  fakeBackEnd({ [path]: () => success({ IsGuestMember: true }) })
  // Not awaited, so that the member changes while the request is pending. The id was null at the
  // start, as that record has no token, and the different id afterwards makes the answer void.
  const check = checkIsGuestMemberByPhone('0912345678')
  const claims = btoa(JSON.stringify({ ServiceAccountAId: 'zhihao' }))
  storeMembership({ loginType: 3, AccessToken: `head.${claims}.signature` })
  await check
  expect([store.isGuestMember, store.hasCheckedGuestMember]).toEqual([false, false])
})
