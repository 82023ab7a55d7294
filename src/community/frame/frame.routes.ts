/*
 * Registers the community list page, whose code loads on demand.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'

export const communityListRoutes = defineRoutes({ communityList: () => import('./CommunityListPage.vue') })
