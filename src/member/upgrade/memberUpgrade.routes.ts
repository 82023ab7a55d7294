import { defineRoutes } from '@/shell/router/defineRoutes'

const confirmProfile = () => import('./ConfirmProfilePage.vue')
const code = () => import('./UpgradeCodePage.vue')
const password = () => import('./UpgradePasswordPage.vue')

/** The upgrade from a social account to a phone account. Steps that differ only in their texts share a page. */
export const memberUpgradeRoutes = defineRoutes({
  memberUpgradeValidMemberUpgrade: confirmProfile,
  memberUpgradeLinkPhone: () => import('./LinkPhonePage.vue'),
  memberUpgradePhoneMemberLogin: () => import('./PhoneMemberLoginPage.vue'),
  memberUpgradeValidPhone: code,
  memberUpgradeLink3rdPhoneSignUp: password,
  memberUpgradeSyncMemberInfoFirst: confirmProfile,
  memberUpgradeSyncMemberInfoSecond: confirmProfile,
  memberUpgradeForgetPasswordStepSecond: code,
  memberUpgradeForgetPasswordStepThird: password,
})
