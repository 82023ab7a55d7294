/*
 * Defines the alerts of a community's equipment, builds the sample history and answers which
 * alerts still need attention. A source describes what can go wrong, and an alert is a copy of it
 * with an id, a time and steps. The steps are the only record of progress: stageOf reads the last
 * one, and isUnfinished and urgentAlerts build on that.
 */
import { defineData } from '../../../area.ts'
import { inDays } from '../../../world/time.ts'
import type { World } from '../../../world/world.ts'

/**
 * The order matters: isUnfinished takes everything below closedByStaff as unfinished, so both ways
 * of closing must stay above the open stages.
 */
export const Stage = { open: 0, inProgress: 1, closedByStaff: 2, closedBySystem: 3 }

interface Source {
  level: number
  meaning: string
  position: string
  device: string
  sensor: string
}

interface Step {
  stage: number
  time: number
  message: string
  reporter?: string
}

export interface CommunityAlert extends Source {
  id: number
  community: string
  time: number
  /** Oldest first. */
  steps: Step[]
}

// prettier-ignore
export const sources: Source[] = [
  { level: 1, meaning: '安全門未關妥', position: 'A 棟 1 樓', device: '安全門磁簧', sensor: '門位狀態' },
  { level: 2, meaning: '送風機異常停止', position: 'B1 停車場', device: '2 號送風機', sensor: '運轉狀態' },
  { level: 3, meaning: '污水池水位過高', position: 'B3 機房', device: '污水池液位計', sensor: '高水位' },
  { level: 4, meaning: '火警受信總機動作', position: 'B2 停車場', device: '火警受信總機', sensor: '第 7 迴路' },
  { level: 1, meaning: '發電機油量偏低', position: '', device: '緊急發電機', sensor: '油箱液位' },
]

/**
 * No steps means open.
 */
export const stageOf = ({ steps }: CommunityAlert) => steps.at(-1)?.stage ?? Stage.open
export const isUnfinished = (alert: CommunityAlert) => stageOf(alert) < Stage.closedByStaff

/**
 * A step by the system carries no reporter, as nobody handled it.
 */
export function stepTo(stage: number, time: number): Step {
  if (stage === Stage.closedBySystem) return { stage, time, message: '訊號已恢復正常。' }
  const message = stage === Stage.inProgress ? '已派員前往現場查看。' : '現場已排除，設備恢復正常。'
  return { stage, time, message, reporter: '周管理員' }
}

const minute = 60_000
/**
 * Indexed by the final stage, giving the steps that lead there. The system closes an alert without
 * anybody having started on it.
 */
const stagesOnTheWay = [
  [],
  [Stage.inProgress],
  [Stage.inProgress, Stage.closedByStaff],
  [Stage.closedBySystem],
] as const

/** Position in `sources` and stage, oldest first. The serious ones are closed, so the home page starts without a card. */
// prettier-ignore
const history = [[0, 3], [1, 2], [2, 2], [0, 3], [4, 2], [0, 2], [1, 3], [0, 3], [2, 3], [0, 3], [1, 2], [0, 3], [4, 0], [1, 1], [0, 0]] as const

/** Oldest first, with rising ids. */
export const communityAlertsIn = defineData(() =>
  history.flatMap(([position, stage], index): CommunityAlert[] => {
    const source = sources[position]
    // Alerts lie 1.7 days apart and all in the past: the first of the 15 is 23.9 days old, the
    // last 0.1.
    const time = inDays((index - history.length) * 1.7 + 1.6)
    // The first step follows 9 minutes after the alert, the second after 44.
    const steps = stagesOnTheWay[stage].map((next, count) => stepTo(next, time + (count * 35 + 9) * minute))
    return source ? [{ ...source, id: index + 1, community: '18030501', time, steps }] : []
  }),
)

/** The unfinished alerts of levels 3 and 4: the worst first, then the newest. */
export const urgentAlerts = (world: World, communities: string[]) =>
  communityAlertsIn(world)
    .filter((alert) => communities.includes(alert.community) && alert.level >= 3 && isUnfinished(alert))
    .sort((a, b) => b.level - a.level || b.id - a.id)
