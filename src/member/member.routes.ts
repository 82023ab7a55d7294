/*
 * Ties route names to import functions, so a page's code is loaded when its function is called and
 * not with this table.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'

/** Pages of the login screen. */
export const memberRoutes = defineRoutes({
  memberLogin: () => import('./signIn/MemberLoginPage.vue'),
  guestMemberLogin: () => import('./signIn/GuestMemberLoginPage.vue'),
  memberSignUp: () => import('./signUp/MemberSignUpPage.vue'),
  forgetPassword: () => import('./password/ForgetPasswordPage.vue'),
})
