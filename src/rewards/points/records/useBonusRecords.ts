/*
 * Drives the records page with its tabs for used points, gained points and enterprise coins. Each
 * tab has its own paged list, built from an interval request, a records request and a row mapper.
 * The third tab depends on a separate question to the host, asked when the page comes in; a yes
 * adds the tab and either selects it or loads its list.
 */
import { computed, ref, watch } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { listOf } from '@/base/data'
import {
  bonusEnterpriseCoin,
  bonusEnterpriseCoinRecords,
  bonusEnterpriseCoinTimeInterval,
  bonusGetBonusRecords,
  bonusGetBonusTimeInterval,
  bonusUseBonusRecords,
  bonusUseBonusTimeInterval,
  type BonusRecord,
} from '@/backend/endpoints/bonus'
import { dataOf } from '@/backend/http'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { t } from '../texts'
import { useOfflineLeave } from '../useOfflineLeave'
import { coinRow, gainedRow, usedRow } from './recordRules'
import { useRecordList, type RecordList } from './useRecordList'

type Tab = '1' | '2' | '3'

const labels: Record<Tab, string> = { 1: '使用紀錄tab', 2: '獲得紀錄tab', 3: '企業點數tab' }

/** The host also sends records that are only for its own books. */
const shown = (records: (BonusRecord | null)[] | null) => listOf(records).filter(({ JsonData }) => !JsonData?.Disable)

export function useBonusRecords(routeTab: Tab) {
  const { leaveIfOffline, whenOnline } = useOfflineLeave()
  const onError = leaveIfOffline

  const lists: Record<Tab, RecordList> = {
    1: useRecordList(
      {
        interval: bonusUseBonusTimeInterval,
        // Hidden records go before the list sees them, so a window with nothing else counts as
        // empty and the search moves on to an older one.
        records: async (start, end) => shown(dataOf(await bonusUseBonusRecords(start, end)).Bonuses),
        toRow: usedRow,
      },
      { onError },
    ),
    2: useRecordList(
      {
        interval: bonusGetBonusTimeInterval,
        records: async (start, end) => shown(dataOf(await bonusGetBonusRecords(start, end)).Bonuses),
        toRow: gainedRow,
      },
      { onError },
    ),
    3: useRecordList(
      {
        interval: bonusEnterpriseCoinTimeInterval,
        records: async (start, end) => dataOf(await bonusEnterpriseCoinRecords(start, end)).Records,
        toRow: coinRow,
      },
      { immediate: routeTab === '3', onError },
    ),
  }

  const {
    data: hasCoins,
    failure,
    load: EnterpriseTabSetting,
  } = useLoad(async () => dataOf(await bonusEnterpriseCoin()).HadEnterpriseCoin, false, { immediate: false, onError })

  /** The third tab isn't there before the host has said that the member has coins. */
  const tab = ref<Tab>(routeTab === '3' ? '1' : routeTab)
  // Runs when the answer changes, so the same answer at a later visit doesn't load the list again.
  // For a link to tab 3 the list loads on its own, and only the tab has to switch.
  watch(hasCoins, (has) => {
    if (!has) return
    if (routeTab === '3') tab.value = '3'
    else void lists[3].load()
  })
  const logTab = () => void $firebaseLogEvent('Mobbo幣', labels[tab.value])
  watch(tab, logTab)
  // The watcher doesn't run for the initial value. A link to tab 3 starts on tab 1 and is logged
  // at the switch.
  if (tab.value !== '1') logTab() // a link asked for it

  const tabs = computed(() => [
    { id: '1' as const, label: t('MyBonus.UsedRecord') },
    { id: '2' as const, label: t('MyBonus.GetRecord') },
    ...(hasCoins.value ? [{ id: '3' as const, label: t('MyBonus.EnterprisePoints') }] : []),
  ])

  usePageEvents({
    pageBeforeIn() {
      void $firebaseSetCurrentScreen('bonusRecords')
      void whenOnline(EnterpriseTabSetting)()
    },
  })

  const loadMore = whenOnline((id: Tab) => lists[id].loadMore())
  const reload = whenOnline((id: Tab) => {
    // Asks about the coins again only after a failure; otherwise the third tab could stay missing
    // until the next visit.
    if (failure.value) void EnterpriseTabSetting()
    return lists[id].load()
  })
  return { tab, tabs, lists, loadMore, reload }
}
