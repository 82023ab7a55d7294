/*
 * The calendar's route: the page loads on demand, behind the community guard.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'
import { communityRequiredGuard } from '@/shell/router/guards'

export const calendarRoutes = defineRoutes({
  calendar: { page: () => import('./CalendarPage.vue'), beforeEnter: communityRequiredGuard },
})
