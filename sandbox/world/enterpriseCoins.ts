import { defineData } from '../area.ts'
import { inDays } from './time.ts'
import type { World } from './world.ts'

// Points that employers give their staff. They pay for some kinds of service only.

const entriesIn = defineData(() => [{ member: 'jiahao', amount: 600, title: '員工福利點數', time: inDays(-40) }])

export const coinsOf = (world: World, member: string) =>
  entriesIn(world).reduce((sum, entry) => sum + (entry.member === member ? entry.amount : 0), 0)

/** A negative amount spends coins. */
export function bookCoins(world: World, member: string, amount: number, title: string) {
  entriesIn(world).push({ member, amount, title, time: Date.now() })
}

export const takesEnterpriseCoins = ({ type }: { type: number }) => [130, 158, 227].includes(type)
