/*
 * Drives three paged deposit lists, one per tab, for a single community. The lists share
 * `communityId` and `totals`: each asks its own endpoint and writes the total at its tab's index,
 * where the tab labels find their counts. Loading is left to `enter` and `loadAll`, so
 * `communityId` has to be set before either runs.
 */
import { computed, reactive, ref } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { listOf } from '@/base/data'
import {
  collectionDepositedCollectionPaymentsV2,
  collectionPendingPickupCollectionPaymentsV2,
  collectionReceivedCollectionPaymentsV2,
  type CollectionPaymentRecord,
  type CompletedCollection,
} from '@/backend/endpoints/collections'
import { dataOf } from '@/backend/http'
import { onPushAbout } from '@/navigation/push/pushedChanges'
import { usePagedLoad } from '@/shell/page/usePagedLoad'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { t } from './texts'

/** The numbers are those of the route's `tab`. */
export const DepositTab = { deposited: 0, waiting: 1, completed: 2 } as const
export type DepositTab = (typeof DepositTab)[keyof typeof DepositTab]
export type Deposit = CollectionPaymentRecord & Partial<CompletedCollection>

/**
 * Both the page size asked for and the mark of a full page: ten items keep the token, nine end the
 * list.
 */
const MaxCount = 10
const logLabels = ['collection_寄放', 'collection_收件', 'collection_已完成']
/**
 * The route gives the tab as text: "2" becomes 2, while undefined or "7" matches no tab and falls
 * back to `deposited`.
 */
const toTab = (value: unknown) => Object.values(DepositTab).find((tab) => tab === Number(value)) ?? DepositTab.deposited

export function useDeposits(routeTab?: string) {
  const page = usePageNavigation()
  const communityId = ref('')
  const tab = ref<DepositTab>(toTab(routeTab))
  const totals = reactive([0, 0, 0])

  const useList = (id: DepositTab, request: typeof collectionDepositedCollectionPaymentsV2) =>
    usePagedLoad<Deposit, string>(
      async (PageToken) => {
        const answer = dataOf(await request({ ComId: communityId.value, MaxCount, PageToken }))
        const items = listOf(answer.CollectionPayments)
        // Overwritten by each answer, so the count is the server's total and not the number of
        // items loaded.
        totals[id] = answer.TotalCount
        // A short page is the last one, even if it comes with a token.
        return { items, next: items.length >= MaxCount ? answer.NextPageToken : null }
      },
      { immediate: false },
    )
  // In the order of the tab numbers, so that `lists[tab]` belongs to that tab.
  const lists = [
    useList(DepositTab.deposited, collectionDepositedCollectionPaymentsV2),
    useList(DepositTab.waiting, collectionPendingPickupCollectionPaymentsV2),
    useList(DepositTab.completed, collectionReceivedCollectionPaymentsV2),
  ] as const

  const tabs = computed(() => [
    { id: DepositTab.deposited, label: t('CollectionPayment.Tab1'), count: totals[DepositTab.deposited] },
    { id: DepositTab.waiting, label: t('CollectionPayment.Tab2'), count: totals[DepositTab.waiting] },
    { id: DepositTab.completed, label: t('CollectionPayment.Tab3') },
  ])

  // A push that names no community counts as the current one and changes nothing here. Another
  // community reopens the page in place, on the same tab.
  onPushAbout(['Col'], ({ ComId: comId = communityId.value }) => {
    if (comId !== communityId.value)
      page.open('collectionPayment', { tab: tab.value }, { query: { comId }, inPlace: true })
  })
  // Loads the hidden lists too, because the tab counts come from their answers.
  const loadAll = () => Promise.all(lists.map((list) => list.load()))

  function enter() {
    void $firebaseSetCurrentScreen('collection')
    void loadAll()
  }

  function changeTab(next: DepositTab) {
    tab.value = next
    void $firebaseLogEvent('collection', logLabels[next])
  }

  return { communityId, tab, tabs, lists, enter, changeTab, loadAll }
}
