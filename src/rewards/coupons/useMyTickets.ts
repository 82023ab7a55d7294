/*
 * Drives the coupon page: it loads the coupons still held and those already spent, and handles
 * what can be tapped there. Both lists load whenever the page comes in, and again by the daily
 * reload. An answer with coupons is split into sections, loses the expired ones this member has
 * hidden, and is then compared with the open detail, which closes if its coupon is no longer
 * valid.
 */
import { ref, watch } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { EnvConfig } from '@/base/env'
import {
  ticketNotUsedTicket,
  ticketTicketTransactionRecord,
  type TicketTransaction,
  type UnusedTicket,
} from '@/backend/endpoints/tickets'
import { listFrom, url } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { openExternalLink } from '@/navigation/browser/outsideLinks'
import { $disconnectionShowToast, $showToast } from '@/shell/dialogs/dialogs'
import { useLoad } from '@/shell/page/useLoad'
import { useDailyReload } from '@/shell/page/useNow'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { openWebPage } from '@/shell/webPages'
import { clearTickets, sortClearTickets } from './clearedTickets'
import { t } from './texts'
import { filterTickets, getShowOrderSn, isTaxiOrder, sortHistoryList } from './ticketRules'
import { useTicketTarget } from './useTicketTarget'

const timeToRead = 1000

export function useMyTickets() {
  const store = useAppStore()
  const { backIfOffline } = usePageNavigation()
  const tab = ref<'tickets' | 'history'>('tickets')
  const receiveCouponPopupOpen = ref(false)
  const ticketDetailPage = ref<{ open: boolean; detail: UnusedTicket | null }>({ open: false, detail: null })

  const later = { immediate: false }
  // Filtering an empty list gives the three sections their shape before the first answer. Nothing
  // loads here yet, as `pageBeforeIn` starts the first load.
  const ticketList = useLoad(readTickets, filterTickets([], 0), { ...later, onError: () => backIfOffline(timeToRead) })
  const ticketHisotry = useLoad(async () => sortHistoryList(listFrom(await ticketTicketTransactionRecord())), [], later)

  async function readTickets() {
    // One moment serves both steps, so what counts as expired and which hidden entries are old
    // enough to drop are judged by the same clock.
    const now = Date.now()
    const sections = filterTickets(listFrom(await ticketNotUsedTicket()), now)
    return { ...sections, expiredList: sortClearTickets(sections.expiredList, now) }
  }

  function clearExpired() {
    // Must come before the list is emptied, because the coupons to hide are read from it. Without
    // the stored record, the next load would show them again.
    clearTickets(ticketList.data.value.expiredList)
    ticketList.data.value = { ...ticketList.data.value, expiredList: [] }
  }

  const fetchData = () => Promise.all([ticketList.load(), ticketHisotry.load()])

  const closeDetail = () => void (ticketDetailPage.value.open = false)
  const showDetail = (detail: UnusedTicket) => (ticketDetailPage.value = { open: true, detail })
  const goUse = useTicketTarget(closeDetail)

  /** It may have been used on another phone, or have expired. */
  watch(ticketList.data, ({ expiringList, serviceList }) => {
    const { open, detail } = ticketDetailPage.value
    // A reload brings new objects, so coupons are matched by their id. Expired ones aren't
    // searched, which is why a coupon that ends while its detail is open closes it at the next
    // load.
    const isShown = ({ TicketInstanceId }: UnusedTicket) => TicketInstanceId === detail?.TicketInstanceId
    if (!open || [...expiringList, ...serviceList].some(isShown)) return
    closeDetail()
    $showToast(t('TicketDetail.NoLongerValid'))
  })

  usePageEvents({
    pageBeforeIn() {
      void $firebaseSetCurrentScreen('myTickets')
      void fetchData()
    },
    pageBeforeOut: closeDetail,
  })

  useDailyReload(() => store.onLineType && fetchData())
  watch(tab, (shown) => shown === 'history' && void $firebaseLogEvent('優惠券', '歷史紀錄_tab'))

  function openReceiveCoupon() {
    void $firebaseLogEvent('優惠券', 'button_輸入代碼')
    receiveCouponPopupOpen.value = true
  }

  function openWhatIsTickets() {
    void $firebaseLogEvent('優惠券', '優惠券是什麼')
    return openExternalLink(EnvConfig.CouponHelpUrl)
  }

  function goOrderDetail(record: TicketTransaction) {
    if (!store.onLineType) return $disconnectionShowToast()
    // Taxi orders have their own site and go by the partner's number, which `getShowOrderSn` picks
    // for them.
    if (isTaxiOrder(record)) return openWebPage(EnvConfig.TaxiUrl + url`HistoryDetail/${getShowOrderSn(record)}`)
    const { orderId, orderSn } = record.ContractGroupJsonData ?? {}
    // The order's own page needs both values: 12 and 'A1' give `member/order/12-A1`. If either is
    // missing, the list of orders opens instead.
    const path = orderId && orderSn ? url`member/order/${orderId}-${orderSn}` : 'member/orderList/'
    return openWebPage(EnvConfig.ECommerceWebURI + path)
  }

  return {
    tab,
    ticketList,
    ticketHisotry,
    ticketDetailPage,
    receiveCouponPopupOpen,
    fetchData,
    clearExpired,
    showDetail,
    goUse,
    openReceiveCoupon,
    openWhatIsTickets,
    goOrderDetail,
  }
}
