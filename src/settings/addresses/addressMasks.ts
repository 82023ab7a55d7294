import type { SavedAddress } from '@/backend/store/session'

/** Hides every third character of the street address. */
export function maskAddress({
  PostNumber,
  City,
  Area,
  Address,
}: Pick<SavedAddress, 'PostNumber' | 'City' | 'Area' | 'Address'>) {
  const street = Array.from(Address.replace(/\s/g, ''), (letter, index) => (index % 3 === 2 ? '*' : letter))
  return [PostNumber, ' ', City, Area, ...street].join('')
}
