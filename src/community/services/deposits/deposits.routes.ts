/*
 * Registers the collection payment page, loaded on demand and entered through the community guard.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'
import { communityRequiredGuard } from '@/shell/router/guards'

export const depositRoutes = defineRoutes({
  collectionPayment: { page: () => import('./CollectionPaymentPage.vue'), beforeEnter: communityRequiredGuard },
})
