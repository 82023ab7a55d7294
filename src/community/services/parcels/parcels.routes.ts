/*
 * Maps the parcel routes to their pages through import functions, so a page's code is fetched only
 * when its function runs; the list alone has a guard.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'
import { communityRouteGuard } from '@/shell/router/guards'

export const parcelRoutes = defineRoutes({
  postal: { page: () => import('./PostalPage.vue'), beforeEnter: communityRouteGuard },
  smartLockerBarcode: () => import('./lockers/FixedCodePage.vue'),
  smartLockerBarcodeV2: () => import('./lockers/ExpiringCodePage.vue'),
  smartLockerSchedule: () => import('./lockers/StorageRequestPage.vue'),
  smartLockerPostalList: () => import('./lockers/OpenedLockersPage.vue'),
})
