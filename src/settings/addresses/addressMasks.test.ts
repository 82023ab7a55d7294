/*
 * Traces one address: without spaces, the street's characters 3, 6 and 9 become stars. A null
 * street adds nothing.
 */
import { expect, it } from 'vitest'
import { maskAddress } from './addressMasks'

it('masks every third character of the street address, not counting spaces, and does without one', () => {
  const address = { PostNumber: '104', City: '臺北市', Area: '中山區', Address: '中山路一段 100 號 5 樓' }
  expect(maskAddress(address)).toBe('104 臺北市中山區中山*一段*00*5樓')
  expect(maskAddress({ ...address, Address: null })).toBe('104 臺北市中山區')
})
