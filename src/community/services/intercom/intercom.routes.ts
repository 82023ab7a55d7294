/*
 * Loads the three intercom pages on demand; only `intercomNoService` goes through the community
 * guard before it opens.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'
import { communityRouteGuard } from '@/shell/router/guards'

export const intercomRoutes = defineRoutes({
  intercomNoService: { page: () => import('./IntercomNoServicePage.vue'), beforeEnter: communityRouteGuard },
  intercomNoInstall: () => import('./IntercomNoInstallPage.vue'),
  intercomOpen: () => import('./IntercomOpenPage.vue'),
})
