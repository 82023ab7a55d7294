/*
 * Checks the rules for a contact: which fault a recipient gets, how a typed address is brought
 * into the official form, and what a delivery adds to the order. The tables start from one valid
 * recipient or one island delivery and change a few fields per row.
 */
import { describe, expect, it } from 'vitest'
import type { Delivery } from '@/backend/records/services'
import { aCategory, anItem } from '../parts/itemFixtures'
import { itemsTotal } from '../parts/money'
import { officialPlace, recipientFault, surchargesOf } from './contactRules'

const recipient = {
  name: '林志遠',
  phone: '0912345678',
  post_id: '106',
  city: '臺北市',
  area: '大安區',
  address: '復興南路1號',
}

// The rows also fix the priority: empty fields come before format errors, then name, address and
// phone. The row with a bad name and a bad address expects the name alone.
it.each([
  [{}, null],
  [{ phone: '0223456789' }, null],
  [{ phone: '0223456789#123' }, null],
  [{ phone: '091234567' }, { reason: 'PhoneFormatError', fields: ['phone'] }],
  [{ phone: '02-23456789' }, { reason: 'PhoneFormatError', fields: ['phone'] }],
  [{ phone: '02345678' }, { reason: 'PhoneFormatError', fields: ['phone'] }],
  [{ phone: '223456789' }, { reason: 'PhoneFormatError', fields: ['phone'] }],
  [
    { name: '林.', address: '1#' },
    { reason: 'NameFormatError', fields: ['name'] },
  ],
  [
    { address: '1#', phone: '1' },
    { reason: 'AddressFormatError', fields: ['address'] },
  ],
  [
    { name: '', post_id: '' },
    { reason: 'RequiredItemEmpty', fields: ['name', 'cityarea'] },
  ],
])('a recipient with %j has the fault %j', (fields, fault) => {
  expect(recipientFault({ ...recipient, ...fields })).toEqual(fault)
})

// A city or district is cut from the start of the address; the district inside the third address
// stays.
it.each([
  ['台北市大安區復興南路一段1號', '復興南路一段1號'],
  ['大安區台大路台電巷', '臺大路臺電巷'],
  ['和平東路大安區公所旁', '和平東路大安區公所旁'],
])('the address %s becomes %s', (address, street) => {
  const expected = { city: '臺北市', area: '大安區', address: street }
  expect(officialPlace({ ...recipient, address })).toEqual(expected)
  // Either spelling of the city must lead to the same result.
  expect(officialPlace({ ...recipient, city: '台北市', address })).toEqual(expected)
})

describe('surcharges', () => {
  const group = (...items: [id: number, price: number][]) => ({
    service_detail: [
      { category: [aCategory({ price_option: items.map(([price_id, price]) => anItem({ price_id, price })) })] },
    ],
  })
  // Three of item 1 at the island price 90 make 270, and item 2 adds nothing to the expected sums.
  // With the remote charge of 150 the total is 420.
  const ordered = [aCategory({ price_option: [anItem({ price_id: 1, num: 3 }), anItem({ price_id: 2 })] })]
  const island: Delivery = {
    NotSend: 0,
    SendDays: 4,
    OutlyingIsland: true,
    OutlyingIslandOption: group([81, 90], [82, 110]),
    FarSendOption: null,
    OutlyingIslandCorresponds: [1, 2].map((PriceId) => ({ PriceId, OutlyingIslandPriceId: 80 + PriceId })),
  }

  it.each([
    ['an island, per parcel', island, 270],
    ['a remote area, once', { ...island, OutlyingIslandOption: null, FarSendOption: group([91, 150]) }, 150],
    ['both', { ...island, FarSendOption: group([91, 150]) }, 420],
  ])('for %s: the sum that is asked is the sum that joins the order', (_, delivery, amount) => {
    const { categories, addPrice } = surchargesOf(delivery, ordered)
    expect([addPrice, itemsTotal(categories)]).toEqual([amount, amount])
    expect(categories.map((category) => category.isFarAddOption)).not.toContain(undefined)
  })

  it('fail when the island prices belong to no item', () => {
    // Without the pairs no count can be found, and the island charge would silently come to 0.
    expect(() => surchargesOf({ ...island, OutlyingIslandCorresponds: null }, ordered)).toThrow()
  })
})
