// @vitest-environment node
import { mkdtempSync } from 'node:fs'
import { createServer, type Server } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { isRecord } from './fields.ts'
import { hosts } from './hosts/hosts.ts'
import { areas } from './loadAreas.ts'
import { createSandbox } from './server.ts'
import welcome from './welcome.json' with { type: 'json' }

/**
 * The tests send these back as the caller's side of the same secret: the maintenance one after
 * `ApiKey`, the events one after `Bearer`. Both sides read this object, so a changed value here
 * needs no change in the tests.
 */
const keys = { maintenance: 'maintenance-key', events: 'events-key', pushVendor: 'vendor-key' }

/**
 * Both are replaced by each `start`. The helpers read `address` when they run, so a helper made
 * before a restart reaches the new server.
 */
let server: Server
let address: string

/**
 * Puts a sandbox behind a bare HTTP server. A call that it passes on ends as a 204 without a body,
 * which `call` can't parse, so such a call fails its test instead of going unnoticed. `memory` is
 * the path of a file through which a later sandbox can pick up the state.
 */
async function start(memory?: string) {
  const sandbox = createSandbox({ keys, memory })
  server = createServer((call, response) => sandbox.answer(call, response, () => response.writeHead(204).end()))
  server.on('upgrade', sandbox.connect)
  // Port 0 lets the system choose a free one, so test runs don't collide. The port is known only
  // once the server listens, hence the wait before `server.address()`.
  await new Promise<void>((listening) => server.listen(0, '127.0.0.1', listening))
  // Node's type also allows a text (for a pipe) and null. As `typeof null` is 'object' too, the
  // port is read with `?.`.
  const bound = server.address()
  address = `http://127.0.0.1:${typeof bound === 'object' ? bound?.port : ''}`
}

function stop() {
  // Event streams and kept-alive connections would otherwise hold the old server open after
  // `close`, which by itself only stops new ones.
  server.closeAllConnections()
  // Nothing waits for the end of this, since the next `start` asks for a new port and can't clash
  // with the old one.
  server.close()
}

// The arrow matters: Vitest passes its test context to the hook, and `beforeEach(start)` would
// take that for the `memory` path.
beforeEach(() => start())
afterEach(stop)

/**
 * Hides the platform's own `Headers` type in this file. A plain record can be spread into another,
 * as `call` and several tests do, while spreading an instance of the platform's class gives no
 * headers.
 */
type Headers = Record<string, string>

interface Options {
  body?: object
  headers?: Headers
}

/** Calls like the app does. The answer holds the HTTP status beside the body's own fields. */
async function call(method: string, path: string, { body, headers }: Options = {}): Promise<Record<string, unknown>> {
  // POST and DELETE calls to these three hosts carry JSON under the JSON Patch content type; a
  // PUT, or a call to another host, uses plain JSON. The dots in the pattern stand for the
  // slashes. A test can still send another type, because its own headers are spread last.
  const isPatch = /^.hosts.(core|accounts|notifications)/.test(path) && /POST|DELETE/.test(method)
  const isForm = body instanceof FormData
  // A form gets no type here, since `fetch` must write it itself with the boundary between the
  // parts. Without a body the value is undefined, and spreading that adds nothing.
  const type = body && !isForm && { 'content-type': isPatch ? 'application/json-patch+json' : 'application/json' }
  const response = await fetch(address + path, {
    method,
    headers: { 'x-app-version': '4.20.2', ...type, ...headers },
    body: isForm ? body : JSON.stringify(body),
  })
  // An answer that isn't JSON makes this throw, so tests of broken answers, streams and files use
  // `fetch` directly.
  const answer: unknown = await response.json()
  // A body that isn't a record goes under `Data`, where the tests can reach it like other answers.
  // The HTTP status comes last and wins over a field `status` in the body; `Status` with a capital
  // is another field and stays.
  return { ...(isRecord(answer) ? answer : { Data: answer }), status: response.status }
}

/** Follows a path of names through an answer to a text. */
function read(value: unknown, ...names: string[]): string {
  // Each round takes off one name: for 'Data', 'Token' it steps into `Data`, then into `Token`,
  // then finds no name left and checks the value. A missing step turns into undefined and is
  // reported only at the end, as "got undefined". Numbers are refused as well.
  const [name, ...rest] = names
  if (name !== undefined) return read(isRecord(value) ? value[name] : undefined, ...rest)
  if (typeof value !== 'string') throw new Error(`Expected a text, got ${JSON.stringify(value)}`)
  return value
}

/**
 * The scheme tells whose token follows: `CommunityUserToken` for a signed-in member,
 * `CommunityUser` for a phone.
 */
const harvo = (scheme: string, token: string): Headers => ({ harvoauth: `${scheme} ${token}` })

