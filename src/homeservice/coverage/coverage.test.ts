import { expect, it } from 'vitest'
import { checkCoverage } from './coverage'

const service = {
  serviceAddressMode: { id: 2 },
  CityAreaList: [{ MainName: '臺北市', AreaList: [{ ParentName: '大安區' }] }],
  ServiceOpenCommunity: [{ ComId: '7' }, { ComId: '8' }],
  ServiceRemoveCommunity: [{ ComId: '8' }],
}
const inside = { Id: '1', City: '台北市', Area: '大安區' }
const outside = { Id: '2', City: '臺北市', Area: '內湖區' }

it.each([
  ['a city written with 台', [inside], 'covered'],
  ['another area of the city', [outside], 'notCovered'],
  ['an area of that name in another city', [{ ...inside, City: '臺中市' }], 'notCovered'],
  ['one covered community of two', [outside, inside], 'covered'],
  ['a community that is added by its id', [{ Id: 7, City: null, Area: null }], 'covered'],
  ['an excluded community, though added and in the area', [{ ...inside, Id: 8 }], 'notCovered'],
  ['no community', [], 'noCommunity'],
])('%s', (_, communities, result) => {
  expect(checkCoverage(service, communities)).toBe(result)
})

it('needs no community for a service that goes to any address', () => {
  expect(checkCoverage({ ...service, serviceAddressMode: { id: 1 } }, [])).toBe('covered')
})
