/*
 * Maps the `profile` route to its page, which is imported only when the route's loader is called.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'

export const profileRoutes = defineRoutes({
  profile: () => import('./ProfilePage.vue'),
})
