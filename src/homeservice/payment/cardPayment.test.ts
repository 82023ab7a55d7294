/*
 * Runs `payByCard` and `savedCardAddress` against a faked back end and fake cashier windows. The
 * opener set in `beforeEach` adds a window to `windows` for each page that is opened. A test waits
 * for it with `windowNumber`, then raises the browser events that `openCashier` listens to and
 * checks the outcome. The device's dialogs are mocked, so a test gives the user's answers through
 * `deviceConfirm`. `sentAbout` shows whether the order is still remembered as possibly paid.
 */
import { flushPromises } from '@vue/test-utils'
import { assert, beforeEach, expect, it, vi } from 'vitest'
import { updateDeviceRecord } from '@/base/deviceRecord'
import { EnvConfig } from '@/base/env'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { sentAbout } from '@/backend/cache/sent'
import { deviceConfirm } from '@/device/dialogs/dialogs'
import { showToast } from '@/device/dialogs/toast'
import type { BrowserInstance } from '@/device/inAppBrowser/inAppBrowser'
import { setWebPageOpener } from '@/shell/webPages'
import { cashierAddress, payByCard, savedCardAddress } from './cardPayment'
import { orderSubject } from './payment'

vi.mock('@/device/dialogs/dialogs')
vi.mock('@/device/dialogs/spinner')
vi.mock('@/device/dialogs/toast')

const shop = EnvConfig.ECommerceWebURI
/**
 * Must match what `paymentPage` builds from `request` below: id, hash and serial number, joined by
 * hyphens.
 */
const cashier = `${shop}payment/7-hash-S7`
/**
 * The title contains `&status=0` on purpose. Unless `cashierAddress` escapes it, the cashier's
 * first page would already read as paid.
 */
const payment = {
  request: { OrderId: 7, HashCode: 'hash', OrderSn: 'S7' },
  service: { service_id: 101, service_title: '清潔&status=0' },
  amount: 1680,
  paymentName: '信用卡',
  isWanted: () => true,
}

/**
 * A window that keeps one handler per event name. `close` raises `exit` at once, because
 * `openCashier` resolves only on that event. An event without a handler is dropped silently.
 */
function aWindow() {
  const handlers = new Map<string, (event: { url: string }) => void>()
  const raise = (name: string, url = '') => handlers.get(name)?.({ url })
  const browser = {
    raise,
    load: vi.fn(),
    close: vi.fn(() => raise('exit')),
    addEventListener(name: string, handler: (event: { url: string }) => void) {
      handlers.set(name, handler)
      return browser
    },
  }
  return browser
}

let windows: ReturnType<typeof aWindow>[]

beforeEach(() => {
  vi.clearAllMocks()
  localStorage.clear()
  updateDeviceRecord({ code: 'device-code', time: new Date(Date.now() + 600_000).toISOString() })
  // The plus sign must be escaped in an address, as a bare one in a query is read as a space.
  fakeBackEnd({ DovrinGetECToken: () => success({ OneTimeCode: 'one+time' }) })
  windows = []
  setWebPageOpener(() => {
    windows.push(aWindow())
    return Promise.resolve(windows.at(-1) as unknown as BrowserInstance)
  })
})

/**
 * Counts from 1 and expects exactly that many windows. The flush lets `openCashier` attach its
 * handlers after the opener has resolved; events raised earlier would be lost.
 */
async function windowNumber(count: number) {
  await vi.waitFor(() => expect(windows).toHaveLength(count))
  await flushPromises()
  const browser = windows[count - 1]
  assert(browser)
  return browser
}

const pay = () => payByCard(payment, { address: () => cashierAddress(payment) })

// Only a parameter named exactly `status` on the storefront's own site counts. It is compared as
// text, so `05` and an empty value are failures, not 0. A bank's page decides nothing, even with a
// storefront address in its query.
it.each([
  [`${cashier}?status=0`, 'paid'],
  [`${cashier}?a=b&status=0&c=d`, 'paid'],
  [`${cashier}?status=1`, 'failed'],
  [`${cashier}?status=05`, 'failed'],
  [`${cashier}?status=`, 'failed'],
  [`${cashier}?auth_status=0`, 'undecided'],
  [cashierAddress(payment), 'undecided'],
  ['https://bank.example/otp?status=0', 'undecided'],
  [`https://bank.example/otp?next=${cashier}?status=0`, 'undecided'],
])('reads the outcome from %s as %s', async (address, expected) => {
  const outcome = pay()
  const browser = await windowNumber(1)
  browser.raise('loadstop', address)
  // An open payment never settles, so the flush wins the race and stands for "undecided".
  expect(await Promise.race([outcome, flushPromises().then(() => 'undecided')])).toBe(expected)
  expect(browser.close).toHaveBeenCalledTimes(expected === 'undecided' ? 0 : 1)
  // An outcome is set before the window closes, so `exit` has nothing left to ask.
  expect(deviceConfirm).not.toHaveBeenCalled()
})

