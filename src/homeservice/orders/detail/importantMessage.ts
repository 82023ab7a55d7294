/*
 * Picks the one sentence that tells the buyer what comes next, judging by the order's stage and
 * payment. `importantInfoMsg` answers for unpaid orders and for goods to be shipped; it hands new
 * orders to `beforeService` and those in service to `inService`. In all three the first condition
 * that holds wins, so the order of the checks matters. The flags have to be derived from the same
 * records. `now` is passed in and serves to find the next visit.
 */
import { listOf } from '@/base/data'
import { timeOf } from '@/base/dates'
import { serviceResponseDays } from '../../payment/responseDays'
import { orderDate } from '../orderDate'
import { inServiceStage, newStages, quotedStage } from '../stages'
import { paidStatuses, type OrderFlags } from './orderFlags'
import type { OrderRecords } from './records'
import { t } from './texts'

const unpaid = 1
/**
 * Unpaid orders of these service types get no request to pay within 72 hours.
 */
const appliances = [158, 227, 244]
/** Categories of laundry, produce and products, which have no visit. */
const categoriesWithoutVisit = [5, 191, 199]

/** The next of these dates; after the last one, the last. */
function getClosestFutureDate(dates: string[], now: number) {
  const times = dates.map((date) => timeOf(date))
  // `Math.min` of no times is Infinity, which the next line takes as "nothing ahead". On 10 March,
  // the dates 8, 20 and 12 March give the 12th, while the 8th alone gives the 8th again. A date
  // that can't be read is NaN, which fails the comparison and drops out.
  const next = Math.min(...times.filter((time) => time > now))
  return orderDate(Number.isFinite(next) ? next : times.at(-1))
}

/**
 * Codes that couldn't be read are 'unknown' and an order without codes has null; neither counts as
 * coming, so no message promises them.
 */
const codesAreComing = ({ codes }: OrderRecords) =>
  codes !== 'unknown' && Boolean(codes?.NeedSerialNumberArea && !codes.HasDispatched)

function beforeService(records: OrderRecords, flags: OrderFlags) {
  const { introData } = records
  // Parcels and laundry are settled before the response days are worked out, as their messages
  // name no days.
  if (flags.isLogisticService) return flags.hasNotSendPackage ? t('OrderMessage.NotifyCarrier') : ''
  if (flags.isLaundryService) return flags.hasNotifyLaundrySupplier ? '' : t('OrderMessage.NotifyLaundry')
  const days = serviceResponseDays(introData)
  // Has to come before the check of `days`: this message needs none, so it also appears for a
  // service without a response time.
  if (flags.isSerialNumberProduct && codesAreComing(records)) return t('ServiceOrderDetail.NoCodeAvailable')
  if (!days) return ''
  if (flags.isSerialNumberProduct) return t('ServiceOrderDetail.SetSerialNumberProductImportantInfoMsg', { days })
  const mode = introData.ServiceProcessMode?.Mode
  const callsBack = introData.is_callback === 1 && mode && mode !== 'AppointedStore'
  return callsBack ? t('ServiceOrderDetail.SetOrderSuccessTextWithCallback', { days }) : ''
}

function inService(records: OrderRecords, flags: OrderFlags, now: number) {
  const { orderDetailData, introData } = records
  const { CustomerOrders: order, ServiceTask } = orderDetailData
  if (order.IsProductModeOrder) return ''
  // Comes before the checks of the single carriers, which would otherwise return first and hide
  // the courier's call.
  if (flags.isLogisticService && order.OrderSend?.ContactFlag)
    return t('OrderMessage.CourierCalls', { days: flags.isTCatLogistic ? '2' : '2-4' })
  if (flags.isTCatLogistic) return t('OrderMessage.TCatCollects')
  if (flags.isKTJLogistic) return t('OrderMessage.KTJCollects')
  if (flags.isLaundryService) {
    const date = orderDate(order.Laundry?.ReceiveStartDateTime)
    // An empty date is returned as the message itself, so no sentence with a gap appears.
    return date && t('OrderMessage.LaundryCollects', { date })
  }
  if (flags.isSerialNumberProduct) return codesAreComing(records) ? t('ServiceOrderDetail.NoCodeAvailable') : ''
  const dates = listOf(order.ScheduleDateList)
  // With a task, a service that has visits shows the next one. With a task but no visits it shows
  // nothing, and without a task the last date in the list counts, whether or not it is past.
  if (ServiceTask && !categoriesWithoutVisit.includes(introData.type_parent)) {
    const date = getClosestFutureDate(dates, now)
    return date && t('OrderMessage.ServiceOn', { date })
  }
  const date = ServiceTask ? '' : orderDate(dates.at(-1))
  return date && t('OrderMessage.VisitOn', { date })
}

/** What the buyer has to know or do next; empty for nothing. */
export function importantInfoMsg(records: OrderRecords, flags: OrderFlags, now: number) {
  const { CustomerOrders: order } = records.orderDetailData
  const { process_id: stage, PaymentStatus: payment } = order
  const isPaid = paidStatuses.includes(payment.Id)
  // Cash orders are left out here because the next check treats them like paid ones.
  if (stage === 1 && payment.Id === unpaid && !flags.isCash && !appliances.includes(order.ServiceTypeId))
    return t('OrderMessage.PayWithin72Hours')
  if (newStages.includes(stage) && (isPaid || flags.isCash)) return beforeService(records, flags)
  if (stage === quotedStage && order.IsProductModeOrder && isPaid) return t('OrderMessage.ShipsInOrder')
  // In service, an order whose vendor card can be shown gets no message.
  if (stage === inServiceStage && !flags.canShowVendorCard) return inService(records, flags, now)
  return ''
}
