/*
 * Loads the member's orders page by page into one list, from which the tabs, their dots and the
 * groups are derived. Entering the page starts a loop in fetchData that adds pages until the last
 * one has come, the page is left or a request fails. The position is kept, so a later call goes on
 * from there. A reload instead reads all pages afresh and swaps the list in one go. Both paths
 * also update the store's mark for orders that need attention.
 */
import { computed, nextTick, ref, shallowRef } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { listOf } from '@/base/data'
import { orderGetOrderInfo } from '@/backend/endpoints/orders'
import { dataOf, type Id } from '@/backend/http'
import type { OrderSummary } from '@/backend/records/orders'
import { useAppStore } from '@/backend/store/appStore'
import { openExternalLink } from '@/navigation/browser/outsideLinks'
import { goServiceList } from '@/navigation/flows/homeServices'
import { $disconnectionShowToast } from '@/shell/dialogs/dialogs'
import { reportIfBug } from '@/shell/page/reportIfBug'
import { onReloadPages, useLatestRequest, type Failure } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { openWebPage } from '@/shell/webPages'
import { useServiceStore } from '../../serviceStore'
import { webOrderAddress } from '../detail/orderLinks'
import { groupByTab, isLaundryService, isLogisticService, needsAttention, withConfirmedData } from './orderCards'
import { t, tList } from './texts'

const rows = 30
/**
 * Compared as strings, so that 46001 and "46001" are the same order.
 */
const hasId = (id: Id | null) => (order: OrderSummary) => String(order.order_id) === String(id)

