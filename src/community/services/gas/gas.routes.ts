/*
 * Defines the gas page's route, whose component loads on demand behind the community guard.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'
import { communityRouteGuard } from '@/shell/router/guards'

export const gasRoutes = defineRoutes({
  communityGas: { page: () => import('./CommunityGasPage.vue'), beforeEnter: communityRouteGuard },
})
