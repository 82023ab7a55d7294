/*
 * Runs the request objects of the hosts module against a mocked `fetch` and checks which token a
 * call carries, when that token is renewed, and how an answer becomes data or an error. Helpers
 * first write a membership, device record or chat token with a chosen lifetime into storage. The
 * fake back end then answers by the end of the path and records what was sent, so that a test can
 * count the calls and read their headers. Several answers change the stored member or device while
 * they are on their way, to show that a late result does not reach the wrong owner.
 */
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { $getLocalStorageControl, $setLocalStorageControl, updateDeviceRecord } from '@/base/deviceRecord'
import { onAppEvent, raiseAppEvent } from '@/base/events'
import { isOnline } from '@/device/network'
import { crashLog } from '@/device/vendors/crashLog'
import { accountPersonalInfo } from './endpoints/account'
import { evChargingOrdersBillPay, evChargingOrdersStop, postEvChargingOrders } from './endpoints/charging'
import { postInvoiceCarrier, putInvoiceCarrier } from './endpoints/invoices'
import { orderGetIntegrationOrderWriteoff } from './endpoints/orders'
import { paymentFamilyMartPlusPayCreateBankQrcode } from './endpoints/orderPayments'
import { authenticationDovrinGetECToken, authenticationLogout } from './endpoints/signIn'
import { callServerDrivenApi } from './serverDriven'
import { fakeBackEnd, refused, success } from './fakeBackEnd'
import {
  apiRequest,
  assemblyRequest,
  billServiceKGIRequest,
  billServiceRequest,
  chatRequest,
  ecRequest,
  getChatAuthToken,
  memberAccountRequest,
  notificationBoxRequest,
} from './hosts'
import { ApiFailure, LostWrite, url } from './http'
import { storeChatAuth } from './live/chatAuth'
import { memberRecord, readMembership, storeMembership } from './session/membership'
import { useAppStore } from './store/appStore'
import { isDeviceTokenExpired, isMemberTokenExpiring } from './session/tokens'

// Online unless a test says otherwise. Tests go offline with `mockReturnValueOnce`, which holds
// for a single check; the next one is online again.
vi.mock('@/device/network', () => ({ isOnline: vi.fn(() => true) }))

const minute = 60_000
const at = (offset: number) => new Date(Date.now() + offset).toISOString()
/**
 * Token data as the refresh endpoint returns it. The name marks both tokens, so `new` gives
 * `new-access` and `new-refresh`, and an assertion can tell which pair was used.
 */
const tokens = (name: string, lifetime = 30 * minute) => ({
  AccessToken: `${name}-access`,
  RefreshToken: `${name}-refresh`,
  CreateDate: at(0),
  AccessTokenExpireDate: at(lifetime),
  RefreshTokenExpireDate: at(24 * 60 * minute),
})
/**
 * Stores a signed-in member. The creation time is set a minute back because a record from the
 * future counts as expiring. A lifetime of 10_000 is below the 30 s limit, so the next call
 * refreshes first; the default of 30 minutes leaves the token alone.
 */
const member = (name: string, lifetime?: number) =>
  storeMembership({
    ...memberRecord(tokens(name, lifetime), { loginType: 3, version: '1' }),
    clientCreateDate: Date.now() - minute,
  })

/**
 * Shaped like a JWT with nothing but its middle part, which holds the account id. Tokens made from
 * different ids therefore belong to different members.
 */
const account = (id: string) => `.${btoa(JSON.stringify({ ServiceAccountAId: id }))}.`
/**
 * Replaces only the access token of the record that `member` has just stored, so the refresh token
 * is still `1-refresh` for id 1.
 */
const signIn = (id: string, lifetime?: number) => {
  member(id, lifetime)
  storeMembership({ ...readMembership(), AccessToken: account(id) })
}

const { member: memberCalls, device, open } = apiRequest

beforeEach(() => {
  localStorage.clear()
  // The store outlives a test, so its login status has to be taken again from the emptied storage.
  useAppStore().setLoginStatus()
})

