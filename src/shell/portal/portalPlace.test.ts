import { expect, it } from 'vitest'
import { nearestEdge } from './portalPlace'

const limits = { left: 16, top: 16, right: 316, bottom: 716 }

it.each([
  ['the left', { x: 140, y: 400 }, { x: 16, y: 400 }],
  ['the right', { x: 200, y: 400 }, { x: 316, y: 400 }],
  ['the top', { x: 160, y: 30 }, { x: 160, y: 16 }],
  ['the bottom', { x: 160, y: 700 }, { x: 160, y: 716 }],
  ['the left, as near as the top', { x: 36, y: 36 }, { x: 16, y: 36 }],
  ['the bottom, as near as the right', { x: 296, y: 696 }, { x: 296, y: 716 }],
  ['the bottom, which an ad has moved up', { x: 160, y: 766 }, { x: 160, y: 716 }],
  ['a corner, from far outside', { x: -500, y: 2000 }, { x: 16, y: 716 }],
])('the button comes to rest at %s', (_, point, place) => {
  expect(nearestEdge(point, limits)).toEqual(place)
})
