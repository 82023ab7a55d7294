/*
 * Registers the alert list, behind the community route guard, and the alert detail, both imported
 * on demand.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'
import { communityRouteGuard } from '@/shell/router/guards'

export const communityAlertRoutes = defineRoutes({
  BAalertList: { page: () => import('./AlertListPage.vue'), beforeEnter: communityRouteGuard },
  BAalertDetail: () => import('./AlertDetailPage.vue'),
})
