import { defineData } from '../area.ts'
import { inDays } from './time.ts'
import type { World } from './world.ts'

/** An alarm of a household's own indoor unit. The home page's card and the alarm list show the same ones. */
export interface HouseholdAlarm {
  id: number
  household: number
  name: string
  message: string
  level: number
  time: number
  /** `by` is a phone's model, or the name of an administrator. */
  closed?: { time: number; by: string; byOffice?: boolean }
}

export const sensors = {
  door: { name: '大門磁簧', message: '大門在保全模式中被開啟', level: 3 },
  window: { name: '陽台落地窗', message: '落地窗在保全模式中被開啟', level: 3 },
  gas: { name: '廚房瓦斯偵測', message: '瓦斯濃度過高', level: 4 },
  button: { name: '緊急求救按鈕', message: '浴室的求救按鈕被按下', level: 4 },
  battery: { name: '臥室窗磁簧', message: '感測器電量偏低', level: 2 },
}

const minutes = 60_000

/** Oldest first. */
export const householdAlarmsIn = defineData((): HouseholdAlarm[] => {
  const history = Array.from({ length: 13 }, (_, index) => {
    const time = inDays(index * 9.3 - 118)
    const sensor =
      index % 6 === 4 ? sensors.gas : index % 2 ? sensors.window : index === 8 ? sensors.battery : sensors.door
    const closer = index % 3 === 1 ? { by: '陳國華', byOffice: true } : { by: index ? 'iPhone14,5' : '' }
    return { ...sensor, household: 1203, time, closed: { time: time + 4 * minutes, ...closer } }
  })
  const helped = { time: inDays(-40) + 6 * minutes, by: '吳俊傑', byOffice: true }
  return [
    ...history,
    { ...sensors.button, household: 307, time: inDays(-40), closed: helped },
    { ...sensors.door, household: 502, time: Date.now() - 25 * minutes },
    { ...sensors.gas, household: 502, time: Date.now() - 8 * minutes },
  ].map((alarm, index) => ({ id: index + 1, ...alarm }))
})

/** The open alarms of these households: the worst first, and among equals the latest. */
export const openAlarmsOf = (world: World, households: number[]) =>
  householdAlarmsIn(world)
    .filter(({ household, closed }) => !closed && households.includes(household))
    .sort((a, b) => b.level - a.level || b.time - a.time)
