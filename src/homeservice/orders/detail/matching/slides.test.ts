/*
 * Checks how `confirmedSlides` turns booked visits into slides: which hours it lists and adds up,
 * how it evens out the cards, and what a missing profile does.
 */
import { expect, it } from 'vitest'
import type { Vendor } from '@/backend/endpoints/vendors'
import { confirmedSlides } from './slides'

const profiles = Object.fromEntries([71, 72].map((Id) => [Id, { Id, Name: '' } as Vendor]))
const visit = (AuthorizationSupplierId: number, Date: string, start = 9) => ({
  AuthorizationSupplierId,
  Date,
  StartTime: `${start}:30:00`,
  DueTime: `${start + 2}:30:00`,
  ServiceHour: 2,
})

// Both visits last 2 hours. With equal start and end times they count once, giving 2; at 9:30 and
// 13:30 they add up to 4.
it.each([
  ['together', [visit(71, '2026-03-01'), visit(72, '2026-03-01')], ['9:30－11:30'], 2],
  ['one after the other', [visit(71, '2026-03-01'), visit(72, '2026-03-01', 13)], ['9:30－11:30', '13:30－15:30'], 4],
])('tells the hours of two people who come %s', (_, schedule, hours, sum) => {
  const [slide] = confirmedSlides(schedule, profiles)
  expect(slide).toMatchObject({ isTeam: true, serviceHour: sum, cards: [{ Id: 71 }, { Id: 72 }] })
  expect(slide?.serviceTime.map((time) => time.hours)).toEqual(hours)
})

// The second date has one card against two, so it is filled up with null, which `card?.Id` reads
// as undefined.
it('leaves a place on the slide of a day with fewer people', () => {
  const slides = confirmedSlides([visit(71, '2026-03-01'), visit(72, '2026-03-01'), visit(71, '2026-03-08')], profiles)
  expect(slides.map(({ cards }) => cards.map((card) => card?.Id))).toEqual([
    [71, 72],
    [71, undefined],
  ])
})

// `isTeam` counts cards, not visits, so it is false here although two vendors are booked.
it('shows no card for a vendor without a profile', () => {
  const [slide] = confirmedSlides([visit(71, '2026-03-01'), visit(73, '2026-03-01')], { ...profiles, 73: null })
  expect(slide).toMatchObject({ isTeam: false, cards: [{ Id: 71 }] })
})
