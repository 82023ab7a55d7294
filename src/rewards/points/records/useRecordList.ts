/*
 * Turns an interval request and a records request into a paged list of rows, with the previous
 * window as the cursor.
 */
import { listOf, type SentList } from '@/base/data'
import type { TimeInterval } from '@/backend/endpoints/bonus'
import { dataOf, type ApiResponse } from '@/backend/http'
import { usePagedLoad } from '@/shell/page/usePagedLoad'
import { getBonusRecordWindow, type RecordRow, type RecordWindow } from './recordRules'

interface Source<Item> {
  interval: () => Promise<ApiResponse<TimeInterval>>
  records: (start: string, end: string) => Promise<SentList<Item>>
  toRow: (record: Item) => RecordRow
}

/** Records from the newest to the oldest, three months at a time. Goes on until some are found. */
export function useRecordList<Item>(
  { interval, records, toRow }: Source<Item>,
  { immediate, onError }: { immediate?: boolean; onError: () => unknown },
) {
  // Read with the first page and kept, so that later windows are cut from the same interval.
  let times: TimeInterval
  return usePagedLoad<RecordRow, RecordWindow>(
    async (previous) => {
      if (!previous) times = dataOf(await interval())
      const { LatestBonusTime, OldestBonusTime } = times
      // No times at all means no records; a single end can't bound the walk.
      if (!LatestBonusTime && !OldestBonusTime) return { items: [], next: null }
      if (OldestBonusTime === null || LatestBonusTime === null) throw new Error('The interval has one end')
      for (let later = previous; ;) {
        const window = getBonusRecordWindow(times, later, Date.now())
        const items = listOf(await records(window.StartTime, window.EndTime)).map(toRow)
        // An empty window is skipped unless it is the last, which ends the list even without rows.
        // The cursor is the window just read, and the next one ends where it starts.
        if (items.length || window.isLast) return { items, next: window.isLast ? null : window }
        later = window
      }
    },
    { immediate, onError },
  )
}
export type RecordList = ReturnType<typeof useRecordList>
