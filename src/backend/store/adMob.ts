import { ref } from 'vue'
import { useAppStore } from './appStore'
import { shared } from './state'

const showList = [
  'myMsg',
  'collectionPayment',
  'announcementDetail',
  'appInfo',
  'calendar',
  'communityStoreList',
  'gasStationPrice',
  'gasStationList',
  'trainTimeResult',
  'zoduzavoInvoiceAward',
  'facilityList',
  'facilityRecord',
  'feedbackList',
  'paymentRecord',
  'rulesList',
  'rulesDetail',
  'voteList',
  'communityList',
  'communityGas',
  'communityInfo',
  'communityDevice',
  'communityPoint',
  'appointedStoreList',
  'communityActivityList',
]

/** The bottom banner ad, which only some pages show. */
export const useAdMobStore = shared(() => {
  /** null until the first screen has rendered; no banner shows before that. */
  const admobShow = ref<boolean | null>(null)

  const admobInit = () => {
    admobShow.value ??= false
  }

  function show(value: boolean) {
    if (admobShow.value !== null) admobShow.value = value && !useAppStore().isHideUserInterfaceOpen
  }
  const showAdmob = (routeName: string) => show(showList.includes(routeName))

  /** Overlays that would cover the banner hide it while they are open. */
  function admobSwitch({ status, routeName }: { status: boolean; routeName: string }) {
    if (showList.includes(routeName)) show(status)
  }

  return { admobShow, admobInit, showAdmob, admobSwitch }
})
