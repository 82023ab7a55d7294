/*
 * Maps the three community activity pages to components that are imported on demand, and puts the
 * same guard in front of each.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'
import { communityRequiredGuard as beforeEnter } from '@/shell/router/guards'

export const communityActivityRoutes = defineRoutes({
  communityActivityList: { page: () => import('./CommunityActivityList.vue'), beforeEnter },
  assemblyDetail: { page: () => import('./AssemblyDetail.vue'), beforeEnter },
  topicDetail: { page: () => import('./TopicDetail.vue'), beforeEnter },
})
