/*
 * Runs a page with two lists of a community's meal orders, in progress and closed, and lets the
 * resident cancel one. Entering reloads the tab shown and moves on to the closed orders if none is
 * in progress. Both lists page by offset through the last ninety days, and a shared set records
 * which tabs needn't load again. Cancelling takes the order out of the first list and marks the
 * second as due, so the two tabs agree without loading both.
 */
import { ref } from 'vue'
import { listOf } from '@/base/data'
import { formatAtOffset } from '@/base/dates'
import {
  tableFoodFormClosed,
  tableFoodFormInProgress,
  tableFoodFormOrderCancelled,
  type MealOrderForm,
} from '@/backend/endpoints/meals'
import { dataOf, descriptionOf, type Id } from '@/backend/http'
import { unlessDone } from '@/backend/writeOnce'
import { leaveFormerCommunity } from '@/community/frame/leaveFormerCommunity'
import { $alert, $confirm } from '@/shell/dialogs/dialogs'
import { useAction } from '@/shell/page/useAction'
import { usePagedLoad } from '@/shell/page/usePagedLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { t } from '../texts'

type OrderTab = 'inProgress' | 'closed'

const MaxCount = 10
const cancelledByResident = 14

function lastNinetyDays() {
  const now = Date.now()
  const format = (time: number) => formatAtOffset(time, 'YYYY-MM-DD HH:mm:ssZ')
  return { StartDateTime: format(now - 90 * 86_400_000), EndDateTime: format(now) }
}

function useOrderList(comId: string, request: typeof tableFoodFormInProgress, onError: (error: unknown) => unknown) {
  /** Fixed while paging, so that a new order doesn't shift the later pages. */
  let dateRange = lastNinetyDays()
  return usePagedLoad(
    async (pageNumber: number = 0, Offset) => {
      if (!pageNumber) dateRange = lastNinetyDays()
      // `Offset` counts the rows held: a cancelled order has left the server's list too.
      const items = listOf((await request(comId, { ...dateRange, Offset, MaxCount })).Data?.Forms)
      // Ten rows may be followed by more. With exactly ten orders in all, a second request returns
      // none and ends the paging.
      return { items, next: items.length < MaxCount ? null : pageNumber + 1 }
    },
    { immediate: false, id: ({ Id }) => String(Id), onError },
  )
}

/**
 * Reads the first page of closed orders. Ids are compared as text, so that 12 matches '12'.
 */
async function isCancelled(comId: string, id: Id) {
  const { Forms } = dataOf(await tableFoodFormClosed(comId, { ...lastNinetyDays(), Offset: 0, MaxCount }))
  return listOf(Forms).some(({ Id, State }) => String(Id) === String(id) && State === cancelledByResident)
}

/**
 * Tells the cases apart by phrases in the server's description. A wording without either phrase
 * gets the general text.
 */
function refusedCancelText(error: unknown) {
  const reason = descriptionOf(error)
  if (reason.includes('接單成功')) return t('OrderFood.CancelOrderRestaurantAccepted')
  return t(reason.includes('接單拒絕') ? 'OrderFood.CancelOrderRestaurantRejected' : 'OrderFood.CancelOrderFailed')
}

export function useMyOrders(comId: string) {
  const page = usePageNavigation()
  const tab = ref<OrderTab>('inProgress')
  const onError = leaveFormerCommunity(page, comId)
  const lists = {
    inProgress: useOrderList(comId, tableFoodFormInProgress, onError),
    closed: useOrderList(comId, tableFoodFormClosed, onError),
  }
  /** The tabs that needn't load when they are shown. */
  const upToDate = new Set<OrderTab>()

  async function showTab(next: OrderTab) {
    tab.value = next
    // A failed load leaves its tab in the set, so the failure is checked too and showing the tab
    // again retries.
    const isDue = !upToDate.has(next) || lists[next].failure
    // Marked before the load is awaited, so that a tab shown again meanwhile doesn't count as new.
    upToDate.add(next)
    if (isDue) await lists[next].load()
  }

  // Unmarks both tabs but loads the current one; the other follows when it is shown.
  function reload() {
    upToDate.clear()
    return showTab(tab.value)
  }

  /** An order may have been refused, or handed over at the counter. */
  async function enter() {
    await reload()
    const { items, failure } = lists.inProgress
    // The tab is checked again because the resident may have switched during the load. After a
    // failure, an empty list says nothing about the orders.
    if (tab.value === 'inProgress' && !items.length && !failure) await showTab('closed')
  }

  usePageEvents({ pageBeforeIn: () => page.backIfOffline() || enter() })

  const { run: cancelOrder } = useAction(
    async ({ Id }: MealOrderForm) => {
      const cancelled = tableFoodFormOrderCancelled(comId, Id)
      await unlessDone(cancelled, () => isCancelled(comId, Id))
      lists.inProgress.items = lists.inProgress.items.filter((order) => order.Id !== Id)
      // The order now belongs to the closed ones, so that list loads again when it is next shown.
      upToDate.delete('closed')
      // A response that is on its way could bring the order back.
      if (lists.inProgress.waiting) void lists.inProgress.load()
    },
    {
      spinner: true,
      errors: {
        // After a refusal the state on the screen may be out of date, so the current tab is read
        // again.
        400000(error) {
          $alert(refusedCancelText(error))
          void reload()
        },
        default: () => $alert(t('OrderFood.CancelOrderFailed')),
      },
    },
  )

  return {
    tab,
    lists,
    showTab,
    onCancelOrder: async (order: MealOrderForm) => {
      const question = {
        confirmText: t('OrderFood.CancelOrderConfirm'),
        confirmButton: t('OrderFood.CancelOrder'),
        cancelButton: t('General.Back'),
      }
      if (await $confirm(question)) await cancelOrder(order)
    },
    onScanPickup: () => page.open('barcode'),
  }
}
