/*
 * Takes a code from the box or from a link, asks the host what it is worth and puts the result
 * into the discount state of `context`. A guest's ten-character code goes to the coin path; other
 * codes go through `lookUp`, whose answer is received as a gift or applied as a discount. The code
 * comes off the price first, so a typed discount is followed by a recheck of coupon and points,
 * which may have to be undone. `checkCoinCodes` asks again about the coin codes that a guest has
 * already entered.
 */
import { $cloneDeep, listOf, sum } from '@/base/data'
import {
  codeDiscountGuestGetEnterpriseCoinDiscountCode,
  type CodeDiscountInfo,
  type CodeGift,
  type CodeValue,
} from '@/backend/endpoints/discounts'
import { askHost, dataOf, errorCode, isRefusal, rethrow } from '@/backend/http'
import { notStored } from '@/backend/writeOnce'
import {
  couponGift,
  createExchangedGiftPopup,
  enterpriseCoinGift,
  pointsGift,
  receiveOnce,
} from '@/navigation/flows/gifts'
import { $showToast, alertAndWait } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { reportIfBug } from '@/shell/page/reportIfBug'
import { reportAll } from '@/shell/reports'
import { showToptip } from '@/ui/topTip'
import { codeKind, emptyCodeBox, noCode } from './couponData'
import { checkCoupon, checkPoints, couponChoice, loadCoupons } from './discountChecks'
import { Abandoned, type DiscountContext } from './discountContext'
import { t } from './texts'

export const referralCodeLength = 7
const enterpriseCodeLength = 10
const giftNeedsMember = 400031

// prettier-ignore
const explainedErrors = [
  400002, 404000, 404008, 404015, 404016, 404021, 404022, 404030, 404031, 404032, 404033,
  404036, 409003, 409008, 411001, 411002, 411003, 411004, 411005, 411006, 411066, 411067,
] as const

const isGift = (value: CodeValue) => Boolean(value.GiftDiscount ?? value.EnterpriseCoin)

/**
 * A missing `OrderActivityType` is filled in here, because `applyTypedDiscount` compares it to see
 * whether a code replaces one of another kind.
 */
function discountIn({ NormalDiscount, RecommendDiscount }: CodeValue): CodeDiscountInfo | undefined {
  const discount = NormalDiscount ?? RecommendDiscount
  const kind = RecommendDiscount ? codeKind.referral : codeKind.discount
  return discount ? { ...discount, OrderActivityType: discount.OrderActivityType ?? kind } : undefined
}

