/*
 * Registers the community main page, kept alive and behind a guard, and the empty page, both
 * imported on demand.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'
import { communityMainGuard } from '@/shell/router/guards'

export const communityMainRoutes = defineRoutes({
  communityMain: { page: () => import('./CommunityMainPage.vue'), keepAlive: true, beforeEnter: communityMainGuard },
  communityEmpty: () => import('./CommunityEmptyPage.vue'),
})
