/*
 * Asks at five moments to show what is kept: the failure at minute 0 reads as false but is
 * forgotten, the true from minute 1 still holds at 9, and the false fetched at 12 holds at 20.
 */
import { expect, it } from 'vitest'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { areBanksBusy } from './busyBanks'

it('keeps an answer for a while, but no failure', async () => {
  const answers = [refused(500000, 500), success(true)]
  fakeBackEnd({ CheckIsOpen: () => answers.shift() ?? success(false) })
  const minute = 60_000
  const asked = []
  for (const time of [0, 1, 9, 12, 20]) asked.push(await areBanksBusy(time * minute))
  expect(asked).toEqual([false, true, true, false, false])
})
