/*
 * Registers the address page, which loads on demand and is entered through onlineGuard.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'
import { onlineGuard } from '@/shell/router/guards'

export const addressRoutes = defineRoutes({
  profileAddress: { page: () => import('./ProfileAddressPage.vue'), beforeEnter: onlineGuard },
})
