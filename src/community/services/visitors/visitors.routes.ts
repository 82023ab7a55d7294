/*
 * Maps the visitor pages to components that are imported when their route is first opened.
 * Registration alone names a guard here.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'
import { communityRouteGuard } from '@/shell/router/guards'

export const visitorRoutes = defineRoutes({
  visitorRegistration: { page: () => import('./form/VisitorRegistrationPage.vue'), beforeEnter: communityRouteGuard },
  visitorRecord: () => import('./records/VisitorRecordPage.vue'),
  visitorSuccess: () => import('./pass/VisitorSuccessPage.vue'),
  visitorNoService: () => import('./VisitorNoServicePage.vue'),
})
