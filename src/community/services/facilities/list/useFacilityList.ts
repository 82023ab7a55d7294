/*
 * Drives the facility list of one community: loads it, moves favorites to the front and filters by
 * type for the tabs. `enter` needs `communityId` to be set, and reads the favorites again because
 * the detail page may have changed them. Opening a facility passes the sorted list on through the
 * store.
 */
import { computed, ref, watch } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { facilitiesGetFacilitiesList, type FacilityEntry } from '@/backend/endpoints/facilities'
import { listFrom } from '@/backend/http'
import { useLoad } from '@/shell/page/useLoad'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { isParentBackdropShow } from '@/shell/portal/portalPages'
import { useFacilityStore } from '../facilityStore'
import { favoriteIds, favoritesFirst } from '../favorites'
import { t } from '../texts'

/**
 * Lies below the type numbers, which start at 0, so it can't clash with a tab made from
 * `typeNames`.
 */
const allTypes = -1
/** In the order of `pf_type`. */
const typeNames = ['Others', 'Sport', 'Leisure', 'Public', 'Film', 'Learning', 'Restaurant'] as const

export function useFacilityList() {
  const page = usePageNavigation()
  const store = useFacilityStore()
  const communityId = ref('')
  const tab = ref(allTypes)
  const isOpenPanel = ref(false)
  // A copy of the stored ids. Local storage isn't reactive, so the order changes only when `enter`
  // reads them again.
  const favorites = ref<string[]>([])
  const { data, ...request } = useLoad(
    async () => listFrom(await facilitiesGetFacilitiesList({ com_id: communityId.value })),
    [],
    { immediate: false },
  )

  const facilities = computed(() => favoritesFirst(data.value, favorites.value))
  // A facility whose type has no tab of its own, such as 9, still shows under `allTypes`.
  const facilitiesOf = (type: number) => facilities.value.filter(({ pf_type }) => type === allTypes || pf_type === type)
  const isFavorite = ({ pf_id }: FacilityEntry) => favorites.value.includes(String(pf_id))
  // The index of a name is both its tab's id and the `pf_type` it stands for, so Sport is 1.
  const tabs = computed(() => [
    { id: allTypes, label: t('FacilityList.AllType') },
    ...typeNames.map((name, id) => ({ id, label: t(`FacilityList.${name}Type`) })),
  ])

  // Follows the panel both ways, so closing it clears the shared flag too.
  watch(isOpenPanel, (isOpen) => (isParentBackdropShow.value = isOpen))

  function enter() {
    page.backIfOffline()
    void $firebaseSetCurrentScreen('facilityList')
    favorites.value = favoriteIds()
    void request.load()
  }

  function goFacilityDetail({ pf_id }: FacilityEntry) {
    // Written before the page opens, because the detail page reads the store during setup.
    store.facilityData = { comId: communityId.value, dataList: facilities.value }
    page.open('facilityDetail', { id: pf_id })
  }

  function goFacilityRecord() {
    void $firebaseLogEvent('reservation', 'reservation_預約明細')
    page.open('facilityRecord', { comId: communityId.value })
  }

  return {
    ...request,
    communityId,
    tab,
    tabs,
    isOpenPanel,
    facilitiesOf,
    isFavorite,
    enter,
    goFacilityDetail,
    goFacilityRecord,
  }
}