describe('the member token', () => {
  it('is refreshed once for ten calls made together, which then all carry the new one', async () => {
    member('old', 10_000)
    const { to } = fakeBackEnd({ RefreshToken: () => success(tokens('new')), Info: () => success({}) })
    await Promise.all(Array.from({ length: 10 }, () => memberCalls.get('/Info')))
    expect(to('RefreshToken').map(({ body }) => JSON.parse(body))).toEqual([
      { accessToken: 'old-access', refreshToken: 'old-refresh' },
    ])
    // The set folds ten equal headers into one. A single call sent with the old token would add a
    // second entry and fail the test.
    expect(new Set(to('Info').map(({ headers }) => headers.harvoauth))).toEqual(
      new Set(['CommunityUserToken new-access']),
    )
    // The refresh answer has no login type, so it must be carried over from the old record.
    expect(readMembership()).toMatchObject({ loginType: 3, RefreshToken: 'new-refresh' })
  })

  // The last column tells whether the member stays signed in. The session ends on code 401000, on
  // status 0 without an error, and on a success whose data is null. Answers that may come from a
  // failing host or a gateway, such as HTML, cut-off JSON or code 500000, keep the old tokens for
  // a later try.
  it.each([
    ['refused for good', () => refused(401000), false],
    ['answered without tokens', () => ({ body: { Status: 0 } }), false],
    ['answered by a success without data', () => success(null), false],
    ['refused for now', () => refused(400000, 400), true],
    ['refused by a host that fails', () => refused(500000, 500), true],
    ['refused with status 200 by a host that fails', () => refused(500000, 200), true],
    ['answered by a status in words', () => ({ body: { Status: 'error' } }), true],
    ['answered by an error in words', () => ({ body: { ErrorMessage: 'Too many requests' } }), true],
    ['answered by a page of HTML with an error', () => ({ status: 502, body: '<html>' }), true],
    ['answered by a page of HTML with status 200', () => ({ body: '<html>' }), true],
    ['answered by an empty body', () => ({ body: '' }), true],
    ['answered by truncated JSON', () => ({ body: '{"Status":1,"Data":{"Acc' }), true],
    ["answered by a gateway's JSON", () => ({ body: { message: 'Service unavailable' } }), true],
    ['answered by a success without tokens in it', () => success({}), true],
  ])('%s: the member stays signed in or is signed out, never between', async (_, answer, stays) => {
    member('old', 10_000)
    localStorage.setItem('ChatAuth', 'x')
    const store = useAppStore()
    store.setLoginStatus()
    store.bonusInfo = { BonusSum: 5, Bonus: [] }
    const failed = vi.fn()
    // The two outcomes raise different events, and the one expected here must come exactly once.
    const stop = onAppEvent(stays ? 'memberTokenRefreshFailed' : 'sessionExpired', failed)
    fakeBackEnd({ RefreshToken: answer })
    await memberCalls.get('/Info').catch(() => undefined)
    stop()
    expect(failed).toHaveBeenCalledOnce()
    // Membership, login status and chat token have to agree: three times true or three times
    // false, never a mixture.
    expect([readMembership() !== null, store.loginStatus, localStorage.getItem('ChatAuth') !== null]).toEqual(
      Array(3).fill(stays),
    )
    // The bonus of 5 belongs to the member, so it goes when the session ends and stays when only
    // the refresh has failed.
    expect(store.bonusSum).toBe(stays ? 5 : 0)
    expect(readMembership()?.RefreshToken).toBe(stays ? 'old-refresh' : undefined)
  })

  it('is refreshed all the same when the first response is lost', async () => {
    member('old', 10_000)
    // The first refresh call throws the error that `fetch` gives for a broken connection, and the
    // next one succeeds. The test passes only if the refresh is tried again before the waiting
    // call goes out.
    let isLost = true
    const { to } = fakeBackEnd({
      RefreshToken() {
        if (!isLost) return success(tokens('new'))
        isLost = false
        throw new TypeError('Failed to fetch')
      },
      Info: () => success({}),
    })
    await memberCalls.get('/Info')
    expect(to('Info')[0]?.headers.harvoauth).toBe('CommunityUserToken new-access')
  })

  type Answer = ReturnType<Parameters<typeof fakeBackEnd>[0][string]>
  // Hands the token alone to the answer, cut from a header such as `CommunityUserToken
  // new-access`, so that a test can accept one token and refuse another.
  const renewing = (info: (token?: string) => Answer, renew = (): Answer => success(tokens('new'))) =>
    fakeBackEnd({ RefreshToken: renew, Info: ({ headers }) => info(headers.harvoauth?.split(' ')[1]) })

  it('is refreshed once when the host no longer takes it, however many calls learn of it', async () => {
    member('old')
    // The old token has 30 minutes left, so nothing is refreshed beforehand. It is the refusal
    // with 401000 that sets off the refresh, after which each of the three calls is sent again.
    const { to } = renewing((token) => (token === 'new-access' ? success('怡君') : refused(401000)))
    const answers = await Promise.all([1, 2, 3].map(() => memberCalls.get('/Info')))
    expect(answers.map(({ Data }) => Data)).toEqual(Array(3).fill('怡君'))
    expect(to('RefreshToken')).toHaveLength(1)
  })

  it('is not refreshed again for a call that learns of it later', async () => {
    member('old')
    let answerSlowly = () => {}
    const delay = new Promise<void>((resolve) => (answerSlowly = resolve))
    const check = (header = '') => (header.endsWith(' new-access') ? success('怡君') : refused(401000))
    const { to } = fakeBackEnd({
      RefreshToken: () => success(tokens('new')),
      Info: ({ headers }) => check(headers.harvoauth),
      Slow: ({ headers }) => delay.then(() => check(headers.harvoauth)),
    })
    // Sent first, so it carries the old token, but its refusal is held back until the other call
    // has brought in the new one.
    const slow = memberCalls.get('/Slow')
    await memberCalls.get('/Info')
    // The refusal now arrives when a newer token is already stored. The call should be repeated
    // with that one, and a second refresh would show in the count below.
    answerSlowly()
    expect((await slow).Data).toBe('怡君')
    expect(to('RefreshToken')).toHaveLength(1)
  })

  it('ends the session when the host refuses to refresh it too', async () => {
    member('old')
    renewing(
      () => refused(401000),
      () => refused(401000),
    )
    await expect(memberCalls.get('/Info')).rejects.toThrow()
    expect(readMembership()).toBeNull()
  })

  // Code 401000 does not speak of the token in these two cases. One call opts out with `renews:
  // false`, the other goes to a host where no renewal follows. Neither is sent a second time.
  it.each([
    ['a request', () => memberCalls.post('/Info', undefined, { renews: false })],
    ['the host of accounts', () => memberAccountRequest.member.post('/Info')],
  ])('is left alone after a refusal that means something else: %s', async (_, send) => {
    member('old')
    const { to } = renewing(() => refused(401000))
    await expect(send()).rejects.toThrow()
    expect([to('Info').length, to('RefreshToken').length]).toEqual([1, 0])
  })

  it('does not come back when its owner signed out while it was being refreshed', async () => {
    member('old', 10_000)
    fakeBackEnd({
      RefreshToken: () => {
        // Signs the member out between the refresh request and its answer. The tokens that then
        // arrive must not be written, or the visitor's record would hold a session again.
        storeMembership({ loginType: 0 })
        return success(tokens('new'))
      },
    })
    await memberCalls.get('/Info').catch(() => undefined)
    expect(readMembership()).toEqual({ loginType: 0 })
  })

  it('ends the session if there is nothing to refresh it with', async () => {
    member('old', 10_000)
    // The access token is about to expire and nothing can replace it, so the session ends before
    // any request is sent, the member's own call included.
    storeMembership({ ...readMembership(), RefreshToken: undefined })
    const { sent } = renewing(() => success({}))
    await expect(memberCalls.get('/Info')).rejects.toThrow()
    expect(readMembership()).toBeNull()
    expect(sent).toEqual([])
  })

  it('is not refreshed offline, which nobody is told of', async ({ onTestFinished }) => {
    member('old', 10_000)
    // Only the first check finds the phone offline, which is enough to skip the refresh. The call
    // itself still goes out with the old token, which has 10 s left.
    vi.mocked(isOnline).mockReturnValueOnce(false)
    const failed = vi.fn()
    const stop = onAppEvent('memberTokenRefreshFailed', failed)
    onTestFinished(() => void stop())
    const { to } = renewing(() => success({}))
    await memberCalls.get('/Info')
    expect([to('RefreshToken').length, to('Info').length]).toEqual([0, 1])
    expect(failed).not.toHaveBeenCalled()
  })

  it('is needed for any request of a member', async () => {
    const { sent } = fakeBackEnd({ Info: () => success({}) })
    // The membership is empty here, so the call fails before it reaches `fetch`.
    await expect(memberCalls.get('/Info')).rejects.toThrow()
    expect(sent).toEqual([])
  })

  it('leaves the answers to their member: also after a refresh, and never to the next member', async () => {
    signIn('1', 10_000)
    // The refreshed token carries the same account id, so the answer still belongs to the member
    // who asked and is stored. A change of token alone is no change of member.
    fakeBackEnd({
      RefreshToken: () => success({ ...tokens('new'), AccessToken: account('1') }),
      PersonalInfo: () => success({ Name: '怡君' }),
    })
    await accountPersonalInfo()
    expect(readMembership()).toMatchObject({ RefreshToken: 'new-refresh', personalInfo: { Name: '怡君' } })

    // Answers a request of member 1 after member 2 has signed in. Neither the personal details nor
    // the chat token may be stored then.
    const late = (answer: unknown) => () => {
      signIn('2')
      return success(answer)
    }
    fakeBackEnd({ PersonalInfo: late({ Name: '怡君' }), 'Chat/Token': late({ Token: 'chat' }) })
    await accountPersonalInfo().catch(() => undefined)
    expect(readMembership()?.personalInfo).toBeNull()
    signIn('1')
    await getChatAuthToken().catch(() => undefined)
    expect(localStorage.getItem('ChatAuth')).toBeNull()
  })

  // The dates are offsets in milliseconds from the frozen clock. The defaults make a valid token,
  // created a second ago and expiring in a minute, and each row changes what it tests. The limit
  // is inclusive: 30_000 counts as expiring, 31_000 does not. A visitor has no token to refresh,
  // even with the expiry reached.
  it.each([
    ['31 s left', { clientExpireDate: 31_000 }, false],
    ['30 s left', { clientExpireDate: 30_000 }, true],
    ['written in the future', { clientCreateDate: 1000 }, true],
    ['written this very moment', { clientCreateDate: 0 }, false],
    ['a visitor', { loginType: 0, clientExpireDate: 0 }, false],
  ])(
    'with %s',
    (
      _,
      {
        loginType = 3,
        clientCreateDate = -1000,
        clientExpireDate = minute,
      }: object & Partial<Record<'loginType' | 'clientCreateDate' | 'clientExpireDate', number>>,
      expiring,
    ) => {
      // The clock has to stand still, or a few milliseconds would pass between storing and
      // checking and blur the cases at the very limit.
      vi.useFakeTimers({ now: 1e12 })
      storeMembership({
        loginType: loginType === 0 ? 0 : 3,
        accessTokenCheckVersion: '1',
        clientCreateDate: 1e12 + clientCreateDate,
        clientExpireDate: 1e12 + clientExpireDate,
      })
      expect(isMemberTokenExpiring()).toBe(expiring)
      vi.useRealTimers()
    },
  )

  it.each(['accessTokenCheckVersion', 'clientCreateDate', 'clientExpireDate'])(
    'is refreshed if its record has no %s, as those of old versions',
    (field) => {
      // The whole record is checked first, so that the change to true can only come from the field
      // removed next.
      member('old')
      expect(isMemberTokenExpiring()).toBe(false)
      storeMembership({ ...readMembership(), [field]: undefined })
      expect(isMemberTokenExpiring()).toBe(true)
    },
  )
})

