import type { Router } from 'framework7/types'
import { lazyPage } from '@/shell/router/views'

/** Pages of the login screen. */
export const memberRoutes: Router.RouteParameters[] = [
  { path: '/member/memberLogin', name: 'memberLogin', ...lazyPage(() => import('./signIn/MemberLoginPage.vue')) },
  {
    path: '/member/guestMemberLogin',
    name: 'guestMemberLogin',
    ...lazyPage(() => import('./signIn/GuestMemberLoginPage.vue')),
  },
  { path: '/member/memberSignUp', name: 'memberSignUp', ...lazyPage(() => import('./signUp/MemberSignUpPage.vue')) },
  {
    path: '/member/forgetPassword',
    name: 'forgetPassword',
    ...lazyPage(() => import('./password/ForgetPasswordPage.vue')),
  },
]
