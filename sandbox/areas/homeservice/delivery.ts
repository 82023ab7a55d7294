/*
 * Turns an address into a postal code, and a postal code into delivery days, surcharges and
 * whether the place is served. findDelivery checks the request against the service's sizes before
 * it looks at the code. Its surcharges come from surchargesOf, which builds them from those same
 * sizes.
 */
import type { Delivery } from '../../../src/backend/records/services.ts'
import { Refusal, type Request } from '../../endpoint.ts'
import type { Order } from '../../world/orders.ts'
import { cities } from '../../world/places.ts'
import { findService, type SampleService } from '../../world/services.ts'
import { categoryOf, optionsOf } from './serviceOptions.ts'

/** The carrier's number for one of the order's parcels. */
export const trackingNumber = ({ id }: Order, place = 0) => `9042${id}${place}`

/** The postal code lookup has no answer for this street. */
export const unknownStreet = '新闢路'

/** The district's three digits, and two for the street. Null for an unknown address. */
export function findPostalCode(address: string) {
  // City and area are joined, so an address matches only if it begins with both and has nothing
  // between them.
  const district = cities
    .flatMap(({ city, area }) => area.map(({ area, Zip5 }) => ({ name: city + area, Zip5 })))
    .find(({ name }) => address.startsWith(name))
  if (!district || address.includes(unknownStreet)) return null
  const street = address.codePointAt(district.name.length) ?? 0
  // The remainder is 0 to 49, so the suffix runs from 41 to 90 and has two digits. An address that
  // ends after the district counts as 0 and gets 41.
  return district.Zip5 + String(41 + (street % 50))
}

// By the first three digits of the postal code.
const islands = /^(88\d|89\d|209|21[012]|929|95[12])/
/**
 * Some codes are in both lists: 882 gets both surcharges and 1 + 3 + 2 = 6 days.
 */
const remote = /^(233|313|336|424|546|605|88[23]|95[12])/
const notServed = /^896/

/** The two categories that a parcel's address can add to its order. */
export function surchargesOf(service: SampleService, fileUrl: Request['fileUrl']) {
  const sizes = optionsOf(service, fileUrl).flatMap((category) => category.price_option)
  // One item for each size, in the same order, because findDelivery pairs them by index. The
  // prices run 90, 110, 130.
  const islandItems = sizes.map((size, index) => ({ name: `離島加價（${size.price_name}）`, price: 90 + index * 20 }))
  const island = categoryOf({ name: '離島加價', kind: 'items', items: islandItems }, service.id * 10 + 8, fileUrl)
  const farItems = [{ name: '偏遠地區加價', price: 150 }]
  const far = categoryOf({ name: '偏遠地區加價', kind: 'items', items: farItems }, service.id * 10 + 9, fileUrl)
  return { island, far }
}

export function findDelivery({ text, value, number, fileUrl }: Request): Delivery {
  const service = findService(number('ServiceId'))
  if (text('ServiceProcessMode') !== service.processMode) throw new Refusal(400000, '這項服務不是由這家物流商配送')
  const code = text('PostalCode')
  if (!/^\d{3,5}$/.test(code)) throw new Refusal(400000, '郵遞區號格式錯誤')
  const sizes = optionsOf(service, fileUrl).flatMap((category) => category.price_option)
  // A missing value gives an empty list, and a single id a list of one.
  const ordered = [value('PriceOptionIds') ?? []].flat()
  if (ordered.some((id) => !sizes.some((size) => size.price_id === Number(id)))) throw new Refusal(404001, '找不到品項')

  const [isIsland, isRemote] = [islands.test(code), remote.test(code)]
  const { island, far } = surchargesOf(service, fileUrl)
  return {
    NotSend: Number(notServed.test(code)),
    SendDays: 1 + (isIsland ? 3 : 0) + (isRemote ? 2 : 0),
    OutlyingIsland: isIsland,
    OutlyingIslandOption: isIsland ? { service_detail: [{ category: [island] }] } : null,
    FarSendOption: isRemote ? { service_detail: [{ category: [far] }] } : null,
    OutlyingIslandCorresponds: isIsland
      ? island.price_option.map(({ price_id }, index) => ({
          OutlyingIslandPriceId: price_id,
          PriceId: sizes[index]?.price_id ?? 0,
        }))
      : null,
  }
}
