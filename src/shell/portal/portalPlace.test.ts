import { expect, it } from 'vitest'
import { freeShift, nearestEdge } from './portalPlace'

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

it.each([
  ['stays where nothing is', 0, []],
  ['stays beside a tag that is too far left', 0, [{ left: 200, right: 280, top: 500, bottom: 524 }]],
  ['moves down off a tag', 14, [{ left: 280, right: 320, top: 490, bottom: 514 }]],
  ['stays if there is no room nearby', 0, [{ left: 0, right: 400, top: 300, bottom: 700 }]],
])('the button %s', (_, shift, others) => {
  expect(freeShift({ x: 300, y: 500 }, 58, others)).toBe(shift)
})
