/*
 * Mirrors connectivity into the store as 1 or 0, and ties a top tip and a reconnection counter to
 * it. Both handlers share the tip, so that the one for coming online can close what the other
 * opened.
 */
import { f7ready } from 'framework7-vue'
import { useAppStore } from '@/backend/store/appStore'
import { isOnline, followNetwork } from '@/device/network'
import { t } from '@/i18n/messages'
import { reconnections } from '@/ui/status/retryOnReconnect'
import { showToptip } from '@/ui/topTip'

let offlineTip: { close(): void } | null = null

/** Keeps the store's network state up to date and shows a top tip while offline. */
export function watchNetwork() {
  followNetwork((online) => (online ? onOnline() : onOffline()))
  // Covers a start without network, whether or not a change is reported later.
  if (!isOnline()) onOffline()
}

function onOnline() {
  useAppStore().onLineType = 1
  offlineTip?.close()
  reconnections.value++
}

function onOffline() {
  useAppStore().onLineType = 0
  f7ready(() => {
    offlineTip = showToptip({
      text: t('General.OfflineToast'),
      icon: 'icon-exclamation-mark-circle',
      closeButton: true,
      closeTimeout: 0,
      cssClass: 'offline hideOnKeyboard',
    })
  })
}
