/** A saved address. Any of its parts may be missing. */
type AddressParts = Partial<Record<'PostNumber' | 'City' | 'Area' | 'Address', string | null>>

/** Hides every third character of the street address. */
export function maskAddress({ PostNumber, City, Area, Address }: AddressParts) {
  const street = Array.from((Address ?? '').replace(/\s/g, ''), (letter, index) => (index % 3 === 2 ? '*' : letter))
  return [PostNumber, ' ', City, Area, ...street].join('')
}
