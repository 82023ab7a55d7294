/*
 * Maps page names of the rewards area to components that are imported on demand, and puts guards
 * in front of some of them. The points and coupon redemption pages share the guard defined here,
 * the ticket page takes another, and the remaining pages open without one.
 */
import { useAppStore } from '@/backend/store/appStore'
import { t } from '@/i18n/messages'
import { $alert, $disconnectionShowToast } from '@/shell/dialogs/dialogs'
import { defineRoutes } from '@/shell/router/defineRoutes'
import { defineGuard, trialCommunityGuard } from '@/shell/router/guards'
import { isNetworkOffline } from './networkState'

const rewardsRouteGuard = defineGuard(() => {
  // Tested first, so an offline user gets the network toast even if the community flag is set.
  // Both refusals are returned as functions, not called here.
  if (isNetworkOffline()) return $disconnectionShowToast
  return useAppStore().communityPoc ? () => $alert(t('General.CommunityPocBlockAlert')) : undefined
})

export const rewardsRoutes = defineRoutes({
  myBonus: {
    // Tabs 1 to 3 are those of the records.
    page: ({ params }) =>
      /^[123]$/.test(params.tab ?? '') ? import('./points/records/BonusRecords.vue') : import('./points/MyBonus.vue'),
    beforeEnter: rewardsRouteGuard,
  },
  redeemCoupons: { page: () => import('./points/redeem/RedeemCoupons.vue'), beforeEnter: rewardsRouteGuard },
  myTickets: { page: () => import('./coupons/MyTickets.vue'), beforeEnter: trialCommunityGuard },
  gameCenter: () => import('./games/GameCenter.vue'),
  giftInfo: () => import('./games/GiftInfo.vue'),
  awakeUserRight: () => import('./rights/AwakeUserRight.vue'),
  disableAccess: () => import('./rights/DisableAccess.vue'),
  campaignBanner: () => import('./campaigns/CampaignBanner.vue'),
})
