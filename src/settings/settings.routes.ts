import type { Router } from 'framework7/types'
import { lazyPage } from '@/shell/router/views'

/** Pages about the member's account and this phone. */
export const settingsRoutes: Router.RouteParameters[] = [
  { path: '/setting/changePassword', name: 'changePassword', ...lazyPage(() => import('./ChangePasswordPage.vue')) },
]
