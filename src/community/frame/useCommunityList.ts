/*
 * Backs a community picker that stands before a target page: it supplies a badge count for a
 * community and decides what a tap leads to. Coming into the page starts two independent requests,
 * one for the counts and one for the ids with the feature turned on. A tap waits only for the ids,
 * so slow or failed counts don't hold it up.
 */
import { $firebaseSetCurrentScreen } from '@/base/analytics'
import { listOf } from '@/base/data'
import { $getLocalStorageControl } from '@/base/deviceRecord'
import {
  appGetMessageCount,
  appGetPostalCount,
  communityServiceCommunityBadge,
  featuresGetCommunityOpenFeatures,
  getCommunityService,
} from '@/backend/endpoints/communities'
import { postalGetPostalReturnTotal } from '@/backend/endpoints/parcels'
import { dataOf, listFrom, type Id } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { openIntercom } from '@/navigation/flows/intercom'
import { $alert } from '@/shell/dialogs/dialogs'
import { useAction } from '@/shell/page/useAction'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { openInMainView } from '@/shell/router/screens'
import { openPage, openPageByText } from '@/shell/router/views'
import { useCommunityHubStore } from '../communityHubStore'
import { t } from './texts'
import { getCommunityServiceTypeId, serviceKeyOfPage } from './toolCatalogue'

const pagesWithServiceBadge = ['announcementList', 'facilityList', 'communityGas', 'BAalertList']
/**
 * For a page outside this list a tap isn't checked, apart from `paymentList` and `feedbackList`,
 * which have sources of their own.
 */
const pagesWithEnableList = ['intercomNoService', 'visitorRegistration', 'BAalertList']

/** What waits behind the page in each community. A community may have several entries. */
async function readCounts(pageName: string): Promise<{ com_id: Id; total: number | string }[]> {
  const code = $getLocalStorageControl('code')
  if (pageName === 'feedbackList') return listFrom(await appGetMessageCount({ code }))
  // The two lists are laid end to end, not merged, so `badgeOf` has to add them up. If either
  // request fails, the whole count fails.
  if (pageName === 'postal')
    return (await Promise.all([appGetPostalCount({ code }), postalGetPostalReturnTotal({ code })])).flatMap(listFrom)
  const CommunityServiceTypeName = serviceKeyOfPage(pageName)
  if (!CommunityServiceTypeName || !pagesWithServiceBadge.includes(pageName)) return []
  const { Badges } = dataOf(await communityServiceCommunityBadge({ code, CommunityServiceTypeName }))
  return listOf(Badges).map(({ ComId, Count }) => ({ com_id: ComId, total: Count }))
}

/** The communities' feedback switches: loaded once, and again after the member has joined another community. */
async function readFeedbackSwitches() {
  const store = useCommunityHubStore()
  // A function, because the last line must see the list that the reload has just put into the
  // store.
  const switches = () => listOf(store.communityAuthData?.find(({ feature }) => feature === 'Feedback')?.detail)
  // Without `comInfo` this is undefined and the switches are loaded; an empty `comInfo` passes
  // `every` and loads nothing.
  const isComplete = useAppStore().comInfo?.every(({ id }) => switches().some(({ comId }) => String(comId) === id))
  if (!isComplete) store.communityAuthData = listFrom(await featuresGetCommunityOpenFeatures())
  return switches()
}

/** The ids of the communities that have the page's feature turned on; null if it needs no such check. */
async function readEnabledIds(pageName: string) {
  const idsOf = (list?: { comId: Id; isCheck: boolean }[] | null) =>
    listOf(list)
      .filter(({ isCheck }) => isCheck)
      .map(({ comId }) => String(comId))

  if (pageName === 'paymentList') return useAppStore().v1PaymentCommunitys
  if (pageName === 'feedbackList') return idsOf(await readFeedbackSwitches())
  const CommunityServiceTypeId = getCommunityServiceTypeId(serviceKeyOfPage(pageName) ?? '')
  // Null and an empty list differ: null lets a tap enter any community, an empty list none.
  if (!CommunityServiceTypeId || !pagesWithEnableList.includes(pageName)) return null
  return idsOf(dataOf(await getCommunityService({ CommunityServiceTypeId })).CommunityServices)
}

/** The community picker on the way to the page `pageName`. */
export function useCommunityList(pageName: string) {
  const page = usePageNavigation()
  const counts = useLoad(() => readCounts(pageName), [], { immediate: false })
  // Holds the promise, not its result, so that a tap during the request joins it instead of
  // sending another.
  let enabledIds: ReturnType<typeof readEnabledIds> | undefined

  const { view } = usePageEvents({
    pageBeforeIn() {
      void $firebaseSetCurrentScreen('communityList')
      void counts.load()
      enabledIds = readEnabledIds(pageName)
      enabledIds.catch(() => (enabledIds = undefined)) // a tap asks again, and then shows the failure
    },
  })

  // Totals may be strings: entries of 2 and '3' give 5, where a plain `+` would give '23'. A
  // community without entries gets 0.
  const badgeOf = (comId: string) =>
    counts.failure.value
      ? 0
      : counts.data.value
          .filter(({ com_id }) => String(com_id) === comId)
          .reduce((sum, { total }) => sum + Number(total), 0)

  function enter(comId: string, isEnabled: boolean) {
    // Comes first because this page has a destination in both cases, so the alert below never
    // applies to it.
    if (pageName === 'intercomNoService') return isEnabled ? openIntercom(comId) : page.open(pageName, { comId })
    if (isEnabled) return openPageByText(pageName, { comId }, { view: view.value })
    return pageName === 'visitorRegistration'
      ? page.open('visitorNoService')
      : $alert(t('CommunityList.FeatureNotOpen'))
  }

  const { run } = useAction(
    async (comId: string) => {
      const ids = await (enabledIds ?? readEnabledIds(pageName))
      // With ids ['7'], community '7' is enabled and '8' isn't; with null, both are.
      return () => enter(comId, ids?.includes(comId) ?? true)
    },
    { spinner: true },
  )

  // A truthy result of `backIfOffline` ends the tap here, before the action starts.
  const choose = (comId: string) => page.backIfOffline(300) || run(comId)

  return { badgeOf, choose, changeLivingCommunity: () => openInMainView(() => openPage('profile')) }
}
