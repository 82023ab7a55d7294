/*
 * Runs the detail page of a bill for either host: it loads the bill each time the page comes in,
 * shares it, changes its mark and starts payments. `goPayBill` opens the sheet of ways, and
 * `handleChoosePaymentMode` either hands the bill to the payment method page through the bill
 * store or goes on to `payByCard`. A card payment passes the PIN, a question, a fresh read of the
 * bill and the request for the bank's address before that address opens. These steps wait, and the
 * page may change meanwhile, so `isInFront` or `isLeft` is checked again after them.
 */
import { computed, ref, watch } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { $sleep } from '@/base/data'
import { useAppStore } from '@/backend/store/appStore'
import { isWeb, parseAddress } from '@/device/openAddress'
import { openExternalLink } from '@/navigation/browser/outsideLinks'
import { requirePin } from '@/settings/pin/pinGate'
import { $alert, $confirm, $disconnectionShowToast, $errorAlert, alertAndWait } from '@/shell/dialogs/dialogs'
import { askBeforePaying, payOnce } from '@/shell/dialogs/sendOnce'
import { shareOrCopy } from '@/shell/dialogs/shareOrCopy'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useAction } from '@/shell/page/useAction'
import { amountFact, useAgreement } from '@/shell/page/useAgreement'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { t } from '../texts'
import { findWay, isPayable, offeredWays, paymentOf, type Bill, type WayKind } from './bill'
import type { BillHost } from './billHosts'
import { useBillStore } from './billStore'
import { markFact, shareText } from './billTexts'

/** The host learns of a card payment with a delay. */
const timeToBook = 5000

