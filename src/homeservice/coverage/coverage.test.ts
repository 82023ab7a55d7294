/*
 * Checks the coverage rules against a fake back end, first with nothing stored on the phone, then
 * with stored lists that don't settle the question. The tables pair a list of communities with the
 * expected verdict.
 */
import { beforeEach, expect, it } from 'vitest'
import { $setLocalStorage } from '@/base/storage'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { checkCoverage, coversArea } from './coverage'

/**
 * Community 7 is only added, while 8 is both added and excluded, which shows that the exclusion
 * wins.
 */
const service = {
  serviceAddressMode: { id: 2 },
  CityAreaList: [{ MainName: '臺北市', AreaList: [{ ParentName: '大安區' }] }],
  ServiceOpenCommunity: [{ ComId: '7' }, { ComId: '8' }],
  ServiceRemoveCommunity: [{ ComId: '8' }],
}
const inside = { Id: '1', City: '台北市', Area: '大安區' }
const outside = { Id: '2', City: '臺北市', Area: '內湖區' }

// A stored `communityInfo` that covers the service would be used without asking the host, so none
// may be left from an earlier test.
beforeEach(() => localStorage.clear())

it.each([
  ['a city written with 台', [inside], 'covered'],
  ['another area of the city', [outside], 'notCovered'],
  ['an area of that name in another city', [{ ...inside, City: '臺中市' }], 'notCovered'],
  ['one covered community of two', [outside, inside], 'covered'],
  ['a community that is added by its id', [{ Id: 7, City: null, Area: null }], 'covered'],
  ['an excluded community, though added and in the area', [{ ...inside, Id: 8 }], 'notCovered'],
  ['no community', [], 'noCommunity'],
])('%s', async (_, communities, result) => {
  fakeBackEnd({ GetCommunityInfo: () => success(communities) })
  expect(await checkCoverage(service)).toBe(result)
})

it('takes a refusal to name the communities for none', async () => {
  fakeBackEnd({ GetCommunityInfo: () => refused(404000, 200) })
  expect(await checkCoverage(service)).toBe('noCommunity')
})

it.each(['台中市', '臺中市'])('finds a city that the service lists as %s, however it is written', (MainName) => {
  const listed = { CityAreaList: [{ MainName, AreaList: [{ ParentName: '西屯區' }] }] }
  expect(['台中市', '臺中市', '台北市'].map((city) => coversArea(listed, city, '西屯區'))).toEqual([true, true, false])
})

// No back end is faked here, as the answer comes before any community is read.
it('needs no community for a service that goes to any address', async () => {
  expect(await checkCoverage({ ...service, serviceAddressMode: { id: 1 } })).toBe('covered')
})

// None of the three stored values contains a covered community, so each must lead to a request.
it.each([
  ['none', null],
  ['no household', []],
  ['an old list', [outside]],
])('asks the host if the phone has stored %s', async (_, stored) => {
  if (stored) $setLocalStorage('communityInfo', JSON.stringify(stored))
  // Looked up at each request, so the same fake can fail first and succeed later. Unlike the
  // refusal 404000 above, this failure must reject instead of counting as no community.
  let answer: Parameters<typeof fakeBackEnd>[0][string] = () => refused(500001, 500)
  fakeBackEnd({ GetCommunityInfo: (request) => answer(request) })
  await expect(Promise.resolve().then(() => checkCoverage(service))).rejects.toThrow()
  answer = () => success([inside])
  expect(await checkCoverage(service)).toBe('covered')
})
