/*
 * Registers the order and payment record pages, each loaded on demand.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'

export const recordRoutes = defineRoutes({
  orderRecord: () => import('./OrderRecordPage.vue'),
  paymentRecord: () => import('./PaymentRecordPage.vue'),
})
