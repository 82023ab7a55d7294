import { defineStore } from 'pinia'
import { ref } from 'vue'
import { isPageIn, type PageName } from '@/base/pagePaths'
import { useAppStore } from './appStore'

const showList: PageName[] = [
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
export const useAdMobStore = defineStore('adMob', () => {
  /** null until the first screen has rendered; no banner shows before that. */
  const admobShow = ref<boolean | null>(null)

  const admobInit = () => {
    admobShow.value ??= false
  }

  function show(value: boolean) {
    if (admobShow.value !== null) admobShow.value = value && !useAppStore().isHideUserInterfaceOpen
  }
  const showAdmob = (routeName: PageName | '') => show(isPageIn(routeName, showList))

  /** Overlays that would cover the banner hide it while they are open. */
  function admobSwitch({ status, routeName }: { status: boolean; routeName: PageName | '' }) {
    if (isPageIn(routeName, showList)) show(status)
  }

  return { admobShow, admobInit, showAdmob, admobSwitch }
})
