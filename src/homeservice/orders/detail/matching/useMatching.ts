import { reactive } from 'vue'
import type { OrderRecords } from '../records'

/** The vendor matching of the order that the page shows. */
export function useMatching() {
  const matchResult = reactive({ matchStatus: null as number | null })

  /** Takes over what a load has found. */
  const followOrder: (records: OrderRecords) => Promise<void> = () => Promise.resolve()

  /** Stops the countdown and forgets the results. */
  function clearMatchResult() {
    matchResult.matchStatus = null
  }

  /** Starts the matching anew. */
  const resetMatchResult: () => Promise<void> = () => Promise.resolve()

  return { matchResult, followOrder, clearMatchResult, resetMatchResult }
}
