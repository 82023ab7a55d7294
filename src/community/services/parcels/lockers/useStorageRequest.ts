/*
 * Requests a place in a locker for one parcel, withdraws that request, or starts the pick-up once
 * the parcel is stored. The last entry of the history is the current status, and the same read
 * settles whether a write has taken effect. `apply` fetches the contract before `confirmRequest`
 * checks it, and only a confirmed question leads to `create`; `cancel` leads to `withdraw` in the
 * same way. The pick-up is left to `useLockerPickUp`.
 */
import { computed } from 'vue'
import { listOf } from '@/base/data'
import { formatSerial } from '@/base/formats'
import {
  smartLockerCancelApplyStorage,
  smartLockerCreateApplyStorage,
  smartLockerGetApplyStorageRecord,
} from '@/backend/endpoints/smartLockers'
import { askHost, dataOf, rethrow } from '@/backend/http'
import { unlessDone } from '@/backend/writeOnce'
import { $alert, $confirm, $showToast } from '@/shell/dialogs/dialogs'
import { useAction } from '@/shell/page/useAction'
import { useLoad } from '@/shell/page/useLoad'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { t } from '../texts'
import { getSmartLockerFunctionMap } from './functionMap'
import { lockerParcelOf, type ParcelHandOver } from './parcelHandOver'
import { useSmartLockerStore } from './smartLocker'
import { historyOf } from './storageStatus'
import { readIsCollected } from './storedParcels'
import { useLockerPickUp } from './useLockerPickUp'

export function useStorageRequest(parcel: ParcelHandOver) {
  const { postal, comId } = parcel
  const page = usePageNavigation()
  const lockers = useSmartLockerStore()
  // Without `confirmScan`, a code from the camera is sent at once: this page is about a single
  // parcel.
  const locker = useLockerPickUp({ confirmScan: false })

  async function getSmartLockerRecord() {
    // Both are needed to show the page, so the failure of either fails the load.
    const [answer, features] = await Promise.all([
      smartLockerGetApplyStorageRecord({ CommunityId: comId, PostalDetailId: postal.PdId }).then(dataOf),
      getSmartLockerFunctionMap(comId),
    ])
    // Only an empty list means "not requested"; without one the status is unknown.
    if (!answer.ApplyStorageRecordList) throw new Error('The response has no history')
    const postalHistory = historyOf(listOf(answer.ApplyStorageRecordList), postal.OriginCreateDate)
    return { postalHistory, totalPendingPostals: answer.TotalApplyStorage, features }
  }

  const { data: request, waiting, failure, load, readNow } = useLoad(getSmartLockerRecord, null)
  // Undefined while nothing is loaded, and also for an empty history.
  const statusInfo = computed(() => request.value?.postalHistory.at(-1))

  /** Whether the parcel waits for a locker, as the host says now. Undefined once it can't be requested any more. */
  async function readIsRequested() {
    // The status names the step that is possible next, so `cancel` means that a request is
    // waiting. Another action gives false.
    const action = (await readNow())?.postalHistory.at(-1)?.action
    return action && action === 'cancel'
  }

  const withSpinner = { spinner: true }

  const { run: create } = useAction(async () => {
    const sent = smartLockerCreateApplyStorage(lockerParcelOf(parcel))
    // Compared with true, because undefined doesn't show that the request has arrived.
    const requested = unlessDone(sent, async () => (await readIsRequested()) === true)
    return askHost(requested, {
      yes: () => () => {
        $showToast(t('SmartLockerSchedule.ApplySuccessToast', { number: formatSerial(postal.SerialNum) }))
        page.back()
      },
      async no(refusal) {
        // The host may refuse because somebody has collected the parcel meanwhile. Then the page
        // is left with that message; otherwise the refusal goes on as the error.
        if (!(await readIsCollected(parcel))) throw refusal
        return () => page.toastAndBack(t('SmartLockerBarcode.Collected'))
      },
      unknown: rethrow,
    })
  }, withSpinner)

  async function confirmRequest() {
    // Relies on the contract that `apply` has just put into the store, so call this through
    // `apply`.
    if (!lockers.smartLockerContractIsValid)
      return $alert({
        alertTitle: t('Postal.SmartLockerContractExpiredTitle'),
        alertText: t('Postal.SmartLockerContractExpiredBody'),
      })
    // A private parcel can't be requested at all, so `page.back` goes along with this alert, while
    // an expired contract leaves the page open.
    if (postal.Privacy)
      return $alert(
        {
          alertTitle: t('Postal.PrivateCantUseSmartLockerTitle'),
          alertText: t('Postal.PrivateCantUseSmartLockerBody'),
          confirmButton: t('General.Confirm'),
        },
        page.back,
      )
    const question = {
      confirmTitle: t('SmartLockerSchedule.ApplyConfirmTitle'),
      confirmText: t('SmartLockerSchedule.ApplyConfirmBody'),
      confirmButton: t('SmartLockerSchedule.ApplyConfirm'),
      cancelButton: t('SmartLockerSchedule.ApplyCancel'),
    }
    if (await $confirm(question)) await create()
  }

  /** Checks the contract at the tap, so that neither a missing response nor another community's decides. */
  const { run: apply } = useAction(
    async () => {
      await lockers.fetchSmartLockerContractInfo(comId)
      // Handed back instead of awaited, so the dialogs are not part of this action's own work.
      return confirmRequest
    },
    { spinner: true },
  )

  const { run: withdraw } = useAction(async () => {
    const sent = smartLockerCancelApplyStorage(lockerParcelOf(parcel))
    // Compared with false, because undefined, as after a read without a result, doesn't prove the
    // withdrawal.
    await unlessDone(sent, async () => (await readIsRequested()) === false)
    return page.back
  }, withSpinner)

  async function cancel() {
    const question = {
      confirmTitle: t('SmartLockerSchedule.CancelApplyConfirmTitle'),
      confirmText: t('SmartLockerSchedule.CancelApplyConfirmBody'),
      confirmButton: t('SmartLockerSchedule.CancelApplyConfirm'),
      cancelButton: t('SmartLockerSchedule.CancelApplyCancel'),
    }
    if (await $confirm(question)) await withdraw()
  }

  const { run: toBarcode } = useAction(() => {
    // Before the load has succeeded the map is empty, and `pickUp` ends in its error alert.
    const features = request.value?.features ?? {}
    // The fixed code is the last resort here, and a parcel that was stored after the list was loaded has none.
    const hasOtherWay = features.ScanLockerQrToOpen || features.GenerateQrWithExpiry
    // With both a fixed code and scanning on offer, this gives false and `pickUp` opens the
    // scanner, whereas the parcel list would show the fixed code for the same map.
    const GenerateQrPermanent = features.GenerateQrPermanent && !hasOtherWay && Boolean(postal.SmartLocker)
    return locker.pickUp(parcel, { ...features, GenerateQrPermanent })
  })

  return { request, waiting, failure, load, statusInfo, locker, apply, cancel, toBarcode }
}
