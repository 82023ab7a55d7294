/*
 * Maps four route names to pages that are imported on first use; `guard` alone runs
 * `communityRequiredGuard` before it is entered.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'
import { communityRequiredGuard } from '@/shell/router/guards'

export const guardRoutes = defineRoutes({
  guard: { page: () => import('./GuardPage.vue'), beforeEnter: communityRequiredGuard },
  guardRecord: () => import('./GuardRecordPage.vue'),
  cloudMachineIndex: () => import('./CloudMachinePage.vue'),
  cloudMachineAlarmList: () => import('./AlarmListPage.vue'),
})