describe("a member's pending request", () => {
  /** An answer during which the next member signs in. */
  const tooLate = (answer: { status?: number; body: unknown }) => () => {
    // Runs while the fake host is answering, so the request left as member 1 and its result comes
    // back under member 2.
    signIn('2')
    return answer
  }

  it("is not sent with the next member's token after a refresh", async () => {
    signIn('1', 10_000)
    const { to } = fakeBackEnd({ RefreshToken: tooLate(success(tokens('new'))), Name: () => success(null) })
    await expect(memberCalls.put('/Name', { Name: '怡君' })).rejects.toThrow('signed out')
    expect(to('Name')).toEqual([])
  })

  it('does not end the session of the next member', async () => {
    signIn('1', 10_000)
    // This refusal would normally end the session. Here it concerns the tokens of member 1, so the
    // record of member 2 has to survive it.
    fakeBackEnd({ RefreshToken: tooLate(refused(401000)) })
    await expect(memberCalls.get('/Name')).rejects.toThrow('signed out')
    expect(readMembership()?.AccessToken).toBe(account('2'))
  })

  it("is not retried with the next member's token", async () => {
    signIn('1')
    // A chat token with 30 minutes left lets the message go out at once. After the refusal neither
    // a new chat token nor a second message may be requested, which is why only one request is
    // counted.
    storeChatAuth({ Token: 'of 1', ChatUserId: 1, ExpiredAt: at(30 * minute) })
    const { sent } = fakeBackEnd({ Message: tooLate(refused(401000)), 'Chat/Token': () => success({ Token: 'of 2' }) })
    await expect(chatRequest.member.post('/Message', { Text: '你好' })).rejects.toThrow('signed out')
    expect(sent).toHaveLength(1)
  })

  it('fails if the member leaves while its answer is held back', async () => {
    signIn('1')
    fakeBackEnd({ Pin: () => success({}) })
    // The host answers at once, but `handleMs` keeps the answer back for 300 ms. The change of
    // member at 100 ms falls into that gap.
    setTimeout(() => signIn('2'), 100)
    const answer = memberCalls.post('/Pin', undefined, { handleMs: 300 })
    await expect(answer).rejects.toThrow('signed out')
    await expect(answer).rejects.toBeInstanceOf(LostWrite) // the host has carried it out
  })

  it.each([
    ['orders', () => ecRequest.device.get('/Orders')],
    ["the storefront's sign-in code", authenticationDovrinGetECToken],
  ])("for %s fails under the device token too, but a visitor's survives the sign-in", async (_, call) => {
    // The device token is still valid, so no renewal comes before the call under test.
    $setLocalStorageControl('time', at(30 * minute))
    fakeBackEnd({ '': tooLate(success({})) })
    await expect(call()).resolves.toMatchObject({ Data: {} })
    // The first call began as a visitor and may finish whoever signs in. This time a member asks,
    // so the sign-in of another one makes the same call fail.
    signIn('1')
    await expect(call()).rejects.toThrow('signed out')
  })
})