/** Opens a session and gives the auth headers that the app would take from its records. */
async function open(person: string) {
  const answer = await call('POST', '/sandbox/session', { body: { person } })
  // Each record is a JSON text inside the JSON answer, as local storage holds only texts, so it
  // has to be parsed a second time.
  const record = (name: string): unknown => JSON.parse(read(answer, 'localStorage', name))
  const membership = record('Membership')
  const deviceToken = read(record('control'), 'AuthorizationToken')
  // A visitor's `Membership` has no tokens, and `read` would throw on it. The `member` headers of
  // a visitor are therefore of no use, only the `device` ones.
  const accessToken = person === 'visitor' ? '' : read(membership, 'AccessToken')
  return {
    record,
    accessToken,
    deviceToken,
    code: read(record('control'), 'code'),
    refreshToken: person === 'visitor' ? '' : read(membership, 'RefreshToken'),
    member: { headers: harvo('CommunityUserToken', accessToken) },
    device: { headers: harvo('CommunityUser', deviceToken) },
  }
}

/**
 * The code's leading three digits are the HTTP status: 401008 / 1000 is 401.008, rounded down to
 * 401. Used with `toMatchObject`, it leaves room for further fields, such as a description or a
 * new token in `Data`.
 */
const refused = (code: number) => ({ Status: 0, ErrorMessage: { Code: code }, status: Math.floor(code / 1000) })

/**
 * The guest test passes an SMS code as `password`, since both ways of signing in share this body.
 */
const signInBody = (phoneAccount: string, password: string) => ({
  loginType: 'Harvo',
  device: 'Android',
  model: 'Pixel',
  uuid: 'my-phone',
  phoneParam: { phoneAccount, password },
})

/**
 * Takes the last code of the list, so call it right after the step that sends one and before
 * another is sent.
 */
async function latestCode() {
  const { Data } = await call('GET', '/sandbox/codes')
  return read(Array.isArray(Data) ? Data.at(-1) : undefined, 'code')
}

it('names every endpoint of a host once', () => {
  for (const { routes } of Object.values(hosts)) {
    // Parameters lose their names, because `/a/{id}` and `/a/{name}` match the same calls and
    // would count as one endpoint twice.
    const names = routes.map(({ method, path }) => `${method} ${path.replace(/\{\w+\}/g, '{}')}`)
    // A set drops repeats and keeps the order, so the two lists differ exactly when a name occurs
    // twice, and the failure shows which.
    expect(names).toEqual([...new Set(names)])
  }
})

describe('a new phone', () => {
  it('registers, signs the sample member in and brings her home over', async () => {
    const about = { uuid: 'my-phone', fcmPushSn: 'push-id', device: 'Android', version: '15', model: 'Pixel' }
    // No auth header yet: the phone first gets a device code, then trades it for the token that
    // the later calls carry.
    const registration = await call('POST', '/hosts/core/api/v3.46/Valid/ValidDevice', { body: about })
    const DeviceCode = read(registration, 'Data', 'DeviceSn')
    expect(DeviceCode).toMatch(/^[A-Z0-9]{16}$/)
    const token = await call('POST', '/hosts/core/api/v3/Valid/CommunityUserAccessToken', { body: { DeviceCode } })
    // Other phones recognise a scanned device token by its length.
    expect(read(token, 'Data', 'Token')).toHaveLength(172)
    const device = { headers: harvo('CommunityUser', read(token, 'Data', 'Token')) }
    const list = '/hosts/core/api/Community/GetUserCommunityList'
    expect(await call('GET', list, device)).toMatchObject({ Status: 1, Data: [] })

    const login = '/hosts/accounts/api/ServiceAccountSet/Login'
    const { phone, password } = welcome
    // A wrong password and an unknown phone number have codes of their own, though both come with
    // status 401.
    expect(await call('POST', login, { ...device, body: signInBody(phone, 'wrong') })).toMatchObject(refused(401000))
    expect(await call('POST', login, { ...device, body: signInBody('0900000000', password) })).toMatchObject(
      refused(401008),
    )
    const answer = await call('POST', login, { ...device, body: signInBody(phone, password) })

    const accessToken = read(answer, 'Data', 'AccessToken')
    // The claims are the middle of the token's three parts, divided by dots, and are JSON in
    // base64url.
    const claims: unknown = JSON.parse(Buffer.from(accessToken.split('.')[1] ?? '', 'base64url').toString())
    expect(claims).toMatchObject({ ServiceAccountAId: 'yijun' })
    const headers = harvo('CommunityUserToken', accessToken)
    expect(await call('GET', '/hosts/core/api/Account/PersonalInfo', { headers })).toMatchObject({
      Data: { Name: '林怡君', PhoneAccount: phone },
    })

    const core = '/hosts/core/api/Valid'
    const offered = await call('GET', `${core}/GetApiServiceAccountTabletByExternalMap`, { headers })
    // `toMatchObject` also compares the length of arrays, so this expects exactly three homes, two
    // of them in one community.
    expect(offered).toMatchObject({ Data: [{ com_id: '18030501' }, { com_id: '18030501' }, { com_id: '21090302' }] })
    const val = [{ comId: '18030501', tabletId: 1203 }]
    // The offer was read with the member token, but the choice is sent with the phone's, as it is
    // the phone that gains the home. Only one of the three is taken, so the list below holds one
    // community, which becomes the default.
    await call('POST', `${core}/apiLoginTabletReturn`, { ...device, body: { val } })
    expect(await call('GET', list, device)).toMatchObject({
      Data: [{ id: '18030501', community: '晴川苑', default_community: true }],
    })
  })
})

