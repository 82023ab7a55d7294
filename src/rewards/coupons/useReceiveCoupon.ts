/*
 * Exchanges a typed code for a gift and then leads to the page where the gift can be seen. One
 * button does both: without a gift it sends the code, and with one it closes the popup. An answer
 * fills `gift`, and a refusal fills `warning`. `receivedGift` outlives `gift` until `reset`, so
 * closing still leads to the right page after the member has started on another code.
 */
import { ref, watch, type Ref } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { listOf } from '@/base/data'
import { codeDiscountGetAndExchangeIntegrateDiscountCode, type CodeGift } from '@/backend/endpoints/discounts'
import { dataOf, errorCode } from '@/backend/http'
import { notStored } from '@/backend/writeOnce'
import type { KeyOf } from '@/i18n/messages'
import { couponGift, enterpriseCoinGift, pointsGift, receiveOnce } from '@/navigation/flows/gifts'
import { $disconnectionShowToast, $showToast } from '@/shell/dialogs/dialogs'
import { useAction } from '@/shell/page/useAction'
import { reportAll } from '@/shell/reports'
import { activePage, openPage } from '@/shell/router/views'
import { isNetworkOffline } from '../networkState'
import { t } from './texts'

/**
 * A code that isn't listed, or an error without one, gets the general failure text in the
 * `default` handler.
 */
const refusals: Partial<Record<number, KeyOf<typeof t>>> = {
  411001: 'ReceiveCoupon.InvalidCouponCode',
  411002: 'ReceiveCoupon.InvalidCouponCode',
  404036: 'ReceiveCoupon.InvalidCouponCode',
  411003: 'ReceiveCoupon.CouponNotYetTaken',
  411004: 'ReceiveCoupon.CouponStopTaken',
  411005: 'ReceiveCoupon.CouponAlreadyReceived',
  411006: 'ReceiveCoupon.CouponAlreadyRunOut',
  409003: 'ReceiveCoupon.CouponHasBeenReceived',
  400032: 'ReceiveCoupon.DiscountReceiveDisabled',
}

/** What a code gave: coupons, or an amount of points or coins. */
function handleCoupon({ GiftDiscount, EnterpriseCoin }: CodeGift) {
  // The first kind found wins: coupons, then points, then coins. For coupons the amount is their
  // number, so three coupons give 3; an empty list still counts as coupons, with an amount of 0.
  if (GiftDiscount?.Tickets) {
    const tickets = listOf(GiftDiscount.Tickets)
    return { type: 'Ticket' as const, tickets, amount: tickets.length, report: couponGift(tickets).report }
  }
  if (GiftDiscount?.Bonus) {
    const amount = GiftDiscount.Bonus.BonusAmount
    return { type: 'Bonus' as const, amount, report: pointsGift(amount).report }
  }
  // An answer without a known gift becomes an error, so the popup can't show a success with
  // nothing in it, and nothing is reported.
  if (!EnterpriseCoin) throw new Error('The answer has no gift')
  const amount = EnterpriseCoin.EnterpriseCoinAmount
  return { type: 'EnterpriseCoin' as const, amount, report: enterpriseCoinGift(amount).report }
}
type Gift = ReturnType<typeof handleCoupon>

export function useReceiveCoupon(
  open: Ref<boolean>,
  { onOffline, refresh }: { onOffline?: () => void; refresh: () => void },
) {
  const couponSn = ref('')
  const warning = ref('')
  const gift = ref<Gift | null>(null)
  /** Stays when a further code is typed after a success. */
  const receivedGift = ref<Gift['type'] | null>(null)

  const exchangeCode = receiveOnce(notStored, (Code: string) =>
    codeDiscountGetAndExchangeIntegrateDiscountCode({ Code }).then(dataOf),
  )

  const { run: exchange } = useAction(
    async () => {
      const answer = await exchangeCode(couponSn.value)
      // Without an answer there is no gift to show or report, so the popup closes, and the refresh
      // lets the page behind it catch up.
      if (!answer)
        return () => {
          open.value = false
          refresh()
          $showToast(t('ReceiveCoupon.InAccount'))
        }
      const received = handleCoupon(answer)
      // Done here rather than in the step below, so that a gift is reported even if the popup was
      // closed while the code was being sent.
      reportAll('receiveGift', received.report)
      return () => {
        if (!open.value) return refresh() // it was closed meanwhile
        warning.value = ''
        gift.value = received
        receivedGift.value = received.type
      }
    },
    {
      spinner: true,
      errors: {
        // A caller that passes `onOffline` handles the lost connection itself; otherwise the popup
        // shows a toast and a warning.
        offline() {
          if (onOffline) return onOffline()
          $disconnectionShowToast()
          warning.value = t('ReceiveCoupon.CouponReceiveFailure')
        },
        default(error) {
          // A request can also fail in another way because the connection is gone, so the network
          // is asked again before the failure is blamed on the code.
          if (onOffline && isNetworkOffline()) return onOffline()
          warning.value = t(refusals[errorCode(error) ?? 0] ?? 'ReceiveCoupon.CouponReceiveFailure')
        },
      },
    },
  )

  function clickReceiveCoupon() {
    // Comes before the checks for the network and for an empty code, so a member who has a gift
    // can finish even when offline.
    if (gift.value) {
      void $firebaseLogEvent('新增優惠', 'button_完成')
      return closePage()
    }
    if (onOffline && isNetworkOffline()) return onOffline()
    if (!couponSn.value) return void (warning.value = t('ReceiveCoupon.CommonCouponCodeInvalidError'))
    void $firebaseLogEvent('新增優惠', 'button_確定')
    return exchange()
  }

  /** Leads to what was received, unless that page is already there or an order is being placed. */
  function closePage() {
    const type = receivedGift.value
    open.value = false
    if (!type) return
    // Points and coins share one page. The checkout counts as a page to stay on, so a code entered
    // there only refreshes it.
    const target = type === 'Ticket' ? 'myTickets' : 'myBonus'
    if (['serviceCheckout', target].includes(activePage())) refresh()
    else void openPage(target)
  }

  function backEvent() {
    void $firebaseLogEvent('新增優惠', '返回')
    closePage()
  }

  // A changed code turns the button back into one that sends. `receivedGift` is left alone on
  // purpose, and a warning stays until the next success, another failure or `reset`.
  watch(couponSn, () => (gift.value = null))
  watch(open, (isOpen) => isOpen && void $firebaseSetCurrentScreen('新增優惠'))

  /** Once the popup has slid out. */
  function reset() {
    couponSn.value = warning.value = ''
    gift.value = receivedGift.value = null
  }

  return { couponSn, warning, gift, clickReceiveCoupon, backEvent, reset }
}
