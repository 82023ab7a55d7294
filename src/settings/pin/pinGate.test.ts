/*
 * Plays whole PIN flows through the real dialogs in the document, against a fake back end and with
 * fake timers. A test signs in with a PIN status and special answers, starts requirePin or
 * changePin, then presses buttons and submits fields as a member would, and compares the text on
 * screen and the outcome. The steps wait for each other through `settle`, which lets promises and
 * request delays run. pinGate keeps its running flow in a module variable, so each test has to end
 * its flow before the next begins.
 */
import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { storeMembership, type PersonalInfo } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import { onPageLeft, openPage } from '@/shell/router/views'
import { changePin, requirePin } from './pinGate'

// Mocked so that the pages opened are recorded and the callback for leaving the page can be called
// by hand.
vi.mock('@/shell/router/views')

const store = useAppStore()
/**
 * Dialogs can be stacked; the last open one in the document is taken as the front one.
 */
const top = () => [...document.querySelectorAll('dialog[open]')].at(-1)
const shown = () => top()?.textContent ?? ''

/** Requests take at least 1.5 s. */
async function settle() {
  // One answer can set off further requests, each with its own delay. Three rounds give them 4800
  // ms of fake time.
  for (let round = 0; round < 3; round++) {
    await flushPromises()
    await vi.advanceTimersByTimeAsync(1600)
  }
}

async function press(...names: string[]) {
  for (const name of names) {
    const button = [...(top()?.querySelectorAll('button') ?? [])].find(
      (b) => (b.getAttribute('aria-label') ?? b.textContent.trim()) === name,
    )
    if (!button) throw new Error(`No button "${name}" in: ${shown()}`)
    button.click()
    // A digit key sends nothing by itself, so flushing is enough; other buttons get the full wait.
    await (/\d/.test(name) && name.length === 1 ? flushPromises() : settle())
  }
  // Covers the request that follows the last digit. With no names at all, `press` only waits.
  await settle()
}
const enter = (pin: string) => press(...pin.split(''))

async function submit(text: string) {
  const input = top()?.querySelector('input')
  if (!input) throw new Error(`No field in: ${shown()}`)
  input.value = text
  // Setting the value from a script raises no event, so the input event is sent by hand to let the
  // component notice the text.
  input.dispatchEvent(new Event('input'))
  input.form?.dispatchEvent(new Event('submit'))
  await settle()
}

/**
 * In these tests status 1 means no PIN yet, 2 a valid one and 3 one that is no longer valid.
 * `answers` is spread last and replaces the usual answer under the same key.
 */
function signIn(
  TransactionPinStatus: number,
  answers: Parameters<typeof fakeBackEnd>[0] = {},
  PhoneAccount = '0912345678',
) {
  const personalInfo = { PhoneAccount, TransactionPinStatus } as PersonalInfo
  storeMembership({
    loginType: 3,
    AccessToken: 'token',
    accessTokenCheckVersion: '1',
    clientCreateDate: 1,
    clientExpireDate: Date.now() + 3_600_000,
    personalInfo,
  })
  store.setLoginStatus()
  store.setPersonalInfo()
  return fakeBackEnd({
    'TransactionPin/Verification': () => success({ Token: 'by-pin' }),
    'VerificationCode/Send': () => success(null),
    'VerificationCode/Verification': () => success({ Token: 'by-phone' }),
    'TransactionPin/Reset': () => success(null),
    '/TransactionPin': () => success(null),
    '/PersonalInfo': () => success(personalInfo),
    ...answers,
  })
}

/**
 * Doesn't wait for the flow, which itself waits for button presses. The returned function gives []
 * while the flow runs and a list with its outcome afterwards.
 */
async function start<Outcome>(flow: () => Promise<Outcome>) {
  const outcome = vi.fn<(outcome: Outcome) => void>()
  void flow().then(outcome)
  await settle()
  return () => outcome.mock.calls.flat()
}

/**
 * Calls the callback registered last, which aborts the running flow; with no flow running it does
 * nothing.
 */
const leavePage = () => vi.mocked(onPageLeft).mock.lastCall?.[0]()