describe('a call that a real host would refuse', () => {
  const core = '/hosts/core/api'
  // Each row gives the method, path, options, expected code and a text that the description must
  // contain, so that a call refused for the wrong reason fails too. The host `constructor` is
  // there because every plain object inherits a property of that name, which a careless lookup
  // would find.
  it.each([
    ['GET', `${core}/Account/NoSuchThing`, {}, 404000, '/Account/NoSuchThing'],
    ['GET', '/hosts/core/Account/PersonalInfo', {}, 404000, '/api/'],
    ['GET', '/hosts/constructor/api/x', {}, 404000, 'no such host'],
    ['POST', `${core}/Account/PersonalInfo`, {}, 405000, 'GET'],
    ['GET', `${core}/Account/PersonalInfo`, {}, 401000, 'CommunityUserToken'],
    ['GET', `${core}/Account/PersonalInfo`, { headers: harvo('CommunityUser', 'x') }, 401000, 'CommunityUserToken'],
    ['GET', `${core}/Account/PersonalInfo`, { headers: harvo('CommunityUserToken', 'x') }, 401000, 'unknown'],
    ['POST', `${core}/App/GetSystemMaintenance`, { headers: harvo('CommunityUser', 'x') }, 401000, 'no auth'],
    ['GET', `${core}/Account/CheckIsGuestMemberByPhone`, {}, 400000, 'Phone'],
    ['GET', `${core}/Account/CheckIsGuestMemberByPhone?Phone=1&Fone=2`, {}, 400000, 'Fone'],
    ['POST', `${core}/v3/Valid/CommunityUserAccessToken`, { body: { DeviceCode: 7 } }, 400000, 'DeviceCode'],
    [
      'POST',
      `${core}/v3/Valid/CommunityUserAccessToken`,
      { body: {}, headers: { 'content-type': 'application/json' } },
      415000,
      'patch',
    ],
    ['POST', `${core}/App/GetSystemMaintenance`, { headers: { 'x-app-version': '' } }, 400000, 'x-app-version'],
  ])('%s %s %o is refused with %i', async (method, path, options, code, hint) => {
    const answer = await call(method, path, options)
    expect(answer).toMatchObject(refused(code))
    expect(read(answer, 'ErrorMessage', 'Description')).toContain(hint)
  })
})

