import { watch } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import { onPushAbout } from '@/navigation/push/pushedChanges'
import { onReturn } from '@/shell/page/onReturn'

/**
 * Calls the handler when orders may have changed outside the page: with an order's id after a push about it, and
 * without one when the app or the network returns, as no push arrives until then, and when the storefront closes, where the
 * member can pay, cancel and read all orders.
 */
export function onOrderChanged(handler: (orderId?: string) => unknown) {
  const store = useAppStore()
  onPushAbout(['serviceOrderDetail'], ({ orderId }) => handler(orderId))
  onReturn(() => handler())
  watch(
    () => store.browserInFront,
    (browser) => browser || void handler(),
  )
}
