/*
 * Tests both ways to pay against fakes. For the card, a fake browser records the opened addresses
 * and keeps the handlers, so that a test plays the web pages by raising events, while
 * `deviceConfirm` gives the user's answer. For Google Pay, the card sheet and the back end's
 * answer are faked. The main concern is to tell a payment that failed or never began from one that
 * may have gone through.
 */
import { flushPromises } from '@vue/test-utils'
import { assert, beforeEach, expect, it, vi } from 'vitest'
import { EnvConfig } from '@/base/env'
import type { ChargingOrderDetail } from '@/backend/endpoints/charging'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { memberRecord, storeMembership } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import { deviceConfirm } from '@/device/dialogs/dialogs'
import type { BrowserInstance } from '@/device/inAppBrowser/inAppBrowser'
import { askForCard } from '@/device/vendors/cardSheet'
import { setWebPageOpener } from '@/shell/webPages'
import { payByCard, payByGooglePay } from './payCharge'

vi.mock('@/device/dialogs/dialogs')
vi.mock('@/device/dialogs/spinner')
vi.mock('@/device/vendors/cardSheet')

const site = EnvConfig.ECommerceURI
const order = { OrderId: 7, Bill: { TotalFee: 195 } } as ChargingOrderDetail
const payment = { order, isWanted: () => true, begin: vi.fn() }

let opened: string[]
let handlers: Map<string, (event: { url: string }) => void>
/**
 * Goes to the handlers of the browser opened last, since each opening replaces the map; an event
 * nobody listens to is ignored.
 */
const raise = (name: string, url = '') => handlers.get(name)?.({ url })

beforeEach(() => {
  vi.clearAllMocks()
  opened = []
  setWebPageOpener((address) => {
    opened.push(address)
    handlers = new Map()
    const browser = {
      // Closing raises `exit`, so code waiting for the window to go can finish.
      close: () => raise('exit'),
      addEventListener(name: string, handler: (event: { url: string }) => void) {
        handlers.set(name, handler)
        return browser
      },
    }
    return Promise.resolve(browser as unknown as BrowserInstance)
  })
})

// Only the path after the "#" on the cashier's own site decides. A bank's page with the same path,
// or with the site's address in its query, leaves the payment open.
it.each([
  [`${site}paymentSuccess`, 'paid'],
  [`${site}paymentSuccess?id=1`, 'paid'],
  [`${site}paymentFail`, 'failed'],
  [`${site}orderSet/7`, 'failed'],
  [`${site}checkOrderFail`, 'failed'],
  [`${site}payment/EvChargingCashier/EvChargingPayCheckOut/195/7`, undefined],
  ['https://bank.example/#/paymentSuccess', undefined],
  ['https://bank.example/#/paymentFail', undefined],
  [`https://bank.example/?next=${site}paymentSuccess`, undefined],
])('reads the outcome from %s as %s', async (address, expected) => {
  const outcome = payByCard(payment)
  await flushPromises()
  expect(opened).toEqual([`${site}payment/EvChargingCashier/EvChargingPayCheckOut/195/7`])
  raise('loadstop', address)
  // While the outcome is still pending, the flushed promise wins the race with undefined.
  expect(await Promise.race([outcome, flushPromises().then(() => undefined)])).toBe(expected)
})

it('opens the cashier again for a user who stays after an interruption', async () => {
  // Answer 2 keeps the user paying: `openCashier` yields `stays`, and `payByCard` starts over with
  // the same address.
  vi.mocked(deviceConfirm).mockResolvedValueOnce(2)
  const outcome = payByCard(payment)
  await flushPromises()
  const [cashier] = opened
  assert(cashier)
  raise('loadstop', cashier)
  raise('exit')
  await flushPromises()
  expect(opened).toEqual([cashier, cashier])
  expect(payment.begin).not.toHaveBeenCalled()
  // The first page outside the cashier's own is the point from which the card may be charged, so
  // `begin` is expected here and not before.
  raise('loadstart', 'https://bank.example/')
  expect(payment.begin).toHaveBeenCalled()
  raise('exit')
  expect(await outcome).toBe('leftAtBank')
})

it('takes the word of a user who leaves the cashier without having paid', async () => {
  const outcome = payByCard(payment)
  await flushPromises()
  raise('loadstop', opened[0])
  vi.mocked(deviceConfirm).mockResolvedValueOnce(1)
  raise('closePressed', opened[0])
  expect(await outcome).toBe('cancelled')
  expect(payment.begin).not.toHaveBeenCalled()
})

it("keeps a payment in doubt that is left on a bank's page, which may have sent the code without loading", async () => {
  const outcome = payByCard(payment)
  await flushPromises()
  for (const event of ['loadstart', 'loadstop']) raise(event, 'https://bank.example/')
  // The same answer that cancels on the cashier's page now gives `leftAtBank`, because a bank's
  // page has been open.
  vi.mocked(deviceConfirm).mockResolvedValueOnce(1)
  raise('closePressed', 'https://bank.example/')
  expect(await outcome).toBe('leftAtBank')
})

it('counts a refusal with HTTP 200 as a failed payment, and a failure of the host as an unknown one', async () => {
  const at = (minutes: number) => new Date(Date.now() + minutes * 60_000).toISOString()
  const dates = { CreateDate: at(0), AccessTokenExpireDate: at(60), RefreshTokenExpireDate: at(90) }
  storeMembership(memberRecord({ AccessToken: 'a', RefreshToken: 'r', ...dates }, { loginType: 3, version: '1' }))
  useAppStore().setLoginStatus()
  vi.mocked(askForCard).mockResolvedValue({ outcome: 'token', prime: 'card' })
  // A refusal returns without the booking delay, so this part runs on real timers.
  const { to } = fakeBackEnd({ '/Bill/Pay': () => refused(400000, 200) })
  expect(await payByGooglePay(payment)).toBe('failed')
  expect(to('/Bill/Pay')).toHaveLength(1)

  vi.useFakeTimers()
  for (const [answer, expected] of [
    [success(null), 'paid'],
    [refused(500000, 500), 'unknown'],
  ] as const) {
    fakeBackEnd({ '/Bill/Pay': () => answer })
    const outcome = payByGooglePay(payment)
    // Paid and unknown outcomes wait 5,000 ms for the booking; 5,100 gets past that.
    await vi.advanceTimersByTimeAsync(5100)
    expect(await outcome).toBe(expected)
  }
  vi.useRealTimers()
})
