/*
 * Turns the loaded records of an order into one flat object of flags for the page. `orderFacts`
 * runs first, and the helpers combine its facts with the records for cancelling, logistics,
 * laundry and quotation; payment needs the records alone. `orderFlags` spreads their results
 * together and adds the flags that belong to no group. No state is kept, so changed records need a
 * new call.
 */
import { listOf } from '@/base/data'
import { paymentTypes } from '../../payment/payment'
import { newStages, openStages, quotedStage, servicedStages, waitingStages, inServiceStage } from '../stages'
import { orderFacts } from './orderFacts'
import { awaitingPickUp, numberAfterPickUp, pickUpFailed } from './parcels/courierRules'
import type { OrderRecords } from './records'

type Facts = ReturnType<typeof orderFacts>

/** Services whose time says nothing to the buyer, such as products and insurance. */
const typesWithoutTime = [192, 193, 194, 195, 210, 211, 212, 213, 200, 209, 16, 179]
const noBooking = 9
/**
 * Compared with the status Id, whereas `hasPaid` comes from `HasFullPayment`, so the two are
 * separate tests.
 */
export const paidStatuses = [2, 3]
/** Not paid online. */
const cashPayments: number[] = [paymentTypes.transfer, paymentTypes.cash]

/**
 * The first rule that applies decides. A cancelled or finished order is refused before the
 * carrier's state counts. The carrier rules can only allow; if none does, the stage decides.
 */
function canCancel(records: OrderRecords, facts: Facts, hasNotifyLaundrySupplier: boolean) {
  const { pickUpStatus, logistics, multiplePackageList, orderDetailData } = records
  const stage = orderDetailData.CustomerOrders.process_id
  if (facts.orderCancel || facts.orderIsDone) return false
  if (pickUpStatus === 'notyet' || pickUpStatus === 'error') return true
  if (facts.isKTJLogistic && logistics?.ProcessStatus && stage === inServiceStage) {
    const { IsSuccess, Name } = logistics.ProcessStatus
    // Either sign is enough: the transfer failed, or the carrier has merely received the data.
    // With `IsSuccess` 1 and the name '配送中' neither holds, and the stage decides.
    if (IsSuccess === 0 || Name === '已收到資料') return true
  }
  if (facts.isTCatLogistic) {
    // This text fills the number field until the pick-up, so finding it means that the parcel
    // hasn't been collected.
    if (logistics?.TrackingNumber === numberAfterPickUp) return true
    const isBooked = pickUpStatus === 'finish' || pickUpStatus === 'complete'
    // One uncollected parcel is enough: the numbers '9042' and '取件後提供' together still allow
    // cancelling.
    if (isBooked && multiplePackageList.some(({ TrackingNumber }) => TrackingNumber === numberAfterPickUp)) return true
  }
  return newStages.includes(stage) && !(facts.isLaundryService && hasNotifyLaundrySupplier)
}

function paymentFlags({ orderDetailData: { CustomerOrders: order } }: OrderRecords) {
  const paymentOption = listOf(order.PaymentSetting?.OrderPaymentOptions)
  const { CanPay } = order.PaymentStatus
  // `canPay` accepts any option that is due once the order is placed, but `isCash` looks at the
  // first option alone. Without options the type falls back to 0.
  return {
    paymentOption,
    canPay: CanPay && paymentOption.some(({ PaymentTiming }) => PaymentTiming === 'AfterOrderEstablished'),
    isCash: cashPayments.includes(paymentOption[0]?.PaymentTypeId ?? 0),
  }
}

function logisticsFlags(records: OrderRecords, facts: Facts) {
  const { pickUpStatus, packageProgressOverview, orderDetailData } = records
  const { isLogisticService, isTCatLogistic, isMultiplePackageOrder, hasPaid } = facts
  const stage = orderDetailData.CustomerOrders.process_id
  const isWaiting = waitingStages.includes(stage)
  // An 'error' counts like 'notyet', so the carrier can be called again.
  const hasNotSendPackage = isLogisticService && (pickUpStatus === 'notyet' || pickUpStatus === 'error')
  // Looks at the first entry alone, so the flags that use it also require that the order isn't for
  // several recipients.
  const hasFailed = packageProgressOverview[0]?.ServiceProgress === pickUpFailed
  return {
    hasNotSendPackage,
    showLogisticsNotificationBtn: hasNotSendPackage && !isMultiplePackageOrder && isWaiting && hasPaid,
    showLogisticNotice: hasPaid && !isMultiplePackageOrder && isWaiting && !hasFailed,
    showLogisticNotifyNote: isLogisticService && (pickUpStatus === 'notyet' || pickUpStatus === 'inLine') && hasPaid,
    showLogisticPickUpNote:
      isLogisticService &&
      hasPaid &&
      stage === inServiceStage &&
      packageProgressOverview.some(({ ServiceProgress }) => ServiceProgress === awaitingPickUp),
    showTCatNotificationErrorNotice: isTCatLogistic && !isMultiplePackageOrder && hasFailed,
  }
}

