/*
 * Checks how long a draft from `keepDraft` lives across sign-out, an expired session and a change
 * of member. Drafts sit in a map shared by the whole module, so tests reach the same one by
 * calling `open` again, and which draft they get depends on the membership stored at that moment.
 */
import { beforeEach, expect, it } from 'vitest'
import { ref } from 'vue'
import { storeMembership } from '@/backend/session/membership'
import { completeSignIn } from '@/backend/session/signIn'
import { $logout, endExpiredSession } from '@/backend/session/signOut'
import { forgetCommunities } from '@/backend/community/communityList'
import { fakeBackEnd } from '@/backend/fakeBackEnd'
import { keepDraft } from './keepDraft'

/**
 * Builds a token whose middle part is base64 JSON with the member's id, so that different ids
 * count as different members.
 */
const record = (id: string) =>
  ({ loginType: 3, AccessToken: `.${btoa(JSON.stringify({ ServiceAccountAId: id }))}.` }) as const
const open = () => keepDraft('visitor', () => ref(''))

// Signing out drops members' drafts but spares a visitor's, which therefore has to be forgotten
// separately, after the sign-out has made the typist a visitor.
beforeEach(() => {
  $logout()
  open().forget() // a visitor's
})

it.each([
  ['the form was sent', () => open().forget()],
  ['the member has signed out', $logout],
])('starts afresh after %s', (_, end) => {
  storeMembership(record('yijun'))
  open().state.value = '王小明'
  end()
  expect(open().state.value).toBe('')
})

it.each([
  ['the same member finds what was typed', 'yijun', '王小明'],
  ['another one does not', 'zhihao', ''],
])('after an expired session, %s', async (_, next, text) => {
  fakeBackEnd({})
  forgetCommunities()
  storeMembership(record('yijun'))
  open().state.value = '王小明'
  endExpiredSession()
  const { AccessToken } = record(next)
  const dates = { CreateDate: '', AccessTokenExpireDate: '', RefreshTokenExpireDate: '' }
  await completeSignIn({ ...dates, AccessToken, RefreshToken: 'refresh' })
  expect(open().state.value).toBe(text)
})

it('hides what a member has typed from a visitor, whose own draft goes on after a sign-in', () => {
  const yijun = record('yijun')
  storeMembership(yijun)
  open().state.value = '王小明'
  endExpiredSession()
  storeMembership({ loginType: 0 })
  expect(open().state.value).toBe('')
  open().state.value = '陳先生'
  // This member has no draft yet, so the visitor's moves over to them. The first member's own
  // draft is still under its own key and wins below.
  storeMembership(record('zhihao'))
  expect(open().state.value).toBe('陳先生')
  storeMembership(yijun)
  expect(open().state.value).toBe('王小明')
})
