import { computed, inject, provide, ref, shallowRef, watch, type InjectionKey } from 'vue'
import { $firebaseSetCurrentScreen } from '@/base/analytics'
import { orderUpdateOrderCompletedOrderIsRead } from '@/backend/endpoints/orders'
import type { Id } from '@/backend/http'
import type { CustomerOrder } from '@/backend/records/orders'
import { useAppStore } from '@/backend/store/appStore'
import { succeeded } from '@/device/platform'
import { $alert } from '@/shell/dialogs/dialogs'
import { checkOrderIsQuotedAndUnread } from '@/shell/frame/useTabMarks'
import { onReloadPages, useLatestRequest } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { dropQuery } from '@/shell/router/views'
import { loadOrder, type Booking } from './loadOrder'
import { useMatching } from './matching/useMatching'
import { checkCustomerServicePopup } from './more/customerServiceQuestion'
import { guestPurchaseRedirectCheck } from '../../guestOrder/guestOrder'
import { beginsWithTitle } from './orderFacts'
import { orderFlags } from './orderFlags'
import type { OrderRecords } from './records'
import { t } from './texts'

/** The popups and sheets that sections and buttons open by name. `OrderPopups` has their components. */
export type PopupName =
  | 'cancelOrder'
  | 'moreActions'
  | 'sendingNotice'
  | 'packageProgress'
  | 'laundryNotice'
  | 'laundryNotification'
  | 'laundryProgress'
  | 'myRating'
  | 'myPhotos'
  | 'editAddress'
  | 'editInvoice'
  | 'editImages'

/** The order that the page shows, for its sections, popups and actions. */
export type OrderPage = ReturnType<typeof useOrderDetail>

const orderPage: InjectionKey<OrderPage> = Symbol('orderPage')

/** For components that the page shows once the order has loaded. */
export function useOrder() {
  const page = inject(orderPage)
  if (!page) throw new Error('This component belongs on the order page')
  return page
}

interface Query {
  quotationResult?: string
  /** "photos" opens their editor. */
  edit?: string
}

