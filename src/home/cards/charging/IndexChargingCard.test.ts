/*
 * Mounts the charging card against mocked endpoints and steps through its polls by moving a fake
 * clock 60 seconds at a time. The outcome is read from the card's text and from the store's
 * chargingCard flag, which the card clears when there is nothing more to show. The store and
 * isInFront are shared by the tests, so both are set again before each one, and every card is
 * unmounted afterwards to stop its interval.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { ref } from 'vue'
import { useChargeStart } from '@/backend/cache/runningCharge'
import { evChargingActiveObjects, getEvChargingOrdersById } from '@/backend/endpoints/charging'
import { refusalWith, responseWith } from '@/backend/fakeBackEnd'
import { useAppStore } from '@/backend/store/appStore'
import IndexChargingCard from './IndexChargingCard.vue'

const isInFront = ref(true)
vi.mock('@/shell/page/usePageEvents', () => ({ usePageEvents: () => ({ isInFront }) }))
vi.mock('@/backend/endpoints/charging')
enableAutoUnmount(afterEach)

const store = useAppStore()
const request = vi.mocked(evChargingActiveObjects)
/**
 * The fees come as strings; 1200 and 30 must add up to the 1,230 that the card shows.
 */
const order = (OrderStatus: number) => responseWith({ Order: { OrderStatus, ElectricityFee: '1200', IdleFee: '30' } })

beforeEach(() => {
  // Only the date and the intervals are faked, so the scheduling that flushPromises waits on stays
  // real.
  vi.useFakeTimers({ toFake: ['Date', 'setInterval', 'clearInterval'] })
  useChargeStart().start = undefined
  request.mockReset()
  isInFront.value = true
  store.setChargingCard(true)
})
afterEach(() => vi.useRealTimers())

it('claims no state before the first answer, and polls only while the page is in front', async () => {
  request.mockResolvedValue(order(3) as never)
  const card = mount(IndexChargingCard)
  expect(card.text()).not.toMatch(/充電|0/)
  await flushPromises()
  expect(card.text()).toMatch(/充電中.*1,230/)
  expect(localStorage.getItem('chargeCard')).toBe('true') // for the next start

  // Two minutes in the background add no request. Coming back sends the second at once, and the
  // next interval the third.
  isInFront.value = false
  await flushPromises()
  vi.advanceTimersByTime(120_000)
  expect(request).toHaveBeenCalledTimes(1)
  isInFront.value = true
  await flushPromises()
  vi.advanceTimersByTime(60_000)
  expect(request).toHaveBeenCalledTimes(3)
})

// Each list holds the answers to successive polls, and the card must go with the last one. In the
// final row an order arrives between the failures: it does not reset the count, so the refusals at
// polls 1, 2 and 4 make three.
it.each([
  ['a finished order', [order(5), order(6)]],
  ['no order', [responseWith({})]],
  ['no access', [refusalWith(403003)]],
  ['the third failure', [refusalWith(), refusalWith(), order(4), refusalWith()]],
])('is removed after %s', async (_, answers) => {
  for (const answer of answers)
    if (answer instanceof Error) request.mockRejectedValueOnce(answer)
    else request.mockResolvedValueOnce(answer as never)
  mount(IndexChargingCard)
  for (let polls = 1; polls <= answers.length; polls++) {
    await flushPromises()
    expect(store.chargingCard).toBe(polls < answers.length)
    // The next poll is due only while the card is still there.
    if (store.chargingCard) vi.advanceTimersByTime(60_000)
  }
})

it('stays during an outage', async () => {
  // A failed fetch is no refusal by the host, so it is not counted. One request on mounting and
  // one for each of five intervals make 6.
  request.mockRejectedValue(new TypeError('Failed to fetch'))
  mount(IndexChargingCard)
  for (let polls = 0; polls < 5; polls++) {
    await flushPromises()
    vi.advanceTimersByTime(60_000)
  }
  expect([request.mock.calls.length, store.chargingCard]).toEqual([6, true])
})

it('tells what is known of a charge that the server does not list', async () => {
  // A recorded start makes the card look the order up by its id when the list of active charges is
  // empty.
  useChargeStart().start = { OrderId: 7, ConnectorSn: 'A1', sentAt: Date.now() }
  request.mockResolvedValue(responseWith({}))
  const card = mount(IndexChargingCard)
  // The dash stands for an unknown total. It may appear only while charging, so the other patterns
  // rule it out.
  for (const [Status, text] of [
    [1, /尚未確認充電是否開始(?!.*–)/],
    [3, /充電中.*–/],
    [6, /充電已結束(?!.*–)/],
    [7, /充電沒有開始(?!.*–)/],
  ] as const) {
    vi.mocked(getEvChargingOrdersById).mockResolvedValue(responseWith({ Status }) as never)
    vi.advanceTimersByTime(60_000)
    await flushPromises()
    expect(card.text()).toMatch(text)
  }
})
