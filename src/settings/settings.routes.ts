import { defineRoutes } from '@/shell/router/defineRoutes'

/** Pages about the member's account and this phone. */
export const settingRoutes = defineRoutes({
  changePassword: () => import('./ChangePasswordPage.vue'),
})
