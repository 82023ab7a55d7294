/*
 * Holds the state and the calls behind the list of community stores. `enter` starts the
 * positioning and loads the cover and the stores; refreshing, ordering and filtering raise
 * `search`, the key of the list, to start it anew. Each load goes through `read`, which waits for
 * the position but lets types and marks arrive when they do. `communityId` has to be set before
 * `enter`, since the requests for the list carry it.
 */
import { computed, ref, shallowRef, watch } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import {
  storesFilterOrigLocationStoreList,
  storesFilterStoreTypeByHasStores,
  storesNotificationNewSpecial,
  storesNotificationNewStores,
  storesUpdateClickThrough,
  storesVipCommunityFile,
  type CommunityStore,
} from '@/backend/endpoints/communityStores'
import { listFrom, type Id } from '@/backend/http'
import { getPosition } from '@/backend/services/position'
import { useLoad } from '@/shell/page/useLoad'
import { usePagedLoad } from '@/shell/page/usePagedLoad'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { isParentBackdropShow } from '@/shell/portal/portalPages'
import { t } from '../texts'
import { toSummary } from './communityStore'
import { useCommunityStoreData } from './communityStoreData'

export interface StoreType {
  id: Id
  name: string
}

/** As the host numbers them. */
type Order = 0 | 1
/**
 * Labels for the log, indexed by `Order`: 0 is distance, 1 is rating.
 */
const orderLabels = ['排序_距離', '排序_評分(由高到低)']
const daysAsNew = 7

export function useCommunityStores() {
  const page = usePageNavigation()
  const communityId = ref('')
  const panel = ref<'types' | 'order' | null>(null)
  /** Null until they are loaded. */
  const types = shallowRef<StoreType[] | null>(null)
  const selectedTypes = ref<string[]>([])
  const chosenOrder = ref<Order>()
  const isLocated = ref(true)
  /** Without a position, the stores are ordered by rating, unless the user chooses otherwise. */
  const order = computed(() => chosenOrder.value ?? (isLocated.value ? 0 : 1))
  /** Counts the searches that start with an empty list: a reload on the way back keeps the rows. */
  const search = ref(0)
  let position = { lat: 0, lon: 0 }
  // `read` awaits this. `locate` handles a failed positioning, so the list loads either way.
  let positioning: Promise<unknown> = Promise.resolve()

  const community = () => ({ com_id: communityId.value })

  const logOrder = () => void $firebaseLogEvent('周邊店家', orderLabels[order.value])

  function locate() {
    positioning = getPosition().then(
      (found) => {
        position = found
        isLocated.value = true
      },
      () => {
        // Turns `order` to rating unless the user has chosen one; the position keeps its last
        // value, at first 0, 0.
        isLocated.value = false
        logOrder()
      },
    )
  }

  /** Without types, nothing can be filtered, but the list doesn't wait for them. */
  async function loadTypes() {
    if (types.value) return
    const loaded = await storesFilterStoreTypeByHasStores(community())
      .then(listFrom)
      .catch(() => null)
    // Keeps types that an overlapping call has already stored. A failure leaves null, so the next
    // `read` asks again.
    types.value ??= loaded
  }

  /** Which stores are marked as new. The list doesn't wait for them either. */
  const newIds = shallowRef(new Set<string>())
  // A failed call counts as an empty list, so the marks from the other one still show. Ids become
  // strings because `toSummary` looks them up as strings.
  async function loadNewIds() {
    const calls = [storesNotificationNewStores, storesNotificationNewSpecial]
    const lists = await Promise.all(
      calls.map((call) =>
        call({ ...community(), days: daysAsNew })
          .then(listFrom)
          .catch(() => []),
      ),
    )
    newIds.value = new Set(lists.flat().map(({ id }) => String(id)))
  }

  async function read() {
    void loadTypes()
    void loadNewIds()
    await positioning
    // Until the types are loaded, `type` is undefined. Afterwards the selected strings are matched
    // to the host's own ids: with types 3, 5 and 8 and "5" selected, it is [5].
    const query = {
      ...community(),
      latitude: position.lat,
      longitude: position.lon,
      order_by: order.value,
      type: types.value?.map(({ id }) => id).filter((id) => selectedTypes.value.includes(String(id))),
    }
    return { items: listFrom(await storesFilterOrigLocationStoreList(query)), next: null }
  }

  const stores = usePagedLoad(read, {
    id: ({ id }) => id,
    immediate: false,
    key: () => search.value,
    // Going back is considered only if the first search fails with no rows to show, not after a
    // refresh, a new order or a filter.
    onError: (): unknown => search.value === 0 && !stores.items.length && page.backIfOffline(),
  })

  const cover = useLoad(async () => listFrom(await storesVipCommunityFile(community()))[0]?.Url ?? '', '', {
    immediate: false,
  })

  function enter() {
    void $firebaseSetCurrentScreen('communityStoreList')
    const store = useCommunityStoreData()
    // Types and selection belong to one community, so they survive a return to the same one only.
    // This has to be compared before `storeData` is overwritten below.
    if (store.storeData.comId !== communityId.value) {
      types.value = null
      selectedTypes.value = []
    }
    store.storeData = { detailId: '', comId: communityId.value }
    // Comes before the stores are loaded, or `read` would await the previous positioning.
    locate()
    void cover.load()
    void stores.load()
  }

  function refresh() {
    locate()
    search.value++
  }

  function selectRankWay(next: Order) {
    chosenOrder.value = next
    // Logged after the assignment, since the label is taken from `order`.
    logOrder()
    search.value++
  }

  function filter(selected: string[]) {
    panel.value = null
    selectedTypes.value = selected
    search.value++
  }

  function goDetail({ id }: CommunityStore) {
    // Counting the click neither delays the detail page nor reports a failure.
    storesUpdateClickThrough({ StoresId: id }).catch(() => undefined)
    page.open('communityStoreDetail', { id })
  }

  // Setting it to false closes whichever panel is open.
  const isShowTypeFilter = computed({
    get: () => panel.value === 'types',
    set: (isOpen) => (panel.value = isOpen ? 'types' : null),
  })
  watch(
    () => panel.value !== null,
    (isOpen) => (isParentBackdropShow.value = isOpen),
  )

  return {
    communityId,
    stores,
    summaryOf: (store: CommunityStore) => toSummary(store, newIds.value),
    coverPic: cover.data,
    panel,
    isShowTypeFilter,
    types,
    selectedTypes,
    order,
    orders: [
      { id: 0 as const, name: t('CommunityStoreList.Option1') },
      { id: 1 as const, name: t('CommunityStoreList.Option2') },
    ],
    enter,
    refresh,
    selectRankWay,
    filter,
    goDetail,
  }
}
