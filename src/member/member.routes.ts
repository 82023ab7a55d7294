import type { Router } from 'framework7/types'
import { lazyPage } from '@/shell/views'

/** Pages of the login screen. */
export const memberRoutes: Router.RouteParameters[] = [
  { path: '/member/memberLogin', name: 'memberLogin', ...lazyPage(() => import('./MemberLoginPage.vue')) },
  {
    path: '/member/guestMemberLogin',
    name: 'guestMemberLogin',
    ...lazyPage(() => import('./GuestMemberLoginPage.vue')),
  },
  { path: '/member/memberSignUp', name: 'memberSignUp', ...lazyPage(() => import('./MemberSignUpPage.vue')) },
  { path: '/member/forgetPassword', name: 'forgetPassword', ...lazyPage(() => import('./ForgetPasswordPage.vue')) },
]
