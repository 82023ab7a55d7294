/*
 * Plays an activation whose response gets lost, and checks that the phone's household list decides
 * whether it counts as done.
 */
import { expect, it } from 'vitest'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { activateBySerial } from './serialActivation'

const row = (tablet_id: number) => ({ id: '18030501', community: '晴川苑', tablet_id, tablet_note: `${tablet_id} 號` })

it('takes a lost activation for done only if the phone has the household of the serial', async () => {
  const households = [row(1)]
  let isReached = false
  // Only the first list request is refused, so the first attempt can't be settled, while the
  // second sees a list without household 2.
  let lists = 0
  fakeBackEnd({
    serialSnLoginCheckTablet: () => success({ Community: '晴川苑', TabletNote: '2 號' }),
    getUserCommunityTablet: () => (lists++ ? success(households) : refused(400000, 400)),
    serialSnLogin() {
      // The household is added before the throw: the host has done its work, but the caller sees
      // only a network error.
      if (isReached) households.push(row(2))
      throw new TypeError('Failed to fetch')
    },
  })
  await expect(activateBySerial('DOVRIN88')).rejects.toThrow()
  await expect(activateBySerial('DOVRIN88')).rejects.toThrow('not carried out')
  isReached = true
  expect(await activateBySerial('DOVRIN88')).toMatchObject({ TabletNote: '2 號' })
})
