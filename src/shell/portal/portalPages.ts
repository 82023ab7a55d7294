import { ref } from 'vue'
import type { PageName } from '@/base/pagePaths'

/** The pages that show the portal button. */
export const portalPages: PageName[] = [
  'myMsg',
  'collectionPayment',
  'announcementList',
  'announcementDetail',
  'rulesList',
  'rulesDetail',
  'feedbackList',
  'feedbackDetail',
  'voteList',
  'communityActivityList',
  'BAalertList',
  'BAalertDetail',
  'facilityList',
  'facilityRecord',
  'visitorRecord',
  'postal',
  'billList',
  'communityStoreList',
  'communityStoreDetail',
  'zoduzavoList',
  'List', // the list guideline page
]

/** Lets a page hide the portal button while a panel of its own is open. */
export const isParentBackdropShow = ref(false)
export const updateIsParentBackdropShow = (isShown: boolean) => {
  isParentBackdropShow.value = isShown
}
