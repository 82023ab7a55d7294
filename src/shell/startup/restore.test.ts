/*
 * Checks that the quick guess at the sign-in state agrees with the full restore for empty storage,
 * a visitor's record and a member's record.
 */
import { expect, it } from 'vitest'
import { storeMembership, type Membership } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import { guessSignIn, restore } from './restore'

const tokens = { AccessToken: `head.${'payload'.repeat(20)}.signature`, RefreshToken: 'refresh' }

it.each<[person: string, record: Membership | undefined, isMember: boolean]>([
  ['a new phone', undefined, false],
  ['a visitor', { loginType: 0 }, false],
  ['a member', { ...tokens, loginType: 3, personalInfo: null }, true],
])('guesses the sign-in state of %s as it is', (_, record, isMember) => {
  localStorage.clear()
  if (record) storeMembership(record)
  guessSignIn()
  // Read before `restore` runs, because that sets the sign-in state again.
  const guessed = useAppStore().loginStatus
  restore()
  expect([guessed, useAppStore().loginStatus]).toEqual([isMember, isMember])
})
