/*
 * Supplies the community page with its tools, the tools it lacks and the badge counts. Tools and
 * badges come from two separate requests for the selected community, and a local copy fills in for
 * whichever hasn't answered. Once both are there, the merged result is stored as the next copy,
 * for a default community only. The counts also set the unread mark in the store while the main
 * page is active.
 */
import { computed, watch } from 'vue'
import { recordCrashError } from '@/base/crashLog'
import { listOf } from '@/base/data'
import { communityMainServiceCommunityServiceBadges } from '@/backend/endpoints/communities'
import { dataOf } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { useLoad } from '@/shell/page/useLoad'
import { activePage } from '@/shell/router/views'
import { useCommunityBadges } from '../frame/useCommunityBadges'
import { readLocalCopy, requestServicesAndBuilders, storeLocalCopy, toolPages, withBuilder } from './communityServices'

const report = (what: string) => (error: unknown) =>
  recordCrashError(`badge 觀測 - ${what} error`, error, error instanceof Error ? error.name : undefined)

const requestBadges = async (comId: string) =>
  listOf(dataOf(await communityMainServiceCommunityServiceBadges(comId)).Services)

/** The selected community's tools and badges. After the first `load` they follow the selection and the sign-in. */
export function useCommunityServices() {
  const store = useAppStore()
  const comId = computed(() => store.selectedCommunity?.id)
  // Without a selected community the reading resolves to null and sends no request, which the code
  // below treats like data that hasn't arrived.
  const loadForCommunity = <T>(read: (comId: string) => Promise<T>, what: string) =>
    useLoad(async () => (comId.value ? read(comId.value) : null), null, {
      immediate: false,
      key: () => [comId.value, store.loginStatus],
      onError: report(what),
    })

  const services = loadForCommunity(requestServicesAndBuilders, 'getServiceAndBadge')
  const badges = loadForCommunity(requestBadges, 'badges of community')
  const totals = useCommunityBadges(report('badges of communities'))
  // The copy is dropped only when both answers are there: with tools but no badges yet, pages
  // still takes its badges from it.
  const copy = computed(() => (services.data.value && badges.data.value ? null : readLocalCopy(comId.value)))

  const pages = computed(() =>
    toolPages(
      services.data.value ? withBuilder(services.data.value.imported, comId.value) : (copy.value?.imported ?? []),
      badges.data.value ?? copy.value?.badges ?? [], // a failed request doesn't take the badge off an alarm
    ),
  )
  const unimported = computed(() => (services.data.value ?? copy.value)?.unimported ?? [])
  const resident = computed(() => (services.data.value ?? copy.value)?.resident ?? [])

  watch([services.data, badges.data], ([loaded, counts]) => {
    // With both answers present, pages is built from them alone, so nothing of the older copy is
    // written back.
    if (!loaded || !counts || !comId.value || !store.selectedCommunity?.default_community) return
    storeLocalCopy({
      comId: comId.value,
      importedServiceGroupList: pages.value,
      unimportedServices: loaded.unimported,
      residentServices: loaded.resident,
    })
  })

  // Undefined counts leave the mark as it was, while an empty list clears it: [0, 3] gives true,
  // [0, 0] and [] give false.
  function markTab(counts: number[] | undefined) {
    if (counts && activePage() === 'communityMain') store.myCommunityUnread = counts.some((count) => count > 0)
  }
  // The selected community's own badges can decide the mark only if it is the user's sole
  // community. Otherwise the totals below do.
  watch(badges.data, (list) => store.comInfo?.length === 1 && markTab(list?.map(({ Count }) => Count)))
  watch(totals.data, (list) => markTab(list?.map(({ BadgeTotal }) => BadgeTotal)))
  watch([comId, () => store.loginStatus], () => totals.load())

  const loadBadges = () => Promise.all([badges.load(), totals.load()])

  return {
    pages,
    unimported,
    resident,
    communityBadges: totals.data,
    waiting: services.waiting,
    failure: services.failure,
    load: () => Promise.all([services.load(), loadBadges()]),
    loadBadges,
  }
}
