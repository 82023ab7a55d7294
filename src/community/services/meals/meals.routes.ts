import { defineRoutes } from '@/shell/router/defineRoutes'

export const orderFoodRoutes = defineRoutes({
  // First, or "myOrders" would be read as a table number.
  orderFoodMyOrders: () => import('./orders/MyOrdersPage.vue'),
  orderFood: () => import('./OrderFoodPage.vue'),
})
