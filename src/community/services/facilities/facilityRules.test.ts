/*
 * Checks the wording and date rules of facilities and the order of favorites, against the Chinese
 * texts. Tables of cases run through the formatters, with `week` supplying the opening days. The
 * favorites test works on real entries in local storage.
 */
import { expect, it } from 'vitest'
import {
  dateRefusal,
  formatCancelInfo,
  formatIntroduction,
  formatOpenTime,
  formatPointUnit,
  formatTimeUnit,
} from './facilityRules'
import { favoriteIds, favoritesFirst, setFacilityFavor } from './favorites'

/**
 * The flags start on Monday, so '1111100' opens Monday to Friday. 'all' is just one value that
 * differs from 'none', and only 'none' means closed.
 */
function week(flags: string) {
  const day = (index: number) => (flags[index] === '1' ? 'all' : 'none')
  return { w_mon: day(0), w_tue: day(1), w_wed: day(2), w_thu: day(3), w_fri: day(4), w_sat: day(5), w_sun: day(6) }
}

it.each([
  ['1111111', '星期一至星期日開啟'],
  ['1111100', '星期一至星期五 開啟'],
  ['0000011', '假日 開啟'],
  ['1010100', '每星期一、三、五開啟'],
  ['0111110', '每星期二、三、四、五、六開啟'],
])('words the opening days %s', (flags, text) => expect(formatOpenTime(week(flags))).toBe(text))

// The present is fixed at 10:00 on 1 May 2024, and Mondays are closed. Whole days count: midnight
// of that day passes although it is ten hours back, and so does 23:59 on the last day. An empty
// limit refuses nothing.
it.each([
  ['2024-04-30T23:59', '2024-05-10', '請選擇正確日期'],
  ['2024-05-01T00:00', '2024-05-10', undefined],
  ['2024-05-06T10:00', '2024-05-10', '星期一未開放'],
  ['2024-05-10T23:59', '2024/05/10', undefined],
  ['2024-05-11T00:00', '2024-05-10', '超出可預約日期'],
  ['2030-05-11T00:00', '', undefined],
])('checks the date %s against the limit %s', (date, res_allowTime, refusal) => {
  const facility = { ...week('0111111'), res_allowTime }
  expect(dateRefusal(facility, new Date(date), new Date('2024-05-01T10:00'))).toBe(refusal)
})

// The cases hold only the two fields that are read, hence the cast below.
it.each([
  [{ res_pointRule: 0, point: 20 }, '不扣點'],
  [{ res_pointRule: 4, point: 20 }, '20點 / 人'],
  [{ res_pointRule: 1, point: null }, '0點 / 戶(不限時間)'],
])('words the price %o', (price, text) => expect(formatPointUnit(price as never)).toBe(text))

// The 100 shows that the minutes are the real remainder, 40, and aren't rounded to half an hour.
it('words time units', () =>
  expect([0, 30, 90, 100, 120].map(formatTimeUnit)).toEqual([
    '每30分鐘',
    '每30分鐘',
    '每1小時30分鐘',
    '每1小時40分鐘',
    '每2小時',
  ]))

it.each([
  [0, 1, '無法取消預約', '無法取消'],
  [-1, 1, '不限制時間', '請於預約時間到前完成'],
  [-1, 0, '不限制時間', '時間截止前皆開放取消'],
  [45, 1, '45分鐘', '請於45分鐘前完成'],
  [120, 0, '2小時', '需於2小時前完成'],
])('words the cancellation rule %i, refund %i', (res_cancelTime, return_point, title, text) =>
  expect(formatCancelInfo({ res_cancelTime, return_point })).toEqual({ title, text: expect.stringContaining(text) }),
)

// The first "<" is followed by a letter but meets another "<" before any ">", so it begins no
// complete tag and is escaped.
it('keeps every word of an introduction, with or without markup', () => {
  const text = '身高<b 線者請勿使用\n<b class="x">3 < 5</b><br/>'
  expect(formatIntroduction(text)).toBe('身高&lt;b 線者請勿使用<br><b class="x">3 &lt; 5</b><br/>')
})

it('lists the newest favorite first, whether ids are numbers or strings', () => {
  // Stored oldest first, with a null that has to be dropped and with ids of both types.
  localStorage.setItem('facilityFavor', '[{"pfId":"2","time":10},null,{"pfId":4,"time":20}]')
  const order = () => favoritesFirst([{ pf_id: 1 }, { pf_id: 2 }, { pf_id: 3 }, { pf_id: '4' }], favoriteIds())
  expect(order().map(({ pf_id }) => pf_id)).toEqual(['4', 2, 1, 3])
  setFacilityFavor('4', false)
  // Facility 3 gets the present time, far above 10, and so leads; 4 is no longer a favorite and
  // returns to its place in the list.
  setFacilityFavor('3', true)
  expect(order().map(({ pf_id }) => pf_id)).toEqual([3, 2, 1, '4'])
})
