/*
 * Checks that times from the community, which keeps UTC+8, mean the same on phones set to other
 * time zones. The whole suite runs once for each zone, with the process itself moved there, and
 * compares the results of rules and mounted components with one fixed moment. Taipei is the
 * control, where a mistaken use of the phone's own zone goes unnoticed; Tokyo and Los Angeles lie
 * on either side of it and expose one.
 */
import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import type { CalendarEvent } from '@/backend/endpoints/communityTools'
import type { ReservationHistoryEntry } from '@/backend/endpoints/facilities'
import type { GiftRecord } from '@/backend/endpoints/games'
import type { NotificationBoxMessage } from '@/backend/endpoints/notificationBox'
import { clocks } from '@/device/dialogs/wheelChoices'
import MessageRow from './chat/messageBox/MessageRow.vue'
import { toPhoneEvent } from './community/calendar/calendarRules'
import { articleState } from './community/notices/article/articleRules'
import { messageAge } from './community/notices/messages/personalMessages'
import { classifyRecord } from './community/services/facilities/records/bookingRules'
import { timeOn } from './community/services/facilities/reservation/calendarReminder'
import ValidityRange from './community/services/visitors/ValidityRange.vue'
import { collectionDays } from './homeservice/orders/detail/laundry/laundryRules'
import { orderDate } from './homeservice/orders/orderDate'
import { stateOf } from './rewards/games/prizeRules'

/**
 * This is 06:00 UTC: 15:00 in Tokyo, but still 22:00 on 1 March in Los Angeles, so both a wrong
 * hour and a wrong date can show.
 */
const now = Date.parse('2026-03-02T14:00+08:00')
const { TZ } = process.env

describe.each(['Asia/Taipei', 'Asia/Tokyo', 'America/Los_Angeles'])('on a phone in %s', (zone) => {
  beforeEach(() => void (process.env.TZ = zone))
  afterEach(() => void (process.env.TZ = TZ))

  it("shows a visitor's pass as the gate reads it", () => {
    const validity = { begin: now, end: now + 3_600_000 }
    const texts = mount(ValidityRange, { props: { validity } }).findAll('b')
    expect(texts.map((text) => text.text())).toEqual(['14:00', '15:00'])
  })

  it('lets a booking be cancelled until its deadline', () => {
    // Read in Tokyo's zone, 14:40 would be 05:40 UTC, twenty minutes before now, and the booking
    // would have begun already.
    const booking = { res_start: '2026-03-02 14:40', res_status: 1, res_cancelTime: 30, isDevice: 1 }
    expect(classifyRecord(booking as ReservationHistoryEntry, now)).toMatchObject({ minute: 40, canCancel: true })
  })

  it("enters bookings and events in the phone's calendar at their moment", () => {
    expect(timeOn('2026-03-02', { hour: 14, min: 0 })).toBe(now)
    const event = { title: 'Yoga', start_date: '2026-03-02', start_time: '14:00', end_time: '15:00' }
    expect(toPhoneEvent(event as CalendarEvent)).toMatchObject({ start: now, end: now + 3_600_000 })
  })

  it('ends offers and notices when the community does', () => {
    // These times carry no zone. In UTC+8 the prize and the article have half an hour left, while
    // in Tokyo's zone 14:30 would already be past.
    const prize = { Source: 2, IsReceiverInformationRequired: true, ExpireTime: '2026-03-02 14:30:00' } as GiftRecord
    expect(stateOf(prize, now)).toBe('toFillIn')
    expect(articleState({ DueDate: '2026-03-02 14:30:00', IsCheck: 1, Discussion: null }, now)).toBe('published')
    expect(messageAge('2026-03-02 13:30:00', now)).toBe('30分鐘以前')
  })

  it("dates the message box as the community's own pages do", () => {
    const message = { PushingTime: '2026-03-02T06:00:00Z', Message: {} } as NotificationBoxMessage
    expect(mount(MessageRow, { props: { message } }).text()).toContain('2026/03/02 14:00')
  })

  it('dates orders and their collection in Taiwan', () => {
    expect(orderDate('2026-03-02T06:00:00Z', { time: true })).toBe('2026/03/02 週一 14:00')
    // Both days arrive as working days. Today's is switched off for 14:30, which takes Taiwan's
    // date to recognise: in Los Angeles it is still 1 March.
    const days = ['2026/03/02', '2026/03/03'].map((FeatureDate) => ({ FeatureDate, IsWork: true }))
    expect(collectionDays(days, '14:30', now).map(({ IsWork }) => IsWork)).toEqual([false, true])
  })

  it("offers the community's time on the wheels", () => {
    // Months count from 1 here, unlike in Date, and the parts must lead back to the same moment.
    const parts = clocks.community.toParts(now)
    expect([parts, clocks.community.toTime(parts)]).toEqual([[2026, 3, 2, 14, 0], now])
  })
})
