import { ref } from 'vue'

/** The pages that have the portal button, by route name. */
export const portalPages = [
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
  'List', // the guideline
]

/** A page that opens a panel of its own, without leaving, hides the button meanwhile. */
export const isParentBackdropShow = ref(false)
export const updateIsParentBackdropShow = (isShown: boolean) => {
  isParentBackdropShow.value = isShown
}
