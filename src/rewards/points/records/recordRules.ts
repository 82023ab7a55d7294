import { formatDate, startOfDay, timeOf } from '@/base/dates'
import type { BonusRecord, CoinRecord, TimeInterval } from '@/backend/endpoints/bonus'
import { formatPoint } from '../pointRules'
import { t } from '../texts'

/** The period of one request. Both ends are texts as the host takes them. */
export interface RecordWindow {
  StartTime: string
  EndTime: string
  /** There are no older records. */
  isLast: boolean
}

const timeText = (time: number) => formatDate(time, 'YYYY/MM/DD HH:mm:ss')

/** The same day three months earlier. One that the month lacks carries over into the next: 31 May gives 2 or 3 March. */
function threeMonthsBefore(midnight: number) {
  const [year = 0, month = 0, day = 0] = formatDate(midnight, 'YYYY/M/D').split('/').map(Number)
  const firstOfMonth = month > 3 ? `${year}/${month - 3}/1` : `${year - 1}/${month + 9}/1`
  return startOfDay(firstOfMonth, day - 1)
}

/** The three months up to the newest record or, after an earlier window, those before it. */
export function getBonusRecordWindow(
  { LatestBonusTime, OldestBonusTime }: TimeInterval,
  previous: RecordWindow | undefined,
  now: number,
): RecordWindow {
  const end = previous ? timeOf(previous.StartTime) : startOfDay(LatestBonusTime || now, 1)
  const start = threeMonthsBefore(end)
  const oldest = timeOf(OldestBonusTime)
  const isLast = !(oldest < start)
  return {
    StartTime: timeText((isLast && oldest) || start),
    EndTime: timeText(end - 1000),
    isLast,
  }
}

/** A row of any of the three lists. */
export interface RecordRow {
  title: string
  subtitle: string
  date: string
  amount: string
  look: 'used' | 'gained' | 'cancelled'
}

const cancelled = () => ({ amount: t('MyBonus.RecordCancel'), look: 'cancelled' as const })
const gained = (value: number) => ({ amount: `+${formatPoint(value)}`, look: 'gained' as const })

const pointRow = ({ JsonData, CreateDate }: BonusRecord) => ({
  title: JsonData?.Title ?? '',
  subtitle: JsonData?.SubTitle ?? '',
  date: CreateDate,
})

const isCancelled = ({ ContractGroupClosed }: BonusRecord) =>
  !!ContractGroupClosed && ContractGroupClosed.ContractGroupClosedTypeId !== 1

/** Spent points are positive, and returned ones negative. */
export function usedRow(record: BonusRecord): RecordRow {
  const { Value } = record
  const used = { amount: formatPoint(-Value || 0), look: 'used' as const }
  return { ...pointRow(record), ...(isCancelled(record) ? cancelled() : Value < 0 ? gained(-Value) : used) }
}

export function gainedRow(record: BonusRecord): RecordRow {
  const { Value } = record
  const withdrawn = { amount: formatPoint(-Value), look: 'used' as const }
  return { ...pointRow(record), ...(isCancelled(record) ? cancelled() : Value < 0 ? withdrawn : gained(Value)) }
}

export function coinRow({ Title, Summary, CreateAt, AmountChanges, IsCancel }: CoinRecord): RecordRow {
  const change =
    AmountChanges < 0 ? { amount: formatPoint(AmountChanges), look: 'gained' as const } : gained(AmountChanges)
  return { title: Title, subtitle: Summary ?? '', date: CreateAt, ...(IsCancel ? cancelled() : change) }
}
