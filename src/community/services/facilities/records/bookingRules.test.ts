/*
 * Checks how a booking is classified around its start and end, and how its time and points are
 * worded. The cases vary one base entry, a booking from 19:00 to 20:00, and set the clock relative
 * to its start.
 */
import { expect, it } from 'vitest'
import type { ReservationHistoryEntry } from '@/backend/endpoints/facilities'
import { switchLanguage } from '@/i18n/messages'
import { classifyRecord, pointText, timeText } from './bookingRules'

const entry: ReservationHistoryEntry = {
  res_id: 1,
  tablet_id: 1,
  tablet_note: 'A1',
  pf_name: '健身房',
  res_start: '2024-05-01 19:00',
  res_due: '20:00',
  week: '三',
  people: 1,
  point: 20,
  PointList: [],
  res_status: 1,
  lend: 0,
  reservation_by: '',
  cancel_by: '',
  res_cancelTime: -1,
  isDevice: 1,
  return_point: 1,
}

// Positive numbers lie before the start, negative ones after it. With a deadline of 120, exactly
// 120 minutes is too late and 121 is in time. At -59 the booking still runs; at -60 its end is
// reached and it becomes a no-show, unless it is due at 24:00.
it.each([
  [30, {}, { isCurrent: true, minute: 30, canCancel: true, tag: null }],
  [0.4, {}, { minute: 0, canCancel: true }],
  [61, {}, { minute: null }],
  [120, { res_cancelTime: 120 }, { canCancel: false }],
  [121, { res_cancelTime: 120 }, { canCancel: true }],
  [121, { res_cancelTime: 0 }, { canCancel: false }],
  [121, { isDevice: 0 }, { canCancel: false }],
  [30, { res_status: 0 }, { isCurrent: false, minute: null, canCancel: false, tag: 'cancelled' }],
  [-59, {}, { isCurrent: true, minute: null, canCancel: false, tag: null }],
  [-60, {}, { isCurrent: false, tag: 'noShow' }],
  [-60, { res_due: '24:00' }, { isCurrent: true }],
  [-90, { res_status: 2, lend: 1 }, { tag: 'notReturned' }],
  [-90, { res_status: 2 }, { tag: null }],
])('classifies a booking %d minutes before its start: %j', (minutes, change, expected) => {
  // For example, 30 sets the clock to 18:30 and -59 to 19:59.
  const now = Date.parse('2024-05-01T19:00') - minutes * 60_000
  expect(classifyRecord({ ...entry, ...change }, now)).toMatchObject(expected)
})

it('words the time and the points', async () => {
  const PointList = [
    { point_name: '一般點數', point: 6 },
    { point_name: '現金點數', point: 4 },
  ]
  expect(timeText(entry)).toBe('2024/05/01(三) 19:00-20:00')
  // Without a list of kinds the total of 20 is worded; with one, only the 6 and the 4 are.
  expect([pointText(entry), pointText({ ...entry, PointList })]).toEqual([
    '點數：20點 ',
    '一般點數：6點 現金點數：4點 ',
  ])
  await switchLanguage('en')
  expect(timeText(entry)).toBe('2024/05/01 (Wed) 19:00-20:00')
  // The language is shared state, so it is put back for whatever runs next.
  await switchLanguage('zhTW')
})
