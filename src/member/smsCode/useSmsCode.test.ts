import { flushPromises, mount } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { $sleep } from '@/base/data'
import { authenticationVerifictionCode } from '@/backend/endpoints/signIn'
import { fakeBackEnd, refused } from '@/backend/fakeBackEnd'
import { ApiFailure } from '@/backend/http'
import { $confirm, $errorAlert, $showToast } from '@/shell/dialogs/dialogs'
import { outcomeOf, smsCodes } from './smsCodes'
import { readCodeCheck, useSmsCode, type CodeCheck } from './useSmsCode'

vi.mock('@/shell/dialogs/dialogs')
vi.mock('@/navigation/browser/browser')
vi.mock('@/shell/router/views', () => ({ frontRouter: () => ({ view: { el: document.body } }) }))

const steps = {
  send: vi.fn<() => Promise<string>>(),
  check: vi.fn<(code: string, token: string) => Promise<CodeCheck>>(),
  onRight: vi.fn(() => Promise.resolve(undefined)),
  leave: vi.fn(),
  helpInfo: '',
}

/** The form on its page, after the first code was sent. */
async function open() {
  let sms: ReturnType<typeof useSmsCode> | undefined
  const page = mount({
    setup: () => void (sms = useSmsCode(steps)),
    template: '<div class="page"><p /></div>',
  })
  if (!sms) throw new Error('There is no form')
  void sms.sendCode({ isFirst: true })
  page.element.dispatchEvent(new Event('page:afterin'))
  await vi.advanceTimersByTimeAsync(1000)
  const form = sms
  const enter = async (code: string) => {
    form.field.text = code
    void form.submit()
    await vi.advanceTimersByTimeAsync(1000)
  }
  return { ...form, enter, close: () => page.unmount() }
}

beforeEach(() => {
  vi.resetAllMocks()
  vi.useFakeTimers()
  steps.send.mockResolvedValue('first')
  steps.onRight.mockResolvedValue(undefined)
})

it('answers a wrong code under the field, and checks the next one with the token that came with it', async () => {
  const { field, resendAt, enter } = await open()
  steps.check.mockResolvedValueOnce({ outcome: 'wrong', token: 'second' })
  await enter('111111')
  expect(field.warning).toBe('驗證碼錯誤')
  expect(resendAt.value).toBeGreaterThan(Date.now())
  steps.check.mockResolvedValueOnce({ outcome: 'expired' })
  await enter('222222')
  expect(field.warning).toBe('驗證碼失效 請點擊重發驗證碼')
  expect(resendAt.value).toBeLessThan(Date.now())
  steps.check.mockResolvedValueOnce({ outcome: 'right', token: 'password' })
  await enter('333333')
  expect(steps.check.mock.calls.map(([, token]) => token)).toEqual(['first', 'second', 'second'])
  expect(steps.onRight).toHaveBeenCalledWith('password')
})

it('does not check a right code again when only the step after it has failed', async () => {
  const { enter } = await open()
  steps.check.mockResolvedValue({ outcome: 'right', token: 'password' })
  steps.onRight.mockRejectedValueOnce(new Error('no network'))
  await enter('123456')
  await enter('123456')
  expect(steps.check).toHaveBeenCalledOnce()
  expect(steps.onRight).toHaveBeenCalledTimes(2)
})

it('checks nothing that can not be right', async () => {
  const { field, enter } = await open()
  await enter('12345')
  expect(field.warning).toBe('')
  await enter('12_456')
  expect(field.warning).toBe('驗證碼錯誤')
  expect(steps.check).not.toHaveBeenCalled()
})

it('says that another code is on its way, and for how long there will be no third', async () => {
  const { sendCode, resendAt } = await open()
  expect($showToast).not.toHaveBeenCalled()
  void sendCode()
  await flushPromises()
  expect($showToast).toHaveBeenCalledWith('驗證碼已發送')
  expect(resendAt.value - Date.now()).toBe(180_000)
})

it('has no code to check as long as none could be sent', async () => {
  steps.send.mockRejectedValue(new Error('no network'))
  const { enter, resendAt } = await open()
  expect($errorAlert).toHaveBeenCalledOnce()
  expect(resendAt.value).toBe(0)
  await enter('123456')
  expect($showToast).toHaveBeenCalledWith('請稍後再試')
  expect(steps.check).not.toHaveBeenCalled()
})