describe('the device token', () => {
  const fresh = () => success({ Token: 'new', ExpiredAt: at(30 * minute) })

  // A registered phone with 30 minutes left on its token, so a renewal in these tests comes from a
  // refusal or from a time that the test has changed.
  beforeEach(() => {
    $setLocalStorageControl('code', 'A1B2C3D4E5F6G7H8')
    $setLocalStorageControl('AuthorizationToken', 'old')
    $setLocalStorageControl('time', at(30 * minute))
  })

  it('is renewed once after 401000, and the call sent again', async () => {
    const { to } = fakeBackEnd({
      CommunityUserAccessToken: fresh,
      List: ({ headers }) => (headers.harvoauth === 'CommunityUser new' ? success(['A']) : refused(401000)),
    })
    expect((await device.get('/List')).Data).toEqual(['A'])
    // One List call is refused with the old token and the second carries the new one.
    expect([to('CommunityUserAccessToken').length, to('List').length]).toEqual([1, 2])
  })

  // A refusal by HTTP status alone, for hosts that send no error code in a body.
  const bare = { status: 401, body: '' }

  // Each row gives the header and the exact form in which its host expects the token, then how it
  // refuses, then the renewals after two calls. The first call is refused and renews once. The
  // second finds the token expired and renews again, except for owners' meetings, where expiry
  // alone changes nothing and the count stays at 1.
  it.each([
    ["a member's records", apiRequest.membersDevice, 'harvoauth', 'CommunityUser new', refused(401000), 2],
    ['bills', billServiceRequest.resident, 'harvoauth', 'Resident new', refused(401000), 2],
    ['bank fees', billServiceKGIRequest.resident, 'authorization', 'Resident new', bare, 2],
    ['orders', ecRequest.device, 'authorization', 'new', refused(401000), 2],
    ['the message box', notificationBoxRequest.device, 'authorization', 'Bearer new', bare, 2],
    ["owners' meetings, only if refused", assemblyRequest.device, 'authorization', 'Bearer new', bare, 1],
  ])('is renewed for %s if it is refused or has expired', async (_, host, header, value, refusal, renewals) => {
    const { to } = fakeBackEnd({
      CommunityUserAccessToken: fresh,
      List: ({ headers }) => (headers[header] === value ? success('list') : refusal),
    })
    expect((await host.get('/List')).Data).toBe('list')
    // Clearing the time makes the token count as expired although the host would still accept it.
    $setLocalStorageControl('time', '')
    await host.get('/List')
    expect(to('CommunityUserAccessToken')).toHaveLength(renewals)
  })

  // The limit is 30 s. The values lie a second to either side because the real clock moves on
  // between writing and checking.
  it.each([
    [31_000, false],
    [29_000, true],
  ])('with %i ms left counts as expired: %s', (left, expected) => {
    $setLocalStorageControl('time', at(left))
    expect(isDeviceTokenExpired()).toBe(expected)
  })

  it('is dropped if the phone gets another code meanwhile', async () => {
    $setLocalStorageControl('time', '')
    fakeBackEnd({
      CommunityUserAccessToken() {
        // The token on its way was issued for the earlier code. Storing it would pair it with
        // another device, so the old one stays in place.
        $setLocalStorageControl('code', 'ANOTHERDEVICE001')
        return fresh()
      },
      List: () => success([]),
    })
    await device.get('/List')
    expect($getLocalStorageControl('AuthorizationToken')).toBe('old')
  })

  // The last column counts the requests sent before the 15 s are over. Online the call is held
  // until then, while offline it goes out at once, as no registration can be expected.
  it.each([
    ['for 15 s at most', true, 0],
    ['not at all offline', false, 1],
  ])('waits %s for the registration of a new phone', async (_, online, sentEarly) => {
    updateDeviceRecord({ code: '', time: '' })
    vi.mocked(isOnline).mockReturnValueOnce(online)
    // Hears the call for a registration and does nothing, so `registrationEnded` never comes and
    // only the time limit can release the request.
    const stop = onAppEvent('deviceCodeMissing', () => {})
    const { sent } = fakeBackEnd({ List: () => success([]) })
    vi.useFakeTimers()
    onTestFinished(() => {
      vi.useRealTimers()
      stop()
    })
    // Not awaited: the request cannot finish until the fake clock is moved on below.
    void device.get('/List')
    await vi.advanceTimersByTimeAsync(14_999)
    expect(sent).toHaveLength(sentEarly)
    await vi.advanceTimersByTimeAsync(1)
    expect(sent).toHaveLength(1)
  })

  it('is fetched once for calls made together when it has expired, and not at all without a device code', async () => {
    $setLocalStorageControl('time', '')
    expect(isDeviceTokenExpired()).toBe(true)
    const { to } = fakeBackEnd({ CommunityUserAccessToken: fresh, List: () => success([]) })
    await Promise.all([device.get('/List'), device.get('/List')])
    expect(to('CommunityUserAccessToken')).toHaveLength(1)
    expect($getLocalStorageControl('AuthorizationToken')).toBe('new')

    // A code of blanks counts as none. The token has expired again, yet the count stays at 1, so
    // the list is fetched without a renewal.
    $setLocalStorageControl('code', '  ')
    $setLocalStorageControl('time', '')
    await device.get('/List')
    expect(to('CommunityUserAccessToken')).toHaveLength(1)
  })

  it('waits on a new phone until that has registered', async ({ onTestFinished }) => {
    updateDeviceRecord({ code: '', time: '' })
    const register = () => {
      // The code has to be stored before the event is raised, because the waiting call goes on at
      // the event and needs the code to fetch its token.
      $setLocalStorageControl('code', 'A1B2C3D4E5F6G7H8')
      raiseAppEvent('registrationEnded')
    }
    const stop = onAppEvent('deviceCodeMissing', () => setTimeout(register, 50))
    onTestFinished(() => void stop())
    const { to } = fakeBackEnd({ CommunityUserAccessToken: fresh, List: () => success([]) })
    await device.get('/List')
    expect(to('List').map(({ headers }) => headers.harvoauth)).toEqual(['CommunityUser new'])
  })

  it('is taken whatever status comes with it', async () => {
    $setLocalStorageControl('time', '')
    const { sent } = fakeBackEnd({
      // Status 0 fails other calls, but a token that comes with it is still used.
      CommunityUserAccessToken: () => ({ body: { ...fresh().body, Status: 0 } }),
      List: () => success([]),
    })
    await device.get('/List')
    expect(sent.at(-1)?.headers.harvoauth).toBe('CommunityUser new')
  })

  it('asks for a new registration when the host does not know the device code', async ({ onTestFinished }) => {
    $setLocalStorageControl('time', '')
    const unknown = vi.fn()
    const stop = onAppEvent('deviceCodeUnknown', unknown)
    onTestFinished(() => void stop())
    // The order matters, as the listener's count runs on through both rounds: 500000 must leave it
    // at 0 before 401000 raises it to 1. Only the second code means that the device is unknown.
    for (const code of [500000, 401000]) {
      fakeBackEnd({ CommunityUserAccessToken: () => refused(code) })
      await device.get('/List').catch(() => undefined)
      expect(unknown).toHaveBeenCalledTimes(code === 401000 ? 1 : 0)
    }
  })
})

