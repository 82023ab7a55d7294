import { onScopeDispose, watch } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import { onResume } from '@/device/lifeCycle'
import { onPushAbout } from '@/navigation/push/pushedChanges'

/**
 * Calls the handler when orders may have changed outside the page: with an order's id after a push about it, and
 * without one when the app returns from the background, where no push arrives, and when the storefront closes, where the
 * member can pay, cancel and read all orders.
 */
export function onOrderChanged(handler: (orderId?: string) => unknown) {
  const store = useAppStore()
  onPushAbout(['serviceOrderDetail'], ({ orderId }) => handler(orderId))
  onScopeDispose(onResume(() => void handler()))
  watch(
    () => store.browserInFront,
    (browser) => browser || void handler(),
  )
}
