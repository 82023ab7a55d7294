/*
 * Drives the card and e-wallet payments through the handlers that pages reach, and through
 * `chargeCard` and `payByWallet` directly where a page has been left. The back end, card sheet and
 * dialogs are fakes, while the record of unconfirmed payments is real and outlives a single
 * payment. Tests therefore use a fresh order code unless they are about paying the same order
 * twice.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { fakeBackEnd, success } from '@/backend/fakeBackEnd'
import { LostWrite } from '@/backend/http'
import { storeMembership } from '@/backend/session/membership'
import { removeMember } from '@/backend/session/signOut'
import { askForCard } from '@/device/vendors/cardSheet'
import { deviceAlert, deviceConfirm, showChoices } from '@/device/dialogs/dialogs'
import { servePageRequests } from './pageRequests'
import { chargeCard, handleGooglePayRequest, handlePlusPayRequest, payByWallet } from './paymentBridges'

vi.mock('@/device/vendors/cardSheet')
vi.mock('@/device/dialogs/dialogs')
vi.mock('@/device/dialogs/spinner')
vi.mock('@/backend/session/tokens', async (original) => ({
  ...(await original<object>()),
  deviceToken: { read: () => 'device', isDue: () => false, renew: vi.fn() },
}))

const hashCode = 'order-1'
const bodies = (calls: { body: string }[]) => calls.map(({ body }) => JSON.parse(body))

beforeEach(() => {
  vi.clearAllMocks()
  // The reset also drops one-time answers left over from an earlier test, which clearing the calls
  // alone may not do.
  vi.mocked(askForCard).mockReset().mockResolvedValue({ outcome: 'token', prime: 'card' })
})

// `textOf` turns null and `{}` into an empty string, which `Number` reads as 0; 'a lot' gives NaN,
// and 'Infinity' passes the check for a positive number but not the one for a finite one.
it.each([0, '0', '', ' ', -5, 'a lot', 'Infinity', null, {}])('asks for no card to pay %o', async (amount) => {
  expect(await handleGooglePayRequest({ amount, hashCode })).toBe('fail')
  expect(await handleGooglePayRequest({ amount: 5 })).toBe('fail')
  expect(askForCard).not.toHaveBeenCalled()
})

it('charges the card for its own order, and tells only a paid one as paid', async () => {
  const { to } = fakeBackEnd({ AppPayment: ({ body }) => (body.includes('unpaid') ? { body: {} } : success({})) })
  // Both calls start before either is awaited. The first sets `isPaying` before its first await,
  // so the second fails at once without opening a card sheet.
  const [first, second] = [
    handleGooglePayRequest({ amount: ' 1680 ', hashCode }),
    handleGooglePayRequest({ amount: 1, hashCode: 'order-2' }),
  ]
  expect([await first, await second]).toEqual(['success', 'fail'])
  expect(vi.mocked(askForCard).mock.calls).toEqual([['1680']])
  expect(bodies(to('AppPayment'))).toEqual([{ HashCode: hashCode, Prime: 'card' }])

  expect(deviceAlert).not.toHaveBeenCalled()
  expect(await handleGooglePayRequest({ amount: 1, hashCode: 'unpaid' })).toBe('fail') // the response is unreadable
  expect(vi.mocked(deviceAlert).mock.lastCall?.[0].message).toContain('可能已經扣款')
  // A sheet that yields no card ends before `begin`, so the order isn't held as possibly paid, and
  // the same code can be paid right afterwards.
  vi.mocked(askForCard).mockResolvedValueOnce({ outcome: 'unavailable' })
  expect(await handleGooglePayRequest({ amount: 1, hashCode: 'order-3' })).toBe('fail')
  expect(await handleGooglePayRequest({ amount: 1, hashCode: 'order-3' })).toBe('success')
})

it('charges no card for a page that has been left, and asks for none', async () => {
  const { sent } = fakeBackEnd({ AppPayment: () => success({}) })
  const begin = vi.fn()
  const isWanted = vi.fn(() => false)
  expect(await chargeCard('5', hashCode, begin, isWanted)).toEqual({ outcome: 'cancelled' })
  expect(askForCard).not.toHaveBeenCalled()
  // True once, then false: the page is left while the card sheet is open. The sheet has been
  // shown, but neither `begin` nor the charge follows.
  isWanted.mockReturnValueOnce(true)
  expect(await chargeCard('5', hashCode, begin, isWanted)).toEqual({ outcome: 'cancelled' })
  expect([askForCard, begin].map((each) => vi.mocked(each).mock.calls.length)).toEqual([1, 0])
  expect(sent).toEqual([])
})

it('says once that a payment is unconfirmed if the session ends meanwhile', async () => {
  storeMembership({ loginType: 3, AccessToken: `.${btoa(JSON.stringify({ ServiceAccountAId: '1' }))}.` })
  fakeBackEnd({
    AppPayment() {
      // Signing out inside the reply makes the session end while the charge is in flight; the
      // unreadable body then leaves its outcome unknown.
      removeMember()
      return { body: {} }
    },
  })
  expect(await handleGooglePayRequest({ amount: 5, hashCode: 'expired' })).toBe('fail')
  expect(deviceAlert).toHaveBeenCalledOnce()
})

it('pays with the e-wallet of a person who is signed in to it', async () => {
  let orders = 0
  const newOrder = () => ({ hashCode: `wallet-${++orders}` })
  // No wallet is registered yet, so the request fails before it reaches `payOnce`.
  expect(await handlePlusPayRequest(newOrder())).toBe('fail')
  const plusPay = {
    loginStatus: vi.fn(() => Promise.resolve(true)),
    entrance: vi.fn(() => Promise.reject(new Error('offline'))),
    goToPaymentConfirm: vi.fn(() => Promise.resolve({ callbackStateStatus: 'SUCCESS' })),
    notificationActionHandle: vi.fn(),
    closeForAlarm: vi.fn(),
    wasDismissed: vi.fn(() => false),
    urlSchemeHandle: vi.fn(),
  }
  servePageRequests({ plusPay })
  fakeBackEnd({ CreateBankQrcode: () => success({ QRCode: 'QR' }) })
  expect(await handlePlusPayRequest(newOrder())).toBe('success')
  expect(plusPay.goToPaymentConfirm).toHaveBeenCalledWith('QR', '', '')
  // A cancel that the wallet doesn't put down to the app is a plain failure, so no warning
  // appears. The lost write below may have been paid, so it does warn.
  plusPay.goToPaymentConfirm.mockResolvedValueOnce({ callbackStateStatus: 'CANCEL' })
  expect(await handlePlusPayRequest(newOrder())).toBe('fail')
  expect(deviceAlert).not.toHaveBeenCalled()
  plusPay.goToPaymentConfirm.mockRejectedValueOnce(new LostWrite('no result'))
  expect(await handlePlusPayRequest(newOrder())).toBe('fail')
  expect(vi.mocked(deviceAlert).mock.lastCall?.[0].message).toContain('「生活服務訂單」查看付款狀態')

  const { sent } = fakeBackEnd({ CreateBankQrcode: () => success({ QRCode: 'late' }) })
  const begin = vi.fn()
  // `isWanted` holds until the code request is sent: the check after `loginStatus` passes and the
  // one after the code arrives fails, so the wallet never opens for 'late'.
  expect(await payByWallet(plusPay, hashCode, begin, () => !sent.length)).toBe('abandoned')
  expect(begin).not.toHaveBeenCalled()
  expect(plusPay.goToPaymentConfirm).not.toHaveBeenCalledWith('late', '', '')

  plusPay.loginStatus.mockResolvedValue(false)
  // Declining (2) and accepting (1) both answer 'unlogin', but only accepting opens the wallet's
  // entrance. Its rejection as offline doesn't change the answer.
  vi.mocked(deviceConfirm).mockResolvedValueOnce(2).mockResolvedValueOnce(1)
  expect(await handlePlusPayRequest(newOrder())).toBe('unlogin')
  expect(plusPay.entrance).not.toHaveBeenCalled()
  expect(await handlePlusPayRequest(newOrder())).toBe('unlogin')
  expect(plusPay.entrance).toHaveBeenCalledWith('0')
})

it('asks before an order is paid again that may have been paid', async () => {
  const { to } = fakeBackEnd({ AppPayment: () => ({ body: {} }) }) // unreadable
  const order = { amount: 700, hashCode: 'unclear' }
  await handleGooglePayRequest(order)
  expect(await handleGooglePayRequest(order)).toBe('fail')
  // The wallet is refused as well, because both ways of paying share the subject built from the
  // order code. The unanswered question counts as no consent, so still only one charge has been
  // sent.
  expect(await handlePlusPayRequest(order)).toBe('fail')
  expect(to('AppPayment')).toHaveLength(1)
  // Choosing '沒有付款' (not paid) releases the order, and the second charge goes out.
  vi.mocked(showChoices).mockResolvedValueOnce('沒有付款')
  await handleGooglePayRequest(order)
  expect(to('AppPayment')).toHaveLength(2)
})
