/*
 * Declares three community tools whose pages are imported on demand. Each has a different guard,
 * so check which one fits before copying an entry.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'
import { communityRequiredGuard, communityRouteGuard, joinedCommunityGuard } from '@/shell/router/guards'

export const communityToolRoutes = defineRoutes({
  myMsg: { page: () => import('./messages/MyMsgPage.vue'), beforeEnter: joinedCommunityGuard },
  communityGas: { page: () => import('./gas/CommunityGasPage.vue'), beforeEnter: communityRouteGuard },
  collectionPayment: {
    page: () => import('./deposits/CollectionPaymentPage.vue'),
    beforeEnter: communityRequiredGuard,
  },
})
