/*
 * Builds the progress label: a lone state with a count of null, 0 or 1 shows just its name, while
 * a higher count or a further state adds the pieces.
 */
import { joinTexts } from '@/base/data'
import { hostWord } from '@/i18n/hostWords'
import { t } from './texts'

/** "待取件-2件"; the number only where it tells something. */
export function progressText(name: string, count: number | null, isOnly: boolean) {
  if (isOnly && (count ?? 0) <= 1) return hostWord(name)
  const pieces = `${count ?? ''}${t('ServiceOrderDetail.ServiceProgressPieces', { count: count ?? '' })}`
  return joinTexts([hostWord(name), pieces], t('ServiceOrderDetail.ServiceProgressSeparator'))
}