beforeEach(() => {
  // The clock itself stays real, so the token's expiry an hour ahead keeps its meaning.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // The flow calls this result when it ends, so it has to be a function.
  vi.mocked(onPageLeft).mockReturnValue(vi.fn())
})
afterEach(async () => {
  leavePage() // cancels the flow
  // Needs the fake timers, so the real ones come back after it.
  await settle()
  vi.useRealTimers()
})

it.each([
  ['a refusal with HTTP 200', () => refused(400000, 200)],
  ['an answer without a token', () => success({})],
])('does not take %s for a correct PIN', async (_, answer) => {
  signIn(2, { 'TransactionPin/Verification': answer })
  const outcome = await start(requirePin)
  await enter('285091')
  expect(shown()).toContain('發生了些錯誤')
  // The first press closes the error, the second the PIN step beneath it.
  await press('取消', '取消')
  expect(outcome()).toEqual(['cancelled'])
})

it.each([401016, 401017])('leads to the phone check when the PIN is locked (%i)', async (code) => {
  signIn(2, { 'TransactionPin/Verification': () => refused(code) })
  await start(requirePin)
  await enter('000000')
  await press('前往忘記 PIN 碼')
  expect(shown()).toContain('請先進行帳號簡訊驗證')
})

it('saves with the change request when a forgotten PIN is remembered after all', async () => {
  const { sent } = signIn(2)
  const outcome = await start(changePin)
  await press('忘記 PIN 碼？')
  await submit('0912345678')
  await submit('123456')
  await press('取消')
  // The old PIN first, then the new one and its repetition.
  for (const pin of ['285091', '739105', '739105']) await enter(pin)
  await press('確定')
  const saves = sent.filter(({ body }) => body.includes('739105'))
  // The phone check had already given a token. Going back to the old PIN must replace it with the
  // one from the PIN check, and the save must be a change.
  expect(saves).toMatchObject([{ method: 'PUT', headers: { transactionpinverifiedtoken: 'by-pin' } }])
  expect(outcome()).toEqual(['saved'])
})

it('checks the phone before a first PIN in the settings, and starts over after too many wrong codes', async () => {
  signIn(1, { 'VerificationCode/Verification': () => refused(401014) })
  const outcome = await start(changePin)
  await submit('0912345678')
  await submit('000000')
  expect(shown()).toContain('錯誤次數已達上限')
  await press('確定')
  // The flow is still in the phone step. As no PIN is set, going back from there cancels it and
  // doesn't ask for a PIN.
  expect(shown()).toContain('建立交易 PIN 碼請先進行帳號簡訊驗證')
  await press('返回')
  expect(outcome()).toEqual(['cancelled'])
})

it('asks for the PIN that has been set on another phone meanwhile', async () => {
  // The answer below reads this variable at each request, so raising it to 2 midway plays the
  // other phone.
  let TransactionPinStatus = 1
  signIn(1, {
    '/TransactionPin': () => refused(400000, 200),
    '/PersonalInfo': () => success({ PhoneAccount: '0912345678', TransactionPinStatus }),
  })
  const outcome = await start(requirePin)
  await press('前往設定')
  TransactionPinStatus = 2
  // This save is refused, so the flow starts over, reads status 2 and asks for the existing PIN.
  for (const pin of ['739105', '739105']) await enter(pin)
  expect(shown()).toContain('已在其他手機設定')
  await press('確定')
  await enter('285091')
  expect(outcome()).toEqual(['verified'])
})

// The stored status is outdated in each row; the step shown has to follow the one just read.
it.each([
  [3, 2, '請輸入交易 PIN 碼'],
  [2, 3, '已失效'],
  [1, 2, '請輸入交易 PIN 碼'],
])('knows that another phone has changed the PIN status from %i to %i', async (stored, current, step) => {
  signIn(stored, {
    '/PersonalInfo': () => success({ PhoneAccount: '0912345678', TransactionPinStatus: current }),
  })
  await start(requirePin)
  expect(shown()).toContain(step)
  await press('取消')
})

// Without a known status the flow neither goes on nor ends: it stays at the retry question until
// the member cancels.
it.each([200, 500])('offers no new PIN if the status is unknown: HTTP %i', async (httpStatus) => {
  signIn(1, { '/PersonalInfo': () => refused(500000, httpStatus) })
  const outcome = await start(requirePin)
  expect([shown(), outcome()]).toEqual([expect.stringContaining('發生了些錯誤'), []])
  await press('再試一次')
  expect([shown(), outcome()]).toEqual([expect.stringContaining('發生了些錯誤'), []])
  await press('取消')
  expect([shown(), outcome()]).toEqual(['', ['cancelled']])
})

