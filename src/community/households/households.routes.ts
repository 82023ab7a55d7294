/*
 * Maps route names, the ones openPage takes, to pages that are imported only when their route is
 * opened, which keeps each page's code out of the initial load; communityInfo and inviteFamily
 * also pass a guard before entry.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'
import { communityRequiredGuard, communityRouteGuard } from '@/shell/router/guards'

/** Activating, viewing, sharing and leaving households. */
export const householdRoutes = defineRoutes({
  barcode: () => import('./activation/BarcodePage.vue'),
  serialOpenTablet: () => import('./activation/SerialOpenTabletPage.vue'),
  communityInfo: { page: () => import('./info/CommunityInfoPage.vue'), beforeEnter: communityRouteGuard },
  communityDevice: () => import('./info/CommunityDevicePage.vue'),
  communityPoint: () => import('./info/CommunityPointPage.vue'),
  inviteFamily: { page: () => import('./invitation/InviteFamilyPage.vue'), beforeEnter: communityRequiredGuard },
  acceptInvite: () => import('./invitation/AcceptInvitePage.vue'),
})