describe('tokens', () => {
  const personalInfo = '/hosts/core/api/Account/PersonalInfo'

  it('refreshes an expired member token once', async () => {
    const { member, accessToken, refreshToken } = await open('yijun')
    // Expires the tokens already given out without waiting for their time to run out. The phone's
    // token has a word of its own, `device`.
    await call('POST', '/sandbox/tokens', { body: { expire: 'member' } })
    expect(await call('GET', personalInfo, member)).toMatchObject(refused(401000))

    // Sends the expired access token in the header as well as in the body, so this endpoint has to
    // accept it where others refuse it. Both calls below send the same pair: the first uses up the
    // refresh token and the second gets 401000.
    const refresh = () =>
      call('POST', '/hosts/core/api/Authentication/RefreshToken', { ...member, body: { accessToken, refreshToken } })
    const headers = harvo('CommunityUserToken', read(await refresh(), 'Data', 'AccessToken'))
    expect(await call('GET', personalInfo, { headers })).toMatchObject({ Status: 1 })
    expect(await refresh()).toMatchObject(refused(401000))
  })

  it('gives every host its own kind of token', async () => {
    const { member, device, deviceToken, code } = await open('yijun')
    // The chat token is bought with the member token. The chat host then takes only that one, for
    // its API and for joining its hub, and refuses the phone's.
    const chat = read(await call('POST', '/hosts/core/api/Chat/Token', member), 'Data', 'Token')
    const unread = (token: string) =>
      call('GET', '/hosts/chat/api/Room/UnreadCount', { headers: { authorization: `Bearer ${token}` } })
    expect(await unread(chat)).toMatchObject({ Count: 2 })
    expect(await unread(deviceToken)).toMatchObject(refused(401000))

    const joinHub = (token: string) =>
      call('POST', '/hosts/chat/ChatHub/negotiate?a=1', { headers: { authorization: `Bearer ${token}` } })
    expect(await joinHub(chat)).toMatchObject({ status: 200 })
    expect(await joinHub(deviceToken)).toMatchObject(refused(401000))

    // This host wants the phone's token as a bearer token, with the handler's name in a second
    // header and the device code in the body.
    const box = (token: string) => ({
      headers: { authenticationscheme: 'DovrinDeviceAuthenticationHandler', authorization: `Bearer ${token}` },
      body: { DeviceCode: code },
    })
    const count = '/hosts/notifications/api/NotificationBox/CountUnread'
    expect(await call('POST', count, box(deviceToken))).toMatchObject({ Notice: 3, News: 1, Sharing: 0 })

    await call('POST', '/sandbox/tokens', { body: { expire: 'device' } })
    // One expiry counts on both hosts that take the phone's token, although they read it from
    // different headers.
    expect(await call('POST', count, box(deviceToken))).toMatchObject(refused(401000))
    expect(await call('GET', '/hosts/core/api/CommunityMain/GetCommunityInfo', device)).toMatchObject(refused(401000))

    const message = '/hosts/maintenance/api/Provider/DovrinApp/Message'
    const key = (key: string) => ({ headers: { authorization: `ApiKey ${key}` } })
    expect(await call('GET', message, key(keys.maintenance))).toMatchObject({ hasMessage: false })
    expect(await call('GET', message, key('another'))).toMatchObject(refused(401000))
  })

  it('are no use where the app has a key of its own', async () => {
    const event = { event_name: 'PageView', event_params: {}, event_time: '2024-03-01T03:04:05.678Z', app_info: {} }
    const log = (key: string, ...events: object[]) =>
      call('POST', '/hosts/events/api/event/log', { headers: { authorization: `Bearer ${key}` }, body: { events } })
    // The same event twice counts as two. An unlisted name is a bad request (400000), while a
    // token in place of the key is a failed sign-in (401000).
    expect(await log(keys.events, event, event)).toMatchObject({ event_count: 2 })
    expect(await log(keys.events, { ...event, event_name: 'nobody asked' })).toMatchObject(refused(400000))
    expect(await log((await open('yijun')).deviceToken, event)).toMatchObject(refused(401000))
  })

  it('outlive a restart', async () => {
    // A fresh folder for each run, so the first sandbox finds no file from an earlier one.
    const memory = join(mkdtempSync(join(tmpdir(), 'sandbox-')), 'sandbox.json')
    // `beforeEach` has already started a sandbox without a file. It must stop first, since `start`
    // overwrites `server` and `afterEach` closes only the last one.
    stop()
    await start(memory)
    const { member, device } = await open('yijun')
    stop()
    await start(memory)
    // The tokens came from the sandbox before the restart, so the new one can know them only
    // through the file.
    expect(await call('GET', personalInfo, member)).toMatchObject({ Data: { Name: '林怡君' } })
    expect(await call('GET', '/hosts/core/api/CommunityMain/GetCommunityInfo', device)).toMatchObject({
      Data: [{ TabletNote: 'B 棟 12 樓之 3' }, { TabletId: 801 }, { Community: '青禾居' }],
    })
  })
})

describe('SMS codes', () => {
  it('allow three tries, then lead to a new password', async () => {
    const { device } = await open('visitor')
    // Adds a second header beside the phone's own. Its first word names the step that the token is
    // for: checking the code, or setting the password.
    const step = (word: string, token: string) => ({ ...device.headers, registerverificationtoken: `${word} ${token}` })
    const send = async () => {
      const path = '/hosts/core/api/Authentication/SendReSetPasswordVerifictionCode'
      return read(await call('POST', path, { ...device, body: { phone: welcome.phone } }), 'Data', 'Token')
    }
    const check = (token: string, code: string) =>
      call('POST', '/hosts/core/api/Authentication/VerifictionReSetPasswordCode', {
        headers: step('ReSetPasswordVerificationToken', token),
        body: { code },
      })

    const first = await check(await send(), 'wrong')
    expect(first).toMatchObject(refused(400014))
    // Each wrong try answers with a new token, and the next try is made with that one. Two tries
    // give 400014 and 400013 ends the chain: the first token comes from `send`, the second from
    // the first refusal, the third from the second.
    const second = await check(read(first, 'Data', 'Token'), 'wrong')
    expect(await check(read(second, 'Data', 'Token'), 'wrong')).toMatchObject(refused(400013))

    // Sending another code starts a new chain, so the three failures above don't count against it.
    const token = await send()
    const pass = read(await check(token, await latestCode()), 'Data', 'Token')
    const renew = () =>
      call('POST', '/hosts/core/api/Authentication/ReNewPassword', {
        headers: step('ReNewPasswordToken', pass),
        body: { password: 'Rainy5678' },
      })
    expect(await renew()).toMatchObject({ Status: 1 })
    // The token from the checked code sets one password only; using it again is refused.
    expect(await renew()).toMatchObject(refused(401000))
    const body = signInBody(welcome.phone, 'Rainy5678')
    expect(await call('POST', '/hosts/accounts/api/ServiceAccountSet/Login', { ...device, body })).toMatchObject({
      Status: 1,
    })
  })

  it('stand for the password of a guest, once', async () => {
    const { device } = await open('visitor')
    const phone = '0966012012'
    const sent = await call('POST', '/hosts/ecommerce/api/Verification/SendSMSAuthenticateForGuest', {
      body: { phone },
    })
    const code = await latestCode()
    // The code takes the place of the password. It is refused until the code has been checked,
    // works once after that, and is then used up.
    const signIn = () =>
      call('POST', '/hosts/accounts/api/ServiceAccountSet/Login', { ...device, body: signInBody(phone, code) })
    expect(await signIn()).toMatchObject(refused(401000))
    const body = { Code: code, Jwt: read(sent, 'Data', 'Jwt'), Phone: phone, Source: 'DovrinApp' }
    const checked = await call('POST', '/hosts/ecommerce/api/Verification/SMSAuthenticateForGuest', { body })
    expect(checked).toMatchObject({ Data: { Success: true } })
    expect(await signIn()).toMatchObject({ Status: 1 })
    expect(await signIn()).toMatchObject(refused(401000))
  })
})

