/*
 * Keeps one community's connector list current for a page and lets a member subscribe to a
 * connector or cancel that. Refreshes go through `reload`, which is triggered by a page reload,
 * the timer, a sign-in and a finished subscription change. The result of `loadPublicConnectors` is
 * not used here: `station` and `connectors` follow the charging store.
 */
import { computed, watch } from 'vue'
import { $firebaseSetCurrentScreen } from '@/base/analytics'
import { listOf } from '@/base/data'
import {
  deleteEvChargingConnectorsSubscription,
  postEvChargingConnectorsSubscription,
  type ChargingConnector,
} from '@/backend/endpoints/charging'
import { loadPublicConnectors, useChargingStore } from '@/backend/live/publicConnectors'
import { useAppStore } from '@/backend/store/appStore'
import { $confirm } from '@/shell/dialogs/dialogs'
import { whileWaiting } from '@/shell/dialogs/whileWaiting'
import { readEvery } from '@/shell/page/readEvery'
import { useAction } from '@/shell/page/useAction'
import { onReloadPages } from '@/shell/page/useLoad'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { usePageNavigation } from '@/shell/page/usePageNavigation'
import { availabilityInterval } from '../availability'
import { showMemberLoginAlert } from '../showMemberLoginAlert'
import { t } from '../texts'

/** One community's public chargers, as the station page has loaded them. */
export function useStationInfo() {
  const store = useAppStore()
  const charging = useChargingStore()
  const navigation = usePageNavigation()
  const station = computed(() => charging.chargingConnectorsData)
  const connectors = computed(() => listOf(station.value.Connectors))

  const { isInFront } = usePageEvents({
    pageBeforeIn: () => $firebaseSetCurrentScreen('社區公共樁查看'),
    pageAfterIn: () => void navigation.backIfOffline(),
  })

  /** A failed reload keeps the list. */
  const reload = () =>
    station.value.CommunityId ? loadPublicConnectors(station.value.CommunityId).catch(() => {}) : undefined

  onReloadPages(reload)
  // The condition is a function, so that it can be evaluated anew: it is false while the page is
  // covered or `onLineType` is 0.
  readEvery(availabilityInterval, () => isInFront.value && Boolean(store.onLineType), reload)

  // The buttons depend on who is signed in.
  watch(
    () => store.loginStatus,
    (isSignedIn) => isSignedIn && void reload(),
  )

  const { run: handleSubscription } = useAction(
    async ({ ConnectorSn, Name }: ChargingConnector, subscribes: boolean) => {
      // The login is checked before the question, so a guest gets the login alert and nothing is
      // sent.
      if (!store.loginStatus) return showMemberLoginAlert()
      const isSure = await $confirm(
        subscribes
          ? {
              confirmTitle: t('ChargingStationInfo.IdleSubscriptionCheckTitle'),
              confirmText: t('ChargingStationInfo.IdleSubscriptionCheck', { connector: Name }),
            }
          : { confirmTitle: t('ChargingStationInfo.IdleCancelSubscriptionTitle') },
      )
      if (!isSure) return
      const send = subscribes ? postEvChargingConnectorsSubscription : deleteEvChargingConnectorsSubscription
      // If this rejects, the reload is skipped. A failed reload, in contrast, is swallowed and
      // does not make the change look failed.
      await whileWaiting(send(ConnectorSn))
      await reload()
    },
  )

  return { station, connectors, handleSubscription }
}
