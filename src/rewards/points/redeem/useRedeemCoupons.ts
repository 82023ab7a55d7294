/*
 * Runs the page on which a member exchanges points for a coupon offer. Each visit loads the offer
 * together with the balance and fits the chosen quantity to what is available. A purchase goes
 * from the confirmation through a renewed check of the terms to the request, and resolves to a
 * function that shows the outcome. If too few sets are left, the remainder is offered and the same
 * path starts again, never with a larger number. Other failures end in the error table of the
 * action.
 */
import { computed, ref } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { listOf } from '@/base/data'
import { timeOf } from '@/base/dates'
import { bonusBonusValidityPeriod, bonusBuyTicket } from '@/backend/endpoints/bonus'
import { ticketExchangeDetail, type OfferDetail } from '@/backend/endpoints/tickets'
import { dataOf, errorCode, isRefusal } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { showChoices } from '@/device/dialogs/dialogs'
import { $alert, $showToast, $confirm } from '@/shell/dialogs/dialogs'
import { offerToCheck } from '@/shell/dialogs/lostResponse'
import { sendOnce } from '@/shell/dialogs/sendOnce'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useAction } from '@/shell/page/useAction'
import { useAgreement } from '@/shell/page/useAgreement'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { linkTo, openPage, routerOf } from '@/shell/router/views'
import { isNetworkOffline } from '../../networkState'
import { isSoldOut } from '../offerRules'
import { formatPoint } from '../pointRules'
import { t } from '../texts'
import { useOfflineLeave } from '../useOfflineLeave'
import { availableSets, isLimitReached, isPointEnough } from './quantityRules'

/** The offer can't be bought at all, and the page leaves. */
class Unavailable extends Error {}

/** What the member has chosen: an offer, and how many sets of it. */
interface Choice extends OfferDetail {
  sets: number
}

const tooFewLeft = 400003
const recordsPath = '/myBonus/1'