it('says when the time for a new PIN is over, and starts over', async () => {
  signIn(2, { '/TransactionPin': () => refused(401000) })
  await start(changePin)
  for (const pin of ['285091', '739105', '739105']) await enter(pin)
  expect(shown()).toContain('超過 10 分鐘')
  await press('確定')
  // A change that has expired goes back to the current PIN, not to the phone check.
  expect(shown()).toContain('請輸入交易 PIN 碼')
})

it('sends no code to another number, and offers to change the phone instead', async () => {
  const { to } = signIn(3)
  const outcome = await start(requirePin)
  await press('前往忘記 PIN 碼')
  await submit('0900000000')
  await press('變更手機')
  // The empty list shows that no request for a code went out.
  expect([outcome(), to('Send'), vi.mocked(openPage).mock.lastCall?.[0]]).toEqual([
    ['changePhone'],
    [],
    'changeAccount',
  ])
})

it('takes the code that was sent although the answer to the request was lost', async () => {
  // The first request loses its answer and the second is refused as too frequent. The flow then
  // still goes on to the code field, since a code was sent.
  const answers = [{ status: 502, body: '<html>' }, refused(429002, 200)]
  signIn(3, { 'VerificationCode/Send': () => answers.shift() ?? success(null) })
  const outcome = await start(changePin)
  await press('前往忘記 PIN 碼')
  await submit('0912345678')
  await press('再試一次')
  expect(shown()).toContain('發送間隔太頻繁')
  await press('確定')
  await submit('123456')
  for (const pin of ['739105', '739105']) await enter(pin)
  await press('確定')
  expect(outcome()).toEqual(['saved'])
})

it('does not call a code expired because the answer to it was lost, and takes it again', async () => {
  // The first check of the code gets no usable answer; the next one succeeds.
  const checks = [{ status: 502, body: '<html>' }]
  // The second request for a code is refused as too soon, so 123456 is entered again for the code
  // sent first.
  const requests = [success(null), refused(429002, 200)]
  signIn(3, {
    'VerificationCode/Verification': () => checks.shift() ?? success({ Token: 'by-phone' }),
    'VerificationCode/Send': () => requests.shift() ?? success(null),
  })
  const outcome = await start(changePin)
  await press('前往忘記 PIN 碼')
  await submit('0912345678')
  await submit('123456')
  expect(shown()).toContain('沒有收到驗證結果')
  await press('確定')
  await submit('0912345678')
  await press('確定')
  await submit('123456')
  for (const pin of ['739105', '739105']) await enter(pin)
  await press('確定')
  expect(outcome()).toEqual(['saved'])
})

it.each([
  ['reset', 3, requirePin, ['前往忘記 PIN 碼']],
  ['first', 1, changePin, []],
] as const)('offers a member without a phone account the upgrade before a %s PIN', async (_, status, flow, taps) => {
  // The empty phone account makes the flow offer the upgrade in place of the phone step.
  signIn(status, {}, '')
  const outcome = await start<unknown>(flow)
  await press(...taps)
  expect(shown()).toContain('手機會員')
  await press('升級綁定手機會員')
  expect([outcome(), vi.mocked(openPage).mock.lastCall?.[0]]).toEqual([['changePhone'], 'memberUpgradeLinkPhone'])
})

it('runs one flow at a time, and cancels it when another page opens', async () => {
  signIn(2)
  const first = await start(requirePin)
  // The second call ends at once and leaves the first one waiting for its PIN.
  expect([await requirePin(), first()]).toEqual(['cancelled', []])
  leavePage()
  await settle()
  expect([first(), shown()]).toEqual([['cancelled'], ''])
})

it.each([
  ['another page has opened', leavePage],
  ['the member is signed out', () => (store.loginStatus = false)],
])('does not go on from its first question after %s', async (_, interrupt) => {
  signIn(1)
  const outcome = await start(requirePin)
  interrupt()
  await settle()
  // The question is no step of the flow, so aborting doesn't close it and the button can still be
  // pressed. The next step then finds the flow aborted and never opens.
  await press('前往設定')
  expect([outcome(), shown()]).toEqual([['cancelled'], ''])
})
