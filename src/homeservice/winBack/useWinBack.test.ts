/*
 * Tests the sheets that try to keep a leaving user on the page, from opening to the callbacks.
 * Dialogs, overlays and gift requests are mocked, so a test answers a sheet by calling tap with a
 * button's index. It then looks at onDone, onFail and the store's backButtonPrevent, which is true
 * while a sheet is open.
 */
import { enableAutoUnmount, flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { h } from 'vue'
import { ApiFailure, LostWrite } from '@/backend/http'
import { useAppStore } from '@/backend/store/appStore'
import { canReceive, exchangeGift, fetchGift } from '@/navigation/flows/gifts'
import { $alert, $errorAlert, alertAndWait } from '@/shell/dialogs/dialogs'
import { showOverlay } from '@/shell/dialogs/showOverlay'
import { useWinBack } from './useWinBack'

vi.mock('@/shell/dialogs/dialogs')
vi.mock('@/shell/dialogs/showOverlay')
// The module's other exports stay real; only the two requests and the check for receiving are
// replaced.
vi.mock('@/navigation/flows/gifts', async (original) => ({
  ...(await original()),
  fetchGift: vi.fn(),
  exchangeGift: vi.fn(),
  canReceive: vi.fn(() => true),
}))

const store = useAppStore()
const [onDone, onFail] = [vi.fn(), vi.fn()]
/**
 * Answers the sheet that was opened last, as each call of showOverlay replaces it.
 */
let closeSheet: (button: number) => void
const lastSheet = () => vi.mocked(showOverlay).mock.lastCall?.[1]

/**
 * The 400 ms of fake time let the work that follows a closed sheet run before the test goes on.
 */
async function tap(button: number) {
  closeSheet(button)
  await vi.advanceTimersByTimeAsync(400)
}

function mountPage() {
  let sheets!: ReturnType<typeof useWinBack>
  const setup = () => {
    sheets = useWinBack('商品頁', () => ({ service_id: 8, service_title: '清潔' }))
    return () => h('div', { class: 'page page-current' })
  }
  return { page: mount({ setup }), sheets }
}

enableAutoUnmount(afterEach)
beforeEach(() => {
  // Only setTimeout is faked; promises and the other timers run as usual.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  vi.clearAllMocks()
  // Set again before each test, because clearing the mocks keeps their implementations and one
  // test makes fetchGift reject.
  vi.mocked(fetchGift).mockResolvedValue({ Name: '首購禮', GiftTypeId: 2, GiftTicketMode: null, ListTicket: null })
  vi.mocked(showOverlay).mockImplementation(() => {
    const closed = new Promise<unknown>((resolve) => (closeSheet = resolve))
    return { closed, close: closeSheet as (answer: unknown) => void }
  })
})

it('frees the back key when the page is left under an open sheet, without running a button', async () => {
  const { page, sheets } = mountPage()
  sheets.createRegainLineAtPopup(onDone)
  expect(store.backButtonPrevent).toBe(true)
  // Leaving the page closes the sheet without a button's index, so no button's callback may run.
  page.element.dispatchEvent(new CustomEvent('page:beforeout'))
  await flushPromises()
  expect(store.backButtonPrevent).toBe(false)
  expect(onDone).not.toHaveBeenCalled()
})

it('reports a declined gift once, and a gift that fails to load as a failure', async () => {
  const { sheets } = mountPage()
  // The promise resolves once the sheet is open, not when it is answered; otherwise the tap below
  // would never be reached.
  await sheets.getRegainGift('guid', onDone, onFail)
  await tap(1)
  vi.mocked(fetchGift).mockRejectedValue(new Error('offline'))
  await sheets.getRegainGift('guid', onDone, onFail)
  expect([onDone.mock.calls, onFail.mock.calls]).toEqual([[['ReceiveGift', true]], [[]]])
})

it("explains a gift that can't be received once, and lets the user leave at the next try", async () => {
  vi.mocked(canReceive).mockReturnValueOnce(false)
  const { sheets } = mountPage()
  await sheets.getRegainGift('guid', onDone, onFail)
  expect(onFail).not.toHaveBeenCalled()
  await sheets.getRegainGift('guid', onDone, onFail)
  expect(onFail).toHaveBeenCalledOnce()
  // A second check would have returned true and offered the gift. One call shows that the second
  // try leaves without asking again.
  expect(canReceive).toHaveBeenCalledOnce()
})

it('shows what was received and stays on the page', async () => {
  vi.mocked(exchangeGift).mockResolvedValue({ GiftType: { Id: 2 }, GiftBonus: 100, ListTicket: null })
  await mountPage().sheets.getRegainGift('guid', onDone, onFail)
  await tap(0)
  expect(lastSheet()).toMatchObject({ text: ['恭喜您獲得了【Mobbo幣 ', '100', ' 點】\n點數已存入您的帳戶！'] })
  // The first tap accepted the gift and a second sheet shows the result, so the back key is still
  // held until that one is closed too.
  expect(store.backButtonPrevent).toBe(true)
  await tap(0)
  expect(store.backButtonPrevent).toBe(false)
  expect(onDone).not.toHaveBeenCalled()
})

it.each([
  [411005, '您已領過囉'],
  [500000, '領取失敗'],
])('explains the refusal %i, and then leaves without a record', async (Code, alertTitle) => {
  const body = { Status: 0, Data: null, ErrorMessage: { Code, Description: '' } }
  vi.mocked(exchangeGift).mockRejectedValue(new ApiFailure(400, new Headers(), body))
  await mountPage().sheets.getRegainGift('guid', onDone, onFail)
  await tap(0)
  const [content, onClose] = vi.mocked($alert).mock.lastCall ?? []
  expect(content).toMatchObject({ alertTitle })
  // The mocked alert never closes by itself, so the test runs its close handler. onDone then gets
  // no arguments, unlike after a declined gift.
  onClose?.()
  expect(onDone.mock.calls).toEqual([[]])
})

// The last row carries the same code, 500000, as a refusal above that lets the user leave. There
// the HTTP status was 400, here it is 200, so the code alone doesn't decide.
it.each([
  ['no answer', new Error('timeout')],
  ['an outage', new ApiFailure(500, new Headers(), { Status: 0, Data: null, ErrorMessage: null })],
  [
    'a refusal with HTTP 200',
    new ApiFailure(200, new Headers(), { Status: 0, Data: null, ErrorMessage: { Code: 500000, Description: '' } }),
  ],
])('stays on the page when the exchange gets %s', async (_, error) => {
  vi.mocked(exchangeGift).mockRejectedValue(error)
  await mountPage().sheets.getRegainGift('guid', onDone, onFail)
  await tap(0)
  expect($errorAlert).toHaveBeenCalledOnce()
  expect(onDone).not.toHaveBeenCalled()
})

// A lost write leaves open whether the exchange went through, so the user gets a hint where to
// look instead of the general error.
it('says where to look for a gift that may have been received', async () => {
  vi.mocked(exchangeGift).mockRejectedValue(new LostWrite('lost'))
  await mountPage().sheets.getRegainGift('guid', onDone, onFail)
  await tap(0)
  expect(vi.mocked(alertAndWait).mock.lastCall?.[0]).toMatchObject({ alertText: expect.stringContaining('優惠券') })
  expect($errorAlert).not.toHaveBeenCalled()
})