it.each(['yijun', 'zhihao', 'meiling', 'jiahao', 'zhiming', 'shufen', 'yating', 'visitor'])(
  'opens a session for %s whose records agree with the hosts',
  async (person) => {
    const { record, device, member } = await open(person)
    const { Data } = await call('GET', '/hosts/core/api/Community/GetUserCommunityList', device)
    // The session's record may hold more than the host's answer here, while in the next check the
    // host's answer may hold more than the record. Both must agree on the fields they share in
    // that direction.
    expect(record('comInfo')).toMatchObject(Array.isArray(Data) ? Data : [{}])
    expect(await call('GET', '/hosts/core/api/v4.0/Profile/GetProfileInfo', device)).toMatchObject({
      Data: record('profileInfo'),
    })
    const membership = record('Membership')
    // An exact comparison: a visitor's record holds nothing besides the login type, which is why
    // `open` reads no tokens from it.
    if (person === 'visitor') expect(membership).toEqual({ loginType: 0 })
    else {
      const { Data } = await call('GET', '/hosts/core/api/Account/PersonalInfo', member)
      expect(membership).toMatchObject({ personalInfo: Data })
    }
  },
)

it('keeps what a member changes until it is reset, and the member signed in beyond that', async () => {
  const { device } = await open('yijun')
  const list = () => call('GET', '/hosts/core/api/Community/GetUserCommunityList', device)
  const choose = (id: string) => call('PUT', `/hosts/core/api/Community/SetUserDefaultCommunity/${id}`, device)
  // A community in which this phone has no home can't become its default.
  expect(await choose('21021003')).toMatchObject(refused(404001))
  await choose('21090302')
  // The order of the list stays, only the flag moves from the first to the second.
  expect(await list()).toMatchObject({ Data: [{ default_community: false }, { default_community: true }] })
  await call('POST', '/sandbox/reset')
  // The reset undoes the choice, yet the token from before it still works.
  expect(await list()).toMatchObject({ Data: [{ default_community: true }, { default_community: false }] })
})

describe('gifts', () => {
  // Completes the GUID with its last digit, so `gift(5)` ends in 0005. Pass one digit only, or the
  // id gets too long.
  const gift = (last: number) => `5f0c7a10-2b8e-4c64-9d31-6b1d5a3e000${last}`
  // Sends no auth header: a gift can be looked at without signing in.
  const show = (last: number) => call('GET', `/hosts/core/api/Gift/GetOfficialGiftByGUID?Guid=${gift(last)}`)

  it('are received once by each member', async () => {
    const { member } = await open('meiling')
    expect(await show(1)).toMatchObject({
      Data: [{ GiftTypeId: 1, ListTicket: [{ Id: 501 }, { Id: 502 }, { Id: 503 }] }],
    })
    const receive = (listTicketId: number[]) =>
      call('POST', '/hosts/core/api/Gift/ExchangeOfficialGiftAndUpdateReceivedGift', {
        ...member,
        body: { guid: gift(1), listTicketId },
      })
    // All three tickets must be named. A part of them is refused and uses nothing up, as the full
    // list still works right after it.
    expect(await receive([501])).toMatchObject(refused(400000))
    expect(await receive([501, 502, 503])).toMatchObject({ Status: 1, Data: [{ GiftType: { Id: 1 } }] })
    expect(await receive([501, 502, 503])).toMatchObject(refused(411005))
    const info = await call('GET', '/hosts/core/api/Account/PersonalInfo', member)
    expect(info).toMatchObject({ Data: { IsReceivedGift: true } })
  })

  it.each([
    [5, 411003],
    [6, 411001],
    [7, 411006],
  ])('number %i is closed with %i', async (last, code) => expect(await show(last)).toMatchObject(refused(code)))
})

