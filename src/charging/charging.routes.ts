/*
 * Maps three charging route names to pages that load through dynamic imports; only
 * `chargingStation` runs a guard before entry.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'
import { communityRequiredGuard } from '@/shell/router/guards'

export const chargingRoutes = defineRoutes({
  chargingStation: { page: () => import('./station/ChargingStationPage.vue'), beforeEnter: communityRequiredGuard },
  chargingStationInfo: () => import('./info/ChargingStationInfoPage.vue'),
  chargingSettingSchedule: () => import('./schedule/ChargingSettingSchedulePage.vue'),
})
