/*
 * Keeps a ledger of coins in which credits and debits are entries of one list. No balance is
 * stored: it is summed from a member's entries on each call. Cancelling therefore only marks
 * entries, and the next sum leaves them out.
 */
import { defineData } from '../area.ts'
import { inDays } from './time.ts'
import type { World } from './world.ts'

// Points that employers give their staff. They pay for some kinds of service only.

interface CoinEntry {
  member: string
  amount: number
  title: string
  time: number
  note?: string
  /** It is listed, but doesn't count. */
  isCancelled?: boolean
}

// prettier-ignore
const entriesIn = defineData((): CoinEntry[] => [
  { member: 'jiahao', amount: 600, title: '員工福利點數', time: inDays(-40) },
  { member: 'meiling', amount: 34, title: '志工時數回饋', note: '青禾基金會', time: inDays(-25) },
  { member: 'yijun', amount: 120.5, title: '員工福利點數', note: '晴光設計', time: inDays(-130) },
  { member: 'yijun', amount: 80, title: '員工福利點數', note: '晴光設計', time: inDays(-100), isCancelled: true },
  { member: 'yijun', amount: -120.5, title: '居家清潔折抵', note: '年前大掃除', time: inDays(-70) },
])

/** The newest first. */
export const coinRecords = (world: World, member: string) =>
  entriesIn(world)
    .filter((entry) => entry.member === member)
    .sort((a, b) => b.time - a.time)

/**
 * For yijun the samples give 120.5 - 120.5 = 0, as the cancelled 80 is skipped.
 */
export const coinsOf = (world: World, member: string) =>
  coinRecords(world, member).reduce((sum, { amount, isCancelled }) => sum + (isCancelled ? 0 : amount), 0)

/** A negative amount spends coins. */
export function bookCoins(world: World, member: string, amount: number, title: string, note?: string) {
  entriesIn(world).push({ member, amount, title, note, time: Date.now() })
}

/**
 * The note is the only criterion: entries of any member match, credits as well as debits.
 * Cancelling a debit raises the balance again.
 */
export function cancelCoins(world: World, note: string) {
  for (const entry of entriesIn(world)) if (entry.note === note) entry.isCancelled = true
}

export const takesEnterpriseCoins = ({ type }: { type: number }) => [130, 158, 227].includes(type)
