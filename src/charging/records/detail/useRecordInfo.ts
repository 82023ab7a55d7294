/*
 * Drives the page of one charging order: it reads the order, polls until the bill has a status,
 * and takes the user through paying it. `useLoad` holds the record that the computed flags follow.
 * A payment runs from `goPay` through `pay`: question, fresh reading of the bill, charge, then a
 * reload or the result popup. `paymentCount` tells an open list of records about the change.
 */
import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { $firebaseLogEvent, $firebaseSetCurrentScreen } from '@/base/analytics'
import { getEvChargingOrdersById } from '@/backend/endpoints/charging'
import { dataOf } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { NotSent } from '@/shell/dialogs/outcomes'
import { askBeforePaying, payOnce } from '@/shell/dialogs/sendOnce'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { readEvery } from '@/shell/page/readEvery'
import { useAction, type FollowUp } from '@/shell/page/useAction'
import { amountFact, useAgreement } from '@/shell/page/useAgreement'
import { useLoad } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { onBackPage, useBackKey } from '@/shell/router/backKey'
import { linkTo, openPage } from '@/shell/router/views'
import { showMemberLoginAlert } from '../../showMemberLoginAlert'
import { t } from '../texts'
import { isPaid, isUnpaid, paymentCount, paymentSubject, timeToWriteBill } from '../chargeBill'
import { payByCard, payByGooglePay, payMethods } from './payCharge'
import type { PaymentAttempt } from './paymentAttempt'

/** Contract modes and charger types. */
const paidOnline = 1
const withManagementFee = 2
const publicCharger = 1

/**
 * Fills the gaps of a bill that is still being written. Its status of 0 leaves `unpaid` false and
 * keeps the polling going.
 */
const noBill = { TappayOrderNumber: '', KWH: 0, IdleFee: 0, ElectricityFee: 0, TotalFee: 0, BillStatus: 0 }

async function readOrder(orderId?: string) {
  if (!orderId) return null
  const order = dataOf(await getEvChargingOrdersById(orderId))
  return { ...order, Bill: { ...noBill, ...order.Bill } }
}

type ChargingOrder = NonNullable<Awaited<ReturnType<typeof readOrder>>>

const setScreen = () => void $firebaseSetCurrentScreen('查看充電詳情')

export function useRecordInfo(orderId?: string) {
  const navigation = usePageNavigation()
  const payMethod = ref<number>(payMethods.card)
  const attempt = shallowRef<PaymentAttempt>()
  const paymentResultPopupSwitch = ref(false)
  let isGone = false
  onScopeDispose(() => (isGone = true))
  const isHere = () => !isGone

  const {
    data: record,
    waiting,
    failure,
    load,
    refresh,
    readNow,
  } = useLoad(() => readOrder(orderId), null, { immediate: false })

  const unpaid = computed(() => !!record.value && isUnpaid(record.value.Bill.BillStatus))
  const onlinePay = computed(() => record.value?.ContractMode === paidOnline)
  const managementPay = computed(() => record.value?.ContractMode === withManagementFee)
  const isPublic = computed(() => record.value?.ChargerType === publicCharger)

  /** Resolves to whether the bill could be read again. */
  async function readAgain() {
    await whileWaiting(load())
    return !failure.value
  }

  const { stillAgreed } = useAgreement({
    async read() {
      const order = await readNow()
      return order && unpaid.value ? order : t('General.NothingDue') // it may have been paid on another phone
    },
    facts: ({ Bill }) => [amountFact(t('ChargingPaymentResult.PaySuccessAmount'), Bill.TotalFee)],
  })

  const { run: goPay } = useAction(async (shown: ChargingOrder) => {
    if (!useAppStore().loginStatus) return showMemberLoginAlert()
    return pay(shown, payMethod.value)
  })

  async function pay(shown: ChargingOrder, way: number): Promise<FollowUp> {
    const charge = {
      subject: paymentSubject(shown.OrderId),
      title: t('ChargingRecordInfo.Title'),
      page: linkTo('chargingRecordInfo', { id: shown.OrderId }),
      way: 'card' as const,
    }
    await askBeforePaying(charge)
    // From here on only `order` counts: the amount charged and reported comes from it, not from
    // `shown`, which may be older.
    const order = await stillAgreed(shown)
    void $firebaseLogEvent('充電詳情', '前往繳費')
    const outcome = await payOnce({ ...charge, amount: order.Bill.TotalFee }, async (begin) => {
      const payNow = way === payMethods.card ? payByCard : payByGooglePay
      // `isInFront` is declared further down; that works because a payment starts only after the
      // set-up has finished.
      const result = await payNow({ order, isWanted: () => isInFront.value, begin })
      // Only an unknown result asks the bill: a status of 10 turns it into `paid`, while any other
      // status or a failed reading leaves it unknown.
      const isBooked = result === 'unknown' && (await readAgain()) && isPaid(record.value?.Bill.BillStatus)
      return isBooked ? 'paid' : result
    })
    // Counted before the check below, so that a list can reload even if this page is gone, and for
    // a cancelled payment too, which costs no more than a needless reload.
    paymentCount.value++
    if (!isHere()) return undefined
    // Cancelled, closed, left at the bank or still unknown: no result is claimed, and the bill is
    // read again.
    if (outcome !== 'paid' && outcome !== 'failed') return void load()
    if (outcome === 'failed') {
      // A payment is also refused if the amount has changed meanwhile, or somebody else has paid.
      const now = await stillAgreed(order).catch((error: unknown) => {
        if (error instanceof NotSent) throw error
        return order // the bill can't be read, so the refusal is all that is known
      })
      // If 195 was refused and the bill now says 210, the whole payment starts over with the new
      // amount, including the question.
      if (now.Bill.TotalFee !== order.Bill.TotalFee) return pay(now, way)
    }
    attempt.value = {
      orderId: order.OrderId,
      orderAmount: order.Bill.TotalFee,
      payMethod: way,
      isPaid: outcome === 'paid',
    }
    paymentResultPopupSwitch.value = true
    return undefined
  }

  /** However the result is closed, the bill may have changed. */
  function closeResultPopup() {
    setScreen()
    void load()
  }

  function goRecordList() {
    paymentResultPopupSwitch.value = false
    paymentCount.value++ // by now, the bill has been written
    // Going back relies on the count above to reload the list; otherwise the list is opened anew.
    if (navigation.cameFrom('chargingRecord')) navigation.back()
    else void openPage('chargingRecord', {}, { reloadCurrent: true })
  }

  const logLeaving = () => unpaid.value && void $firebaseLogEvent('充電詳情', 'skip_payment')

  function handleClosePage() {
    logLeaving()
    navigation.back()
  }
  useBackKey(() => {
    logLeaving()
    onBackPage()
  })

  const { isInFront } = usePageEvents({
    pageBeforeIn: setScreen,
    // Also does the first load, as `useLoad` is told not to. Without an id there is nothing to
    // show, so the page goes back.
    pageAfterIn() {
      if (!orderId) navigation.back()
      else if (!navigation.backIfOffline()) void load()
    },
  })

  // Ends by itself once a status arrives: with 0 or null the bill is read again after 10 seconds,
  // with 10 or another number it is not.
  readEvery(timeToWriteBill, () => isInFront.value && !!record.value && !record.value.Bill.BillStatus, refresh)

  return {
    ...{ record, waiting, failure, load, unpaid, onlinePay, managementPay, isPublic, payMethod, goPay },
    ...{ attempt, paymentResultPopupSwitch, closeResultPopup, goRecordList, handleClosePage },
  }
}
