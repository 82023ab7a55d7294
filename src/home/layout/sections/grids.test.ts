/*
 * Checks how items are laid out in a board's two rows and which service cards remain.
 */
import { expect, it } from 'vitest'
import { mainGrid, serviceCards } from './grids'

const titled = (...titles: string[]) => ({ SubComponents: titles.map((Title) => ({ Title })) })

it.each([
  ['main_3x2 wide', 4, ['xxx', 'x12']],
  ['main_3x2', 7, ['xxx', 'xxx']],
  ['main_2x2', 3, ['xx', 'x1']],
  ['other', 2, ['xx', '']],
])('a tab of the style "%s" with %i items', (Name, count, expected) => {
  const { rows } = mainGrid({ Style: { Name }, ...titled(...Array<string>(count).fill('x')) })
  // Draws an item as x and a filler as the digit of its picture. Four items in three columns give
  // 'xxx' and 'x12'; a seventh item is dropped, and a row without items gets no fillers.
  const cells = rows.map(({ items, fillers }) => 'x'.repeat(items.length) + fillers.map((path) => path.at(-5)).join(''))
  expect(cells).toEqual(expected)
})

it('service cards keep their first four titled items, and are left out without any', () => {
  const cards = serviceCards({ SubComponents: [titled(' ', 'a', 'b', 'c', 'd', 'e'), titled('', ' '), titled('f')] })
  expect(cards.map(({ items }) => items.map(({ Title }) => Title).join(''))).toEqual(['abcd', 'f'])
})
