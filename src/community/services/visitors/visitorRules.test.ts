/*
 * Pins down the limits of the visitor form: proposed and permitted arrival times, the order of
 * error messages and the length of a plate.
 */
import { expect, it } from 'vitest'
import { arrivalRefusal, checkForm, defaultArrival, limitLicensePlate } from './visitorRules'

const at = (time: string, day = 1) => Date.parse(`2024-05-0${day}T${time}`)

// 10:07:33 plus two hours is 12:07:33; the minutes go up to 10 and the seconds stay. 12:55 is a
// multiple of five already.
it.each([
  ['10:07:33', '12:10:33'],
  ['10:58', '13:00'],
  ['10:55', '12:55'],
])('proposes an arrival at %s: %s', (now, arrival) => expect(defaultArrival(at(now))).toBe(at(arrival)))

// Now is 10:00:30. 10:00:00 lies in the current minute and passes, while exactly 48 hours later is
// already refused.
it.each([
  [at('09:59:59'), '不可選擇過去時間'],
  [at('10:00:00'), undefined],
  [at('09:55', 3), undefined],
  [at('10:00:30', 3), '僅能選擇48小時內的時間'],
])('checks a picked arrival (%#)', (time, refusal) => expect(arrivalRefusal(time, at('10:00:30'))).toBe(refusal))

it.each([
  [{}, undefined],
  [{ CellPhone: '912345678', LicensePlateNumber: 'abc-1234' }, undefined],
  [{ hasTablet: false, GuestName: '王' }, '資料填寫不完整'],
  [{ GuestName: '  ' }, '資料填寫不完整'],
  [{ GuestName: '王', CellPhone: '1' }, '訪客/廠商名稱請輸入最少為2個字'],
  [{ CellPhone: '0812345678', LicensePlateNumber: '車' }, '手機號碼格式錯誤'],
  [{ LicensePlateNumber: 'AB 123' }, '車號格式錯誤'],
])('reports the first error of %j', (change, message) => {
  // Each row changes a valid form, so the message comes from that change alone.
  const form = { hasTablet: true, GuestName: '王伯', CellPhone: '', LicensePlateNumber: '', ...change }
  expect(Object.values(checkForm(form)).find(Boolean)).toBe(message)
})

it('allows an eighth character only in a plate with a dash', () =>
  expect(['ABC123456', 'ABC-12345'].map(limitLicensePlate)).toEqual(['ABC1234', 'ABC-1234']))
