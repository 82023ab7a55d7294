/*
 * Holds the state of the points page: the chosen tab, the points with the coins, and the popup for
 * a code. When the page comes in, the points and the list of discounted services load together.
 * The actions that open something go through the offline guard and log what was tapped. The back
 * key and the header button share one way out.
 */
import { ref, useTemplateRef, watch } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { bonusBonusValidityPeriod, bonusEnterpriseCoin } from '@/backend/endpoints/bonus'
import type { TicketOffer } from '@/backend/endpoints/tickets'
import { askHost, dataOf } from '@/backend/http'
import type { BonusInfo } from '@/backend/store/session'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { backIn } from '@/shell/router/screens'
import { useBackKey } from '@/shell/router/backKey'
import type DiscountServiceList from './DiscountServiceList.vue'
import { useOfflineLeave } from './useOfflineLeave'

const introduction = '25052901'

export const PointsTab = { services: 'services', coupons: 'coupons' } as const
type Tab = (typeof PointsTab)[keyof typeof PointsTab]

/**
 * As a Record over Tab, this fails to compile when a tab has no label.
 */
const tabLabels: Record<Tab, string> = { services: '折抵服務', coupons: '兌換優惠券' }

export function useMyBonus(routeTab?: string) {
  const { open, leaveForOffline, leaveIfOffline, whenOnline } = useOfflineLeave()
  // Only '0' leads to the coupons; a missing or other value gives the services.
  const tab = ref<Tab>(routeTab === '0' ? PointsTab.coupons : PointsTab.services)
  const receiveCouponPopupOpen = ref(false)
  const discountList = useTemplateRef<InstanceType<typeof DiscountServiceList>>('discountList')

  const { data, waiting, failure, load } = useLoad(readPoints, null, {
    immediate: false,
    onError: leaveIfOffline,
  })

  /** Without the coins, the points alone are still worth showing. */
  async function readPoints(): Promise<{ bonusInfo: BonusInfo; enterpriseInfo?: { Amount: number } }> {
    // A refusal counts as 0 coins. Without a clear answer the last known amount stays, or none on
    // a first load.
    const coins = askHost(bonusEnterpriseCoin().then(dataOf), {
      yes: ({ Amount }) => ({ Amount }),
      no: () => ({ Amount: 0 }),
      unknown: () => data.value?.enterpriseInfo,
    })
    // The coins were requested before this line, so both requests run at once. The points have no
    // fallback: if they fail, the whole load fails.
    const [bonusInfo, enterpriseInfo] = await Promise.all([bonusBonusValidityPeriod().then(dataOf), coins])
    return { bonusInfo, enterpriseInfo }
  }

  // The list loads itself through its component, and is passed over while that isn't mounted.
  const fetchData = () => Promise.all([load(), discountList.value?.fetchData()])

  usePageEvents({
    pageBeforeIn() {
      void $firebaseSetCurrentScreen('myBonus')
      void whenOnline(fetchData)()
    },
  })

  const logTab = () => void $firebaseLogEvent('Mobbo幣頁_頁籤', tabLabels[tab.value])
  watch(tab, logTab)
  // The watcher sees only later changes, so an initial tab other than the default is logged by
  // hand.
  if (tab.value !== PointsTab.services) logTab() // a link asked for it

  function leaveWithPopup() {
    receiveCouponPopupOpen.value = false
    leaveForOffline()
  }

  const goRecords = whenOnline(() => {
    open('myBonus', { tab: 1 })
    void $firebaseLogEvent('Mobbo幣頁_詳細資訊', '使用與獲得記錄')
  })
  const openIntro = whenOnline(() => {
    open('adDetail', { BdId: introduction })
    void $firebaseLogEvent('Mobbo幣頁_詳細資訊', 'Mobbo幣介紹')
  })
  const goRedeemCoupons = whenOnline(({ Id }: TicketOffer) => {
    open('redeemCoupons', { couponId: Id })
    void $firebaseLogEvent('Mobbo幣頁_兌換優惠券', `click優惠券_${Id}`)
  })
  const openReceiveCouponPage = whenOnline(() => {
    receiveCouponPopupOpen.value = true
    void $firebaseLogEvent('Mobbo幣頁_header', '輸入代碼')
  })
  const logToggle = () => void $firebaseLogEvent('Mobbo幣頁_詳細資訊', '顯示/隱藏收合')

  /** The page may be the first one, after a link. */
  const leavePage = () => backIn('main')
  // The key leaves without a log entry; onBackPage logs first and then takes the same way.
  useBackKey(leavePage)
  function onBackPage() {
    void $firebaseLogEvent('Mobbo幣頁_header', '返回')
    leavePage()
  }

  return {
    tab,
    points: data,
    waiting,
    failure,
    load,
    receiveCouponPopupOpen,
    fetchData,
    leaveWithPopup,
    goRecords,
    openIntro,
    goRedeemCoupons,
    openReceiveCouponPage,
    logToggle,
    onBackPage,
  }
}
