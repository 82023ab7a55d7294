/*
 * Maps the order pages to import() functions, so that a page's code is fetched only once its
 * function is called, and puts the same guard before each of them.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'
import { trialCommunityGuard } from '@/shell/router/guards'

const beforeEnter = trialCommunityGuard

export const orderRoutes = defineRoutes({
  serviceOrderList: { page: () => import('./list/ServiceOrderListPage.vue'), beforeEnter },
  serviceOrderDetail: { page: () => import('./detail/ServiceOrderDetailPage.vue'), beforeEnter },
  serviceOrderQuotationDetail: {
    page: () => import('./quotation/ServiceOrderQuotationDetailPage.vue'),
    beforeEnter,
  },
  serviceRating: { page: () => import('./rating/ServiceRatingPage.vue'), beforeEnter },
})
