import { joinTexts } from '@/base/data'
import { t } from './texts'

/** "待取件-2件"; the number only where it tells something. */
export function progressText(name: string, count: number | null, isOnly: boolean) {
  if (isOnly && (count ?? 0) <= 1) return name
  return joinTexts(
    [name, `${count ?? ''}${t('ServiceOrderDetail.ServiceProgressPieces', { count: count ?? '' })}`],
    '-',
  )
}
