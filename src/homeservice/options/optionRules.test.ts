/*
 * Tables of examples pin down the rules of the options step: when a category is still incomplete,
 * what a tap does to its choices, which page follows, and what a leaving user is offered. A row
 * supplies just the fields its rule reads, and the result is compared as a plain value, so a
 * changed rule fails under its own row. The offer rows are laid over a shared baseline visit and
 * history and state only what differs from it.
 */
import { expect, it } from 'vitest'
import type { Service } from '@/backend/records/services'
import { aCategory, anItem } from '../parts/itemFixtures'
import { pageAfterBooking, pageAfterOptions } from '../parts/orderSteps'
import { isReviewDeep, winBackOffer, type MemberHistory, type Visit } from './leaveRules'
import { isIncomplete, selectCheckbox } from './optionRules'

/**
 * The position becomes the option_id, so choices(true, false) gives choice 0 ticked and choice 1
 * not.
 */
const choices = (...ticks: boolean[]) =>
  ticks.map((isCheck, option_id) => ({ option_id, option_name: '', option_desc: '', Images: [], isCheck }))

// Kind 1 adds up quantities: one item of 1 misses a limit of 2, two items of 1 meet it. Kind 3
// counts as complete despite its limit of 1, because demandOf asks nothing of a kind it has no
// case for. For kind 5 is_required decides, and lowest_limit is ignored.
it.each([
  [{ category_option: 1, lowest_limit: 2, price_option: [anItem({ num: 1 })] }, true],
  [{ category_option: 1, lowest_limit: 2, price_option: [anItem({ num: 1 }), anItem({ num: 1 })] }, false],
  [{ category_option: 2, option: choices(false) }, true],
  [{ category_option: 3, lowest_limit: 1, option: choices(false) }, false],
  [{ category_option: 4, option: choices(false) }, false],
  [{ category_option: 4, lowest_limit: 2, option: choices(true, false) }, true],
  [{ category_option: 5, is_required: true }, true],
  [{ category_option: 5, lowest_limit: 1 }, false],
])('category %# is incomplete or not', (fields, expected) => expect(isIncomplete(aCategory(fields))).toBe(expected))

// A second tap on the ticked choice of kind 2 leaves it ticked. In kind 4 the maximum of 2 blocks
// a third tick but not the removal of one.
it.each([
  { category_option: 2, before: [true, false], tap: 1, after: [false, true], accepted: true },
  { category_option: 2, before: [true, false], tap: 0, after: [true, false], accepted: true },
  { category_option: 4, before: [true, true, false], tap: 2, after: [true, true, false], accepted: false },
  { category_option: 4, before: [true, true, false], tap: 0, after: [false, true, false], accepted: true },
])('in a category of kind $category_option, a tap on $tap turns $before into $after', (example) => {
  const category = aCategory({ ...example, max_limit: 2, option: choices(...example.before) })
  // The choice must come out of the category itself, since selectCheckbox compares by identity and
  // changes the object in place.
  expect(selectCheckbox(category, category.option[example.tap] ?? expect.fail())).toBe(example.accepted)
  expect(category.option.map(({ isCheck }) => isCheck)).toEqual(example.after)
})

// Time type 1 goes to booking first. With 9 or null the contact mode decides at once: 2 and 3 lead
// to the contact page, 1 to the checkout. After booking, mode 2 alone still leads to the contact
// page.
it.each([
  [1, 2, 'serviceBooking', 'serviceContact'],
  [1, 3, 'serviceBooking', 'serviceCheckout'],
  [9, 3, 'serviceContact', 'serviceCheckout'],
  [9, 1, 'serviceCheckout', 'serviceCheckout'],
  [null, 2, 'serviceContact', 'serviceContact'],
])('time type %s with contact mode %d leads to %s', (time, contact, afterOptions, afterBooking) => {
  const service = { serviceTimeType: time && { id: time }, serviceMultipContact: { id: contact } } as Service
  expect([pageAfterOptions(service, false), pageAfterBooking(service)]).toEqual([afterOptions, afterBooking])
  // A platform consultation skips booking and contact, whatever the two ids say.
  expect(pageAfterOptions(service, true)).toBe('serviceCheckout')
})

const glance: Visit = {
  everClickAddButLeave: false,
  isReviewDeep: false,
  isStayLong: false,
  everEnterServiceCheckout: false,
  leaves: { Consultation: 0, ReceiveGift: 0 },
}
const newcomer = { ServiceTypeHasOrder: false, ServiceTypeByPlatformConsultation: false, isGiftFree: true }
/**
 * Deep reading is included so that a user who can't get the gift still counts as interested and
 * falls through to the consultation.
 */
const added = { everClickAddButLeave: true, isReviewDeep: true }

// The gift rule is final once it applies: after three declined gifts the result is null, although
// the same visit would qualify for a consultation.
it.each<[string, Partial<Visit>, MemberHistory | null, string | null]>([
  ['only glanced', {}, newcomer, null],
  ['added an item', added, newcomer, 'gift'],
  ['declined three gifts', { ...added, leaves: { Consultation: 0, ReceiveGift: 3 } }, newcomer, null],
  ['holds the gift', added, { ...newcomer, isGiftFree: false }, 'consultation'],
  ['was advised before', added, { ...newcomer, ServiceTypeByPlatformConsultation: true }, 'consultation'],
  ['has ordered before', added, { ...newcomer, ServiceTypeHasOrder: true }, null],
  ['is a visitor', added, null, 'line'],
  ['stayed long', { isStayLong: true }, newcomer, 'consultation'],
  ['saw the checkout', { everEnterServiceCheckout: true }, newcomer, 'consultation'],
  ['declined help three times', { isStayLong: true, leaves: { Consultation: 3, ReceiveGift: 0 } }, newcomer, null],
])('the offer to somebody who %s', (_, visit, history, offer) => {
  expect(winBackOffer({ is_platform_consultation: true } as Service, { ...glance, ...visit }, history)).toBe(offer)
})

// With a height of 600, 500 of 1600 is exactly 50 percent and not enough, while 510 gives 51. A
// list of 600 can't scroll and counts as read.
it.each([
  [0, 600, true],
  [500, 1600, false],
  [510, 1600, true],
])('scrolled to %d of %d counts as read deeply: %s', (scrollTop, scrollHeight, expected) => {
  expect(isReviewDeep({ scrollTop, scrollHeight, clientHeight: 600 })).toBe(expected)
})
