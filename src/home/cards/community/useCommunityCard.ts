/*
 * Supplies the community card with its tiles and badges and handles taps on the tiles. The service
 * counts and the badges are two separate loads, both following the selected community, and refresh
 * repeats them together. The raw counts pass through displayItems before they reach the card.
 */
import { computed, watch } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import { listOf } from '@/base/data'
import { communityMainServiceCommunityServiceBadgesByServices } from '@/backend/endpoints/communities'
import { dataOf } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { useCommunityBadges } from '@/community/frame/useCommunityBadges'
import { useLoad } from '@/shell/page/useLoad'
import { openPage } from '@/shell/router/views'
import { displayItems, homeServices, type ServiceTile } from './serviceTiles'

async function fetchServices(comId: string | undefined) {
  // An empty list rather than null: without a community the load is complete and there are no
  // tiles.
  if (!comId) return []
  // Asks for the counts of just those services that can become a tile.
  const ids = homeServices.map(({ serviceId }) => serviceId)
  return listOf(dataOf(await communityMainServiceCommunityServiceBadgesByServices(comId, ids)).Services)
}

const logTap = (label: string) => void $firebaseLogEvent('首頁_社區資訊', label)

export function useCommunityCard() {
  const store = useAppStore()
  const comId = computed(() => store.selectedCommunity?.id)
  // The login is part of the key, so logging in or out loads the counts again even when the
  // community stays the same.
  const services = useLoad(() => fetchServices(comId.value), null, { key: () => [comId.value, store.loginStatus] })
  const badges = useCommunityBadges()

  const refresh = () => Promise.all([services.load(), badges.load()])

  // The immediate run is the first load of the badges; later runs follow a change of community.
  watch(comId, () => badges.load(), { immediate: true })

  function goItemPage({ routeName, eventName, count }: ServiceTile) {
    logTap(eventName)
    const params = { comId: comId.value }
    // These two pages are told which community is meant. The collection page gets a tab only if
    // something is waiting, and the bill list opens without parameters.
    if (routeName === 'postal' || routeName === 'announcementList') void openPage(routeName, params)
    else if (routeName === 'collectionPayment' && count)
      void openPage(routeName, { tab: 1 }) // what waits for collection
    else void openPage(routeName)
  }

  return {
    /** Null until the selected community's counts have arrived. */
    tiles: computed(() => services.data.value && displayItems(services.data.value)),
    failure: services.failure,
    badges: badges.data,
    refresh,
    logTap,
    goItemPage,
  }
}
