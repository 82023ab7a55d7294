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
import type { Failure } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { openWebPage } from '@/shell/webPages'
import { useServiceStore } from '../../service'
import { webOrderAddress } from '../detail/orderLinks'
import { groupByTab, isLaundryService, isLogisticService, needsAttention, withConfirmedData } from './orderCards'
import { t, tList } from './texts'

const rows = 30
const hasId = (id: Id | null) => (order: OrderSummary) => String(order.order_id) === String(id)

/** The member's orders. All pages are loaded one after another, because the tabs' dots depend on all orders. */
export function useOrderList(firstTab: number) {
  const store = useAppStore()
  const serviceStore = useServiceStore()
  const { open, toastAndBack } = usePageNavigation()

  const tabId = ref(firstTab)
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

  let page = 1
  let isRunning = false
  let isLeft = false

  const readPage = async (page: number) => listOf(dataOf(await orderGetOrderInfo({ page, rows })).Orders)

  function addOrders(orders: OrderSummary[], more: OrderSummary[]) {
    const known = new Set(orders.map(({ order_id }) => order_id))
    return [...orders, ...more.filter(({ order_id }) => !known.has(order_id)).map(withConfirmedData)]
  }

  async function loadPage() {
    if (!isPageLoading.value) return
    const orders = await readPage(page)
    orderList.value = addOrders(orderList.value, orders)
    isPageLoading.value = orders.length === rows
    page++
  }

  /** The member may have paid, cancelled or read orders in the storefront. Until all are read, the old ones stay. */
  async function reload() {
    let orders: OrderSummary[] = []
    let found: OrderSummary[] = []
    let next = 1
    do {
      found = await readPage(next++)
      orders = addOrders(orders, found)
    } while (found.length === rows)
    orderList.value = orders
    store.setHasOrderIsQuotedAndUnread(orders.some(needsAttention))
  }

  /** Shows the rating that was just given without loading the list again. */
  function applyRating() {
    const { orderId, score, OrderHasFullScore } = serviceStore.targetOrderDataAfterSetScore
    if (!orderId) return
    const rate = (order: OrderSummary) => (hasId(orderId)(order) ? { ...order, score, OrderHasFullScore } : order)
    orderList.value = orderList.value.map(rate)
    serviceStore.setTargetOrderDataAfterSetScore({ orderId: null })
  }

  async function fetchData() {
    if (isRunning) return
    isRunning = true
    failure.value = null
    try {
      do {
        await loadPage()
        applyRating()
        store.setHasOrderIsQuotedAndUnread(orderList.value.some(needsAttention))
        await nextTick()
      } while (isPageLoading.value && !isLeft)
    } catch (error) {
      reportIfBug(error)
      failure.value = store.onLineType ? 'failed' : 'offline'
      toastAndBack(t('ServiceOrderList.GetOrdersFail'))
    } finally {
      isRunning = false
    }
  }

  usePageEvents({
    pageAfterIn() {
      isLeft = false
      serviceStore.setTempRatingScore(0)
      void $firebaseSetCurrentScreen('我的訂單頁')
      void fetchData()
    },
    pageBeforeOut: () => (isLeft = true),
  })

  async function goDetail(order: OrderSummary) {
    const browser = await openWebPage(webOrderAddress(order), { trusted: true })
    if (!browser) return
    const update = () => void reload().catch(reportIfBug)
    browser.addEventListener('hide', update).addEventListener('exit', update)
  }

  function handleRedirectProgress(order: OrderSummary) {
    if (isLogisticService(order) && order.OrderSend?.MultiContact)
      return openExternalLink(`${webOrderAddress(order)}?openProgressBar=true`)
    if (isLogisticService(order)) store.setOpenProcessPopup({ type: 'isLogistics', status: true })
    if (isLaundryService(order)) store.setOpenProcessPopup({ type: 'isLaundry', status: true })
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
