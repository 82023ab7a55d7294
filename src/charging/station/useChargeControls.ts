/*
 * Turns the buttons of the station page into writes to the charging back end, and keeps the shared
 * charge state in step with their outcome. Start and stop take the same path: send the order,
 * apply the accepted event, then read the status afresh. If either fails, the charge is read again
 * first, and the error goes on only when that reading does not show the wanted result. Asking the
 * connector stops before a start and resumes only if the start fails. Schedules are edited on
 * another page, so only cancelling one is done here.
 */
import { $firebaseLogEvent } from '@/base/analytics'
import { evChargingOrdersStop, patchEvChargingSchedules, postEvChargingOrders } from '@/backend/endpoints/charging'
import { isRefusal, LostWrite } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { $confirm } from '@/shell/dialogs/dialogs'
import { reloadToCheck } from '@/shell/dialogs/lostResponse'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { useAction } from '@/shell/page/useAction'
import type { usePageNavigation } from '@/shell/page/usePageNavigation'
import { showMemberLoginAlert } from '../showMemberLoginAlert'
import { t } from '../texts'
import { contractModeOf, type useCharge } from './useCharge'
import type { useConnecting } from './useConnecting'
import type { useStationLists } from './useStationLists'

interface Station {
  charge: ReturnType<typeof useCharge>
  connecting: ReturnType<typeof useConnecting>
  lists: ReturnType<typeof useStationLists>
  navigation: ReturnType<typeof usePageNavigation>
}

/** Starts and stops a charge, and changes its schedule. */
export function useChargeControls({ charge, connecting, lists, navigation }: Station) {
  const store = useAppStore()
  const { connection, order, schedule } = charge

  async function start() {
    const chosen = connection.value
    if (!chosen) return
    const contractMode = await contractModeOf(chosen)
    // Comes before the request, so that a start whose answer never arrives is still remembered and
    // can be looked for later.
    charge.expectStart(chosen.connectorSn)
    try {
      // The server starts no second charge for a member, so this may be sent again.
      const { Data } = await postEvChargingOrders(chosen.connectorSn, chosen.tabletId, contractMode)
      charge.start.value = { sentAt: Date.now(), ConnectorSn: chosen.connectorSn, OrderId: Data?.OrderId }
      charge.apply({ type: 'startAccepted' })
    } catch (error) {
      // After a LostWrite the order may exist, so the expectation stays. Any other error is taken
      // to mean that there is nothing to wait for.
      if (!(error instanceof LostWrite)) charge.start.value = undefined
      await charge.readAgain()
      if (charge.status.value === 'charging') return // although the answer got lost
      throw error
    }
    // Stands outside the try block, so that a failed reading does not pass for a failed start and
    // clear charge.start.
    await charge.fetchChargingStatus()
  }

  const { run: handleClickStartCharge } = useAction(
    async () => {
      if (!store.loginStatus) return showMemberLoginAlert()
      // An answer of the connector that is still on its way is now dropped, so it cannot change
      // the state while the order is being sent.
      connecting.stopReadyLoop()
      void $firebaseLogEvent('準備充電', '開始充電')
      try {
        await whileWaiting(start())
      } catch (error) {
        // Asking resumes after any failure, but only a refusal waits for the answer. If the
        // connector refuses too, the member has been told the reason and this error is swallowed;
        // if it answers normally, the error is thrown.
        const answer = connecting.resumeReadyLoop()
        const hasSaidWhy = isRefusal(error) && (await whileWaiting(answer))
        if (!hasSaidWhy) throw error
      }
    },
    { errors: { unknown: () => reloadToCheck(t('ChargingStation.StartUnconfirmed')) } },
  )

  async function stop() {
    const id = order.value?.OrderId
    if (id === undefined) return
    try {
      await evChargingOrdersStop(id)
      charge.apply({ type: 'stopAccepted' })
    } catch (error) {
      await charge.readAgain()
      if (charge.status.value !== 'charging') return // it has stopped although the answer got lost
      throw error
    }
    await charge.fetchChargingStatus()
  }

  const { run: handleClickStopCharge } = useAction(
    async () => {
      if (!store.loginStatus) return showMemberLoginAlert()
      void $firebaseLogEvent('充電中', '手動按下停止充電')
      const isSure = await $confirm({
        confirmTitle: t('ChargingStation.ConfirmStopChargingTitle'),
        confirmText: t('ChargingStation.ConfirmStopChargingText'),
      })
      if (isSure) await whileWaiting(stop())
    },
    { errors: { unknown: () => reloadToCheck(t('ChargingStation.StopUnconfirmed')) } },
  )

  const { run: openSchedule } = useAction(async (type: 'Add' | 'Setting' | 'Edit') => {
    const chosen = connection.value
    if (!chosen) return
    const { connectorSn, tabletId, chargerType = 2 } = chosen
    const contractMode = await whileWaiting(contractModeOf(chosen))
    navigation.open('chargingSettingSchedule', { type, chargerType, tabletId, contractMode, connectorSn })
  })

  const { run: handleCancelSchedule } = useAction(async () => {
    // Held from the start, because readAgain may replace schedule.value and the comparison below
    // needs the one the member agreed to cancel.
    const cancelled = schedule.value
    if (!cancelled || !(await $confirm({ confirmTitle: t('ChargingStation.ConfirmCancelSchedule') }))) return
    const Changes = { StopTime: null, IsCanceled: true } as const
    try {
      await whileWaiting(patchEvChargingSchedules(cancelled.ScheduleId, { Changes }))
      schedule.value = undefined
      charge.apply({ type: 'scheduleCancelled' })
    } catch (error) {
      // Whether the cancellation arrived is unknown here, so the error goes on without another
      // reading.
      if (error instanceof LostWrite) throw error
      await charge.readAgain()
      if (schedule.value?.ScheduleId === cancelled.ScheduleId) throw error // else it was cancelled on another phone
    }
    await lists.privateConnectors.load()
  })

  return {
    handleClickStartCharge,
    handleClickStopCharge,
    goSettingSchedule: () => openSchedule('Add'),
    goSettingScheduleStopTime: () => openSchedule('Setting'),
    handleEditSchedule: () => openSchedule('Edit'),
    handleCancelSchedule,
  }
}
