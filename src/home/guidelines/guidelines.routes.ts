/*
 * Registers the guideline pages, each loaded on demand when its route is opened. Only Tool has a
 * guard before it, which is why it is written as an object instead of a bare import function.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'
import { communityRouteGuard } from '@/shell/router/guards'

export const guidelineRoutes = defineRoutes({
  Button: () => import('./ButtonGuideline.vue'),
  input: () => import('./InputGuideline.vue'),
  List: () => import('./ListGuideline.vue'),
  Signs: () => import('./SignsGuideline.vue'),
  Media: () => import('./media/MediaGuideline.vue'),
  Account: () => import('./AccountGuideline.vue'),
  PagedList: () => import('./PagedListGuideline.vue'),
  PictureBar: () => import('./PictureBarGuideline.vue'),
  Community: () => import('./CommunityGuideline.vue'),
  Tool: { page: () => import('./ToolGuideline.vue'), beforeEnter: communityRouteGuard },
})
