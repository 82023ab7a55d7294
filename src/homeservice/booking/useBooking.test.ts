/*
 * Follows one booking across several days to show that suggested times and chosen times are kept
 * apart. The calendar and the opening hours come from mocked endpoints, and the composable loads
 * them when it is created. After that, each change of date is read back through the selected
 * hours.
 */
import { flushPromises } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { effectScope, ref } from 'vue'
import { mainGetServiceTimes, serviceCustomDatesGet30WorkingDays } from '@/backend/endpoints/services'
import { responseWith } from '@/backend/fakeBackEnd'
import type { Service } from '@/backend/records/services'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { useBooking } from './useBooking'

vi.mock('@/backend/endpoints/services')
vi.mock('@/shell/page/usePageEvents')

/**
 * Owns the watchers and computed values that a component would otherwise clean up.
 */
const scope = effectScope()
afterEach(() => {
  scope.stop()
  vi.useRealTimers()
})

it('suggests the first time of another day, unless the user has chosen one', async () => {
  // Only `Date` is faked, so that promises and real timers still let `flushPromises` finish.
  vi.useFakeTimers({ now: new Date('2026-03-02T16:20:00+08:00'), toFake: ['Date'] })
  vi.mocked(usePageEvents).mockReturnValue({ isInFront: ref(true), isCurrent: ref(true) } as never)
  const days = ['2026/03/02', '2026/03/03', '2026/03/04', '2026/03/05'].map((FeatureDate) => ({
    FeatureDate,
    IsWork: true,
  }))
  vi.mocked(serviceCustomDatesGet30WorkingDays).mockResolvedValue(responseWith(days))
  // Monday to Wednesday close at 18:00, Thursday at 12:00.
  const times = [18, 18, 18, 12].map((end, day) => ({
    ServiceId: 1,
    Days: day + 1,
    StartTime: '09:00',
    DueTime: `${end}:00`,
  }))
  vi.mocked(mainGetServiceTimes).mockResolvedValue(responseWith(times))

  const page = scope.run(() => useBooking({ service_id: 1, serviceTimeType: { id: 4 } } as Service))
  await flushPromises()
  const hours = () => [page?.booking.selectDateTime_start.selectHour, page?.booking.selectDateTime_due.selectHour]
  // At 16:20, the next full hour is 17:00, and the end follows one step later.
  expect(hours()).toEqual(['17', '18'])
  page?.triggerSelectDate('2026/03/03')
  expect(hours()).toEqual(['09', '10'])
  page?.setStart({ selectHour: '13', selectMinute: '00' })
  page?.setEnd({ selectHour: '15', selectMinute: '00' })
  page?.triggerSelectDate('2026/03/04')
  expect(hours()).toEqual(['13', '15'])
  page?.triggerSelectDate('2026/03/05')
  // 13:00 isn't offered on Thursday, so the first time is suggested, with an end to match.
  expect(hours()).toEqual(['09', '10'])
  page?.triggerSelectDate('2026/03/04')
  // The suggestion for Thursday didn't replace the choice, which returns on a day that offers it.
  expect(hours()).toEqual(['13', '15'])
})
