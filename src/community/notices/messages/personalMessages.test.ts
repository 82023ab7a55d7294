/*
 * Checks the wording of a message's age at its limits, and the paging of messages when other types
 * are mixed in.
 */
import { expect, it } from 'vitest'
import { updateDeviceRecord } from '@/base/deviceRecord'
import { fakeBackEnd, success } from '@/backend/fakeBackEnd'
import { messageAge, readMessages } from './personalMessages'

it.each([
  [-60, '剛剛'],
  [179, '剛剛'],
  [180, '3分鐘以前'],
  [3600, '1小時以前'],
  [86_399, '23小時以前'],
  [86_400, '昨天09:30'],
  [172_800, '前天09:30'],
  [259_200, '2025/06/01 09:30'],
])('a message of %i seconds ago reads %s', (seconds, expected) => {
  // `Date` carries surplus seconds over into minutes, hours and days, so 86,400 gives the same
  // time on 2 June, and -60 gives 09:29, a message from the future.
  expect(messageAge('2025-06-01 09:30:00', new Date(2025, 5, 1, 9, 30, seconds).getTime())).toBe(expected)
})

it('goes on after a full page even if it has other types, and ends after a short one', async () => {
  updateDeviceRecord({ code: 'device', AuthorizationToken: 'token', time: '2999-01-01 00:00:00' })
  const full = Array.from({ length: 10 }, (_, row) => ({
    MessageType: row < 3 ? 'Postal' : 'CommunityPushNotification',
  }))
  fakeBackEnd({ '/List': ({ url }) => success({ Messages: url.includes('Offset=0') ? full : null }) })
  // Seven of the ten rows remain, yet the next offset is 10, because the dropped ones count too.
  expect(await readMessages('1')).toEqual({ items: full.slice(3), next: 10 })
  expect(await readMessages('1', 10)).toEqual({ items: [], next: null })
})
