import type { Router } from 'framework7/types'
import { lazyPage } from '@/shell/router/views'

const confirmProfile = lazyPage(() => import('./ConfirmProfilePage.vue'))
const code = lazyPage(() => import('./UpgradeCodePage.vue'))
const password = lazyPage(() => import('./UpgradePasswordPage.vue'))

/** The way from an older social account to a phone account. Steps that differ only in a few words share a page. */
export const memberUpgradeRoutes: Router.RouteParameters[] = [
  { path: '/member/upgrade/validMemberUpgrade', name: 'memberUpgradeValidMemberUpgrade', ...confirmProfile },
  {
    path: '/member/upgrade/linkPhone',
    name: 'memberUpgradeLinkPhone',
    ...lazyPage(() => import('./LinkPhonePage.vue')),
  },
  {
    path: '/member/upgrade/phoneMemberLogin',
    name: 'memberUpgradePhoneMemberLogin',
    ...lazyPage(() => import('./PhoneMemberLoginPage.vue')),
  },
  { path: '/member/upgrade/validPhone', name: 'memberUpgradeValidPhone', ...code },
  { path: '/member/upgrade/link3rdPhoneSignUp', name: 'memberUpgradeLink3rdPhoneSignUp', ...password },
  { path: '/member/upgrade/syncMemberInfoFirst', name: 'memberUpgradeSyncMemberInfoFirst', ...confirmProfile },
  { path: '/member/upgrade/syncMemberInfoSecond', name: 'memberUpgradeSyncMemberInfoSecond', ...confirmProfile },
  {
    path: '/member/upgrade/forgetPasswordStepSecond',
    name: 'memberUpgradeForgetPasswordStepSecond',
    ...code,
  },
  {
    path: '/member/upgrade/forgetPasswordStepThird',
    name: 'memberUpgradeForgetPasswordStepThird',
    ...password,
  },
]
