import { afterEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { disasterForecastForecasts } from '@/backend/endpoints/alerts'
import { useAppStore } from '@/backend/store/appStore'
import { useForecasts } from './useForecasts'

const isInFront = ref(false)
vi.mock('@/shell/page/usePageEvents', () => ({ usePageEvents: () => ({ isInFront }) }))
vi.mock('@/backend/endpoints/alerts')
afterEach(() => vi.useRealTimers())

it('asks for new forecasts once the shown ones have expired', async () => {
  vi.useFakeTimers({ now: new Date(2026, 5, 10, 12) })
  const store = useAppStore()
  vi.spyOn(store, 'loginStatus', 'get').mockReturnValue(true)
  store.comInfo = [{ id: '1', community: '晴川苑', default_community: true }]
  const Data = { communityId: '1', communityName: '晴川苑', expiredTime: '2026-06-10 13:00:00', forecasts: [] }
  const request = vi.mocked(disasterForecastForecasts).mockResolvedValue({ data: { Status: 1, Data } } as never)

  const scope = effectScope()
  await scope.run(useForecasts)?.load()
  isInFront.value = true
  await nextTick()
  await vi.advanceTimersByTimeAsync(59 * 60_000)
  expect(request).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(2 * 60_000)
  expect(request).toHaveBeenCalledTimes(2)
  scope.stop()
})
