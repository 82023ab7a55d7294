/*
 * Pins the conversion of chosen Gregorian dates, then checks the helpers, the -1 answers and the
 * way there and back. The table covers one direction only; the last test feeds each result into
 * the reverse conversion, so the two must agree.
 */
import { expect, it } from 'vitest'
import { LunarCalendar } from './lunarCalendar'

const { solar2lunar, lunar2solar, getTerm, lYearDays, toAstro, toChinaDay } = LunarCalendar

// Only the fields named in a row are compared. On 2024-2-4 the month's name changes with the solar
// term, while `gzYear` stays 癸卯 until Lunar New Year.
it.each([
  [1900, 1, 31, { lYear: 1900, IMonthCn: '正月', IDayCn: '初一', gzYear: '庚子', Animal: '鼠', gzDay: '甲辰' }],
  [2000, 1, 1, { gzDay: '戊午', ncWeek: '星期六', isTerm: false, Term: null }],
  [2023, 3, 22, { IMonthCn: '閏二月', lMonth: 2, lDay: 1, isLeap: true }],
  [2023, 4, 19, { IMonthCn: '閏二月', IDayCn: '廿九' }],
  [2023, 4, 20, { IMonthCn: '三月', lDay: 1, isLeap: false, Term: '穀雨' }],
  [2024, 2, 3, { gzMonth: '乙丑' }],
  [2024, 2, 4, { Term: '立春', gzMonth: '丙寅', gzYear: '癸卯', nWeek: 7, ncWeek: '星期日' }],
  [2024, 2, 9, { lYear: 2023, IMonthCn: '臘月', IDayCn: '三十', Animal: '兔' }],
  [2024, 12, 21, { Term: '冬至', astro: '射手座' }],
  [2025, 8, 23, { IMonthCn: '七月', lDay: 1, Term: '處暑' }],
  [2027, 2, 6, { lMonth: 1, lDay: 1 }],
  [2030, 2, 3, { lMonth: 1, lDay: 1 }],
  [2100, 12, 31, { lYear: 2100, lMonth: 12, lDay: 1 }],
])('converts %i-%i-%i', (year, month, day, expected) => {
  expect(solar2lunar(year, month, day)).toMatchObject(expected)
})

it('names days and signs, and counts the days of a year', () => {
  expect([10, 11, 20, 21, 30].map(toChinaDay)).toEqual(['初十', '十一', '二十', '廿一', '三十'])
  expect([toAstro(1, 19), toAstro(1, 20), toAstro(12, 22)]).toEqual(['摩羯座', '水瓶座', '摩羯座'])
  expect([1903, 2023, 2024].map(lYearDays)).toEqual([383, 384, 354])
  expect(solar2lunar()).toMatchObject({ isToday: true })
})

it('gives -1 for what does not exist or is out of range', () => {
  // The causes differ: the leap sixth month of 2025 has only 29 days, and day 2 of month 12 in
  // 2100 already falls in 2101.
  const results = [
    solar2lunar(1900, 1, 30),
    solar2lunar(2101, 1, 1),
    lunar2solar(2024, 2, 1, true),
    lunar2solar(2025, 6, 30, true),
    lunar2solar(2100, 12, 2),
    getTerm(2024, 25),
    getTerm(1899, 1),
  ]
  expect(new Set(results)).toEqual(new Set([-1]))
})

it('converts back to the same day, throughout the range', () => {
  // Offset 73,384 would be 1 January 2101, the first day out of range.
  for (let offset = 0; offset < 73_384; offset += 13) {
    const date = new Date(1900, 0, 31 + offset)
    const lunar = solar2lunar(date.getFullYear(), date.getMonth() + 1, date.getDate())
    if (lunar === -1) expect.unreachable(date.toDateString())
    // Without `isLeap`, a day of a leap month would come back as one of the ordinary month.
    expect(lunar2solar(lunar.lYear, lunar.lMonth, lunar.lDay, lunar.isLeap)).toEqual(lunar)
  }
})