describe('households', () => {
  const core = '/hosts/core/api'
  const households = async (phone: Awaited<ReturnType<typeof open>>) => {
    const { Data } = await call('GET', `${core}/Tablet/getUserCommunityTablet`, phone.device)
    return Array.isArray(Data) ? Data.map((row) => read(row, 'tablet_note')) : []
  }

  it('open on one phone by a serial, outlive a reset there, and leave it with the token of a push', async () => {
    const yijun = await open('yijun')
    const visitor = await open('visitor')
    const body = { ComId: '18030501', TabletId: 801 }
    // A phone can make a serial only for a home that it has itself, so the visitor is refused
    // where yijun's phone succeeds.
    expect(await call('POST', `${core}/Valid/deviceCreateSN`, { ...visitor.device, body })).toMatchObject(
      refused(404001),
    )
    const serial = read(await call('POST', `${core}/Valid/deviceCreateSN`, { ...yijun.device, body }), 'Data', 'Serial')
    const activate = (sn: string) => call('POST', `${core}/Valid/serialSnLogin?Sn=${sn}`, visitor.device)
    // An unknown serial and a used one are told apart, by 400017 and 400018.
    expect(await activate('00000000')).toMatchObject(refused(400017))
    expect(await activate(serial)).toMatchObject({ Data: { ComId: '18030501', TabletNote: 'A 棟 8 樓之 1' } })
    expect(await activate(serial)).toMatchObject(refused(400018))
    await call('POST', '/sandbox/reset')
    expect(await households(visitor)).toEqual(['A 棟 8 樓之 1'])

    const pushId = read(visitor.record('control'), 'token')
    // The stream must be open before the removal is asked for, because `Pushes.send` writes only
    // to the apps connected at that moment. The id restricts the push to this phone.
    const pushes = (await fetch(`${address}/sandbox/pushes?id=${pushId}`)).body?.getReader()
    const about = { comId: '18030501', device: 'android', model: 'Pixel', uuid: pushId }
    const ask = (tabletId: number) =>
      call('POST', `${core}/Valid/sendRemoveTabletValid`, { ...visitor.device, body: { ...about, tabletId } })
    expect(await ask(1203)).toMatchObject(refused(404001))
    expect(await ask(801)).toMatchObject({ Data: true })
    let text = ''
    // The first thing to arrive is the `: connected` line, which holds no data, so reading goes on
    // until the push itself comes.
    while (!text.includes('data:')) text += new TextDecoder().decode((await pushes?.read())?.value)
    // The push carries the token right after the mark `[security]`, and it consists of letters,
    // digits, underscores and hyphens.
    const token = /\[security\]([\w-]+)/.exec(text)?.[1]
    // No auth header goes along: the token from the push is all the proof needed. A second use
    // isn't refused but answers false.
    const remove = () => call('DELETE', `${core}/Valid/removeTabletValid`, { body: { token } })
    expect(await remove()).toMatchObject({ Data: true })
    expect(await remove()).toMatchObject({ Data: false })
    // Only the visitor's phone loses the home; the phone that shared it keeps its three.
    expect([await households(visitor), (await households(yijun)).length]).toEqual([[], 3])
  })

  it('open on a phone whose code another one scans', async () => {
    const yijun = await open('yijun')
    const visitor = await open('visitor')
    // The open code is the other phone's device token. The scanning phone must have each home that
    // it passes on, so 1204 is refused.
    const scan = (...ids: number[]) =>
      call('POST', `${core}/Valid/scanValidMobile`, {
        ...yijun.device,
        body: { openCode: visitor.deviceToken, tabletInfo: ids.map((tabletId) => ({ comId: '', tabletId })) },
      })
    expect(await scan(1204)).toMatchObject(refused(404001))
    expect(await scan(801)).toMatchObject({ Data: { tabletInfo: [] } })
    // The answer lists the homes that the phone already had. The first scan of 801 finds none;
    // this one reports 801 and adds 307, which makes two.
    expect(await scan(801, 307)).toMatchObject({ Data: { tabletInfo: [{ comId: '18030501', tabletId: 801 }] } })
    expect(await households(visitor)).toHaveLength(2)
  })
})

it('moves an account to another phone number after its password and a code', async () => {
  const { member } = await open('yijun')
  const account = '/hosts/core/api/Account'
  const enter = (Password: string) => call('POST', `${account}/EnterPasswordAgain`, { ...member, body: { Password } })
  expect(await enter('wrong')).toMatchObject(refused(401002))
  // The right password gives a token that has to go along as `x-password-validation` when the code
  // is sent. Another value there gets 403000.
  const password = read(await enter(welcome.password), 'Data', 'Token')
  const send = (Phone: string, pass: string) =>
    call('POST', `${account}/VerifyAccountPhone`, {
      headers: { ...member.headers, 'x-password-validation': pass },
      body: { Phone },
    })
  expect(await send('0987654321', 'another')).toMatchObject(refused(403000))
  expect(await send('0912345679', password)).toMatchObject(refused(401003))
  const VerificationToken = read(await send('0987654321', password), 'Data', 'ChangePhoneToken')
  // Both halves are needed: the token from the answer and the code from the SMS. The code is read
  // after the last `send`, so it belongs to that token.
  const body = { VerificationToken, VerificationCode: await latestCode() }
  const changed = await call('POST', `${account}/ChangeAccountPhone`, { ...member, body })
  expect(changed).toMatchObject({ Data: { Success: true } })
  // The member token from before the change stays valid, as it isn't bound to the phone number.
  expect(await call('GET', `${account}/PersonalInfo`, member)).toMatchObject({ Data: { PhoneAccount: '0987654321' } })
})

