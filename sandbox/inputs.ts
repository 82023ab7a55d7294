/*
 * Supplies shared input definitions, whose options are read from the world they are given, and a
 * check of amounts.
 */
import type { Input } from './area.ts'
import { Refusal } from './endpoint.ts'

// Inputs that the actions of many areas have.

export const memberInput: Input = {
  label: '會員',
  options: ({ people }) => people.map(({ id, name }) => ({ value: id, label: name })),
}

export const householdInput: Input = {
  label: '戶別',
  options: ({ households, communities }) =>
    households.map(({ id, community, note }) => ({
      value: String(id),
      label: `${communities.find(({ id }) => id === community)?.name} ${note}`,
    })),
}

export function requirePositive(amount: number) {
  // Refuses 0, negative numbers, fractions such as 2.5, and NaN; otherwise the amount is returned
  // for direct use.
  if (!Number.isInteger(amount) || amount <= 0) throw new Refusal(400000, '請輸入大於 0 的整數')
  return amount
}
