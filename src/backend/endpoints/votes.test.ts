/*
 * Checks that `postVoting` returns the same `Data` for a plain text reply and for a quoted JSON
 * string.
 */
import { expect, it } from 'vitest'
import { fakeBackEnd } from '../fakeBackEnd'
import { postVoting } from './votes'

it.each(['success', '"success"'])('tells that reminders have stopped, which the host says as %s', async (body) => {
  const { to } = fakeBackEnd({ 'Voting/88': () => ({ body }) })
  expect((await postVoting(88)).Data).toBe('success')
  // The id is sent bare, as the text 88, not inside an object.
  expect(to('Voting/88')[0]?.body).toBe('88')
})