describe('the chat token', () => {
  // The last column counts the calls to the chat host. A refused token costs two, the refusal and
  // the repeat. One with 10 s left is replaced beforehand, so a single call is enough.
  it.each([
    ['is refused', 30 * minute, 2],
    ['expires in 10 s', 10_000, 1],
  ])('is replaced once if it %s', async (_, lifetime, calls) => {
    member('valid')
    storeChatAuth({ Token: 'old', ChatUserId: 1, ExpiredAt: at(lifetime) })
    const { to } = fakeBackEnd({
      'Chat/Token': () => success({ Token: 'new', ChatUserId: 1, ExpiredAt: at(30 * minute) }),
      Cursor: ({ headers }) => (headers.authorization === 'Bearer new' ? { body: 'success' } : refused(401000)),
    })
    await chatRequest.member.put('/Cursor', {}, { bare: 'text' })
    // Answered from storage: the count below still shows one token request.
    expect(await getChatAuthToken()).toBe('new')
    expect([to('Cursor').length, to('Chat/Token').length]).toEqual([calls, 1])
  })

  it('that nobody can get is no refusal of the chat', async () => {
    member('valid')
    // The token request fails before the chat can judge anything. Its error must not be an
    // `ApiFailure`, or callers would take it for an answer of the chat host.
    fakeBackEnd({ 'Chat/Token': () => refused(500000, 500), Rooms: () => refused(401000) })
    await expect(chatRequest.member.get('/Rooms')).rejects.not.toBeInstanceOf(ApiFailure)
  })
})

