import { ref } from 'vue'
import type { Router } from 'framework7/types'
import { isPageIn, type PageName } from '@/base/pagePaths'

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

/**
 * The last row of a page scrolls clear of the button's first place. The page has this room as long as it lives: without
 * it, a page at its end would scroll up while another page or a panel covers it.
 */
export function givePortalRoom({ el, route }: Router.Page) {
  if (isPageIn(route.name, portalPages)) el.style.setProperty('--portal-room', '148px')
}

/** Lets a page hide the portal button while a panel of its own is open. */
export const isParentBackdropShow = ref(false)
