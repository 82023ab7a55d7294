/*
 * Maps route names to the pages that serve them, in two tables built by defineRoutes. Pages are
 * given as functions around a dynamic import, so their code can stay out of the first bundle until
 * a route needs it. An entry is either such a function or an object that adds a guard to run
 * before the page is entered.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'
import { onlineGuard } from '@/shell/router/guards'

/**
 * Four invoice routes share this loader and so open the same page component; in the table, they
 * differ by route name alone.
 */
const invoiceForm = () => import('./invoices/InvoiceFormPage.vue')

/** Account and device settings. */
export const settingRoutes = defineRoutes({
  setting: () => import('./app/SettingsPage.vue'),
  interfaceAdsHide: () => import('./app/AdSettingsPage.vue'),
  profileEdit: () => import('./profile/ProfileEditPage.vue'),
  profileShared: { page: () => import('./profile/SharingPage.vue'), beforeEnter: onlineGuard },
  accountManage: () => import('./account/AccountPage.vue'),
  changePassword: () => import('./account/ChangePasswordPage.vue'),
  advancedAccountManage: () => import('./account/AdvancedAccountPage.vue'),
  changeAccount: () => import('./verification/ChangePhonePage.vue'),
  verificationMail: () => import('./verification/VerifyMailPage.vue'),
  verificationMobilePhone: () => import('./verification/VerifyPhonePage.vue'),
  transactionPIN: () => import('./pin/PinSettingsPage.vue'),
  socialAccountLink: () => import('./social/SocialLinksPage.vue'),
  dataTransferProgress: () => import('./social/TransferProgressPage.vue'),
  invoiceSetting: () => import('./invoices/InvoiceSettingsPage.vue'),
  invoicePersonal: invoiceForm,
  invoiceCompanyTaxID: invoiceForm,
  invoiceDonate: invoiceForm,
  invoiceMobileBarcode: invoiceForm,
})

export const appInfoRoutes = defineRoutes({
  appInfo: () => import('./about/AppInfoPage.vue'),
  appData: () => import('./about/AppDataPage.vue'),
  rdLab: () => import('./about/RdLab.vue'),
})
