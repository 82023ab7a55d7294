/*
 * Maps the chat and consultation route names to their pages, each imported only when its function
 * is called.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'

export const chatRoutes = defineRoutes({
  chatList: () => import('./rooms/ChatListPage.vue'),
  chatDetail: () => import('./room/ChatDetailPage.vue'),
  consultOrderList: () => import('./consultations/ConsultOrderListPage.vue'),
  consultOrderDetail: () => import('./consultations/ConsultOrderDetailPage.vue'),
})
