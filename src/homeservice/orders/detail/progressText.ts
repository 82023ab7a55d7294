import { joinTexts } from '@/base/data'

/** "待取件-2件"; the number only where it tells something. */
export const progressText = (name: string, count: number | null, isOnly: boolean, unit: string) =>
  isOnly && (count ?? 0) <= 1 ? name : joinTexts([name, `${count ?? ''}${unit}`], '-')