export function useRedeemCoupons(couponId: string) {
  const store = useAppStore()
  const page = useOfflineLeave()
  const { leaveForOffline, whenOnline } = page
  const quantity = ref(1)
  const isSheetOpen = ref(false)

  const {
    data: detail,
    readNow,
    ...loading
  } = useLoad<OfferDetail | null>(readOffer, null, { immediate: false, onError: explainMissing })
  const offer = computed(() => detail.value?.Exchange)
  const isLeaving = ref(false)

  async function readOffer(isReload: boolean) {
    // The balance in the store can be older than the last gift or purchase.
    const balance = bonusBonusValidityPeriod().then(dataOf)
    // Hides the kind of failure: a refused balance, passed on as it is, would look to
    // explainMissing like a refused offer and close the page.
    const noBalance = () => Promise.reject(new Error('The balance is unknown'))
    const [answer] = await Promise.all([ticketExchangeDetail(couponId), balance.catch(noBalance)])
    const { Exchange, Tickets } = dataOf(answer)
    // A member who is looking at it hears of it when redeeming.
    if (!isReload && timeOf(Exchange.Due) < Date.now()) throw new Unavailable('over')
    if (!isReload && isSoldOut(Exchange)) throw new Unavailable('soldOut')
    // With 5 chosen and 3 available this gives 3. A stock of 0 on a reload still gives 1, since 0
    // is kept for a member whose limit is used up.
    quantity.value = isLimitReached(Exchange) ? 0 : Math.max(1, Math.min(quantity.value, availableSets(Exchange)))
    return { Exchange, Tickets: listOf(Tickets) }
  }

  function explainMissing(error: unknown) {
    // Offline comes first, since the error may be just its result. Past the next line the page can
    // only leave, after the alert.
    if (isNetworkOffline()) return leaveForOffline()
    if (!(error instanceof Unavailable) && !isRefusal(error)) return // the page offers to try again
    isLeaving.value = true
    const wasSoldOut = error instanceof Unavailable && error.message === 'soldOut'
    if (!wasSoldOut) void $firebaseLogEvent('錯誤提示', '兌換優惠券_不提供兌換')
    const alertText = t(wasSoldOut ? 'RedeemCoupons.ExchangeOver' : 'RedeemCoupons.NoRemainingAlertText')
    $alert({ alertTitle: t('RedeemCoupons.NoRemainingAlertTitle'), alertText }, page.back)
  }

  const { isInFront } = usePageEvents({
    pageBeforeIn() {
      void $firebaseSetCurrentScreen('redeemCoupons')
      void whenOnline(loading.load)()
    },
  })

  // Looks at the price of a single set; submitData checks the chosen number.
  const canRedeem = computed(() => !!offer.value && isPointEnough(offer.value, 1, store.bonusSum))

  function openRedeemInfo() {
    void $firebaseLogEvent('兌換優惠券', `我要兌換_${couponId}`)
    isSheetOpen.value = true
  }

  const namesOf = ({ Tickets }: OfferDetail) => listOf(Tickets).map(({ Name }) => t('General.Quoted', { text: Name }))

  /** What a number of sets costs, as a question. */
  function priceQuestion({ sets, ...chosen }: Choice) {
    // Two sets at 1,200 read as a total of 2,400, with x2 after the quoted names.
    const { Exchange } = chosen
    const names = namesOf(chosen).join('').trim()
    return t('RedeemCoupons.RedeemConfirmText', {
      totalPoint: formatPoint(Exchange.Point * sets),
      ticketsName: sets > 1 ? `${names}x${sets}` : names,
    })
  }

  const purchase = {
    subject: `coupon ${couponId}`,
    title: t('RedeemCoupons.Title'),
    page: linkTo('myBonus', { tab: 1 }),
  }

  const { stillAgreed } = useAgreement<Choice>({
    async read({ sets }) {
      // Reads the offer anew for the check of a purchase, but keeps the number of sets that the
      // member confirmed. An offer that has ended throws, and a balance that falls short gives a
      // text instead of a choice.
      const now = await readNow()
      if (!now || timeOf(now.Exchange.Due) < Date.now()) throw new Unavailable('over')
      if (!isPointEnough(now.Exchange, sets, store.bonusSum)) return t('RedeemCoupons.PointNotEnough')
      return { ...now, sets }
    },
    // The total and the coupon names are the facts of the agreement; the stock and the dates
    // aren't among them.
    facts: (choice) => [
      { label: t('RedeemCoupons.Coins'), value: formatPoint(choice.Exchange.Point * choice.sets) },
      ...namesOf(choice).map((value) => ({ label: t('RedeemCoupons.Coupons'), value })),
    ],
  })

  /** Resolves to what the member sees next. */
  async function redeemCoupon(chosen: Choice): Promise<() => unknown> {
    // Outcomes are returned as functions instead of being called, so the finally block has closed
    // the sheet before the caller gets one.
    if (isNetworkOffline()) return leaveWithSheet
    const { sets: Quantity } = chosen
    const checked = { ...purchase, spinner: true, check: () => stillAgreed(chosen) }
    try {
      await sendOnce(checked, () => bonusBuyTicket({ ExchangeId: couponId, Quantity }))
      return showSuccess
    } catch (error) {
      if (errorCode(error) !== tooFewLeft) throw error
      // The await matters: without it the sheet would close while the question about the remainder
      // is still open.
      return await checkRemaining(Quantity)
    } finally {
      isSheetOpen.value = false
    }
  }

  /** Others were faster: offers what is left, but never more than was asked for. */
  async function checkRemaining(asked: number) {
    const log = (event: string) => void $firebaseLogEvent('錯誤提示', `兌換優惠券_${event}`)
    // A failure here becomes null, because the purchase has already been refused and a rejection
    // would be handled as if it were its outcome.
    const answer = await whileWaiting(ticketExchangeDetail(couponId).then(dataOf)).catch(() => null)
    if (!answer) return isNetworkOffline() ? leaveForOffline : () => showFailure(loading.load)
    // Asked for 5 with 3 left gives 3; asked for 2 with 3 left gives 2, and then the question
    // leaves out the text about the shortage.
    const remainingCount = Math.min(answer.Exchange.RemainingCount, asked)
    if (remainingCount <= 0) {
      log('兌換完畢')
      return showSoldOut
    }
    log('數量不足')
    // Takes the offer just read, so that the question and the next attempt start from its current
    // price.
    const remaining = { ...answer, sets: remainingCount }
    const isWanted = await $confirm({
      confirmTitle: t('RedeemCoupons.CouponNoRemainingConfirmTitle'),
      confirmText: [
        remainingCount < asked ? t('RedeemCoupons.CouponNoRemainingConfirmText', { remainingCount }) : '',
        priceQuestion(remaining),
      ]
        .join('\n')
        .trim(),
      confirmButton: t('RedeemCoupons.CouponNoRemainingConfirmBtn1', { remainingCount }),
      cancelButton: t('RedeemCoupons.CouponNoRemainingConfirmBtn2'),
    })
    if (!isWanted) return loading.load
    log('數量不足_全數兌換')
    // Goes the whole way again, since the stock can shrink once more. The number can't grow,
    // because it is capped by the one asked for.
    return redeemCoupon(remaining)
  }

  const showSoldOut = () =>
    $alert(
      { alertTitle: t('RedeemCoupons.RedeemFinishAlertTitle'), alertText: t('RedeemCoupons.RedeemFinishAlertText') },
      page.back,
    )

  // The reload reads the member's limit again, and once that is used up it sets the quantity to 0.
  function showLimit() {
    void $firebaseLogEvent('錯誤提示', '兌換優惠券_已達兌換上限')
    $alert(
      { alertTitle: t('RedeemCoupons.RedeemOverAlertTitle'), alertText: t('RedeemCoupons.RedeemOverAlertText') },
      loading.load,
    )
  }

  /** Redeeming again would spend the coins twice. */
  async function showUnconfirmed() {
    void $firebaseLogEvent('錯誤提示', '兌換優惠券_兌換失敗')
    const wantsToLook = await offerToCheck(t('RedeemCoupons.RedeemSuccessConfirmBtn1'))
    void whenOnline(wantsToLook ? showRecords : loading.load)()
  }

  function showFailure(next: () => unknown) {
    void $firebaseLogEvent('錯誤提示', '兌換優惠券_兌換失敗')
    $showToast(t('RedeemCoupons.RedeemFail'))
    next()
  }

  async function showSuccess() {
    // The next purchase starts from one set again, whichever button is chosen.
    quantity.value = 1
    const [records, coupons] = [
      t('RedeemCoupons.RedeemSuccessConfirmBtn1'),
      t('RedeemCoupons.RedeemSuccessConfirmBtn2'),
    ]
    const choice = await showChoices({
      title: t('RedeemCoupons.RedeemSuccessConfirmTitle'),
      message: t('RedeemCoupons.RedeemSuccessConfirmText'),
      buttons: [records, coupons],
    })
    // The answer is compared with the button texts. Anything else stays here and reloads the
    // offer, since the purchase has changed the balance.
    if (choice === records) return showRecords()
    if (choice === coupons) return openPage('myTickets', {}, placeOfNext())
    void loading.load()
  }

  /** The next page replaces this one, but not a page that a link has opened under the dialog. */
  const placeOfNext = () => (isInFront.value ? { reloadCurrent: true } : { inPlace: true })

  /** The records take the place of the points page, so that Back leads to where the member came from. */
  function showRecords() {
    if (!isInFront.value || !page.cameFrom('myBonus')) return openPage('myBonus', { tab: 1 }, placeOfNext())
    // Swaps the entry before the current one: [home, points, this page] becomes [home, records,
    // this page]. It has to come before backTo, which goes to that path.
    routerOf('main').history.splice(-2, 1, recordsPath)
    page.backTo(recordsPath)
  }

  function leaveWithSheet() {
    isSheetOpen.value = false
    leaveForOffline()
  }

  /** Busy from the question to the outcome, so that a second tap can't spend the points twice. */
  const { run: submitData } = useAction(
    async (chosen: Choice) => {
      const { Exchange, sets } = chosen
      // canAddQuantity allows one set more than the balance covers, so the price is checked here
      // before any question.
      if (isLimitReached(Exchange) || !isPointEnough(Exchange, sets, store.bonusSum)) return
      const log = (event: string) => void $firebaseLogEvent('兌換優惠券', `${event}_${sets}_${couponId}`)
      log('執行兌換')
      const isConfirmed = await $confirm({
        confirmTitle: t('RedeemCoupons.RedeemConfirmTitle'),
        confirmText: priceQuestion(chosen),
      })
      log(isConfirmed ? '確認兌換' : '放棄兌換')
      // Returning the promise keeps the action running until the purchase is settled.
      if (isConfirmed) return redeemCoupon(chosen)
    },
    {
      errors: {
        400004: showLimit,
        // This code leaves the page after the toast, while the default reloads the offer.
        404002: () => showFailure(page.back),
        unknown: showUnconfirmed,
        offline: leaveWithSheet,
        // The check before a purchase can find that the offer has ended; the page then leaves in
        // the same way as after a failed first load.
        default: (error) => (error instanceof Unavailable ? explainMissing(error) : showFailure(loading.load)),
      },
    },
  )

  return {
    ...loading,
    isLeaving,
    detail,
    offer,
    quantity,
    isSheetOpen,
    canRedeem,
    openRedeemInfo,
    submitData,
    back: page.back,
  }
}