export function useOrderDetail(orderId: string, query: Query = {}) {
  const loaded = shallowRef<OrderRecords | null>(null)
  /** Everything about the order. Only for code that runs after the first load. */
  const records = computed(() => {
    if (!loaded.value) throw new Error('The order has not loaded')
    return loaded.value
  })
  const flags = computed(() => orderFlags(records.value))
  /** Placeholders take the place of the content. */
  const isPageLoading = ref(true)
  /** The link to the quotation has scrolled out at the top. */
  const isQuotationLinkGone = ref(false)
  const openedPopup = ref<PopupName | null>(null)
  const matching = useMatching(() => records.value, reloadOrderData)
  const { toastAndBack, backIfOffline, open } = usePageNavigation()
  const { waiting, failure, send, sendQuietly, cancel } = useLatestRequest(() => {
    if (!isPageLoading.value) return void (isOutdated.value = true) // it was only to show what the member has changed
    if (backIfOffline()) return
    if (loaded.value && !useAppStore().onLineType) isPageLoading.value = false
    else toastAndBack(t('ServiceOrderDetail.GetOrderFail'))
  })
  /** Changes whenever the page is entered or left, which ends what follows an earlier entry. */
  let visit = 0

  function show(order: OrderRecords) {
    loaded.value = order
    isPageLoading.value = false
    matching.followOrder(order.matching)
  }

  const booking: Booking = {
    onLate() {
      if (isIdle()) void refresh()
      else isOutdated.value = true
    },
  }
  /** For the placeholders. */
  const titleOrder = shallowRef<CustomerOrder>()
  const read = () =>
    loadOrder(orderId, booking, (head) => {
      titleOrder.value = beginsWithTitle(head) ? head.orderDetailData.CustomerOrders : undefined
    })

  /** Reads the order again below the content, and resolves to whether that worked. A failure keeps the content. */
  async function fetchData(onFailure?: () => unknown): Promise<boolean> {
    isOutdated.value = false
    let isShown = false
    const onAnswer = (order: OrderRecords) => {
      show(order)
      isShown = true
    }
    await send(read, onAnswer, onFailure)
    return isShown
  }

  const isIdle = () => loaded.value !== null && !waiting.value && !matching.busy.value && isInFront.value
  /** Reads the order again below the content, and a failure keeps that. */
  function refresh(readOrder = () => loadOrder(orderId)) {
    const shown = loaded.value
    return sendQuietly(readOrder, (order) => {
      if (loaded.value === shown && isIdle()) show(order)
      else isOutdated.value = true
    })
  }
  /** The order may have changed elsewhere. */
  const isOutdated = onReloadPages(() => refresh(read), isIdle)

  /** The same with placeholders, and after a failure the page is left. It builds the content anew, which closes all popups. */
  function reloadOrderData(onFailure?: () => unknown): Promise<boolean> {
    isPageLoading.value = true
    titleOrder.value = undefined
    openedPopup.value = null
    return fetchData(onFailure)
  }

  /** The same for whoever tries again: after a failure, the order is shown as it was. */
  const returnToOrder = () => reloadOrderData(() => (isPageLoading.value = false))

  /** Changes single records without a request, such as the state of a pick-up that is being followed. */
  function update(change: Partial<OrderRecords>) {
    loaded.value = { ...records.value, ...change }
  }

  /** For a decision that needs the host's present state. Unlike the other reloads, it rejects if that can't be read. */
  async function readNow() {
    const current = visit
    const order = await read()
    if (current === visit) update(order)
  }

  const setScreen = () =>
    $firebaseSetCurrentScreen(`訂單詳情頁_${records.value.orderDetailData.CustomerOrders.service_title}`)

  /** Opens the progress that the member asked for in the order list. */
  function openProgress() {
    const { openProcessPopup } = useAppStore()
    const { isLogisticService, hasNotifyLaundrySupplier } = flags.value
    const isAskedFor = (id: Id | false) => String(id) === orderId
    if (isAskedFor(openProcessPopup.isLogistics) && isLogisticService) openedPopup.value = 'packageProgress'
    if (isAskedFor(openProcessPopup.isLaundry) && hasNotifyLaundrySupplier) openedPopup.value = 'laundryProgress'
    openProcessPopup.isLogistics = false
    openProcessPopup.isLaundry = false
  }

  function explainRejection() {
    $alert({
      alertTitle: t('ServiceOrderDetail.QuotationRejectAlertTitle'),
      alertText: t('ServiceOrderDetail.QuotationRejectAlertMessage'),
      confirmButton: t('ServiceOrderDetail.QuotationRejectAlertBtn'),
    })
  }

  /** It may also be completed while the member looks at it. */
  watch(
    () => loaded.value !== null && flags.value.orderIsDone,
    (isDone) =>
      isDone &&
      void succeeded(orderUpdateOrderCompletedOrderIsRead({ OrderId: orderId })).then(checkOrderIsQuotedAndUnread),
  )

  /** What follows the load when the page is entered. */
  function introduce() {
    void setScreen()
    openProgress()
    const { quotationResult, edit } = query
    query = {}
    if (quotationResult || edit) dropQuery('main')
    if (quotationResult) void checkOrderIsQuotedAndUnread()
    if (edit === 'photos' && records.value.orderDetailData.CanUpdateOrders?.Picture) openedPopup.value = 'editImages'
    else if (quotationResult === 'reject') explainRejection()
    else if (records.value.asksForNps === null)
      void checkCustomerServicePopup(records.value.orderDetailData.CustomerOrders)
  }

  async function enter() {
    const current = ++visit
    isPageLoading.value = !loaded.value
    if (!(await guestPurchaseRedirectCheck(orderId))) return
    if (current !== visit) return
    const keepContent = () => {}
    const isLoaded = await (loaded.value ? fetchData(keepContent) : reloadOrderData())
    if (isLoaded && current === visit && !openedPopup.value) introduce()
  }

  const { isInFront } = usePageEvents({
    pageBeforeIn: enter,
    pageBeforeOut() {
      visit++
      cancel()
      openedPopup.value = null
    },
  })

  const page = {
    orderId,
    hasLoaded: computed(() => loaded.value !== null),
    records,
    order: computed(() => records.value.orderDetailData.CustomerOrders),
    service: computed(() => records.value.introData),
    flags,
    isPageLoading,
    failure,
    titleOrder,
    matching,
    isQuotationLinkGone,
    openedPopup,
    openPopup: (name: PopupName) => (openedPopup.value = name),
    fetchData,
    reloadOrderData,
    returnToOrder,
    update,
    readNow,
    setScreen,
    goOrderQuotedPage: () => open('serviceOrderQuotationDetail', { orderId }),
  }
  provide(orderPage, page)
  return page
}
