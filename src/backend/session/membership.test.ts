/*
 * Checks how memberId decodes a token and how clockError ignores small offsets.
 */
import { expect, it } from 'vitest'
import { clockError, memberId, storeMembership } from './membership'

it('reads the member from a token in URL-safe Base64', () => {
  const claims = JSON.stringify({ ServiceAccountAId: '7', name: '??>>~~' })
  const payload = btoa(claims).replaceAll('+', '-').replaceAll('/', '_')
  // Proves that the sample contains a character peculiar to the URL-safe alphabet; plain Base64
  // would pass without the conversion.
  expect(payload).toMatch(/[-_]/)
  expect(memberId({ AccessToken: `header.${payload}.signature` })).toBe('7')
})

it.each([
  ['two days ahead', 2 * 86_400_000, 2 * 86_400_000],
  ['eight hours ahead, which may be the time zone of the host', 8 * 3_600_000, 0],
])('corrects a clock that is %s', (_, ahead, error) => {
  // Two days exceed the limit of 86,400,000 ms and are returned whole; eight hours don't and give
  // 0.
  const created = Date.parse('2027-01-01T12:00:00Z')
  storeMembership({ loginType: 3, CreateDate: '2027-01-01T12:00:00Z', clientCreateDate: created + ahead })
  expect(clockError()).toBe(error)
})