describe('a request', () => {
  it('puts its data where the method wants it', async () => {
    const { sent } = fakeBackEnd({ Options: () => success({}), getMessageCount: () => success(0) })
    // The path lacks its leading slash and already has a query. The slash is added, the data is
    // joined on with `&`, the array repeats its key and the undefined value is left out.
    await open.get('v3/Options?a=1', { ServiceIds: [3, 7], name: '林 & 陳', none: undefined })
    await open.delete('/Options', { id: 1 })
    await open.put('/Options', { id: 1 })
    await open.post('/App/getMessageCount', new URLSearchParams({ id: '1' }))
    // Only the media type is compared, since a charset may follow the semicolon. DELETE and PUT
    // both send JSON but under different types, and `URLSearchParams` goes out as a form.
    expect(sent.map(({ url, body, headers }) => [url, body, headers['content-type']?.split(';')[0]])).toEqual([
      [`/core/api/v3/Options?a=1&ServiceIds=3&ServiceIds=7&name=${encodeURIComponent('林 & 陳')}`, '', undefined],
      ['/core/api/Options', '{"id":1}', 'application/json-patch+json'],
      ['/core/api/Options', '{"id":1}', 'application/json'],
      ['/core/api/App/getMessageCount', 'id=1', 'application/x-www-form-urlencoded'],
    ])
    expect(sent[0]).toMatchObject({ headers: { 'x-app-version': useAppStore().version }, cache: 'no-store' })
  })

  it('that is refused with HTTP 200 throws the refusal, and keeps the token', async () => {
    member('valid')
    // The same code with HTTP 401 would renew the token and repeat the call. With HTTP 200 it is
    // an ordinary refusal: one request, no refresh.
    const { to } = fakeBackEnd({ Notify: () => refused(401000, 200) })
    await expect(memberCalls.put('/Notify')).rejects.toMatchObject({ status: 200, data: { Status: 0 } })
    expect([to('Notify').length, to('RefreshToken').length]).toEqual([1, 0])
  })

  // None of these bodies is a usable envelope, not even valid JSON such as `null` or `[1]`. A read
  // fails with a plain error. A write gives `LostWrite` instead, because the host may have carried
  // it out.
  it.each(['', '<html></html>', 'null', '[1]', '{}'])(
    'that is answered by %o fails, and is no refusal',
    async (body) => {
      fakeBackEnd({ Info: () => ({ body }) })
      const failure = await open.get('/Info').catch((error: unknown) => error)
      expect([failure instanceof ApiFailure, failure instanceof LostWrite]).toEqual([false, false])
      await expect(open.post('/Info')).rejects.toBeInstanceOf(LostWrite)
    },
  )

  // With `text` a quoted JSON string loses its quotes and a page of HTML is rejected. With `true`
  // the whole body is parsed as the data, so `null` is a valid result here, though it fails where
  // an envelope is expected.
  it.each([
    ['text', '"success"', 'success'],
    ['text', '', ''],
    ['text', '<!doctype html><h1>Bad gateway</h1>', 'unreadable'],
    [true, 'null', null],
    [true, '[1', 'unreadable'],
  ] as const)('without an envelope (%s) reads %s as %o', async (bare, body, expected) => {
    fakeBackEnd({ Info: () => ({ body }) })
    const answer = open.get('/Info', undefined, { bare }).then(
      ({ Data }) => Data,
      () => 'unreadable',
    )
    expect(await answer).toBe(expected)
  })

  // `it.for` passes the row as one array and the test context after it, which `it.each` would not
  // do. The number is the limit in seconds that the call must keep to.
  it.for<[string, number, () => Promise<unknown>]>([
    ['a look-up', 20, () => open.get('/Info')],
    ['signing out', 10, authenticationLogout],
    ['starting a charge', 50, () => postEvChargingOrders('CH1', 1, 1)],
    ['stopping a charge', 50, () => evChargingOrdersStop(1)],
    ['paying for a charge', 50, () => evChargingOrdersBillPay(1, { Prime: 'card', PayMethod: 1 })],
    ['adding a barcode carrier', 65, () => postInvoiceCarrier({ Code: '/ABC1234', IsDefault: true })],
    ['changing a barcode carrier', 65, () => putInvoiceCarrier({ Code: '/ABC1234', IsDefault: true })],
    ['an order', 30, () => ecRequest.device.post('/Order')],
    [
      'a wallet payment',
      60,
      () => paymentFamilyMartPlusPayCreateBankQrcode({ HashCode: '', OnlineTrading: '', StoreConfirmUrl: '' }),
    ],
    ['the refund of an order', 60, () => orderGetIntegrationOrderWriteoff({ OrderId: 1 })],
  ])('%s times out after %i s, also without AbortSignal.timeout', async ([, seconds, request], { onTestFinished }) => {
    member('slow')
    // With valid tokens for member and device no renewal comes first, so the time measured belongs
    // to the request itself.
    $setLocalStorageControl('time', at(30 * minute))
    // Imitates a platform without `AbortSignal.timeout`. The limit then has to come from an
    // ordinary timer, which the fake clock can move.
    const missing = vi.spyOn(AbortSignal, 'timeout').mockImplementation(() => {
      throw new TypeError('not a function')
    })
    vi.useFakeTimers()
    onTestFinished(() => {
      missing.mockRestore()
      vi.useRealTimers()
    })
    // Never answers by itself: the promise is rejected only when the signal aborts, so a request
    // without a working limit would hang.
    const unanswered = (_: string, { signal }: RequestInit) =>
      new Promise((_, reject) => signal?.addEventListener('abort', () => reject(new Error('aborted'))))
    vi.stubGlobal('fetch', unanswered)
    const failed = vi.fn()
    request().catch(failed)
    // Stops one millisecond short, at 19,999 ms for a look-up of 20 s. Nothing may have failed
    // yet, and the next millisecond must bring the failure.
    await vi.advanceTimersByTimeAsync(seconds * 1000 - 1)
    expect(failed).not.toHaveBeenCalled()
    await vi.advanceTimersByTimeAsync(1)
    expect(failed).toHaveBeenCalledOnce()
  })

  it.each(['a/b?c=1&d#e', '..', '.', '', '100%', '林'])('keeps the inserted value %o in its place', async (value) => {
    const { sent } = fakeBackEnd({})
    await open.get(url`/Orders/${value}/Bill?sn=${value}`).catch(() => undefined)
    // The value must remain a single path segment and a single query value. Inserted as it stands,
    // `..` would remove `Orders` from the path, and `a/b?c=1&d#e` would add a segment, a parameter
    // and a fragment.
    expect(sent[0]?.url).toMatch(/^\/core\/api\/Orders\/[^/?#]*\/Bill\?sn=[^?&#]*$/)
  })

  it('that content describes never leaves the main back end', async () => {
    const { sent } = fakeBackEnd({})
    // Four spellings that could change the host when joined to a base: a full address, a start
    // with two slashes, a backslash that URL parsing reads as a slash, and an `@` that turns what
    // precedes it into user information.
    const paths = ['https://evil.example/GetCampaignBanners', '//evil.example/x', '/\\evil.example', '@evil.example']
    await Promise.allSettled(paths.map((Path) => callServerDrivenApi({ HttpMethod: 'GET', Path })))
    // The expected list has one entry for each path, so this also proves that all four were sent,
    // and not merely dropped.
    expect(sent.map(({ url }) => url.startsWith('/core/api/'))).toEqual(paths.map(() => true))
  })

  it('that fails is noted in the crash log, without ids and query', async () => {
    const write = vi.spyOn(crashLog, 'write')
    fakeBackEnd({})
    await open.get(url`/v3.1/Push/${'APA91b:secret'}/Tags?phone=${'0912345678'}`).catch(() => undefined)
    // The inserted id becomes `*` and the query is cut off, so neither value reaches the log. The
    // closing number is the error code that the fake back end gives for an unknown path.
    expect(write).toHaveBeenLastCalledWith('[request failed] GET /v3.1/Push/*/Tags 404000')
  })

  it('can hold a success back, but not a failure', async ({ onTestFinished }) => {
    vi.useFakeTimers({ shouldAdvanceTime: true }) // a real timer can end a millisecond early by Date.now()
    onTestFinished(() => void vi.useRealTimers())
    const { sent } = fakeBackEnd({ Pin: () => success({}), Wrong: () => refused(400001, 400) })
    const started = Date.now()
    // A refusal is passed on at once, though 800 ms were asked for.
    await open.post('/Wrong', undefined, { handleMs: 800 }).catch(() => undefined)
    expect(Date.now() - started).toBeLessThan(700)
    await open.post('/Pin', undefined, { handleMs: 800 })
    expect(Date.now() - started).toBeGreaterThanOrEqual(800)
    // The host is told of the delay too: the headers carry the requested time and the moment at
    // which the request began, both as text.
    expect(sent[0]?.headers).toMatchObject({ handlems: '800', starttime: String(started) })
  })
})