it('gives the sign-in code only to a storefront address that has an empty place for it', async () => {
  void pay()
  const browser = await windowNumber(1)
  // In turn: a foreign site, a place that is already filled, a path that only begins like the
  // sign-in page, and an address without a place.
  for (const address of ['https://bank.example/?appAuth=', `${cashier}?appAuth=known`, `${shop}loginHelp`, cashier])
    browser.raise('loadstart', address)
  expect([browser.load.mock.calls, browser.close.mock.calls]).toEqual([[], []])
  // The status is ignored here, since outcomes are read on `loadstop` and not on `loadstart`.
  browser.raise('loadstart', `${cashier}?appAuth=&status=0`)
  expect(browser.load.mock.calls).toEqual([[`${cashier}?appAuth=one%2Btime&status=0&isNewAuth=true`]])
})

it('asks after an interruption on the cashier, and starts again for a user who stays', async () => {
  // Button 2 declines to leave, which `wantsToStay` needs in order to open the cashier again.
  // Button 1 agrees.
  vi.mocked(deviceConfirm).mockResolvedValueOnce(2)
  const outcome = pay()
  const first = await windowNumber(1)
  // Without a loaded page, `wantsToStay` would not ask at all.
  first.raise('loadstop', cashier)
  // The sign-in page makes the app close the window itself, so it exits without an outcome or a
  // press of its button.
  first.raise('loadstart', `${shop}login?next=payment`)
  const second = await windowNumber(2)
  // A bank's page means that the card may be charged. The second window therefore closes without a
  // question, and the payment stays remembered.
  second.raise('loadstart', 'https://bank.example/payment/otp')
  second.close()
  expect(await outcome).toBe('left')
  expect(deviceConfirm).toHaveBeenCalledOnce()
  expect(sentAbout([orderSubject(7)])).toHaveLength(1)
})

// No bank's page has opened, so `begin` was never called and nothing is remembered.
it('takes the word of a user who leaves the cashier without having paid', async () => {
  const outcome = pay()
  const browser = await windowNumber(1)
  browser.raise('loadstop', cashier)
  vi.mocked(deviceConfirm).mockResolvedValueOnce(1)
  browser.raise('closePressed', cashier)
  expect(await outcome).toBe('left')
  expect(sentAbout([orderSubject(7)])).toEqual([])
})

it('stays paid when the payment ends while the leave question is open', async () => {
  let answer: (button: 1) => void = () => {}
  // The promise's executor runs right here, so `answer` is the real resolver even before the
  // question is asked.
  vi.mocked(deviceConfirm).mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  const outcome = pay()
  const browser = await windowNumber(1)
  browser.raise('closePressed', 'https://bank.example/otp')
  browser.raise('loadstop', `${cashier}?status=0`)
  // This late yes also tries to mark the payment as cancelled, but `left` already holds "paid" and
  // is kept.
  answer(1)
  expect(await outcome).toBe('paid')
  const question = vi.mocked(deviceConfirm).mock.lastCall?.[0]
  expect(question?.message).toContain('OTP')
  expect(question?.signal?.aborted).toBe(true) // closes, as it is no longer true
})

it('opens nothing without a sign-in code, also when the refusal has HTTP 200', async () => {
  fakeBackEnd({ DovrinGetECToken: () => refused(500000, 200) })
  expect(await pay()).toBe('notStarted')
  expect(windows).toEqual([])
})

/**
 * The answer about the order decides what follows a charge without a payment page: null if it is
 * fully paid, or else the cashier.
 */
const orderThat = (HasFullPayment: boolean) => () => success({ CustomerOrders: { PaymentStatus: { HasFullPayment } } })

// Only the first case returns the bank's page. A refusal and an answer without an address both go
// on to look up the order, which is unpaid here.
it.each([
  ['can be charged', () => success({ PaymentUrl: 'https://bank.example/' }), 'https://bank.example/'],
  ['has expired', () => refused(400000), cashierAddress(payment)],
  ['gets no payment page', () => success({}), cashierAddress(payment)],
])('leads to the right page with a saved card that %s', async (_, PaymentByCardToken, address) => {
  fakeBackEnd({ PaymentByCardToken, GetOrderDetailsInfo: orderThat(false) })
  expect(await savedCardAddress(payment, 'guid', vi.fn())).toBe(address)
})

// In both cases the charge gives no page, but the order turns out to be paid. The address is then
// null, and `attempt` reports "paid" without opening a window.
it.each([
  ['refused, because another phone has paid', () => refused(400000)],
  ['charged without a question of the bank', () => success(null)],
])('neither asks for another card nor tells of a failure when a saved card is %s', async (_, PaymentByCardToken) => {
  const DovrinGetECToken = () => success({ OneTimeCode: 'code' })
  fakeBackEnd({ DovrinGetECToken, PaymentByCardToken, GetOrderDetailsInfo: orderThat(true) })
  expect(await payByCard(payment, { address: (begin) => savedCardAddress(payment, 'guid', begin) })).toBe('paid')
  expect([windows, vi.mocked(showToast).mock.calls]).toEqual([[], []])
})

// The page is gone at two different moments. First it is gone from the start, so the address,
// which could charge a card, is never asked for. Then it goes as soon as a window exists, so
// `openCashier` must close that window.
it('neither charges a saved card nor leaves a window open once the calling page is gone', async () => {
  const address = vi.fn(() => cashier)
  expect(await payByCard({ ...payment, isWanted: () => false }, { address })).toBe('left')
  expect(address).not.toHaveBeenCalled()
  expect(await payByCard({ ...payment, isWanted: () => !windows.length }, { address })).toBe('left')
  expect(windows[0]?.close).toHaveBeenCalledOnce()
})
