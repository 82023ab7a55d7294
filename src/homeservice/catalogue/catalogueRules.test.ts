/*
 * Pins down the three pure rules of the catalogue: which category is selected, how services are
 * grouped and which corner marks count. The fixtures are partial records cast to the full types,
 * so a property left out here reads as undefined.
 */
import { expect, it } from 'vitest'
import type { ServiceCategory, ServiceEntry } from '@/backend/records/services'
import { chooseCategory, cornerMarksOf, groupBySubType } from './catalogueRules'

const categories = [1, -999, 227].map((typeParent) => ({ typeParent }) as ServiceCategory)

// A negative id in the route is clamped to 0 and counts as no wish, so '-999' selects the first
// category, while a remembered '-999' is honoured.
it.each([
  ['', undefined, 1, undefined],
  ['', '0', 1, undefined],
  ['', '-999', 1, undefined],
  ['', '227', 227, undefined],
  ['-999', '227', -999, undefined],
  ['', '5', 1, 5],
])('with %j remembered and %j in the route, selects %i', (remembered, typeId, selected, missingId) => {
  expect(chooseCategory(categories, remembered, typeId)).toEqual({ category: { typeParent: selected }, missingId })
})

it('groups services by sub-type, in the order of first appearance', () => {
  const services = [9, 3, 9].map((typeId, serviceId) => ({ typeId, serviceId }) as ServiceEntry)
  const groups = groupBySubType(services).map(({ typeId, mainData }) => [typeId, mainData.map((s) => s.serviceId)])
  expect(groups).toEqual([
    [9, [0, 2]],
    [3, [1]],
  ])
})

it('skips incomplete corner marks, lets later ones win, and stops at one without ids', () => {
  const [hot, fresh] = [
    { text: '熱門', color: 'red' },
    { text: '新', color: 'blue' },
  ]
  // The entry for 4 is only skipped, but the one without ids ends the loop, so 9 gets no mark.
  const marks = cornerMarksOf([
    { idArray: [3, 7], ...hot },
    { idArray: [4], text: '沒有顏色' },
    { idArray: [7], ...fresh },
    { idArray: [], ...hot },
    { idArray: [9], ...hot },
  ])
  expect(Object.fromEntries(marks)).toEqual({ 3: hot, 7: fresh })
})
