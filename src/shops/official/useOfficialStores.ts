/*
 * Runs the list of official stores: paging, position, category filter and order. Each page first
 * makes sure of a position, then asks one of two endpoints, depending on the order. What should
 * start the list over raises `search`, which is the key of the paged list. Categories are only
 * ticked while their panel is open, and are applied when it closes. A filter or order that needs a
 * position the phone won't give ends in an alert instead of a new search.
 */
import { computed, ref, shallowRef } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { listOf } from '@/base/data'
import {
  officialStoresAddClick,
  officialStoresAroundStores,
  officialStoresNewStores,
  officialStoresType,
} from '@/backend/endpoints/officialStores'
import { dataOf, type Id } from '@/backend/http'
import { getPosition } from '@/backend/services/position'
import { useAppStore } from '@/backend/store/appStore'
import { $alert } from '@/shell/dialogs/dialogs'
import { oneTap, useAction } from '@/shell/page/useAction'
import { byOffset, usePagedLoad } from '@/shell/page/usePagedLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import type { StoreSummary } from '../list/storeSummary'
import { toSummary } from './officialStore'
import { t } from './texts'

type Order = 'Distance' | 'Score' | 'New'

const pageSize = 10
/**
 * Sent with the orders by distance and score only; the request for new stores has no range.
 */
const rangeKm = { SearchRangeLeftLimit: 0, SearchRangeRightLimit: 10 }
const daysAsNew = 14
const orderLabels = { Distance: '排序_距離', Score: '排序_評分(由高到低)' }
const logEvent = (label: string) => void $firebaseLogEvent('官方周邊店家', label)

export function useOfficialStores() {
  const store = useAppStore()
  const page = usePageNavigation()
  const panel = ref<'types' | 'order' | null>(null)
  /** Null until they are loaded. */
  const types = shallowRef<{ id: Id; label: string }[] | null>(null)
  // `ticked` is what the panel shows and `applied` what the requests use, so ticking alone doesn't
  // disturb pages that are still being loaded.
  const ticked = ref<Id[]>([])
  const applied = ref<Id[]>([])
  const order = ref<Order>('Distance')
  /** Whether the last attempt to read the position succeeded. */
  const locationAuth = ref(true)
  /** Counts what starts the list over. */
  const search = ref(0)
  // False until the position has been asked for, and again on a refresh. It is needed because
  // `locationAuth` starts as true before anything was tried.
  let isLocated = false

  async function locate() {
    isLocated = true
    locationAuth.value = await getPosition().then(
      () => true,
      () => false,
    )
    return locationAuth.value
  }
  // Reuses a successful attempt, so further pages don't locate the phone again. After a failure
  // each check makes a new attempt, which picks up a permission granted meanwhile.
  const checkPosition = async () => (isLocated && locationAuth.value) || locate()

  /** The list doesn't wait for them. */
  async function loadTypes() {
    // Called with each page, but reads only until it succeeds. A failure leaves null, so the next
    // page tries again.
    if (types.value) return
    const answer = await officialStoresType()
      .then(dataOf)
      .catch(() => null)
    if (answer) types.value = listOf(answer.Types).map(({ Id, Name }) => ({ id: Id, label: Name }))
  }

  async function readPage(Offset: number, Range: number) {
    void loadTypes()
    // The coordinates come from the store and not from the result of `getPosition`, so both have
    // to be in order.
    if (!(await checkPosition()) || !store.GPSPosition) throw new Error('The position is unknown')
    const { lat, lon } = store.GPSPosition
    const rows = { Offset, Range }
    const answer =
      order.value === 'New'
        ? await officialStoresNewStores({ Day: daysAsNew, lat, lon, ...rows })
        : await officialStoresAroundStores({
            Latitude: lat,
            Longitude: lon,
            OrderBy: order.value,
            Type: applied.value,
            ...rangeKm,
            ...rows,
          })
    return listOf(dataOf(answer).StoreList).map(toSummary)
  }

  const stores = usePagedLoad(byOffset(pageSize, readPage), {
    id: ({ id }) => id,
    immediate: false,
    key: () => search.value,
    // Only a failure of the very first list leaves the page. Once a search was started or rows are
    // there, the user stays.
    onError: (): unknown => search.value === 0 && !stores.items.length && page.backIfOffline(),
  })

  const { isInFront } = usePageEvents({ pageBeforeIn: () => stores.items.length || stores.load() })

  const askForLocation = () => isInFront.value && $alert(t('OfficialStoreList.locationAuth'))

  /** Applies the ticked categories, when their panel closes. */
  async function confirmType() {
    // Filtering the types, not the ticks, puts the ids in a fixed order. With the types 1, 2, 3,
    // ticking 3 and then 1 gives "1,3", the same as ticking 1 and then 3, so the comparison below
    // sees no change.
    const selected = types.value?.map(({ id }) => id).filter((id) => ticked.value.includes(id)) ?? []
    if (String(selected) === String(applied.value)) return
    if (!(await checkPosition())) {
      ticked.value = applied.value = []
      return askForLocation()
    }
    applied.value = selected
    search.value++
  }

  function setPanel(next: typeof panel.value) {
    // Runs whenever the types panel is left, whether it closes or gives way to another one. It
    // isn't awaited, so the panel changes without waiting for the position.
    if (panel.value === 'types') void confirmType()
    panel.value = next
  }

  function selectType(id: Id) {
    logEvent(`篩選_${types.value?.find((type) => type.id === id)?.label}`)
    ticked.value = ticked.value.includes(id) ? ticked.value.filter((other) => other !== id) : [...ticked.value, id]
  }

  function clearType() {
    // The ticks have to go first, because closing the panel applies what is ticked at that moment.
    ticked.value = []
    setPanel(null)
  }

  async function selectRankWay(next: Order) {
    if (next === order.value) return
    // The order changes only after the position is certain, so a refused one leaves the old order
    // in force.
    if (!(await checkPosition())) return askForLocation()
    order.value = next
    // The request for new stores takes no categories, so the panel mustn't go on showing some as
    // ticked.
    if (next === 'New') ticked.value = applied.value = []
    else logEvent(orderLabels[next])
    search.value++
  }

  const { run: refresh } = useAction(async () => {
    // Forces a new position although the last attempt succeeded, since the user may have moved.
    isLocated = false
    search.value++
    await stores.load()
    return locationAuth.value ? undefined : askForLocation
  }, oneTap)

  function goDetail({ id }: StoreSummary) {
    // Only counts the click. It isn't awaited, and its failure is dropped so that the detail page
    // opens regardless.
    officialStoresAddClick({ StoresId: id }).catch(() => undefined)
    page.open('officialStoreDetail', { id })
  }

  return {
    stores,
    locationAuth,
    panel: computed({ get: () => panel.value, set: setPanel }),
    types,
    ticked,
    order,
    orders: [
      { id: 'Distance' as const, name: t('OfficialStoreList.Option1') },
      { id: 'Score' as const, name: t('OfficialStoreList.Option2') },
      { id: 'New' as const, name: t('OfficialStoreList.Option3') },
    ],
    selectType,
    clearType,
    selectRankWay,
    refresh,
    goDetail,
  }
}
