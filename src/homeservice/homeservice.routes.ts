/*
 * Maps route names to page components that are imported only when their function runs. Entries
 * written as objects also put `trialCommunityGuard` before the page; the plain functions have no
 * guard here.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'
import { trialCommunityGuard } from '@/shell/router/guards'

export const homeserviceRoutes = defineRoutes({
  serviceCgyList: { page: () => import('./catalogue/ServiceCgyListPage.vue'), beforeEnter: trialCommunityGuard },
  serviceIntro: { page: () => import('./intro/ServiceIntroPage.vue'), beforeEnter: trialCommunityGuard },
  serviceOption: () => import('./options/ServiceOptionPage.vue'),
  serviceBooking: () => import('./booking/ServiceBookingPage.vue'),
  serviceContact: () => import('./contact/ServiceContactPage.vue'),
  serviceCheckout: () => import('./checkout/ServiceCheckoutPage.vue'),
  serviceMode: { page: () => import('./deliveryModes/ServiceModePage.vue'), beforeEnter: trialCommunityGuard },
})
