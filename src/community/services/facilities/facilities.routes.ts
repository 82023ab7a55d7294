/*
 * Registers four facility pages, loaded on demand. The list and the records run the community
 * route guard before entry; the detail and reservation pages have none.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'
import { communityRouteGuard } from '@/shell/router/guards'

export const facilityRoutes = defineRoutes({
  facilityList: { page: () => import('./list/FacilityListPage.vue'), beforeEnter: communityRouteGuard },
  facilityDetail: () => import('./detail/FacilityDetailPage.vue'),
  facilityRecord: {
    page: () => import('./records/FacilityRecordPage.vue'),
    beforeEnter: communityRouteGuard,
    options: { transition: 'f7-fade' },
  },
  facilityReservation: () => import('./reservation/FacilityReservationPage.vue'),
})
