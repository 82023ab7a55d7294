import { $confirm } from '@/shell/dialogs/dialogs'
import { defineRoutes } from '@/shell/router/defineRoutes'
import { defineGuard } from '@/shell/router/guards'
import { useOrderFoodStore } from './orderFood'

/** There is one cart. An order in another community, such as by the code of a table there, drops it. */
const cartGuard = defineGuard(({ to, router }) => {
  const store = useOrderFoodStore()
  if (!store.cart.length || store.comId === to.params.comId) return
  return async () => {
    const { t } = await import('./texts')
    if (!(await $confirm(t('OrderFood.LeavePageConfirm')))) return
    store.cart = []
    router.navigate(to.url, { animate: true })
  }
})

export const orderFoodRoutes = defineRoutes({
  // First, or "myOrders" would be read as a table number.
  orderFoodMyOrders: () => import('./orders/MyOrdersPage.vue'),
  orderFood: { page: () => import('./OrderFoodPage.vue'), beforeEnter: cartGuard },
})
