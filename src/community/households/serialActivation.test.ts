import { expect, it } from 'vitest'
import { $setLocalStorage } from '@/base/storage'
import { fakeBackEnd, success } from '@/backend/fakeBackEnd'
import { activateBySerial } from './serialActivation'

const row = (tablet_id: number) => ({ id: '18030501', community: '晴川苑', tablet_id, tablet_note: `${tablet_id} 號` })

it('tells by the households from before whether a lost activation was carried out', async () => {
  $setLocalStorage('profileInfo', JSON.stringify({ plist: [] })) // outdated
  const households = [row(1)]
  let isReached = false
  fakeBackEnd({
    getUserCommunityTablet: () => success(households),
    serialSnLogin() {
      if (isReached) households.push(row(2))
      throw new TypeError('Failed to fetch')
    },
  })
  await expect(activateBySerial('DOVRIN88')).rejects.toThrow('not carried out')
  isReached = true
  expect(await activateBySerial('DOVRIN88')).toMatchObject({ TabletNote: '2 號' })
})
