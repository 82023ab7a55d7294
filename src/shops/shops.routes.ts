/*
 * Maps the names of the store pages to functions that import them, so a page's code is loaded when
 * its function is called and not with this table. An entry is the bare function, or an object that
 * pairs it with a guard under `beforeEnter` where entering the page depends on a check.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'
import { communityMemberGuard, communityRouteGuard, memberGuard } from '@/shell/router/guards'

export const storeRoutes = defineRoutes({
  communityStoreList: {
    page: () => import('./community/CommunityStoreListPage.vue'),
    beforeEnter: communityRouteGuard,
  },
  communityStoreDetail: () => import('./community/CommunityStoreDetailPage.vue'),
  officialStoreList: () => import('./official/OfficialStoreListPage.vue'),
  officialStoreDetail: () => import('./official/OfficialStoreDetailPage.vue'),
  appointedStoreList: {
    page: () => import('./partner/PartnerStoreListPage.vue'),
    beforeEnter: communityMemberGuard,
  },
  appointedStoreSearch: {
    page: () => import('./partner/PartnerStoreSearchPage.vue'),
    beforeEnter: communityMemberGuard,
  },
  appointedStoreDetail: () => import('./partner/PartnerStoreDetailPage.vue'),
  appointedStoreServiceStop: () => import('./partner/ServiceStopPage.vue'),
  appointedStoreOrderRecord: { page: () => import('./plans/StorePlansPage.vue'), beforeEnter: memberGuard },
})
