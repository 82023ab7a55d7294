import { formalName } from '@/base/formats'
import { $checkNoSpecialLetter } from '@/base/validators'
import type { Delivery } from '@/backend/records/services'
import { isPhone } from '@/community/address/addressRules'
import { itemsTotal } from '../parts/money'
import type { Recipient } from '../parts/orderDraft'
import { emptySelection, pricedItems, type Category } from '../parts/selection'

export type ContactField = 'name' | 'phone' | 'cityarea' | 'address'

/** The first reason why the recipient can't be used, as the key of its message, with the fields that it concerns. */
export function recipientFault({ name, phone, post_id, city, area, address }: Recipient) {
  const values = { name, phone, cityarea: post_id && city && area, address }
  const empty = (Object.keys(values) as ContactField[]).filter((field) => !values[field])
  if (empty.length) return { reason: 'RequiredItemEmpty', fields: empty } as const
  if (!$checkNoSpecialLetter(name)) return { reason: 'NameFormatError', fields: ['name'] } as const
  if (!$checkNoSpecialLetter(address)) return { reason: 'AddressFormatError', fields: ['address'] } as const
  return isPhone(phone) ? null : ({ reason: 'PhoneFormatError', fields: ['phone'] } as const)
}

const withoutPrefix = (text: string, prefix: string) => (text.startsWith(prefix) ? text.slice(prefix.length) : text)

/** The place in the official spelling, and the address without a city and district that were typed into it. */
export function officialPlace(recipient: Recipient) {
  const [city, area] = [formalName(recipient.city), formalName(recipient.area)]
  return { city, area, address: withoutPrefix(withoutPrefix(formalName(recipient.address), city), area) }
}

/** The categories that a delivery adds to the order, and what they cost. */
export function surchargesOf(delivery: Delivery, ordered: Category[]) {
  const island = emptySelection(delivery.OutlyingIslandOption, { withoutPromotions: true })
  const far = emptySelection(delivery.FarSendOption, { withoutPromotions: true })

  const pairs = delivery.OutlyingIslandCorresponds
  if (island.length && !pairs) throw new Error('The island surcharges belong to no items')
  const islandPairs = new Map(pairs?.map((pair) => [String(pair.OutlyingIslandPriceId), String(pair.PriceId)]))
  const counts = new Map(pricedItems(ordered).map((item) => [String(item.price_id), item.num]))
  for (const item of pricedItems(island)) item.num = counts.get(islandPairs.get(String(item.price_id)) ?? '') ?? 0
  for (const item of pricedItems(far)) item.num = 1

  const categories = [...island, ...far].map((category) => ({ ...category, isFarAddOption: true }))
  return { categories, addPrice: itemsTotal(categories), isIsland: island.length > 0, isFar: far.length > 0 }
}
