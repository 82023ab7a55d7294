/*
 * Checks that the stars follow a rating left in the store by another page, and stay when the store
 * forgets it. The order has no earlier rating, so the 3 chosen stars are what is handed over.
 */
import { nextTick } from 'vue'
import { expect, it, vi } from 'vitest'
import { useServiceStore } from '../../../serviceStore'
import { useQuickRating } from './useQuickRating'

vi.mock('@/shell/page/usePageNavigation', () => ({ usePageNavigation: () => ({ open: vi.fn() }) }))
vi.mock('@/shell/page/useAction', () => ({ useAction: vi.fn(() => ({})) }))
vi.mock('../useOrderDetail', () => ({
  useOrder: () => ({ orderId: '7', records: { value: { orderScore: null } }, order: { value: {} } }),
}))

it('follows the stars that are changed on the page of the full rating', async () => {
  const { score, scoreService, goServiceRating } = useQuickRating()
  scoreService(3)
  goServiceRating()
  useServiceStore().tempRating = { orderId: '7', score: 5 }
  // The watcher runs only after the current tick, so the score is still the old one before this.
  await nextTick()
  expect(score.value).toBe(5)
  useServiceStore().tempRating = null // the order list forgets it
  await nextTick()
  expect(score.value).toBe(5)
})