it('locks a transaction PIN after five wrong ones, until a code brings another', async () => {
  const { member } = await open('yijun')
  const pin = '/hosts/core/api/v3/Account/TransactionPin'
  const verify = (TransactionPin: string) =>
    call('POST', `${pin}/Verification`, { ...member, body: { TransactionPin } })
  expect(await verify('285091')).toMatchObject({ Status: 1 })
  // Wrong tries one to four answer 401016 with a rising count. The fifth answers 401017 and locks
  // the PIN, after which even the right one gets 401017.
  for (let FailCount = 1; FailCount < 5; FailCount++)
    expect(await verify('000000')).toMatchObject({ ...refused(401016), Data: { FailCount } })
  expect(await verify('000000')).toMatchObject(refused(401017))
  expect(await verify('285091')).toMatchObject(refused(401017))

  await call('POST', `${pin}/VerificationCode/Send`, { ...member, body: { Phone: welcome.phone } })
  const check = (Code: string) => call('POST', `${pin}/VerificationCode/Verification`, { ...member, body: { Code } })
  // Wrong codes have a count of their own that starts at 1, whatever the count of wrong PINs.
  expect(await check('wrong')).toMatchObject({ ...refused(401014), Data: { FailCount: 1 } })
  const token = read(await check(await latestCode()), 'Data', 'Token')
  const headers = { ...member.headers, SetTransactionPinToken: token }
  await call('POST', `${pin}/Reset`, { headers, body: { TransactionPin: '730164' } })
  // The new PIN is accepted at once, so the reset lifts the lock as well.
  expect(await verify('730164')).toMatchObject({ Status: 1 })
})

describe('faults', () => {
  // Uses `fetch` because `call` parses each answer as JSON, which most of these faults prevent.
  const maintenance = () =>
    fetch(`${address}/hosts/core/api/App/GetSystemMaintenance`, { method: 'POST', headers: { 'x-app-version': '4' } })
  // Goes to the sandbox's own path, not to a host, so a fault can be changed or lifted while the
  // host is down. A new fault takes the place of the last one.
  const setFault = (fault: string | null, host = 'core') =>
    call('POST', '/sandbox/faults', { body: { host, fault, ms: 150 } })

  it('make one host misbehave until they are lifted', async () => {
    await setFault('error')
    expect((await maintenance()).status).toBe(500)
    await setFault('nonsense')
    await expect((await maintenance()).json()).rejects.toThrow(SyntaxError)
    await setFault('html')
    expect((await maintenance()).headers.get('content-type')).toContain('text/html')
    await setFault('empty')
    expect(await (await maintenance()).text()).toBe('')
    await setFault('offline')
    // The connection breaks without an answer, so `fetch` itself rejects and there is no status to
    // check.
    await expect(maintenance()).rejects.toThrow('fetch failed')
    await setFault('slow')
    const before = performance.now()
    expect((await maintenance()).status).toBe(200)
    // The delay is 150 ms; the 10 ms below it allow for timers and clocks that don't agree
    // exactly.
    expect(performance.now() - before).toBeGreaterThan(140)
    await setFault(null)
    await setFault('error', 'chat')
    // Only the chat host is faulty now, so the core host answers as usual.
    expect((await maintenance()).status).toBe(200)
    expect(await setFault('error', 'nobody')).toMatchObject(refused(400000))
  })
})

it('lists the calls to the hosts without their secrets', async () => {
  const { device } = await open('yijun')
  await call('GET', '/hosts/core/api/Account/CheckIsGuestMemberByPhone?Phone=0912345678')
  await call('PUT', '/hosts/core/api/Device/UpdateUserLoginDate', device)
  // Without its header the call is refused with 401, but it is listed all the same.
  await call('PUT', '/hosts/core/api/Device/UpdateUserLoginDate')
  const login = { host: 'core', method: 'PUT', path: '/Device/UpdateUserLoginDate' }
  // Arrays must match in length, so exactly these three are listed: the calls to `/sandbox` paths,
  // such as the one that opened the session, stay out. The path comes without the query, which
  // held a phone number, and of the auth header only the scheme is shown.
  expect(await call('GET', '/sandbox/requests')).toMatchObject({
    Data: [
      { host: 'core', method: 'GET', path: '/Account/CheckIsGuestMemberByPhone', scheme: '', status: 200 },
      { ...login, scheme: 'CommunityUser', status: 200 },
      { ...login, scheme: '', status: 401 },
    ],
  })
  await call('DELETE', '/sandbox/requests')
  expect(await call('GET', '/sandbox/requests')).toMatchObject({ Data: [] })
})

