import { householdsOf, type Device } from './devices.ts'
import type { World } from './world.ts'

/** Stores whose member cards the app can hold; 999 stands for all others. */
export const cardTemplates = [
  { card_id: 1, card_name: '好日超市', card_color: '#e1f4f0', ink: '#0a746b' },
  { card_id: 2, card_name: '晨光咖啡', card_color: '#fff1d6', ink: '#7a4f00' },
  { card_id: 3, card_name: '書間書店', card_color: '#e9f1fa', ink: '#2f68ad' },
  { card_id: 4, card_name: '青葉藥妝', card_color: '#fdebe3', ink: '#c23b16' },
  { card_id: 5, card_name: 'Daily 麵包坊', card_color: '#fff1d6', ink: '#8a4a26' },
  { card_id: 11, card_name: '手機條碼載具', card_color: '#f3f1e6', ink: '#636363' },
  { card_id: 999, card_name: '其他', card_color: '#f3f1e6', ink: '#636363' },
]

/** A member card, or the copy of one that a household shares. */
export interface Card {
  id: number
  owner: string
  template: number
  code: string
  codeType: number
  created: number
  /** Who added or shared it. */
  name: string
  household?: number
}

const day = 86_400_000

export const createCards = (): Card[] => {
  const card = { owner: 'yijun', name: '林怡君', codeType: 1 }
  return [
    { ...card, id: 1, template: 1, code: 'HR20881234', created: Date.now() - 40 * day },
    { ...card, id: 2, template: 1, code: 'HR20881234', created: Date.now() - 39 * day, household: 1203 },
    { ...card, id: 3, template: 2, code: 'CG-5178-0517', codeType: 2, created: Date.now() - 12 * day },
    { ...card, id: 4, template: 999, code: 'A0012345', created: Date.now() - 3 * day },
    {
      ...card,
      id: 5,
      owner: 'meiling',
      name: '陳美玲',
      template: 3,
      code: 'BK3355',
      created: Date.now() - 5 * day,
      household: 801,
    },
  ]
}

/** The member's own cards, and those that the households of the phone share. */
export function cardsOn(world: World, device: Device) {
  const households = householdsOf(world, device).map(({ id }) => id)
  return world.cards.filter(({ owner, household }) =>
    household === undefined ? owner === device.member : households.includes(household),
  )
}
