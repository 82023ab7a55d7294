/*
 * Drives onOrderChanged through a push, the browser flag in the store and a resume handler that
 * the mock captures, and counts the calls.
 */
import { expect, it, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import { useAppStore } from '@/backend/store/appStore'
import type { BrowserInstance } from '@/device/inAppBrowser/inAppBrowser'
import { announcePush } from '@/navigation/push/pushedChanges'
import { onOrderChanged } from './onOrderChanged'

const resume = vi.hoisted(() => ({ run: () => {} }))
// The latest handler is kept so that the test can play the app's return; unsubscribing puts the
// empty function back.
vi.mock('@/device/lifeCycle', () => ({
  onResume(handler: () => void) {
    resume.run = handler
    return () => (resume.run = () => {})
  },
}))

it('tells of a push about an order, and once that the storefront has closed or the app has returned', async () => {
  const store = useAppStore()
  const handler = vi.fn<(orderId?: string) => void>()
  const push = { foreground: true, FeatureName: 'serviceOrderDetail', Details: { orderId: 46001 } }
  const scope = effectScope()
  scope.run(() => onOrderChanged(handler))

  announcePush({ additionalData: push })
  expect(handler.mock.calls).toEqual([['46001']])

  const browser = {} as BrowserInstance
  // Showing the browser adds no call, the first false adds one, and the repeated false changes
  // nothing.
  for (const isShown of [true, false, false]) {
    store.setBrowserShown(browser, isShown)
    await nextTick()
  }
  expect(handler.mock.calls).toEqual([['46001'], []])
  resume.run()
  expect(handler).toHaveBeenCalledTimes(3)
  // Stopping the scope must also release the resume handler, so the count stays at 3.
  scope.stop()
  resume.run()
  expect(handler).toHaveBeenCalledTimes(3)
})
