import { defineRoutes } from '@/shell/router/defineRoutes'

export const homeserviceRoutes = defineRoutes({
  serviceOption: () => import('./options/ServiceOptionPage.vue'),
  serviceBooking: () => import('./booking/ServiceBookingPage.vue'),
  serviceContact: () => import('./contact/ServiceContactPage.vue'),
})
