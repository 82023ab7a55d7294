/*
 * Ties the bill, bank fee and wallet route names to pages that are imported on demand. Only the
 * two list routes carry a guard here.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'
import { communityRouteGuard } from '@/shell/router/guards'
import { billGuard } from './bills/billGuard'

/**
 * Serves both billDetail and billKGIDetail, so a change to the page shows on both routes.
 */
const detailPage = () => import('./bills/BillDetailPage.vue')
const modePage = () => import('./bills/BillModePage.vue')

export const billRoutes = defineRoutes({
  billList: { page: () => import('./bills/BillListPage.vue'), beforeEnter: billGuard },
  billDetail: detailPage,
  billMode: modePage,
  billKGIDetail: detailPage,
  billKGIMode: modePage,
  paymentList: { page: () => import('./bankFees/BankFeeListPage.vue'), beforeEnter: communityRouteGuard },
  paymentDetail: () => import('./bankFees/BankFeeDetailPage.vue'),
})

export const walletRoutes = defineRoutes({ walletIndex: () => import('./wallet/WalletPage.vue') })
