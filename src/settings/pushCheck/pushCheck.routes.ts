/*
 * Loads each page only when it is opened; the check passes `onlineGuard` first, the description
 * doesn't.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'
import { onlineGuard } from '@/shell/router/guards'

export const pushCheckRoutes = defineRoutes({
  notificationCheck: { page: () => import('./NotificationCheckPage.vue'), beforeEnter: onlineGuard },
  notificationDesc: () => import('./NotificationDescPage.vue'),
})