const envelope = { Status: 0, Data: null, ErrorMessage: { Code: 429001, Description: '' } }
const tooOften = new ApiFailure(429, new Headers(), envelope)

it('leaves the page when codes are asked for too often, and asks what to do after the last try', async () => {
  steps.send.mockRejectedValueOnce(tooOften)
  await open()
  expect(steps.leave).toHaveBeenCalledOnce()

  const { enter } = await open()
  steps.check.mockResolvedValueOnce({ outcome: 'limit' })
  await enter('123456')
  expect(vi.mocked($confirm).mock.calls[0]?.[0]).toMatchObject({ confirmTitle: '失敗已達上限' })
})

it('says nothing to a person who has gone back before the answer, and leads no further', async () => {
  steps.send.mockImplementationOnce(() => $sleep(5000).then(() => Promise.reject(tooOften)))
  const { close } = await open()
  close()
  await vi.advanceTimersByTimeAsync(5000)
  expect([steps.leave, $showToast, $errorAlert].map((said) => vi.mocked(said).mock.calls)).toEqual([[], [], []])
})

const check = (answer: () => { status?: number; body: unknown }) => {
  vi.useRealTimers()
  fakeBackEnd({ '/VerifictionCode': answer })
  return readCodeCheck(authenticationVerifictionCode({ code: '123456' }, { RegisterVerificationToken: '' }))
}
const refusal = (Code: number, Token: string) => ({
  status: Math.floor(Code / 1000),
  body: { Status: 0, Data: { Token }, ErrorMessage: { Code, Description: '' } },
})

it.each([
  [401009, 'expired'],
  [400014, 'wrong'],
  [400013, 'limit'],
  [401000, 'lapsed'],
  [400000, 'wrong'],
  [500000, 'unread'],
])('reads the refusal %i as %s, and keeps the token for the next try', async (code, outcome) => {
  expect(await check(() => refusal(code, 'next'))).toEqual({ outcome, token: 'next' })
  expect(await check(() => refusal(code, 'invalid'))).toEqual({ outcome })
})

it.each([
  [400000, 400, 'expired'],
  [400000, 200, 'expired'],
  [500000, 500, 'unread'],
  [500000, 200, 'unread'],
])("reads a guest's code that is refused with %i and HTTP %i as %s", async (code, status, outcome) => {
  fakeBackEnd({ SMSAuthenticateForGuest: () => refused(code, status) })
  expect(await smsCodes.guest.check('123456', 'token', '0912345678')).toEqual({ outcome })
})

it.each([
  [2, 'wrong'],
  [3, 'limit'],
  [undefined, 'wrong'],
])('takes a wrong code with the fail count %s for %s', (FailCount, outcome) =>
  expect(outcomeOf({ Success: false, FailCount: FailCount as number })).toBe(outcome),
)

it('does not call a code wrong that nobody has read', async () => {
  await expect(readCodeCheck(Promise.reject(new Error('no network')))).rejects.toThrow('no network')
})

it('asks for a new code if the response is lost, but not if a gateway has turned the request away', async () => {
  const checkBoth = (answer: () => { status: number; body: unknown }) => {
    const checked = check(answer)
    fakeBackEnd({ '': answer })
    return Promise.allSettled([checked, smsCodes.guest.check('123456', 'token', '0912345678')])
  }
  const expired = { status: 'fulfilled', value: { outcome: 'expired' } }
  expect(await checkBoth(() => ({ status: 200, body: '<html>' }))).toEqual([expired, expired])
  expect((await checkBoth(() => ({ status: 403, body: '<html>' }))).map(({ status }) => status)).toEqual([
    'rejected',
    'rejected',
  ])
  const failing = { Status: 0, Data: null, ErrorMessage: { Code: 500000, Description: '' } }
  expect(await checkBoth(() => ({ status: 500, body: failing }))).toMatchObject([
    { value: { outcome: 'unread' } },
    { value: { outcome: 'unread' } },
  ])
})