/** The member's orders. All pages are loaded one after another, because the tabs' dots depend on all orders. */
export function useOrderList(firstTab: number) {
  const store = useAppStore()
  const serviceStore = useServiceStore()
  const { open, toastAndBack } = usePageNavigation()

  const tabId = ref(firstTab)
  // Shallow, so the list must be replaced as a whole. Changing it or an order in place would not
  // update the tabs.
  const orderList = shallowRef<OrderSummary[]>([])
  /** More pages are to come, so an empty tab may still get orders. */
  const isPageLoading = ref(true)
  const failure = ref<Failure | null>(null)
  const groups = computed(() => groupByTab(orderList.value))
  const tabs = computed(() =>
    tList('ServiceOrderList.TabOptions').map((label, id) => ({
      id,
      label,
      dot: groups.value[id]?.some(needsAttention),
    })),
  )

  // The next page to ask for. It moves on only after an answer has been added, so trying again
  // after a failure repeats the same page.
  let page = 1
  let isRunning = false
  let isLeft = false

  /** An answer without a list doesn't say that there are no orders. */
  async function readPage(page: number) {
    const { Orders } = dataOf(await orderGetOrderInfo({ page, rows }))
    if (!Array.isArray(Orders)) throw new Error('The answer has no orders')
    return Orders
  }

  /** A page without new orders is the last one, or a server that repeats a page would be asked forever. */
  function addPage(orders: OrderSummary[], sent: OrderSummary[]) {
    // An order placed between two requests can push a known one onto the next page, so those
    // already listed are left out.
    const known = new Set(orders.map(({ order_id }) => order_id))
    const added = listOf(sent).filter(({ order_id }) => !known.has(order_id))
    // Going on takes a full page with something new in it: 30 orders of which one is new ask for
    // another page, while 29 end the loading.
    return {
      orders: [...orders, ...added.map(withConfirmedData)],
      hasMore: added.length > 0 && sent.length === rows,
    }
  }

  async function loadPage() {
    // When everything is loaded, fetchData still makes one round on each entry. This ends the
    // request part, and the round goes on to apply a new rating.
    if (!isPageLoading.value) return
    const sent = await readPage(page)
    const { orders, hasMore } = addPage(orderList.value, sent)
    orderList.value = orders
    isPageLoading.value = hasMore
    page++
  }

  /** Asks for as many pages as are shown at once, and for any further ones in turn. */
  async function readAll() {
    // With 45 orders shown this is 2 pages, and with 60 it is 3, as the last full page may have
    // been followed by another.
    const count = Math.floor(orderList.value.length / rows) + 1
    // If one page fails, the whole reading fails, so a list with a gap is never returned.
    const pages = await Promise.all(Array.from({ length: count }, (_, index) => readPage(index + 1)))
    const none = { orders: [] as OrderSummary[], hasMore: true }
    // Pages are merged in their order, whichever answer came first. As addPage works out hasMore
    // anew each time, the last page's value is what counts below.
    let all = pages.reduce((before, sent) => addPage(before.orders, sent), none)
    for (let next = count + 1; all.hasMore; next++) all = addPage(all.orders, await readPage(next))
    return all.orders
  }

  // Until all orders are read, the old ones stay.
  const { sendQuietly } = useLatestRequest()
  // A reload replaces the whole list, which would no longer fit the page counter of a first load
  // that is still under way. The second function tells whether that load is over.
  onReloadPages(
    () =>
      sendQuietly(readAll, (orders) => {
        orderList.value = orders
        store.hasOrderIsQuotedAndUnread = orders.some(needsAttention)
      }),
    () => !isPageLoading.value,
  )

  /** Shows the rating that was just given without loading the list again. The order page has followed it. */
  function applyRating() {
    const { orderId, score, OrderHasFullScore } = serviceStore.targetOrderDataAfterSetScore
    if (!orderId) return
    const rate = (order: OrderSummary) =>
      hasId(orderId)(order) ? { ...order, score, OrderHasFullScore, completed_order_is_read: true } : order
    orderList.value = orderList.value.map(rate)
    // Cleared once applied, so that the next round or visit doesn't write the same rating again.
    serviceStore.setTargetOrderDataAfterSetScore({ orderId: null })
  }

  async function fetchData() {
    // Someone may leave and return while a page is on its way. The running loop then simply
    // continues, since isLeft is false again, and a second one would ask for the same page twice.
    if (isRunning) return
    isRunning = true
    failure.value = null
    try {
      do {
        await loadPage()
        applyRating()
        store.hasOrderIsQuotedAndUnread = orderList.value.some(needsAttention)
        // Lets the orders so far be rendered before the next page is asked for.
        await nextTick()
      } while (isPageLoading.value && !isLeft)
    } catch (error) {
      reportIfBug(error)
      // isPageLoading stays true here, so a retry still has pages to load. The failure itself is
      // what ends waiting.
      failure.value = store.onLineType ? 'failed' : 'offline'
      toastAndBack(t('ServiceOrderList.GetOrdersFail'))
    } finally {
      isRunning = false
    }
  }

  usePageEvents({
    pageAfterIn() {
      isLeft = false
      serviceStore.tempRating = null
      void $firebaseSetCurrentScreen('我的訂單頁')
      void fetchData()
    },
    // Doesn't cancel the request under way: its orders are still added, and the loop ends after
    // that.
    pageBeforeOut: () => (isLeft = true),
  })

  const goDetail = (order: OrderSummary) => void openWebPage(webOrderAddress(order), { trusted: true })

  function handleRedirectProgress(order: OrderSummary) {
    if (isLogisticService(order) && order.OrderSend?.MultiContact)
      return openExternalLink(`${webOrderAddress(order)}?openProgressBar=true`)
    // Must be set before the order opens. openProgress in useOrderDetail compares this id with its
    // own order, opens the progress popup on a match, and then resets it.
    if (isLogisticService(order)) store.openProcessPopup.isLogistics = order.order_id
    if (isLaundryService(order)) store.openProcessPopup.isLaundry = order.order_id
    return goDetail(order)
  }

  function goServiceRating({ order_id: orderId, service_title, service_id }: OrderSummary) {
    void $firebaseLogEvent('我的訂單', `button_評價_${service_title}_${service_id}`)
    open('serviceRating', { orderId })
  }

  return {
    tabId,
    tabs,
    groups,
    waiting: computed(() => isPageLoading.value && !failure.value),
    failure,
    fetchData,
    goDetail,
    handleRedirectProgress,
    goServiceRating,
    goMore: () => void (store.onLineType ? goServiceList() : $disconnectionShowToast()),
  }
}
