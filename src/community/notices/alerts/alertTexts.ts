import { formatDate } from '@/base/dates'
import { t } from './texts'

/** In the order of their numbers, 0 to 3. */
export const stages = ['UnProcess', 'Processing', 'ProcessedByHuman', 'ProcessedBySystem'] as const

/** "Progress" is the short form for tags and the filter, "Stage" the long one for the history. */
export function stageText(stage: number, form: 'Progress' | 'Stage') {
  const name = stages[stage]
  return name ? t(`BAAlert.${form}${name}`) : ''
}

export function levelText(level: number) {
  const name = (['L1', 'L2', 'L4', 'L3'] as const)[level - 1] // the keys of levels 3 and 4 are named the other way round
  return name ? t(`BAAlert.${name}AlarmWithLevel`) : ''
}

export const timeText = (time: string) => formatDate(time, 'YYYY/MM/DD HH:mm')
