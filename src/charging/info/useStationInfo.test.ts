/*
 * Checks with faked timers that the polled list replaces the stored one and that polling pauses
 * with `isInFront`. The page helpers are mocked, so the test itself decides when the page is in
 * front.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { evChargingConnectors } from '@/backend/endpoints/charging'
import { responseWith } from '@/backend/fakeBackEnd'
import { useChargingStore } from '@/backend/live/publicConnectors'
import { useAppStore } from '@/backend/store/appStore'
import { usePageEvents } from '@/shell/page/usePageEvents'
import { useStationInfo } from './useStationInfo'

vi.mock('@/backend/endpoints/charging')
vi.mock('@/shell/page/usePageEvents')
vi.mock('@/shell/page/usePageNavigation')

afterEach(() => void vi.useRealTimers())

it('shows that a charger has become free, and asks only while the page is in front', async () => {
  vi.useFakeTimers()
  useAppStore().onLineType = 1
  const isInFront = ref(true)
  vi.mocked(usePageEvents).mockReturnValue({ isInFront } as never)
  const connectorsWith = (IsAvailable: boolean) => [{ ConnectorSn: 'A1', IsAvailable }]
  const read = vi.mocked(evChargingConnectors)
  const Data = { c: { Connectors: connectorsWith(true) } }
  read.mockResolvedValue(responseWith(Data) as never)
  // The store starts with the charger taken, so a free one in the result can only come from the
  // read.
  useChargingStore().chargingConnectorsData = { CommunityId: 'c', Connectors: connectorsWith(false) } as never

  // The scope owns the composable's watchers without a mounted component, until `stop` ends it.
  const scope = effectScope()
  const info = scope.run(() => useStationInfo())
  await vi.advanceTimersByTimeAsync(15_000)
  expect(info?.connectors.value).toEqual(connectorsWith(true))
  isInFront.value = false
  await nextTick()
  // Four intervals pass without a read, so the single call is the one from the first 15 seconds.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(read).toHaveBeenCalledOnce()
  scope.stop()
})
