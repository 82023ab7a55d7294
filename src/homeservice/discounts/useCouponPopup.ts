/*
 * Lets a buyer try out coupons in a popup while the order keeps its own choice. Opening copies the
 * order's coupon and list, then fetches a fresh list and fits the choice to it; confirming hands
 * the choice over, and closing leaves the order as it was. The id at loading is remembered, so
 * that leaving asks for confirmation only after a real change.
 */
import { computed, ref, watch } from 'vue'
import { $firebaseLogEvent } from '@/base/analytics'
import type { TicketRow } from '@/backend/endpoints/discounts'
import { $confirm, $showToast } from '@/shell/dialogs/dialogs'
import { chosenCoupon } from './couponData'
import { t } from './texts'
import type { Discounts } from './useDiscounts'

/** The coupon popup's own choice, which reaches the order only when it is confirmed. */
export function useCouponPopup(discounts: Discounts) {
  const { state } = discounts
  const list = ref<TicketRow[]>([])
  const chosenId = ref(0)
  const isTicketLoading = ref(false)
  const collapseSwitch = ref(false)
  let loadedId = 0

  const chosen = computed(() => chosenCoupon({ state: chosenId.value, list: list.value }))
  const close = () => (state.serviceCouponPopupSwitch = false)

  function showLoaded(rows: TicketRow[]) {
    list.value = rows
    const [first] = rows
    // The list has been replaced just above, so `chosen` already looks the id up among the new
    // rows.
    if (chosenId.value && !chosen.value) {
      $showToast(t('ServiceCoupon.ReSelectCouponAlert'))
      chosenId.value = 0
    } else if (!chosenId.value && first && first.OrderDiscount < discounts.orderAmount) {
      chosenId.value = first.TicketInstanceId
    }
    // A reset or suggested choice counts as unchanged, so closing right away asks nothing.
    loadedId = chosenId.value
  }

  watch(
    () => state.serviceCouponPopupSwitch,
    async (isOpen, _, onCleanup) => {
      if (!isOpen) return
      const opening = new AbortController()
      // Closing or reopening aborts the signal, so that a late answer can't overwrite a newer
      // opening.
      onCleanup(() => opening.abort())

      const { ticket } = state.serviceCouponData
      list.value = (discounts.allowsCoupons && ticket.list) || []
      chosenId.value = loadedId = ticket.state
      collapseSwitch.value = false
      isTicketLoading.value = discounts.allowsCoupons
      if (!isTicketLoading.value) return

      const rows = await discounts.calls.coupons(discounts.orderAmount).catch(() => null)
      if (opening.signal.aborted) return
      isTicketLoading.value = false
      if (rows) return showLoaded(rows)
      $showToast(t('ServiceCoupon.GetCouponFail'))
      close()
    },
  )

  function selectCoupon(row: TicketRow) {
    // Tapping the chosen row again clears the choice.
    chosenId.value = row === chosen.value ? 0 : row.TicketInstanceId
  }

  function confirmCouponData() {
    if (!state.serviceCouponPopupSwitch) return
    const detail = chosen.value ?? null
    const id = detail?.TicketInstanceId ?? 0
    // The last number is the position in the list, counted from 1, or 0 without a coupon.
    void $firebaseLogEvent('使用優惠頁', `button_確定使用優惠_${id}_${detail ? list.value.indexOf(detail) + 1 : 0}`)
    discounts.selectCoupon({ state: id, list: list.value, detail })
  }

  async function closePage() {
    if (chosenId.value === loadedId || (await $confirm(t('ServiceCoupon.LeaveAlert')))) close()
  }

  return { list, chosen, isTicketLoading, collapseSwitch, selectCoupon, confirmCouponData, closePage }
}
