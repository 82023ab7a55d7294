import { defineRoutes } from '@/shell/router/defineRoutes'
import { memberGuard } from '@/shell/router/guards'

export const recordRoutes = defineRoutes({
  orderRecord: () => import('./OrderRecordPage.vue'),
  paymentRecord: () => import('./PaymentRecordPage.vue'),
  appointedStoreOrderRecord: { page: () => import('./StorePlansPage.vue'), beforeEnter: memberGuard },
})
