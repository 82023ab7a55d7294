/*
 * Maps the routes of the charging records, one record's details and the schedule history to lazily
 * loaded pages.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'

export const chargingRecordRoutes = defineRoutes({
  chargingRecord: () => import('./ChargingRecordPage.vue'),
  chargingRecordInfo: () => import('./detail/ChargingRecordInfoPage.vue'),
  chargingScheduleHistory: () => import('./schedules/ChargingScheduleHistoryPage.vue'),
})
