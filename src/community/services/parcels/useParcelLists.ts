/*
 * Loads and holds what the parcel page shows: three paged lists, the counts on the tabs, the
 * community's features and the state of its lockers. Nothing loads by itself: `enter`, `getData`
 * and a reload of the pages all go through `readAgain`, which starts the locker reads and then the
 * lists that wait for them. `communityId` starts empty and goes into the requests, so it has to be
 * set before `enter`.
 */
import { computed, reactive, ref } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { listOf } from '@/base/data'
import {
  postalMarkPostalAsRead,
  postalReceivedPostals,
  postalReturnPostals,
  postalUnclaimedPostals,
  type ParcelRecord,
  type ReturnedParcel,
} from '@/backend/endpoints/parcels'
import { smartLockerGetTabletStorageInfo } from '@/backend/endpoints/smartLockers'
import { dataOf, type Page } from '@/backend/http'
import { onReloadPages, useLoad } from '@/shell/page/useLoad'
import { byOffset, usePagedLoad } from '@/shell/page/usePagedLoad'
import type { PageEvent } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { getSmartLockerFunctionMap } from './lockers/functionMap'
import { ParcelTab } from './parcelRules'
import { t } from './texts'

export type Parcel = ParcelRecord & Partial<ReturnedParcel>

/**
 * Indexed by the number of the tab, so the order has to follow `ParcelTab`.
 */
const logLabels = ['postal_未領取', 'postal_已領取', 'postal_退貨']
/**
 * "1" gives the received tab; a missing value or one such as "7" falls back to the unclaimed tab.
 */
const toTab = (value: unknown) => Object.values(ParcelTab).find((tab) => tab === Number(value)) ?? ParcelTab.unclaimed
/** `getData` loads it all, in the right order. */
const byHand = { immediate: false, reloads: false }

export function useParcelLists(routeTab?: string) {
  const page = usePageNavigation()
  const communityId = ref('')
  const tab = ref<ParcelTab>(toTab(routeTab))
  const badgeCount = reactive({ notReceive: 0, returnPostal: 0 })

  const features = useLoad(() => getSmartLockerFunctionMap(communityId.value), {}, byHand)
  const storage = useLoad(
    async () => dataOf(await smartLockerGetTabletStorageInfo({ CommunityId: communityId.value })),
    null,
    byHand,
  )
  /** The cards wait for this, or a parcel in a locker would first show as being at the office. */
  let lockersLoaded: Promise<unknown> | undefined

  // Rows are told apart by `PdId` and `SerialNum` together, as the first alone may not be enough.
  const useList = (read: (query: Page & { ComId: string }) => Promise<Parcel[]>) =>
    usePagedLoad(
      byOffset(10, async (Offset, MaxCount) => {
        // The request goes out before the wait, so rows and lockers load side by side and only the
        // display is held back.
        const rows = await read({ ComId: communityId.value, Offset, MaxCount })
        await lockersLoaded
        return listOf(rows)
      }),
      { ...byHand, id: ({ PdId, SerialNum }) => `${PdId}/${SerialNum}` },
    )
  // The positions match the numbers in `ParcelTab`; the tabs and callers rely on this.
  const lists = [
    useList(async (query) => {
      const { Postals, TotalCount } = dataOf(await postalUnclaimedPostals(query))
      badgeCount.notReceive = TotalCount
      return Postals
    }),
    useList(async (query) => dataOf(await postalReceivedPostals(query)).Postals),
    useList(async (query) => {
      const { ReturnPostals, UnReturnedCount } = dataOf(await postalReturnPostals(query))
      badgeCount.returnPostal = UnReturnedCount
      return ReturnPostals
    }),
  ] as const

  // An empty unclaimed list gives a count of 0, even if an earlier total is still in `badgeCount`.
  const tabs = computed(() => [
    { id: ParcelTab.unclaimed, label: t('Postal.Tab1'), count: lists[0].items.length && badgeCount.notReceive },
    { id: ParcelTab.received, label: t('Postal.Tab2') },
    { id: ParcelTab.returned, label: t('Postal.Tab3'), count: badgeCount.returnPostal },
  ])

  // `load` is for a first read, while `refresh` keeps the length of a list that is already shown:
  // 20 rows stay 20 rows.
  function readAgain(how: 'load' | 'refresh') {
    isOutdated.value = false
    // A failure is swallowed, since marking parcels as read must not get in the way of showing
    // them.
    postalMarkPostalAsRead({ ComId: communityId.value }).catch(() => undefined)
    // Has to be assigned before the lists start, or their rows would wait for the previous read of
    // the lockers, or for none.
    lockersLoaded = Promise.all([storage[how](), features[how]()])
    return Promise.all(lists.map((list) => list[how]()))
  }
  const getData = () => readAgain('load')
  // Does nothing while no community is set.
  const isOutdated = onReloadPages(() => communityId.value && readAgain('refresh'))

  function enter({ direction }: PageEvent) {
    void $firebaseSetCurrentScreen('postal')
    // Logs the tab that a route has asked for. The unclaimed tab is 0 and so is not logged on
    // entry.
    if (direction === 'forward' && tab.value) changeTab(tab.value)
    // One list with rows is enough for a refresh. Offline, the page is left and nothing is read.
    if (!page.backIfOffline()) void readAgain(lists.some(({ items }) => items.length) ? 'refresh' : 'load')
  }

  // Loads nothing, because `readAgain` has read all three lists.
  function changeTab(next: ParcelTab) {
    tab.value = next
    void $firebaseLogEvent('postal', logLabels[next])
  }

  return {
    communityId,
    tab,
    tabs,
    lists,
    features: features.data,
    /** Set while nobody knows which parcels are in lockers. */
    storageFailure: storage.failure,
    reloadStorage: storage.load,
    // Undefined without an entry for the parcel, which also holds before the first read; the count
    // below is then 0.
    storageStateOf: ({ PdId }: Parcel) => storage.data.value?.PostalStorageStatusDictionary?.[PdId],
    /** How many parcels of this parcel's household are in lockers. */
    storedCountOf: ({ TabletId }: Parcel) => storage.data.value?.TabletStorageCountDictionary?.[TabletId] ?? 0,
    enter,
    changeTab,
    getData,
    isOutdated,
  }
}
