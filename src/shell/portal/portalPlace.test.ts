/*
 * Checks with plain numbers where the portal button comes to rest and how far it moves aside for
 * other things.
 */
import { expect, it } from 'vitest'
import { freeShift, nearestEdge } from './portalPlace'

/**
 * Bounds for the button's top left corner, not for its whole box.
 */
const limits = { left: 16, top: 16, right: 316, bottom: 716 }

// In the first tie, (36, 36) is 20 from both the left and the top, and the side wins. Distances
// count from the point itself, even outside the bounds: y 766 is 50 from the bottom.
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

const tag = (top: number, bottom: number, left = 280) => ({ left, right: left + 40, top, bottom })

// The button covers 500 to 558. Off the tag at 490 to 514 it can go down 14, or up to 490 - 58 =
// 432, a shift of -68. If another tag starts at 560, the way down is blocked, as the button would
// reach 572.
it.each([
  ['stays where nothing is', 0, []],
  ['stays beside a tag that is too far left', 0, [tag(500, 524, 200)]],
  ['moves down off a tag', 14, [tag(490, 514)]],
  ['moves up where another tag follows', -68, [tag(490, 514), tag(560, 700)]],
  ['moves past several tags that leave it no gap', -158, [tag(400, 424), tag(470, 494), tag(540, 716)]],
  ['stays inside its area', -158, [tag(400, 740)]],
  ['stays if there is no room at all', 0, [tag(0, 800)]],
])('the button %s', (_, shift, others) => {
  expect(freeShift({ x: 300, y: 500 }, 58, limits, others)).toBe(shift)
})
