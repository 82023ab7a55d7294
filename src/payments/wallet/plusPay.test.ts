/*
 * Runs the real wallet module against a mocked SDK, mocked device dialogs and a fake back end. The
 * tests follow an opening through its stages: the gates, the member's data, the SDK call, and what
 * a failure becomes. The stores and mocks are shared, so beforeEach puts them back to a signed-in
 * member, online, on an Android phone, and a test then changes only the condition it is about.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { LostWrite } from '@/backend/http'
import { storeMembership } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import { usePlusPayStore } from '@/backend/store/plusPay'
import { deviceAlert, deviceConfirm } from '@/device/dialogs/dialogs'
import { openStorePage } from '@/device/openAddress'
import { PlusPay } from '@/device/vendors/plusPaySdk'
import { cleanMemo, plusPay } from './plusPay'

vi.mock('@/device/dialogs/dialogs')
vi.mock('@/device/dialogs/spinner')
vi.mock('@/device/openAddress')
vi.mock('@/device/dialogs/toast', () => ({ showToast: () => Promise.resolve() }))
vi.mock('@/backend/services/plusPayBinding')
// Vitest hoists vi.mock above the imports, so the list of names has to live inside the factory. A
// test that reaches another SDK method must add its name here.
vi.mock('@/device/vendors/plusPaySdk', () => {
  const methods = ['setUserInfo', 'loginStatus', 'entrance', 'goToTransfer', 'goToPaymentConfirm']
  return { PlusPay: Object.fromEntries(methods.map((name) => [name, vi.fn()])) }
})

const sdk = vi.mocked(PlusPay)
const wallet = usePlusPayStore()
const transfer = () => plusPay.goToTransfer('807', '123', 3015, '管理費 05月')
let backEnd: ReturnType<typeof fakeBackEnd>

beforeEach(() => {
  // Afterwards the SDK methods return undefined, so a test sets an answer only where the result
  // matters.
  vi.resetAllMocks()
  // Without "Mobile", an Android user agent counts as a tablet and is turned away.
  vi.stubGlobal('navigator', { userAgent: 'Android Mobile', onLine: true })
  const dates = { accessTokenCheckVersion: '1', clientCreateDate: 1, clientExpireDate: Date.now() + 600_000 }
  storeMembership({ loginType: 3, AccessToken: 'token', ...dates })
  useAppStore().setLoginStatus()
  // With no invoice data in the store, readUserInfo has to ask /Invoice/List, which is where the
  // expected carrier comes from.
  useAppStore().invoiceInfo = null
  useAppStore().onLineType = 1
  wallet.removePlusPayAccount()
  Object.assign(wallet, { PlusPayOpen: false, PlusPayNoticeData: null })
  backEnd = fakeBackEnd({
    '/PlusPay/Token': () => success({ Token: 'wallet' }),
    '/PlusPay/Binding': () => success(null),
    '/Invoice/List': () => success({ Carrier: { Code: '/AB12+C3' } }),
  })
})

// Full-width letters and digits are kept, while full-width brackets and the ideographic and
// no-break spaces are dropped. The cut comes after the cleaning, so 25 valid characters become 20.
it.each([
  ['管理費 05月（A棟-3F）', '管理費05月A棟3F'],
  ['ＡＢ１２\u3000x_y\u00a0', 'ＡＢ１２x_y'],
  ['費'.repeat(25), '費'.repeat(20)],
  ['（）！', ''],
  [null, ''],
])('cleans the memo %s', (memo, cleaned) => expect(cleanMemo(memo)).toBe(cleaned))

it('identifies the member, opens, and binds a known account once', async () => {
  wallet.setPlusPayAccount('A1')
  sdk.loginStatus.mockResolvedValue({ result: true })
  await plusPay.entrance('1')
  expect(sdk.setUserInfo.mock.calls).toEqual([[{ token: 'wallet', phone: '', carrier: '/AB12+C3' }]])
  expect([sdk.entrance.mock.calls, wallet.PlusPayOpen]).toEqual([[[{ code: '1' }]], true])
  // The binding isn't awaited by entrance, so the test waits for it before opening a second time.
  // Otherwise the second opening could still find checkBind false and post again.
  await vi.waitFor(() => expect(wallet.checkBind).toBe(true))
  await plusPay.entrance('0')
  await flushPromises()
  expect(backEnd.to('/Binding').map(({ body }) => body)).toEqual(['{"PlusPayAccount":"A1"}'])
})

it.each([
  ['on an Android tablet', () => vi.stubGlobal('navigator', { userAgent: 'Android 14 Safari' })],
  ['offline', () => (useAppStore().onLineType = 0)],
  ['when the token is refused with HTTP 200', () => fakeBackEnd({ '/Token': () => refused(400000, 200) })],
])('starts no transfer %s', async (_, arrange) => {
  arrange()
  await expect(transfer()).rejects.toMatchObject({ reason: 'stopped' })
  expect([sdk.goToTransfer.mock.calls, wallet.PlusPayOpen]).toEqual([[], false])
  // The mocked SDK has no such method, but these openings end before it would be called.
  expect(await plusPay.notificationActionHandle({ functionId: '1', param: '' })).toBe(false)
})

// With compulsion 1 the wallet stays closed whatever is pressed. With only update 1 there is a
// choice: button 1 leads to the store page, button 2 into the wallet.
it.each([
  [{}, 1, { opens: true, store: false }],
  [{ compulsion: 1 }, 1, { opens: false, store: false }],
  [{ compulsion: 1, update: 1 }, 1, { opens: false, store: true }],
  [{ update: 1 }, 1, { opens: false, store: true }],
  [{ update: 1 }, 2, { opens: true, store: false }],
] as const)('the notice %j, answered with button %i: %j', async (notice, button, outcome) => {
  Object.assign(wallet, { PlusPayNoticeData: { title: '', content: '維護', ...notice } })
  vi.mocked(deviceConfirm).mockResolvedValue(button)
  // A notice that blocks the wallet makes entrance reject, which would end the test before its
  // expectations.
  await plusPay.entrance('0').catch(() => undefined)
  expect({ opens: wallet.PlusPayOpen, store: vi.mocked(openStorePage).mock.calls.length > 0 }).toEqual(outcome)
  const shown = [...vi.mocked(deviceAlert).mock.calls, ...vi.mocked(deviceConfirm).mock.calls]
  // Matching the whole array also proves that exactly one dialog was shown. The empty title has
  // been replaced by the default one.
  expect(shown).toMatchObject([[{ title: '系統通知', message: '維護' }]])
})

it("passes on the SDK's codes, and doesn't stay open after a failed payment", async () => {
  sdk.goToTransfer.mockRejectedValue({ data: { sdkStatusCode: 13001, errorCode: 1302 } })
  await expect(transfer()).rejects.toMatchObject({ reason: 'sdk', sdkStatusCode: 13001, errorCode: 1302 })
  expect(wallet.PlusPayOpen).toBe(false)
  // A rejection with null carries no codes. For a payment that becomes a LostWrite instead of a
  // WalletFailure.
  sdk.goToTransfer.mockRejectedValue(null)
  await expect(transfer()).rejects.toBeInstanceOf(LostWrite) // the money may have been sent
  sdk.goToPaymentConfirm.mockRejectedValue(null)
  await expect(plusPay.goToPaymentConfirm('code', '', '')).rejects.toBeInstanceOf(LostWrite)
  expect(wallet.PlusPayOpen).toBe(false)
})

// Opening a screen moves no money, so here the same lack of codes stays a WalletFailure and the
// user gets an alert.
it('says so when the phone has no e-wallet', async () => {
  sdk.entrance.mockRejectedValue(new Error('not implemented on android'))
  await expect(plusPay.entrance('1')).rejects.toMatchObject({ reason: 'noValue' })
  expect(deviceAlert).toHaveBeenCalledWith(expect.objectContaining({ message: expect.stringContaining('無法開啟') }))
})

it('starts no transfer for a page that was left during the notice', async () => {
  let isInFront = true
  Object.assign(wallet, { PlusPayNoticeData: { content: '維護' } })
  // The page loses the front only while the notice is up. A check made at the time of the call
  // would have passed, so this fails if isWanted is asked before the gates.
  vi.mocked(deviceAlert).mockImplementation(() => Promise.resolve(void (isInFront = false)))
  await expect(plusPay.goToTransfer('807', '123', 3015, '', () => isInFront)).rejects.toMatchObject({
    reason: 'stopped',
  })
  expect([sdk.goToTransfer.mock.calls, wallet.PlusPayOpen]).toEqual([[], false])
})
