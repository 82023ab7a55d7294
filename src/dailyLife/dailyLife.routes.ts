/*
 * Maps route names, such as the `memberCardDetail` that the wallet opens, to their pages. Each
 * entry is a function around a dynamic import, so a page's code is loaded on demand and not
 * together with this table.
 */
import { defineRoutes } from '@/shell/router/defineRoutes'

export const dailyToolRoutes = defineRoutes({
  zoduzavoList: () => import('./hub/ToolsHubPage.vue'),
  gasStationPrice: () => import('./fuel/FuelPricePage.vue'),
  gasStationList: () => import('./fuel/GasStationListPage.vue'),
  memberCards: () => import('./cards/CardWalletPage.vue'),
  memberCardDetail: () => import('./cards/CardPage.vue'),
  zoduzavoInvoiceV2: () => import('./invoices/PrizeCheckerPage.vue'),
  zoduzavoInvoiceAward: () => import('./invoices/WinningNumbersPage.vue'),
  zoduzavoInvoice: () => import('./invoices/PrizeListPage.vue'),
  trainTime: () => import('./trains/TrainSearchPage.vue'),
  trainTimeResult: () => import('./trains/TrainResultPage.vue'),
})
