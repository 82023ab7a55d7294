/*
 * Checks `stateOf` on one prize that is waiting for a receiver, with each row changing just the
 * fields that decide its state.
 */
import { expect, it } from 'vitest'
import type { GiftRecord } from '@/backend/endpoints/games'
import { stateOf } from './prizeRules'

const now = new Date(2026, 2, 1).getTime()
const later = '2026-03-09 10:00:00'
const earlier = '2026-02-09 10:00:00'

it.each([
  [{ GiftTypeId: 1 }, 'coupons'],
  [{ GiftTypeId: 2 }, 'points'],
  [{ GiftTypeId: 3 }, 'other'],
  [{ Source: 1 }, 'other'],
  [{}, 'toFillIn'],
  [{ ExpireTime: earlier }, 'expired'],
  [{ ExpireTime: earlier, HasReceiverInformation: true }, 'filledIn'],
  [{ IsReceiverInformationRequired: false }, 'filledIn'],
])('a prize with %o is %s', (particulars, state) => {
  // As it stands, this prize is 'toFillIn', since it ends eight days after `now`. Details already
  // given outweigh an end in the past, hence 'filledIn' for that row.
  const prize: GiftRecord = {
    RecordId: 1,
    GameId: 1,
    GameTitle: '',
    GiftName: '',
    Source: 2,
    HasReceiverInformation: false,
    IsReceiverInformationRequired: true,
    ExpireTime: later,
    ReceivedTime: earlier,
    GiftReceiveCaption: '',
    ...particulars,
  }
  expect(stateOf(prize, now)).toBe(state)
})
