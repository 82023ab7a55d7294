import type { ParcelRecord } from '@/backend/endpoints/parcels'
import type { Id } from '@/backend/http'

/** The numbers are those of the route's `tab`. */
export const ParcelTab = { unclaimed: 0, received: 1, returned: 2 } as const
export type ParcelTab = (typeof ParcelTab)[keyof typeof ParcelTab]

/** The values of `PostalStorageStatusDictionary`. */
export const StorageState = { waiting: 1, stored: 2 } as const

export const isInSmartLocker = (parcel: Pick<ParcelRecord, 'SmartLocker' | 'ReceiveType'>, storageState?: number) =>
  Boolean(parcel.SmartLocker) && (storageState === StorageState.stored || parcel.ReceiveType === '4')

const placeMarker = '【位置】'

/** The office writes the storage place into the remark, after the last marker. */
export function splitNote(text: string | null) {
  const remark = text ?? ''
  const start = remark.lastIndexOf(placeMarker)
  return start < 0 ? { note: remark, place: '' } : { note: remark.slice(0, start), place: remark.slice(start) }
}

/** 12, 3, 12 and A1 give "#3, #12x2, #A1". */
export function formatPostalNumbers(numbers: Id[]) {
  const texts = numbers.map(String)
  const rank = (text: string) => (/^(0|[1-9]\d*)$/.test(text) ? Number(text) : Number.MAX_VALUE)
  return [...new Set(texts)]
    .sort((a, b) => rank(a) - rank(b))
    .map((number) => {
      const count = texts.filter((text) => text === number).length
      return count > 1 ? `#${number}x${count}` : `#${number}`
    })
    .join(', ')
}
