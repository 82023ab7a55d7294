/*
 * Checks how the answers of the e-wallet and of the card sheet become the outcomes that a calling
 * page gets. Only the device's side and the back end are replaced, so `payByPlusPay` and
 * `payByGooglePay` run through the real `payOnce` and payment bridges. Each test sets the answer
 * of `goToPaymentConfirm` or `askForCard`, pays order 7 and compares the result.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { updateDeviceRecord } from '@/base/deviceRecord'
import { sentAbout } from '@/backend/cache/sent'
import { fakeBackEnd, success } from '@/backend/fakeBackEnd'
import { askForCard } from '@/device/vendors/cardSheet'
import { plusPay } from '@/payments/wallet/plusPay'
import { orderSubject } from './payment'
import { payByGooglePay, payByPlusPay } from './phonePayments'

vi.mock('@/device/dialogs/dialogs')
vi.mock('@/device/dialogs/spinner')
vi.mock('@/backend/services/plusPayBinding')
/**
 * Vitest moves `vi.mock` above the imports, so a mock that its factory uses must be hoisted too.
 */
const goToPaymentConfirm = vi.hoisted(() => vi.fn())
vi.mock('@/device/vendors/cardSheet')
vi.mock('@/device/vendors/plusPaySdk', () => ({
  PlusPay: {
    // Signed in already, so that a payment gets as far as `goToPaymentConfirm`.
    loginStatus: () => Promise.resolve({ result: true }),
    goToPaymentConfirm,
    forceDismissUI: () => Promise.resolve(),
  },
}))

const payment = {
  request: { OrderId: 7, HashCode: 'hash', OrderSn: 'S7' },
  service: { service_id: 101, service_title: '清潔' },
  amount: 1680,
  paymentName: '全盈+PAY',
  isWanted: () => true,
}

const order = {
  order_id: 7,
  order_sn: 'S7',
  service_id: 101,
  ServiceTypeId: 1,
  SupplierCompanyName: '',
  name: '林怡君',
  phone: '0912345678',
  IsProductModeOrder: false,
  OrderSend: null,
}

beforeEach(() => {
  // The tests all pay the same order, so nothing stored may carry over.
  localStorage.clear()
  updateDeviceRecord({ code: 'device-code', time: new Date(Date.now() + 600_000).toISOString() })
  // Without a payment code, `payByPlusPay` would end as "notStarted" before the wallet opens.
  fakeBackEnd({ CreateBankQrcode: () => success({ QRCode: 'QR' }) })
})

it.each([
  ['SUCCESS', 'paid'],
  ['CANCEL', 'unpaid'],
  ['FAIL', 'unpaid'],
])('takes the answer %s of the e-wallet for %s', async (callbackStateStatus, expected) => {
  goToPaymentConfirm.mockResolvedValue({ callbackStateStatus })
  expect(await payByPlusPay(payment)).toBe(expected)
})

// Only a sheet that the user closed counts as "unpaid". One that can't be shown is a failure, like
// a refused charge.
it.each([
  ['cancelled', 'unpaid'],
  ['failed', 'failed'],
  ['unavailable', 'failed'],
] as const)('takes a payment sheet that is %s for %s', async (outcome, expected) => {
  vi.mocked(askForCard).mockResolvedValue({ outcome })
  expect(await payByGooglePay(payment, order)).toMatchObject({ outcome: expected })
})

// The user may have paid before the answer was lost, and "unpaid" would invite a second payment.
it.each([
  ['gives no answer', () => Promise.reject(new Error())],
  ['answers without a result', () => Promise.resolve({})],
])('never calls an order unpaid when the e-wallet %s', async (_, pay) => {
  goToPaymentConfirm.mockImplementation(pay)
  expect(await payByPlusPay(payment)).toBe('unknown')
})

// The wallet answers CANCEL both times, so only the call of `forceDismissUI` tells the two apart.
// The user's case must come first: it leaves nothing behind, whereas the push leaves a remembered
// payment for the same order.
it('remembers a payment if a push closed the e-wallet, maybe just after the user had paid', async () => {
  const closes = { byUser: () => {}, byPush: plusPay.forceDismissUI }
  const remembered = []
  for (const close of Object.values(closes)) {
    goToPaymentConfirm.mockImplementation(() => {
      // Closes while the wallet's call is still running, as a tapped push would.
      close()
      return Promise.resolve({ callbackStateStatus: 'CANCEL' })
    })
    await payByPlusPay(payment)
    remembered.push(sentAbout([orderSubject(7)]).length)
  }
  expect(remembered).toEqual([0, 1])
})
