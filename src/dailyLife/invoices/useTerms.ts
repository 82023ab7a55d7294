/*
 * Gets the two drawn terms for a page, from the store if allowed and present, otherwise by a
 * request on each arrival. The store keeps the raw record, so cached terms are parsed again by the
 * same function.
 */
import { taiwanReceiptLotteryLastTwoStageNumber, type StageInfo } from '@/backend/endpoints/dailyLife'
import { dataOf } from '@/backend/http'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { useDailyLifeStore } from '../dailyLifeStore'
import { readTerm, type Terms } from './lotteryTerms'

const termsOf = (LastInfo: StageInfo, NewInfo: StageInfo): Terms => ({
  last: readTerm(LastInfo),
  latest: readTerm(NewInfo),
})

async function fetchTerms() {
  const record = dataOf(await taiwanReceiptLotteryLastTwoStageNumber())
  const terms = termsOf(record.LastInfo, record.NewInfo)
  // Stored only after parsing: readTerm throws for incomplete numbers, and such a record must not
  // become the cached one.
  useDailyLifeStore().zoduzavoInvoiceData = record
  return terms
}

/** Loads the two latest terms each time the page has come in. With `cached`, those loaded earlier in this run will do. */
export function useTerms({ cached = false } = {}) {
  const page = usePageNavigation()
  const { LastInfo, NewInfo } = useDailyLifeStore().zoduzavoInvoiceData
  // Decided once at setup; with known terms, later arrivals don't request either.
  const known = cached && LastInfo && NewInfo ? termsOf(LastInfo, NewInfo) : null
  const { data: terms, waiting, failure, load } = useLoad(fetchTerms, known, { immediate: false })
  usePageEvents({
    pageAfterIn() {
      page.backIfOffline()
      if (!known) void load()
    },
  })
  return { terms, waiting, failure, load }
}