function laundryFlags({ orderDetailData: { CustomerOrders: order } }: OrderRecords, { hasPaid, orderCancel }: Facts) {
  const mode = order.ServiceProcessMode?.Mode
  // Has three values: undefined for other modes or a missing record, false before the laundry is
  // told, true afterwards. The strict comparisons below keep undefined from setting either flag.
  const hadNoticed = mode === 'Laundry' ? order.Laundry?.HadNoticedSupplier : undefined
  return {
    showLaundryNotificationBtn: hadNoticed === false && hasPaid && !orderCancel,
    hasNotifyLaundrySupplier: hadNoticed === true,
    showLaundryNCSNotice: mode === 'LaundryNoConcatSystem' && hasPaid && openStages.includes(order.process_id),
  }
}

function quotationFlags({ orderDetailData, orderQuotation }: OrderRecords, facts: Facts) {
  // Null outside quotation mode, even if a quotation was loaded; the flags below are then false
  // and the total is 0.
  const quotation = facts.isQuotationMode ? orderQuotation : null
  // A quotation without a status is neither accepted nor rejected, and so still counts as open.
  const isAcceptQuotation = quotation?.Status?.Id === 2
  const isRejectQuotation = quotation?.Status?.Id === 3
  const showGoQuotationInfoBtn =
    quotation !== null &&
    orderDetailData.CustomerOrders.process_id === quotedStage &&
    !isAcceptQuotation &&
    !isRejectQuotation
  // Once the order is over, the price shows only if the quotation wasn't accepted. Before that it
  // shows while an answer is due or after a rejection.
  const isOver = facts.orderIsDone || facts.orderCancel
  return {
    isRejectQuotation,
    totalQuotationAmount: listOf(quotation?.Items).reduce((sum, { Price, PriceCount }) => sum + Price * PriceCount, 0),
    /** The member still has to answer it. */
    showGoQuotationInfoBtn,
    showOrderQuotationPrice:
      quotation !== null && (isOver ? !quotation.HasAcceptedQuotation : showGoQuotationInfoBtn || isRejectQuotation),
  }
}

/** What the page shows and offers for an order. */
export function orderFlags(records: OrderRecords) {
  const facts = orderFacts(records)
  const { orderDetailData, orderScore, orderTaskImg, acceptanceFormList } = records
  const order = orderDetailData.CustomerOrders
  // Computed ahead of the result because `canCancel` needs to know whether the laundry was told.
  const laundry = laundryFlags(records, facts)
  const isPaidStatus = paidStatuses.includes(order.PaymentStatus.Id)
  // An acceptance without forms counts as complete, since `every` is true for an empty list. A
  // rating needs both a score other than 0 and a note.
  return {
    ...facts,
    ...paymentFlags(records),
    ...logisticsFlags(records, facts),
    ...laundry,
    ...quotationFlags(records, facts),
    canCancel: canCancel(records, facts, laundry.hasNotifyLaundrySupplier),
    showOrderShipmentInfo: order.IsProductModeOrder && isPaidStatus,
    showServiceTime:
      order.service_time_type_id !== noBooking &&
      !typesWithoutTime.includes(order.ServiceTypeId) &&
      servicedStages.includes(order.process_id) &&
      !facts.isLaundryService &&
      !facts.isLogisticService &&
      !order.IsProductModeOrder,
    isRatingCompleted: Boolean(orderScore?.score && orderScore.note),
    showGoServicePhotoBtn: orderTaskImg.length > 0 && order.process_id === inServiceStage,
    doneAcceptanceFormList: acceptanceFormList.filter((acceptance) =>
      listOf(acceptance.AcceptanceFormList).every(({ AfterServiceStatusId }) => AfterServiceStatusId === 3),
    ),
  }
}

export type OrderFlags = ReturnType<typeof orderFlags>