export function useBillDetail(host: BillHost, billId: string) {
  const store = useAppStore()
  const billStore = useBillStore()
  const page = usePageNavigation()
  const log = (label: string) => void $firebaseLogEvent('payment', host.analyticsPrefix + label)

  const {
    data: bill,
    waiting,
    failure,
    load,
    readNow,
  } = useLoad<Bill | null>(() => host.read(billId), null, { immediate: false, onError: showLoadError })

  // True from the moment the page starts to go out. A load that fails after that must not show a
  // message or go back from the page that follows.
  let isLeft = false
  const { isInFront } = usePageEvents({
    pageBeforeIn() {
      isLeft = false
      void $firebaseSetCurrentScreen(host.detailPage)
      void load()
    },
    // An open sheet would otherwise still be open when the user comes back.
    pageBeforeOut() {
      isLeft = true
      isSheetShow.value = false
    },
  })

  function showLoadError(error: unknown) {
    // Being offline is handled before the host's reasons. An error for which the host has no
    // reason opens no dialog here.
    if (isLeft || page.backIfOffline()) return
    const refusal = host.loadRefusal(error)
    if (refusal?.as === 'toast') page.toastAndBack(refusal.message)
    else if (refusal) $alert(refusal.message, page.back)
  }

  // A payment method page of this bill may lie further back in the history, and must not offer a stale amount.
  watch(bill, (loaded) => billStore.findBill(host.origin, billId) && (billStore.billDetail = loaded))

  function shareBillDetail() {
    if (!bill.value) return
    log('繳費明細分享')
    void shareOrCopy({ text: shareText(bill.value, host.pageCode) })
  }

  const { run: saveMark } = useAction(
    async (marked: Bill, isMarked: boolean) => {
      await host.mark(marked, isMarked)
      // Runs only after the host has taken the mark. It changes the newest bill, because a reload
      // may have replaced `marked` during the request.
      bill.value = { ...(bill.value ?? marked), isMarked }
    },
    { spinner: true },
  )

  const { run: markPaid } = useAction(async (shown: Bill) => {
    const action = shown.isMarked ? 'UnMarkPaid' : 'MarkPaid'
    const question = {
      confirmTitle: t(`BillDetail.${action}ConfirmTitle`),
      confirmText: t(`BillDetail.${action}ConfirmText`),
    }
    // The new mark is the opposite of what the question showed, so a reload behind the question
    // can't turn the answer around.
    if ((await $confirm(question)) && isInFront.value) await saveMark(shown, !shown.isMarked)
  })

  const isSheetShow = ref(false)
  const ways = computed(() => (bill.value ? offeredWays(bill.value, host) : []))
  // A reload can leave no way to pay, for example once the bill is settled; the sheet then closes
  // by itself.
  watch(ways, ({ length }) => length || (isSheetShow.value = false))
  watch(isSheetShow, (isShown) => isShown || log('前往付款_取消'))

  function goPayBill() {
    if (!store.onLineType) return $disconnectionShowToast()
    log('前往付款')
    if (ways.value.length) isSheetShow.value = true
    else $alert(t('BillDetail.NotOpen'))
  }

  const { run: handleChoosePaymentMode } = useAction(async (kind: WayKind) => {
    const shown = bill.value
    // The sheet closes before the first wait, so a second tap finds it closed and does nothing.
    if (!shown || !isSheetShow.value) return
    isSheetShow.value = false
    const mode = host.wayIds[kind]
    log(findWay(shown, mode)?.name ?? '')
    if (kind !== 'wallet' && kind !== 'bankApp') await askBeforePaying(paymentOf(shown)) // these ask when they are started
    if (kind === 'card') return () => payByCard(shown)
    if (!isInFront.value || !bill.value) return
    // Hands over the bill as it is now, since a reload may have replaced `shown` during the
    // question. It has to be stored before the page opens, which finds it by host and id.
    billStore.billDetail = bill.value
    page.open(host.modePage, { mode }, { query: { billId } })
  })

  // Reads the bill again shortly before the card payment, with the owed amount and the mark as the
  // facts that the user has agreed to.
  const { stillAgreed } = useAgreement({
    async read() {
      const now = await readNow()
      // `ways` is computed from `bill`, so this needs `readNow` to have stored the fresh bill
      // there first. If a card is no longer offered, a text is returned in place of the bill.
      return now && ways.value.includes('card') ? now : t('General.NothingDue')
    },
    facts: (bill) => [amountFact(t('BillDetail.UnPaidTag'), bill.owed), markFact(bill)],
  })

  async function payByCard(shown: Bill) {
    if ((await requirePin()) !== 'verified') return
    const fee = findWay(shown, host.wayIds.card)?.fee
    // A fee of 0, or none at all, is dropped by the filter below, so the question doesn't mention
    // it.
    const feeText = fee && `${t('BillDetail.HandlingFee')}${t('General.Colon')}$${fee}`
    const question = {
      confirmTitle: t('BillDetail.CreditCardPaymentConfirmTitle'),
      confirmText: [t('BillDetail.CreditCardPaymentConfirmMessage'), feeText].filter(Boolean).join('\n\n'),
      confirmButton: t('BillDetail.CreditCardPaymentConfirmButton'),
    }
    // A push may have opened another bill behind the question.
    if ((await $confirm(question)) && isInFront.value) await goBillLink(shown)
  }

  const { run: goBillLink, busy: isPaying } = useAction(
    async (shown: Bill) => {
      // From here on the fresh bill is used, so the payment is noted with the balance just read
      // and not with the one on the screen before.
      const now = await stillAgreed(shown)
      const address = parseAddress(await whileWaiting(host.readCardUrl(now)))
      // An answer that isn't a web address ends in `showCardError` and opens nothing.
      if (!address || !isWeb(address)) throw new Error('The card payment page has no web address')
      return () => isInFront.value && openCardPage(now, address.href)
    },
    { errors: { default: showCardError } },
  )

  async function openCardPage(shown: Bill, address: string) {
    await payOnce({ ...paymentOf(shown), way: 'card' }, async (begin) => {
      begin()
      await openExternalLink(address, { isShowConfirm: false })
      return 'leftAtBank' // only the bank knows how it ends
    })
    // Gives `isLeft` time to turn true before the alert is considered.
    await $sleep(500)
    // The bank's push may already have opened another page, which loads the bill itself.
    if (isLeft || !(await alertAndWait(t('BillDetail.CreditCardPaymentAlert'))) || !isInFront.value) return
    // Skips the wait if a reload has already shown the bill as settled. Otherwise, or if there is
    // no bill, it loads again after 5 seconds.
    if (!bill.value || isPayable(bill.value)) await whileWaiting($sleep(timeToBook).then(load))
  }

  function showCardError(error: unknown, retry: () => unknown) {
    // A timeout is answered before the host's codes are looked at, and without a retry.
    if (error instanceof Error && error.name === 'TimeoutError')
      return $alert({ alertTitle: t('General.TimeoutTitle'), alertText: t('General.TimeoutBody') })
    const refusal = host.cardRefusal(error)
    // After a reason from the host, the page goes back or reloads. Other errors get the general
    // alert, which receives `retry`.
    return refusal ? $alert(refusal.message, refusal.next === 'back' ? page.back : load) : $errorAlert(retry)
  }

  return {
    bill,
    waiting,
    failure,
    load,
    shareBillDetail,
    markPaid,
    isSheetShow,
    ways,
    goPayBill,
    handleChoosePaymentMode,
    isPaying,
  }
}
