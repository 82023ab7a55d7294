import { listOf } from '@/base/data'
import type { FacilityEntry } from '@/backend/endpoints/facilities'
import type { HouseholdPoints } from '@/backend/records/households'

/** The server's names, which are the same in every language. */
export const pointNames = { common: '一般點數', cash: '現金點數' }

export type Pricing = Pick<FacilityEntry, 'point' | 'pointList' | 'res_pointRule' | 'immed_point'>

export interface Balance {
  current: number
  used: number
  remain: number
}

export const balanceOf = (household: HouseholdPoints | undefined, name: string) =>
  Number(listOf(household?.PointDetail).find(({ point_name }) => point_name === name)?.point) || 0

/** The kinds of points that a facility takes. A list with one entry means common points, whatever the entry says. */
export function checkOpenPointRule({ point, pointList }: Pricing) {
  const kinds = listOf(pointList)
  const takes = (name: string) => kinds.some(({ point_name, open }) => point_name === name && open)
  if (!point) return { common: false, cash: false }
  if (kinds.length === 1) return { common: true, cash: false }
  return { common: takes(pointNames.common), cash: takes(pointNames.cash) }
}

/** Rules 2 and 4 charge by the time slot, rules 3 and 4 by the person. */
export function calculateUsedTotalPoint({ point, res_pointRule: rule }: Pricing, units: number, people: number) {
  if (!units) return 0
  return point * ([2, 4].includes(rule) ? units : 1) * ([3, 4].includes(rule) ? people : 1)
}

const balance = (current: number, used: number): Balance => ({ current, used, remain: current - used })

/** What a booking takes from each balance. `wantsCash` lets cash points cover what the common points don't. */
export function calculateRemainPoint(
  facility: Pricing,
  total: number,
  has: { common: number; cash: number },
  wantsCash: boolean,
) {
  const takes = checkOpenPointRule(facility)
  const offersCash = takes.common && takes.cash && has.common < total
  const usesCash = offersCash && wantsCash
  const common = takes.common ? balance(has.common, usesCash ? has.common : total) : null
  const cash = usesCash || (takes.cash && !common) ? balance(has.cash, total - (common?.used ?? 0)) : null
  const remain = (cash ?? common)?.remain ?? 0
  return {
    total,
    common,
    cash,
    remain,
    offersCash,
    usesCash,
    isFree: !common && !cash,
    isUnaffordable: remain < 0 && Boolean(facility.immed_point),
    needsReminder: remain < 0,
  }
}

export type Estimate = ReturnType<typeof calculateRemainPoint>
