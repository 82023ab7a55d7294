/*
 * Defines one route, whose page component is imported lazily.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'

export const stationRoutes = defineRoutes({
  informationStation: () => import('./InformationStationPage.vue'),
})
