/*
 * Covers the same draft lifetimes as seen through `useDraft`, plus the way a page is left. The
 * page events are mocked so that a test can fire the leaving handler itself, and state is checked
 * by opening the form again under the same name.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { storeMembership } from '@/backend/session/membership'
import { completeSignIn } from '@/backend/session/signIn'
import { $logout, endExpiredSession } from '@/backend/session/signOut'
import { forgetCommunities } from '@/backend/community/communityList'
import { fakeBackEnd } from '@/backend/fakeBackEnd'
import type { PageEvent } from '../page/usePageEvents'
import { useDraft } from './useDraft'

/**
 * Holds the handler of the latest `open()` call, as each call registers a new one. Each handler
 * remembers who was typing when its form opened.
 */
let leave: (event: PageEvent) => unknown
vi.mock('../page/usePageEvents', () => ({
  usePageEvents: ({ pageBeforeOut }: { pageBeforeOut: typeof leave }) => (leave = pageBeforeOut),
}))

const record = (id: string) =>
  ({ loginType: 3, AccessToken: `.${btoa(JSON.stringify({ ServiceAccountAId: id }))}.` }) as const
const open = () => useDraft('visitor', () => ref(''))

beforeEach(() => {
  $logout()
  open()[1]() // a visitor's
})

// Moving forward only covers the page, so the handler must not forget the draft.
it('keeps what was typed while other pages cover the form', () => {
  open()[0].value = '王小明'
  leave({ direction: 'forward' })
  expect(open()[0].value).toBe('王小明')
})

// Going back forgets the draft here because the member who opened the form is still the current
// one.
it.each([
  ['the user has gone back', () => leave({ direction: 'backward' })],
  ['the form was sent', () => open()[1]()],
  ['the member has signed out', $logout],
])('starts afresh after %s', (_, end) => {
  storeMembership(record('yijun'))
  open()[0].value = '王小明'
  end()
  expect(open()[0].value).toBe('')
})

it.each([
  ['the same member finds what was typed', 'yijun', '王小明'],
  ['another one does not', 'zhihao', ''],
])('after an expired session, %s', async (_, next, text) => {
  fakeBackEnd({})
  forgetCommunities()
  storeMembership(record('yijun'))
  open()[0].value = '王小明'
  endExpiredSession()
  // The direction is backward as with a real Back, but the typist is no longer the current member,
  // so the handler keeps the draft. Without that check the same member would find an empty form
  // after signing in again.
  leave({ direction: 'backward' }) // the page closes by itself
  const { AccessToken } = record(next)
  const dates = { CreateDate: '', AccessTokenExpireDate: '', RefreshTokenExpireDate: '' }
  await completeSignIn({ ...dates, AccessToken, RefreshToken: 'refresh' })
  expect(open()[0].value).toBe(text)
})

it('hides what a member has typed from a visitor, whose own draft goes on after a sign-in', () => {
  const yijun = record('yijun')
  storeMembership(yijun)
  open()[0].value = '王小明'
  endExpiredSession()
  storeMembership({ loginType: 0 })
  // The visitor gets a fresh state, because the lookup tries the current typist's key and the
  // visitor's, never another member's.
  expect(open()[0].value).toBe('')
  open()[0].value = '陳先生'
  storeMembership(record('zhihao'))
  // Opening as a member without a draft takes over the visitor's and removes it from the visitor's
  // key, so it cannot pass to a second member.
  expect(open()[0].value).toBe('陳先生')
  storeMembership(yijun)
  expect(open()[0].value).toBe('王小明')
})
