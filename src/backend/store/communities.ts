/*
 * Keeps this device's communities in the `comInfo` record of `localStorage` and a reactive copy of
 * them in the store. `setComInfo` loads the copy, the selected and default communities are derived
 * from it, and the two setters change the copy first and then store it.
 * `resetSelectedCommunityToDefault` works on the record alone, so a store that is already loaded
 * sees its result only after another `setComInfo`.
 */
import { computed, ref } from 'vue'
import { $firebaseSetUserProperty } from '@/base/analytics'
import { $isObject } from '@/base/data'
import { $setLocalStorage, readStored } from '@/base/storage'
import type { BuilderIcon } from '../endpoints/communities'
import type { BuilderArea } from '../endpoints/constructionArea'

/** One of this device's communities as the server returns it, plus the app's own "selected" flag. */
export interface CommunityEntry {
  /**
   * Digits kept as text. Comparisons for equality use the text, while the selector list sorts by
   * the numeric value.
   */
  id: string
  community: string
  city?: string
  area?: string
  cityRegionId?: number | null
  /** The region of the home service catalogue. */
  areaRegionId?: number | null
  default_community: boolean
  /** The ids of the member's households here. */
  tabletList?: (string | number)[] | null
  communityLogoImageUrl?: string | null
  isSelectedCommunity?: boolean
}

/** Trial communities: a member who has only these gets no ads and no home services. */
const pocCommunityIds = [
  '16051002',
  '20091005',
  '21021001',
  '21021002',
  '21021003',
  '21021004',
  '21021005',
  '21021006',
  '21021007',
  '21021008',
  '21021009',
  '21021010',
]

/**
 * Accepts a plain array or an object with the array under `info`. Entries that aren't objects are
 * dropped, so callers can read the fields of each entry without checking.
 */
export const readCommunityList = (): CommunityEntry[] => {
  const stored = readStored<CommunityEntry[] | { info: CommunityEntry[] }>('comInfo')
  const list = stored && 'info' in stored ? stored.info : stored
  return Array.isArray(list) ? list.filter($isObject) : []
}

/**
 * Writes the plain array form, so a record read in the `info` form changes its form with the first
 * write.
 */
export const storeCommunityList = (list: CommunityEntry[]) => $setLocalStorage('comInfo', JSON.stringify(list))

/** Sets the "selected" flag on one community. */
export const markSelected = (list: CommunityEntry[], id: string) =>
  list.map((entry) => ({ ...entry, isSelectedCommunity: entry.id === id }))

/** Selects the default community, as every cold start does. */
export function resetSelectedCommunityToDefault() {
  const list = readCommunityList()
  const id = list.find((entry) => entry.default_community)?.id
  // Writes only if a flag would change, a missing flag counting as false. With 1 as the default
  // and 2 selected, both entries differ and the list is stored; with only 1 selected, nothing is
  // written. Without a default, the selection stays as it is.
  if (id && list.some((entry) => Boolean(entry.isSelectedCommunity) !== (entry.id === id))) {
    storeCommunityList(markSelected(list, id))
  }
}

/** This device's communities, the selected one, and its builder's theme. */
export function communityState() {
  // null until the first `setComInfo`; after that, an empty array means that there are no
  // communities.
  const comInfo = ref<CommunityEntry[] | null>(null)
  const defaultCommunity = computed(() => comInfo.value?.find((entry) => entry.default_community) ?? null)
  const selectedCommunity = computed(
    () => comInfo.value?.find((entry) => entry.isSelectedCommunity) ?? defaultCommunity.value,
  )
  const communitySelectorList = computed(() => {
    const rank = (entry: CommunityEntry) => (entry.isSelectedCommunity ? 0 : entry.default_community ? 1 : 2)
    // Sorts a copy, because `sort` works in place and would reorder `comInfo` itself. An entry
    // that is both selected and default has rank 0.
    return [...(comInfo.value ?? [])].sort((a, b) => rank(a) - rank(b) || Number(a.id) - Number(b.id))
  })

  function tellDefaultCommunity() {
    if (!defaultCommunity.value) return
    void $firebaseSetUserProperty('community_id', defaultCommunity.value.id)
    void $firebaseSetUserProperty('community_name', defaultCommunity.value.community)
  }

  function setComInfo() {
    comInfo.value = readCommunityList()
    // `every` is true for an empty list, so without the length check a member with no community
    // would count as a trial member. The setters needn't repeat this, since they change flags and
    // not ids.
    communityPoc.value = comInfo.value.length > 0 && comInfo.value.every(({ id }) => pocCommunityIds.includes(id))
    tellDefaultCommunity()
  }

  function setSelectedCommunity(id: string) {
    // An unknown id has to stop here: `markSelected` would otherwise clear the flag on all entries
    // and so drop the selection.
    if (!comInfo.value?.some((entry) => entry.id === id)) return
    comInfo.value = markSelected(comInfo.value, id)
    storeCommunityList(comInfo.value)
  }

  function setDefaultCommunity(id: string) {
    if (!comInfo.value?.some((entry) => entry.id === id)) return
    // Leaves exactly the entries with this id as default. The "selected" flags stay, so an
    // explicit selection still wins over the new default.
    comInfo.value = comInfo.value.map((entry) => ({ ...entry, default_community: entry.id === id }))
    storeCommunityList(comInfo.value)
    tellDefaultCommunity()
  }

  const communityPoc = ref(false)
  const myCommunityUnread = ref(false)
  const informationStationUnread = ref(false)
  const v1PaymentCommunitys = ['18091001', '19061911']

  const isCooperationTheme = ref(false)
  const cooperationIcons = ref<BuilderIcon[]>([])
  const edition = ref(0)
  const constructionMainId = ref(0)
  /** Builder 7's theme leaves the look of sections and navbars as it is. */
  const hasBuilderLook = computed(() => isCooperationTheme.value && constructionMainId.value !== 7)
  const communityId = ref('')
  const constructionList = ref<BuilderArea[]>([])
  // `com_id` is turned into text because community ids are strings and `===` doesn't convert.
  // Without a selected community nothing matches, and the result is null.
  const selectedConstruction = computed(
    () => constructionList.value.find((action) => String(action.com_id) === selectedCommunity.value?.id) ?? null,
  )

  return {
    comInfo,
    setComInfo,
    defaultCommunity,
    setDefaultCommunity,
    selectedCommunity,
    setSelectedCommunity,
    communitySelectorList,
    communityPoc,
    myCommunityUnread,
    informationStationUnread,
    v1PaymentCommunitys,
    isCooperationTheme,
    cooperationIcons,
    edition,
    constructionMainId,
    hasBuilderLook,
    communityId,
    constructionList,
    selectedConstruction,
  }
}
