/*
 * Drives useForecasts in an effect scope, against a mocked endpoint and a fake clock, and counts
 * the requests it sends. The clock starts at noon and the sample entry expires at 13:00, so
 * advancing the timers decides whether an entry is still valid. Storage, the request mock and the
 * store are set anew before each test, while isInFront is shared by them and keeps its last value.
 * Each test stops its scope at the end, which ends the watchers and the retry.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { disasterForecastForecasts } from '@/backend/endpoints/alerts'
import { responseWith } from '@/backend/fakeBackEnd'
import { useAppStore } from '@/backend/store/appStore'
import { useForecasts } from './useForecasts'

const isInFront = ref(false)
// Vitest hoists this call above the constants, so isInFront may be read only inside the inner
// function, which runs later.
vi.mock('@/shell/page/usePageEvents', () => ({ usePageEvents: () => ({ isInFront }) }))
vi.mock('@/backend/endpoints/alerts')
afterEach(() => vi.useRealTimers())

const request = vi.mocked(disasterForecastForecasts)
const entry = (...forecasts: object[]) => ({
  communityId: '1',
  communityName: '晴川苑',
  expiredTime: '2026-06-10 13:00:00',
  forecasts,
})
const answer = (Data: object) => responseWith(Data) as never

beforeEach(() => {
  // Months count from 0, so 5 is June and matches the expiry date in the entry.
  vi.useFakeTimers({ now: new Date(2026, 5, 10, 12) })
  localStorage.clear()
  request.mockReset()
  const store = useAppStore()
  // Without a login, read returns what is stored and sends nothing.
  vi.spyOn(store, 'loginStatus', 'get').mockReturnValue(true)
  store.comInfo = [{ id: '1', community: '晴川苑', default_community: true }]
})

it('asks for new forecasts once the shown ones have expired', async () => {
  request.mockResolvedValue(answer(entry()))
  const scope = effectScope()
  await scope.run(useForecasts)?.load()
  isInFront.value = true
  await nextTick()
  // At 12:59 the entry is still valid; two minutes later, at 13:01, it has expired, is no longer
  // found in storage, and is asked for once more.
  await vi.advanceTimersByTimeAsync(59 * 60_000)
  expect(request).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(2 * 60_000)
  expect(request).toHaveBeenCalledTimes(2)
  scope.stop()
})

it('shows the stored forecasts until the host has answered, and one that is dismissed meanwhile stays hidden', async () => {
  const [heat, typhoon] = [
    { type: 'heat', cardTitle: '高溫提醒' },
    { type: 'typhoon', cardTitle: '颱風警報' },
  ]
  localStorage.setItem('disasterAlert', JSON.stringify([entry({ ...heat, hide: false })]))
  let respond: (answer: never) => void = () => {}
  // The answer is held back, so that the test can dismiss a forecast while the request is under
  // way.
  request.mockReturnValue(new Promise((resolve) => (respond = resolve)))
  const scope = effectScope()
  const forecasts = scope.run(useForecasts)
  const shown = () => forecasts?.entry.value?.forecasts.filter(({ hide }) => !hide).map(({ type }) => type)
  const load = forecasts?.load()
  await vi.waitFor(() => expect(request).toHaveBeenCalledOnce())
  expect(shown()).toEqual(['heat'])
  // This stores heat as hidden; read looks at the storage again after the answer, so the fresh
  // heat entry inherits the mark.
  forecasts?.hide('heat')
  respond(answer(entry(heat, typhoon)))
  await load
  expect(shown()).toEqual(['typhoon'])
  scope.stop()
})

it('asks again after a failure, ever more seldom, and twice after a push', async () => {
  request.mockRejectedValue(new Error('503'))
  const scope = effectScope()
  const forecasts = scope.run(useForecasts)
  await forecasts?.load()
  // Each row advances the clock and gives the requests so far: the first retry falls between 9 and
  // 11 seconds, the second between 39 and 41.
  for (const [seconds, requests] of [
    [9, 1],
    [2, 2],
    [28, 2],
    [2, 3],
  ] as const) {
    await vi.advanceTimersByTimeAsync(seconds * 1000)
    expect(request).toHaveBeenCalledTimes(requests)
  }
  const typhoon = { type: 'typhoon', cardTitle: '颱風警報' }
  // The first request after the push finds nothing yet, and the one 10 seconds later finds the
  // typhoon.
  request.mockResolvedValueOnce(answer(entry())).mockResolvedValue(answer(entry(typhoon)))
  forecasts?.loadPushed()
  await vi.advanceTimersByTimeAsync(11_000)
  expect(forecasts?.entry.value?.forecasts).toEqual([{ ...typhoon, hide: false }])
  // This stays before 13:00, so neither a leftover retry nor the expiry may add to the 3 + 2
  // requests.
  await vi.advanceTimersByTimeAsync(40 * 60_000)
  expect(request).toHaveBeenCalledTimes(5)
  scope.stop()
})