it('hands a push to every running app', async () => {
  // `Pushes.connect` registers the app in the same go as it writes the headers, so once both
  // fetches resolve, both apps are sure to get the push.
  const streams = await Promise.all([1, 2].map(() => fetch(`${address}/sandbox/pushes?id=phone`)))
  // The line break in the message would split an event in two, but JSON writes it as an escape, so
  // the push stays on one `data:` line.
  const push = { title: '包裹通知', message: '有 1 件包裹\n在管理室', additionalData: { FeatureName: 'postal' } }
  expect(await call('POST', '/sandbox/pushes', { body: push })).toMatchObject({ apps: 2 })
  for (const { body } of streams) {
    let text = ''
    for await (const chunk of body ?? []) {
      text += new TextDecoder().decode(chunk)
      // Leaving the loop also cancels the stream, which would otherwise stay open and never end
      // the loop.
      if (text.includes('data:')) break
    }
    // The blank lines that end the event are still in the text, but JSON allows white space there.
    // `NotificationId` isn't in the push that was sent; it is added when the message box notes it.
    expect(JSON.parse(text.split('data: ')[1] ?? '')).toEqual({
      ...push,
      additionalData: { ...push.additionalData, NotificationId: expect.any(Number) },
    })
  }
})

describe('uploads', () => {
  const photo = new Uint8Array([0xff, 0xd8, 0xff, 0x00, 0x0d, 0x0a, 0x80])
  const upload = async (parts: Record<string, string | File>) => {
    const body = new FormData()
    for (const [name, part] of Object.entries(parts)) body.append(name, part)
    // Opens a session for each upload, and `call` leaves the content type of the form to `fetch`.
    return call('POST', '/hosts/core/api/v3.2/Feedback/UploadFile', { ...(await open('yijun')).device, body })
  }

  it('are served byte for byte until the next reset, and run no scripts', async () => {
    // The name tries to climb out of its folder and isn't ASCII. The pattern below allows neither,
    // so the served name must be made anew, with only the ending kept.
    const file = new File([photo], '../漏水.jpg', { type: 'image/jpeg' })
    const url = read(await upload({ File: file, ComId: '18030501' }), 'Data')
    expect(url).toMatch(/\/hosts\/files\/uploads\/[\w-]+\.jpg$/)
    const served = await fetch(url)
    expect(served.headers.get('content-type')).toBe('image/jpeg')
    expect(served.headers.get('content-security-policy')).toBe("script-src 'none'")
    // Compared as bytes, since reading the file as text anywhere on the way could change them.
    expect(new Uint8Array(await served.arrayBuffer())).toEqual(photo)
    await call('POST', '/sandbox/reset')
    expect((await fetch(url)).status).toBe(404)
  })

  // In order: no file, a text in its place, a file without content, and no community.
  it.each<Record<string, string | File>>([
    { ComId: '18030501' },
    { ComId: '18030501', File: 'a text' },
    { ComId: '18030501', File: new File([], 'empty.jpg') },
    { File: new File([photo], 'a.jpg') },
  ])('are refused when a part is missing or wrong: %o', async (parts) => {
    expect(await upload(parts)).toMatchObject(refused(400000))
  })
})

describe('actions', () => {
  const act = (name: string, body: object) => call('POST', `/sandbox/actions/${name}`, { body })

  it('have names of their own', () => {
    // An action is called by its name alone, without its area, so two areas can't share one. An
    // area may have no actions.
    const names = areas.flatMap(({ actions = {} }) => Object.keys(actions))
    expect(names).toEqual([...new Set(names)])
  })

  it('write to the ledgers, from which balances and counts come', async () => {
    const { member, device } = await open('yijun')
    const counts = () => call('GET', '/hosts/core/api/v3.25/Account/GetServiceAccountInfoCount', member)
    expect(await counts()).toMatchObject({ Data: { BonusCount: 1280, TicketCount: 3 } })
    // Without `points` it adds 100: the balance goes from 1280 to 1380.
    await act('addMemberPoints', { member: 'yijun' })
    expect(await counts()).toMatchObject({ Data: { BonusCount: 1380 } })

    // Numbers are sent as texts here, and the sandbox has to turn them into numbers: the record
    // below holds 25, not '25'.
    await act('addHouseholdPoints', { household: '801', points: '25' })
    const points = '/hosts/core/api/TabletPoint/GetTabletPoint'
    expect((await call('GET', points, device)).Data).toMatchObject([
      { Tablet_id: 1203 },
      { Tablet_id: 801, PointDetail: [{ point: 35 }, { point: 0 }] },
      { Tablet_id: 307 },
    ])
    const records = (id: number) =>
      call('GET', `/hosts/core/api/v4/TabletPoint/TabletPointRecord?ComID=18030501&TabletID=${id}`, device)
    // The newest entry stands first, so the 25 points just added are at index 0.
    expect(await records(801)).toHaveProperty('Data.TabletPointReceiptRecordForList.0.TransferPoint', 25)
    expect(await records(1204)).toMatchObject(refused(404001))
  })

  // An unknown member, a negative number and a text that is no number are all refused in the same
  // way.
  it.each([{ member: 'nobody' }, { points: '-5' }, { points: 'many' }])('refuse the input %o', async (input) => {
    expect(await act('addMemberPoints', input)).toMatchObject(refused(400000))
  })
})
