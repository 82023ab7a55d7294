import type { MemberComponent } from '@/backend/serverDriven'
import { itemsOf, styleWordOf } from '../records'

export const inGroupsOf = <T>(size: number, items: T[]) =>
  Array.from({ length: Math.ceil(items.length / size) }, (_, group) => items.slice(group * size, (group + 1) * size))

/** A tab's grid of two rows. `fillers` are the pictures of the "coming soon" cells that complete a row. */
export function mainGrid(tab: MemberComponent) {
  const columns = styleWordOf(tab) === 'main_3x2' ? 3 : 2
  const [first = [], second = []] = inGroupsOf(columns, itemsOf(tab))
  const rows = [first, second].map((items) => ({
    items,
    fillers: Array.from(
      { length: items.length && columns - items.length },
      (_, index) => `/static/img/index/main_default0${index ? 2 : 1}.png`,
    ),
  }))
  return { columns, rows }
}

/** The service cards that have items with a title, each with the first four of them. */
export const serviceCards = (section: MemberComponent) =>
  itemsOf(section)
    .map((card) => ({
      card,
      items: itemsOf(card)
        .filter(({ Title }) => Title?.trim())
        .slice(0, 4),
    }))
    .filter(({ items }) => items.length)
