import { defineRoutes } from '@/shell/router/defineRoutes'

/** Account and device settings. */
export const settingRoutes = defineRoutes({
  changePassword: () => import('./ChangePasswordPage.vue'),
})
