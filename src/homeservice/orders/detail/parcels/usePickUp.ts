/*
 * Asks the carrier for a pick-up once the member confirms, then reads the state at growing
 * intervals until it is no longer 'inLine' or the pauses run out. After that the order is loaded
 * again, and the outcome is announced from the fresh records. `pickUpStatus` in the page's records
 * links the steps: an accepted request sets it to 'inLine', which lets the readings survive a
 * failed one. Each wait may outlast the page or the order, so `isHere` and the cancelled flag are
 * checked again afterwards.
 */
import {
  kTJKTJHealthyCheck,
  kTJKTJPickUpRequest,
  kTJTCatHealthyCheck,
  kTJTCatPickUpRequest,
} from '@/backend/endpoints/logistics'
import { LostWrite } from '@/backend/http'
import { hostWord } from '@/i18n/hostWords'
import { $alert, $confirm, $showToast, alertAndWait, wantsToLeave } from '@/shell/dialogs/dialogs'
import { reloadToCheck } from '@/shell/dialogs/lostResponse'
import { NotSent } from '@/shell/dialogs/outcomes'
import { sendOnce } from '@/shell/dialogs/sendOnce'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useAction } from '@/shell/page/useAction'
import { linkTo } from '@/shell/router/views'
import type { OrderPage } from '../useOrderDetail'
import { readPickUpState } from './loadParcels'
import { notifying } from './courierRules'
import { t } from './texts'

/** The pauses between the readings of the state, in seconds. */
const pauses = [5, 5, 5, 5, 10, 10, 10]

const carriers = {
  KTJ: { check: kTJKTJHealthyCheck, request: kTJKTJPickUpRequest, checkFailed: 'KTJHealthyCheckAlertText' },
  TCat: { check: kTJTCatHealthyCheck, request: kTJTCatPickUpRequest, checkFailed: 'NotifyLogisticsFailText3' },
} as const

/** Asks the carrier to collect the parcel, and follows its answer. */
export function usePickUp(page: OrderPage, isHere: () => boolean, goBuyAgain: () => unknown) {
  const { orderId, service, flags, records, update, fetchData } = page
  let timer: ReturnType<typeof setTimeout> | undefined
  // Cancels only a reading that still waits for its pause. One already under way ends at the
  // `isHere` check once that turns false.
  const stop = () => clearTimeout(timer)
  const isCancelled = () => flags.value.orderCancel
  const carrier = () => (flags.value.isTCatLogistic ? 'TCat' : 'KTJ')

  function showNotifying() {
    const [first, ...others] = records.value.packageProgressOverview
    // The order of the spreads matters: null is only a default for `Quantity`, while
    // `ServiceProgress` replaces the old text. An empty overview thus gives a single line with the
    // notifying text and no quantity.
    const progress = { Quantity: null, ...first, ServiceProgress: notifying }
    update({ pickUpStatus: 'inLine', packageProgressOverview: [progress, ...others] })
  }

  async function offerNewOrder() {
    const question = {
      title: t('ServiceOrderDetail.NotifyLogisticsFailTitle1'),
      text: t('ServiceOrderDetail.NotifyLogisticsFailText1'),
      stay: t('ServiceOrderDetail.NotifyLogisticsFailConfirm'),
      leave: t('ServiceOrderDetail.NotifyLogisticsFailGoBuyAgain'),
    }
    if (await wantsToLeave(question)) await goBuyAgain()
  }

  async function getKTJPickUpData(reading = 0) {
    // Null stands for a failed reading, which then counts as the last known state. It is followed
    // up only if that state is 'inLine'; otherwise nothing shows that a pick-up was asked for.
    const read = await whileWaiting(readPickUpState(orderId)).catch(() => null)
    const pickUpStatus = read ?? records.value.pickUpStatus
    if (!isHere() || isCancelled() || (read === null && pickUpStatus !== 'inLine')) return
    // Readings 0 to 6 find a pause. Reading 7, after 50 seconds, finds undefined, so it goes on to
    // the reload even if the carrier still hasn't answered.
    const pause = pauses[reading]
    if (pickUpStatus === 'inLine' && pause) {
      showNotifying()
      timer = setTimeout(() => void getKTJPickUpData(reading + 1), pause * 1000)
    } else if ((await fetchData()) && isHere() && !isCancelled()) announce() // another phone may have cancelled the order
  }

  // Goes by the records just loaded, not by the reading that led here. If they still say 'inLine',
  // nothing is announced.
  function announce() {
    const { pickUpStatus } = records.value
    if (pickUpStatus === 'error')
      $alert({
        alertTitle: t('ServiceOrderDetail.NotifyLogisticsFailTitle2'),
        alertText: t('ServiceOrderDetail.NotifyLogisticsFailText2'),
      })
    else if (pickUpStatus === 'finish') void offerNewOrder()
    else if (pickUpStatus === 'complete')
      $alert({
        alertTitle: t('ServiceOrderDetail.NotifyLogisticsSuccess'),
        alertText: t(`ServiceOrderDetail.Notify${carrier()}LogisticsSuccessText`),
      })
  }

  /** Even if the check fails, the request is worth a try. Returns the dialogs that tell what went wrong. */
  async function requestPickUp() {
    const { check, request, checkFailed } = carriers[carrier()]
    // Functions rather than open dialogs: the caller runs them one after another when the request
    // is over, so they neither overlap nor hold it up.
    const alerts: (() => Promise<unknown>)[] = []
    const addAlert = (alertTitle: string, alertText: string) =>
      alerts.push(() => alertAndWait({ alertTitle, alertText }))
    await check().catch(() =>
      addAlert(t('ServiceOrderDetail.LogisticsHealthyCheckAlertTitle'), t(`ServiceOrderDetail.${checkFailed}`)),
    )
    const pickUp = {
      subject: `pick-up ${orderId}`,
      title: service.value.service_title,
      page: linkTo('serviceOrderDetail', { orderId }),
    }
    try {
      await sendOnce(pickUp, () => request({ orderId }))
      if (isHere()) {
        showNotifying() // or a second courier could be ordered while the state can't be read
        $showToast(hostWord(notifying))
      }
    } catch (error) {
      // Passed on to the action, so that neither the dialogs nor the readings follow a request
      // that wasn't sent.
      if (error instanceof NotSent) throw error
      // With a lost answer the carrier may have been asked after all, so this must not be told as
      // a failure.
      if (error instanceof LostWrite)
        alerts.push(() => reloadToCheck(t('ServiceOrderDetail.NotifyLogisticsUnconfirmed')))
      else addAlert(t('ServiceOrderDetail.NotifyLogisticsFailTitle2'), t('ServiceOrderDetail.NotifyLogisticsFailText4'))
    }
    return alerts
  }

  const { run: notifyCarrier } = useAction(async () => {
    for (const alert of await whileWaiting(requestPickUp())) await alert()
    // Read even after a failed request, since the carrier may have received it; an 'inLine' found
    // here starts the readings all the same.
    if (isHere()) await getKTJPickUpData()
  })

  async function openLogisticsNotificationConfirm() {
    const way = page.order.value.OrderSend?.ContactFlag ? 'CourierCalls' : 'PackageComfirm'
    const isConfirmed = await $confirm({
      confirmTitle: t(`ServiceOrderDetail.${way}Title`),
      confirmText: t(`ServiceOrderDetail.${way}Text`),
    })
    if (isConfirmed) await notifyCarrier()
  }

  return { openLogisticsNotificationConfirm, stop }
}