/** Looks codes up and applies them: discount and referral codes, gift codes and enterprise-coin codes. */
export function createCodeEntry(context: DiscountContext) {
  const { host, state, data, amounts, afterCode, afterCoupon, isMember, takesGuestCoins, wanted, ask, offerSignIn } =
    context

  const clearBox = () => (state.discountCode = emptyCodeBox())
  const markBox = (showText = '') => Object.assign(state.discountCode, { validation: false, showText })
  // The code is valued against the full total, read at the time of the lookup, since no other
  // discount comes off before it.
  const lookUpOnce = receiveOnce(notStored, (code: string) => whileWaiting(host.calls.code(code, host.priceTotal())))

  /** This also puts a code's gift into the account. If it got there without a response, there is nothing left to apply. */
  async function lookUp(code: string): Promise<CodeValue> {
    const value = await wanted(lookUpOnce(code))
    // Only `undefined` stands for a gift that arrived without a response. A `null` answer skips
    // this block, and both end as an empty value, which is neither gift nor discount, so the
    // callers apply nothing.
    if (value === undefined) {
      clearBox()
      $showToast(t('ServiceCheckout.CodeDiscountAreaGiftInAccount'))
      await checkCoupon(context)
      await checkPoints(context)
    }
    return value ?? {}
  }

  /** Returns whether the typed code is worth a lookup; if not, it says why. */
  function validateDiscountInput(code: string) {
    // An empty text is turned down without a message. For a code of referral length, the check of
    // the phone comes before the one for repeated use.
    const { discount, bonus } = data()
    const isReferral = code.length === referralCodeLength
    if (isReferral && !host.isPhoneValidate()) showToptip(t('ServiceCheckout.CodeDiscountAreaUseErrorNotValidatePhone'))
    else if ((discount.state && code === discount.input) || bonus.enterpriseCodes.includes(code))
      markBox(
        t(
          isReferral ? 'ServiceCheckout.RecommendedCodeDiscountAlreadyUsed' : 'ServiceCheckout.CodeDiscountAlreadyUsed',
        ),
      )
    else return code !== ''
    return false
  }

  /** Chooses a coupon of the gift, unless one is chosen already. Resolves to false if the coupons fail to load. */
  async function chooseGiftCoupon(gifted: { Id: number }[]) {
    if (data().ticket.state) return true
    const list = await loadCoupons(context)
    // Takes the first gifted coupon that fits into what the code leaves: with 500 left, one of 600
    // is passed over and one of 300 is chosen. Finding none still resolves to true, as the coupons
    // did load.
    const row = list?.find(
      ({ Id, OrderDiscount }) => gifted.some((each) => String(each.Id) === String(Id)) && OrderDiscount <= afterCode(),
    )
    if (list && row) data().ticket = couponChoice(list, row)
    return list !== null
  }

  async function receiveGift({ GiftDiscount, EnterpriseCoin }: CodeGift) {
    clearBox()
    const tickets = listOf(GiftDiscount?.Tickets)
    // The order decides which gift the popup shows: coupons, then points, then coins. Coins count
    // only if there is no `GiftDiscount`.
    const gifts = [
      tickets.length > 0 && couponGift(tickets),
      GiftDiscount?.Bonus && pointsGift(GiftDiscount.Bonus.BonusAmount),
      !GiftDiscount && EnterpriseCoin && enterpriseCoinGift(EnterpriseCoin.EnterpriseCoinAmount),
    ].filter((gift) => !!gift)
    // With coupons in the gift, the popup is shown only if choosing one didn't fail. The reports
    // below are sent for every gift in either case.
    const isAnnounced = !tickets.length || (await chooseGiftCoupon(tickets))
    if (isAnnounced && gifts[0]) createExchangedGiftPopup(gifts[0])
    for (const { report } of gifts) reportAll('receiveGift', report)
    await checkPoints(context)
  }

  const coinsOf = (Code: string) => wanted(codeDiscountGuestGetEnterpriseCoinDiscountCode({ Code }).then(dataOf))

  function useGuestCoins(total: number, enterpriseCodes: string[]) {
    // The uncapped total is kept beside the usable part. With coins worth 500 and 300 left to pay,
    // 300 are usable; a further code of 100 then adds up to 600, not 400.
    const CanUseEnterpriseAmount = Math.min(total, afterCoupon())
    data().bonus = {
      state: enterpriseCodes.length ? 'used' : 'empty',
      point: { CanUseBonusAmount: 0, CanUseEnterpriseAmount, OriginEnterpriseCoinResult: total },
      enterpriseCodes,
    }
  }

  /** A guest has no account to keep coins in, so they count for this order only. */
  async function receiveGuestCoins(Code: string) {
    const { VirtualAmount } = await whileWaiting(coinsOf(Code))
    clearBox()
    // Tested after the lookup, so a code that the host turns down is explained as such even where
    // coins aren't taken.
    if (!takesGuestCoins())
      return void showToptip(t('ServiceCheckout.CodeDiscountAreaNotAvailableForEnterpriseCoinErrorText'))
    const { point, enterpriseCodes } = data().bonus
    const earlier = point.OriginEnterpriseCoinResult ?? point.CanUseEnterpriseAmount
    useGuestCoins(sum([earlier, VirtualAmount]), [...enterpriseCodes, Code])
    showToptip({ text: t('ServiceCheckout.CodeDiscountAreaGuestUseSuccessText'), cssClass: 'SystemGrayBlue' })
  }

  /** Somebody else may have redeemed a guest's code meanwhile. Resolves to those that are gone. */
  async function checkCoinCodes() {
    const codes = await Promise.all(
      data().bonus.enterpriseCodes.map(async (code) => {
        // A refusal counts as 0 coins, which marks the code as gone. Any unclear failure is thrown
        // again and rejects the whole check before the state is touched.
        const coins = await askHost(coinsOf(code), {
          yes: ({ VirtualAmount }) => VirtualAmount,
          no: () => 0,
          unknown: rethrow,
        })
        return { code, coins }
      }),
    )
    const left = codes.filter(({ coins }) => coins > 0)
    const gone = codes.filter(({ coins }) => !coins).map(({ code }) => code)
    // The total is rebuilt from the fresh answers: if codes held 100 and 200 and the second is
    // gone, 100 and one code remain. With no code left, the state becomes "empty".
    if (gone.length)
      useGuestCoins(
        sum(left.map(({ coins }) => coins)),
        left.map(({ code }) => code),
      )
    return gone
  }

  /** Fits coupon and points to a new code. Resolves to whether it makes either of them unusable. */
  async function fitOtherDiscounts() {
    // Read before the checks, which may change the coupon and the points: the question is whether
    // something usable until now is lost.
    const { ticketAmount, canUseBonusAmount } = amounts()
    const losesCoupon = ticketAmount > 0 && (await checkCoupon(context))
    await checkPoints(context)
    return losesCoupon || (canUseBonusAmount > 0 && data().bonus.state === 'disable')
  }

  async function applyTypedDiscount(code: string, detail: CodeDiscountInfo) {
    const earlier = data().discount
    // Only a change of kind needs consent. A referral code over a discount code asks first, while
    // one of the same kind replaces it directly.
    const changesKind = earlier.state && earlier.detail?.OrderActivityType !== detail.OrderActivityType
    if (changesKind && !(await ask(t('ServiceCheckout.CodeDiscountAreaReplaceConfirmText')))) return

    // Written as a negation so that a missing or non-numeric amount lands here too. The code
    // applied earlier is dropped as well.
    if (!(detail.DiscountAmount > 0)) {
      host.scrollToArea()
      data().discount = noCode()
      markBox(t('ServiceCheckout.CodeDiscountAreaUseErrorTextLowOrderAmount'))
    } else {
      // A copy, because applying the code and fitting the others changes this data.
      const before = $cloneDeep(data())
      data().discount = { state: true, detail, input: code }
      // By now, the page behind the question shows the price with the code.
      if ((await fitOtherDiscounts()) && !(await ask(t('ServiceCheckout.CodeDiscountAreaUseConfirmText')))) {
        // Declining brings back the coupon and the points, but no code, not even the one applied
        // earlier.
        state.serviceCouponData = { ...before, discount: noCode() }
        return
      }
      clearBox()
      $showToast(t('ServiceCheckout.CodeDiscountAreaUseSuccessText'))
    }
  }

  function explainFailure(error: unknown) {
    const code = errorCode(error)
    const explained = explainedErrors.find((each) => each === code)
    host.scrollToArea()
    // For a code outside `explainedErrors`, the box turns invalid with no text of its own; the
    // sign-in offer or the toast speaks instead.
    markBox(explained && t(`ServiceCheckout.CodeDiscountAreaUseErrorText${explained}`))
    if (code === giftNeedsMember) void offerSignIn(t('ServiceCheckout.GiftLoginCheck'))
    else if (!explained) $showToast(t('ServiceCheckout.CodeDiscountAreaUseFailText'))
  }

  async function applyTypedCode() {
    const code = state.discountCode.input.trim()
    if (!validateDiscountInput(code)) return
    try {
      // The `await` matters: without it, a rejection would bypass the `catch` below and go
      // unexplained.
      if (!isMember() && code.length === enterpriseCodeLength) return await receiveGuestCoins(code)
      const value = await lookUp(code)
      const discount = discountIn(value)
      if (isGift(value)) await receiveGift(value)
      else if (discount) await applyTypedDiscount(code, discount)
    } catch (error) {
      // An abandoned request isn't a failed code, so it passes on before anything is reported or
      // shown.
      if (error instanceof Abandoned) throw error
      reportIfBug(error)
      explainFailure(error)
    }
  }

  function alertUnusable(alertText = t('ServiceCheckout.CodeDiscountAreaCheckFromEnterErrorAlertTitle')) {
    host.scrollToArea()
    // The promise is stored and not awaited, so the caller goes on while the alert is open.
    context.alertClosed = alertAndWait({
      alertText,
      confirmButton: t('ServiceCheckout.CodeDiscountAreaCheckFromEnterErrorAlertComfirm'),
    })
  }

  /**
   * Applies a code from a link, or looks the applied one up again. Only a failure shows a message. For the same total, what the
   * host said last counts until it says something else.
   */
  async function applyKnownCode(code: string, { isSameTotal = false } = {}) {
    let value: CodeValue
    try {
      // Only the lookup is inside the `try`, so a failure while receiving the gift isn't shown as
      // an unusable code.
      value = await lookUp(code)
    } catch (error) {
      if (error instanceof Abandoned) throw error
      if (isSameTotal && !isRefusal(error)) return
      data().discount = noCode()
      const showText = isRefusal(error) ? t('ServiceCheckout.CodeDiscountAreaCheckFromEnterErrorAlertTitle') : ''
      state.discountCode = { input: code, validation: false, showText }
      return alertUnusable(showText || t('ServiceCheckout.CodeDiscountAreaUseFailText'))
    }
    const detail = discountIn(value)
    // Removed before the gift is received, so that a gifted coupon is measured against the price
    // without the old code.
    data().discount = noCode()
    if (isGift(value)) await receiveGift(value)
    else if (detail && detail.DiscountAmount > 0) data().discount = { state: true, detail, input: code }
    else if (detail) alertUnusable()
  }

  return { applyTypedCode, applyKnownCode, checkCoinCodes }
}
