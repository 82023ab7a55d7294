/*
 * Runs the list of partner stores with its filters for area, category and order. The first page
 * waits for the areas, the categories and the member's position, which are then kept for later
 * pages. Each page reads the filters in force. `choose` stores an entry and, if it changes the
 * list, raises `search`, the key that starts the paged list over.
 */
import { computed, reactive, ref, shallowRef } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { listOf } from '@/base/data'
import { brellanArea, brellanCategory } from '@/backend/endpoints/partnerStores'
import { dataOf } from '@/backend/http'
import { useAdMobStore } from '@/backend/store/adMob'
import { usePagedLoad } from '@/shell/page/usePagedLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import type { Place } from '../distance'
import type { StoreSummary } from '../list/storeSummary'
import { defaults, isChange, type Choice, type FilterKind } from './filters'
import { getPosition } from './memberPosition'
import { storePage } from './storePage'
import { t } from './texts'

/** A category's name on the host, whatever the app's language. */
const firstCategory = '美食'

/**
 * The event for each filter and what goes before the chosen name: choosing an order named X
 * reports "排序-X", choosing an area reports its name alone.
 */
const reports: Record<FilterKind, [event: string, prefix: string]> = {
  area: ['特約篩選地區', ''],
  category: ['特約篩選類別', ''],
  sort: ['特約排序', '排序-'],
}

const areaChoices = async () =>
  listOf(dataOf(await brellanArea()).Areas).map(({ AreaId, AreaName }) => ({ id: AreaId, name: AreaName }))
const categoryChoices = async () =>
  listOf(dataOf(await brellanCategory()).Categories).map(({ CategoryId, CategoryName }) => ({
    id: CategoryId,
    name: CategoryName,
  }))

export function usePartnerStores() {
  const page = usePageNavigation()
  const panel = ref<FilterKind | null>(null)
  // Null means that nothing was chosen, and `defaults` applies. That differs from choosing "All",
  // which is an entry with the id "".
  const chosen = reactive<Record<FilterKind, Choice | null>>({ area: null, category: null, sort: null })
  /** Null until they are loaded. */
  const loaded = shallowRef<{ areas: Choice[]; categories: Choice[]; position: Place } | null>(null)
  /** Counts what starts the list over. */
  const search = ref(0)

  // Starts the list with one category chosen. If the host has none of that name, the category
  // stays null and the list covers all of them.
  function adopt(filters: NonNullable<typeof loaded.value>) {
    chosen.category = filters.categories.find(({ name }) => name === firstCategory) ?? null
    return filters
  }

  // Reads the three together, and one failure fails them all. `loaded` then stays null, so the
  // next attempt starts afresh.
  async function loadOnce() {
    if (loaded.value) return loaded.value
    const [areas, categories, position] = await Promise.all([areaChoices(), categoryChoices(), getPosition()])
    // Two pages may get here at the same time. `??=` keeps the first result and skips `adopt` for
    // the second, which would otherwise overwrite a category chosen in between.
    return (loaded.value ??= adopt({ areas, categories, position }))
  }

  const stores = usePagedLoad(
    storePage(async () => {
      // Has to come before the filters are read: on the first page it is what sets the starting
      // category.
      const { position } = await loadOnce()
      const idOf = (kind: FilterKind) => chosen[kind]?.id ?? defaults[kind]
      return { position, filter: { Sort: idOf('sort'), CategoryId: idOf('category'), AreaId: idOf('area') } }
    }),
    {
      id: ({ id }) => id,
      immediate: false,
      key: () => search.value,
      // Leaves the page only while there are no filters to show. If just the stores failed, the
      // user can still choose another entry.
      onError: () => !loaded.value && page.backIfOffline(),
    },
  )

  usePageEvents({
    pageBeforeIn() {
      void $firebaseSetCurrentScreen('社區特約Main')
      useAdMobStore().showAdmob('appointedStoreList')
      // Coming back from a store keeps the rows that are there.
      if (!stores.items.length) void stores.load()
    },
  })

  // The default covers the time before loading, when "All" is the only entry.
  const withAll = (choices: Choice[] = []) => [{ id: '', name: t('AppointedStoreList.All') }, ...choices]
  const choices = computed<Record<FilterKind, Choice[]>>(() => ({
    area: withAll(loaded.value?.areas),
    category: withAll(loaded.value?.categories),
    sort: ([1, 3, 4, 5, 6] as const).map((id) => ({ id, name: t(`AppointedStoreList.Sort${id}`) })),
  }))

  function choose(kind: FilterKind, choice: Choice) {
    // Compared before the entry is stored, as afterwards it would equal itself and nothing would
    // count as a change.
    const changes = isChange(kind, chosen[kind], choice)
    chosen[kind] = choice
    panel.value = null
    // The panel closes and the entry is kept even without a change; only the report and the new
    // search are skipped.
    if (!changes) return
    const [event, prefix] = reports[kind]
    void $firebaseLogEvent(event, prefix + choice.name)
    search.value++
  }

  function goSearch() {
    void $firebaseLogEvent('appointed_store_search')
    page.open('appointedStoreSearch')
  }

  return {
    panel,
    chosen,
    choices,
    isLoaded: computed(() => !!loaded.value),
    stores,
    choose,
    goSearch,
    goDetail: ({ id }: StoreSummary) => page.open('appointedStoreDetail', { id }),
  }
}
