import { flushPromises } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import type { GiftRecord } from '@/backend/endpoints/games'
import type { Page } from '@/backend/http'
import { stateOf } from './prizeRules'
import { useReloadedList } from './useReloadedList'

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

it('reloads as many rows as it shows, and a pull starts over; a failure changes neither', async () => {
  const rows = Array.from({ length: 70 }, (_, row) => row)
  const read = vi.fn(({ MaxCount, Offset }: Page) => Promise.resolve(rows.slice(Offset, Offset + MaxCount)))
  const { list, startOver } = useReloadedList(read, { id: String })
  await list.load()
  await list.loadMore()
  await list.loadMore()
  read.mockRejectedValueOnce(new Error('no answer'))
  await startOver()
  expect(list.items).toHaveLength(60)
  await list.load()
  await list.loadMore()
  expect(list.items).toEqual(rows)
  await startOver()
  await flushPromises()
  expect(list.items).toHaveLength(20)
  expect(read.mock.calls.map(([{ Offset, MaxCount }]) => `${Offset}+${MaxCount}`)).toEqual([
    '0+20',
    '20+20',
    '40+20',
    '0+20',
    '0+60',
    '60+20',
    '0+20',
  ])
})
