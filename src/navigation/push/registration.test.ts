/*
 * Plays out what happens when the app hands over a push id: on a new phone, on a known one, and
 * after the id has changed and the back end accepts it, refuses it or gives no clear answer.
 * Further tests cover the move of households to a new device code. State passes from call to call
 * through local storage and the store, and the tests count the requests that `fakeBackEnd` has
 * recorded. `setTimeout` and `Date` are faked, so waiting for a test push takes no real time.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { $getLocalStorageControl, updateDeviceRecord } from '@/base/deviceRecord'
import { onAppEvent } from '@/base/events'
import { $setLocalStorage, parseRecord } from '@/base/storage'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { readMembership, storeMembership, type Membership } from '@/backend/session/membership'
import { $logout } from '@/backend/session/signOut'
import { useAppStore } from '@/backend/store/appStore'
import { storeCommunityList } from '@/backend/store/communities'
import { getSimInfo, getSimReadPermission } from '@/device/sim'
import { $loadingHide, $loadingShow } from '@/shell/dialogs/dialogs'
import { loginScreenOpen } from '@/shell/router/screens'
import { showSimPermissionPopup } from '@/shell/onboarding/simPermission'
import { receiveTestPush } from './deliveryCheck'
import { registerPhone } from './registration'
import { moveHouseholds, registerAfresh, replaceDeviceCode } from './renewal'

vi.mock('@/shell/dialogs/dialogs')
vi.mock('@/shell/router/screens')
vi.mock('@/shell/router/views')
vi.mock('@/shell/onboarding/simPermission')
vi.mock('@/device/sim')
vi.mock('@/device/deviceInfo', () => ({
  getDeviceInfo: () => Promise.resolve({ uuid: 'this phone', model: 'A1', osVersion: '15', platform: 'Android' }),
}))

const store = useAppStore()
/**
 * The stored record starts with `firstCode`; a registration as a new device is answered with
 * `newCode`.
 */
const [firstCode, newCode] = ['DEVICECODE000001', 'DEVICECODE000002']
const member: Membership = { loginType: 3, AccessToken: 'a', personalInfo: { PhoneAccount: '0912345678' } }

const paths = {
  register: '/Valid/ValidDevice',
  renew: '/Valid/RegisterDevicePlugin',
  describe: '/Valid/DeviceInfo',
  move: '/Valid/synchronizeTablet',
  test: '/Device/NotificationCheck',
  failure: '/Device/NotificationFailCallback',
  success: '/Device/NotificationSuccessCallback',
}

/** Mocks a back end that accepts every device; `answers` overrides single endpoints. */
const playBackEnd = (answers: Parameters<typeof fakeBackEnd>[0] = {}) =>
  fakeBackEnd({
    [paths.register]: () => success({ DeviceSn: newCode }),
    '/Valid/CommunityUserAccessToken': () => success({ Token: 'token', ExpiredAt: '2099-01-01' }),
    [paths.renew]: () => success(null),
    [paths.describe]: () => success(true),
    [paths.move]: () => success(null),
    [paths.test]: () => success('asked'),
    ...answers,
  })

/**
 * Agrees with the mocked device info and the push id 'push id', so `registerPhone('push id')`
 * finds nothing to register or upload. Each test changes just the part it is about.
 */
const knownPhone = {
  ...{ register: 'yes', code: firstCode, token: 'push id', uuid: 'this phone' },
  ...{ AuthorizationToken: 'token', time: '2099-01-01' },
  ...{ Ver: store.version, model: 'A1', modelVersion: '15', mcc: '466', mnc: '92' },
}

beforeEach(() => {
  vi.clearAllMocks()
  vi.useFakeTimers({ toFake: ['setTimeout', 'Date'] })
  localStorage.clear()
  // Marks the question about the SIM permission as asked already, which keeps the popup out of the
  // other tests.
  localStorage.setItem('requestSimReadPermission', 'true')
  vi.mocked(getSimInfo).mockResolvedValue({ mcc: '', mnc: '' })
  // `renewDevice` clears this flag and sets it again only when the new id is accepted. Left false
  // by an earlier test, it would keep a changed push id from being sent.
  store.renewDeviceCheck = true
  storeMembership(member)
  storeCommunityList([{ id: 'home', community: '', default_community: true }])
  store.setComInfo()
  updateDeviceRecord(knownPhone)
})

/**
 * Undefined as long as no check has been concluded, otherwise whether a test push came.
 */
const checkLog = () => parseRecord<{ status: boolean }>(localStorage.getItem('pushCheckLog'))?.status

it('registers a new phone once, and describes it once', async () => {
  updateDeviceRecord({ code: '', token: '', register: '', uuid: '', mcc: '', mnc: '' })
  const { to } = playBackEnd()
  // The second call finds `registerDeviceCheck` set and stops before the upload too, hence one
  // request of each kind.
  await Promise.all([registerPhone('push id'), registerPhone('push id')])
  expect(to(paths.register)).toHaveLength(1)
  expect(to(paths.describe)).toHaveLength(1)
  // A missing network code is stored as 'empty'. A blank would look like a value that was never
  // sent, and the details would be uploaded at every start.
  expect($getLocalStorageControl('mcc')).toBe('empty')
  await registerPhone('push id')
  expect(to(paths.describe)).toHaveLength(1)
})

it('tells what has changed about a known phone, and tries again until it has arrived', async () => {
  const { to } = playBackEnd({ [paths.describe]: () => refused(500000, 500) })
  await registerPhone('push id')
  // The SIM gives no codes here while '466' and '92' are stored. A blank reading doesn't count as
  // a change, so nothing is sent.
  expect(to('/Valid/')).toHaveLength(0)
  vi.mocked(getSimInfo).mockResolvedValue({ mcc: '440', mnc: '10' })
  await registerPhone('push id')
  await registerPhone('push id')
  // The refused upload leaves '466' in the record, so '440' still differs at the next call and is
  // sent a second time.
  expect(to(paths.describe)).toHaveLength(2)
  expect(JSON.parse(to(paths.describe)[0]?.body ?? '')).toMatchObject({ MobileCountryCode: '440', Model: 'A1' })
})

it('asks once for the permission to read the network codes', async () => {
  localStorage.removeItem('requestSimReadPermission')
  playBackEnd()
  vi.mocked(getSimInfo).mockResolvedValue({ mcc: '', mnc: '', needsPermission: true })
  vi.mocked(getSimReadPermission).mockResolvedValue(false)
  await registerPhone('push id')
  await registerPhone('push id')
  expect(showSimPermissionPopup).toHaveBeenCalledOnce()
  expect(getSimReadPermission).toHaveBeenCalledOnce()
})

it('signs out a member whom the back end knows in another way', async () => {
  playBackEnd()
  $setLocalStorage('profileInfo', JSON.stringify({ pinfo: { a_type: 3 } }))
  await registerPhone('push id')
  expect(readMembership()?.loginType).toBe(3)
  // The profile now says 0 while the membership says 3. The mismatch ends the session and raises
  // the event once, whereas the equal types above changed nothing.
  $setLocalStorage('profileInfo', JSON.stringify({ pinfo: { a_type: 0 } }))
  const told = vi.fn()
  const stop = onAppEvent('sessionExpired', told)
  await registerPhone('push id')
  stop()
  expect([readMembership(), told.mock.calls.length]).toEqual([null, 1])
})

it('keeps a member whose profile could not be loaded since the sign-in', async () => {
  playBackEnd()
  storeMembership({ loginType: 0 })
  $setLocalStorage('profileInfo', JSON.stringify({ pinfo: { a_type: 0 } }))
  // The order matters: the profile was stored before this sign-in, so it describes the visitor
  // from before and must not be held against the new `loginType`.
  storeMembership(member)
  await registerPhone('push id')
  expect(readMembership()?.loginType).toBe(3)
})

it('leaves a visitor alone whom the host still takes for a former member', async () => {
  playBackEnd()
  storeMembership({ loginType: 0 })
  $setLocalStorage('profileInfo', JSON.stringify({ pinfo: { a_type: 3 } }))
  // An unbinding that is still due accounts for a profile of type 3 beside a visitor's membership.
  localStorage.setItem('unbindingDue', 'true')
  await registerPhone('push id')
  expect(readMembership()).toEqual({ loginType: 0 })
})

it('takes its code along when the push id changes', async () => {
  const { to } = playBackEnd()
  await registerPhone('new push id')
  // `registerPhone` doesn't wait for the renewal, so the stored token has to be polled for. It
  // changes only after the back end has accepted the id.
  await vi.waitFor(() => expect($getLocalStorageControl('token')).toBe('new push id'))
  expect(JSON.parse(to(paths.renew)[0]?.body ?? '')).toMatchObject({ fcmPushSn: 'new push id', old_uuid: 'this phone' })
  expect([$getLocalStorageControl('code'), readMembership()?.loginType]).toEqual([firstCode, 3])
})

/**
 * Fails the way `fetch` does when there is no connection.
 */
function lose(): never {
  throw new TypeError('Failed to fetch')
}

// None of these answers is a clear refusal. They must lead neither to a test push nor to a new
// device code, which would cost the member the session.
it.each([
  ['lost', lose],
  ['unreadable', () => ({ body: '<html>' })],
  ['a failure', () => refused(500000, 500)],
  ['a failure with HTTP 200', () => refused(500000, 200)],
])(
  'keeps its code and its member when the answer to a new push id is %s, and offers it again at the next start',
  async (_, answer) => {
    const { to } = playBackEnd({ [paths.renew]: answer })
    await registerPhone('new push id')
    await vi.runAllTimersAsync()
    expect([to(paths.test), to(paths.register), readMembership()?.loginType]).toEqual([[], [], 3])

    // Stands for a restart: after an unclear answer the flag stays false, so the same run wouldn't
    // offer the id again.
    store.renewDeviceCheck = true
    playBackEnd()
    await registerPhone('new push id')
    await vi.waitFor(() => expect($getLocalStorageControl('token')).toBe('new push id'))
  },
)

/**
 * A clear refusal, unlike the answers above, so `renewDevice` goes on to check whether pushes
 * still arrive.
 */
const refusing = { [paths.renew]: () => refused(400000, 400) }

it('stays as it is while pushes still come, and offers the new push id again at the next start', async () => {
  const { to } = playBackEnd(refusing)
  await registerPhone('new push id')
  await vi.waitFor(() => expect(to(paths.test)).toHaveLength(1))
  // The check waits seven seconds. `vi.waitFor` moves the fake clock as well whenever it polls, so
  // the push is sent a little before the limit.
  await vi.advanceTimersByTimeAsync(6900)
  receiveTestPush('came')
  await vi.waitFor(() => expect(checkLog()).toBe(true))
  await vi.runAllTimersAsync()
  expect(to(paths.success).map(({ body }) => body)).toEqual(['{"Token":"asked","ValidToken":"came"}'])
  expect(to(paths.register)).toHaveLength(0)
  expect(readMembership()?.loginType).toBe(3)
  // The old token stays in the record, so the new id still differs at the next start and is
  // offered again.
  expect([$getLocalStorageControl('code'), $getLocalStorageControl('token')]).toEqual([firstCode, 'push id'])
})

it('registers like a new phone when no push comes, and brings the households along', async () => {
  let canMove = false
  const { to } = playBackEnd({ ...refusing, [paths.move]: () => (canMove ? success(null) : refused(500000, 500)) })
  await registerPhone('new push id')
  await vi.waitFor(() => expect(to(paths.test)).toHaveLength(1))
  await vi.advanceTimersByTimeAsync(7000)
  await vi.waitFor(() => expect(loginScreenOpen).toHaveBeenCalledWith('/member/memberLogin?phoneNumber=0912345678'))
  expect([$getLocalStorageControl('code'), readMembership()]).toEqual([newCode, null])
  // Still within the two-second pause after the new registration, so the second test push hasn't
  // been asked for yet.
  await vi.advanceTimersByTimeAsync(1500)
  expect(to(paths.test)).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(to(paths.test)).toHaveLength(2)
  expect(checkLog()).toBe(false)
  expect(to(paths.failure)).toHaveLength(1)

  canMove = true
  for (const start of [2, 3]) {
    await registerPhone('new push id')
    await vi.advanceTimersByTimeAsync(60_000)
    // One failed move came with the registration. Start 2 repeats it with success, which removes
    // the former code, so start 3 has nothing left to move and the count stays at 2.
    expect(to(paths.move), `start ${start}`).toHaveLength(2)
  }
  expect(to(paths.move).at(-1)?.body).toBe(JSON.stringify({ OriginalDeviceCode: firstCode }))
})

it('moves no more households once the member has signed out', async () => {
  playBackEnd({ [paths.move]: () => refused(500000, 500) })
  await registerAfresh('new push id')
  await registerAfresh('new push id')
  // The two registrations left two former codes. With a third as the current one, neither is
  // skipped as the phone's own, so only the sign-out can stop the loop after the first.
  updateDeviceRecord({ code: 'DEVICECODE000003' })
  const { to } = playBackEnd({
    [paths.move]() {
      $logout()
      return success(null)
    },
  })
  await moveHouseholds()
  expect(to(paths.move)).toHaveLength(1)
})

// `isReplaced` is kept in the module and not reset between tests, so a further test calling
// `replaceDeviceCode` in this file would see no registration.
it('registers anew once in each run, even if the host never knows the code', async () => {
  const { to } = playBackEnd()
  await replaceDeviceCode()
  await replaceDeviceCode()
  expect(to(paths.register)).toHaveLength(1)
})

it('keeps the first code when it registers anew again before the households have moved', async () => {
  playBackEnd({ [paths.move]: () => refused(500000, 500) })
  await registerAfresh('new push id')
  const { to } = playBackEnd({ [paths.register]: () => success({ DeviceSn: 'DEVICECODE000003' }) })
  await registerAfresh('new push id')
  // Finds nothing left to do: the second back end accepts moves, so both codes went during the
  // second `registerAfresh`, the oldest first.
  await moveHouseholds()
  expect(to(paths.move).map(({ body }) => JSON.parse(body))).toEqual([
    { OriginalDeviceCode: firstCode },
    { OriginalDeviceCode: newCode },
  ])
})

// The last column is the number of moves expected. Only a list that was loaded and is empty rules
// households out; a failed request counts as a possible household, so the old code is kept and
// moved.
it.each([
  ['has one that this phone never loaded', () => success([{ id: 'home', community: '' }]), 1],
  ['fails', () => refused(500000, 500), 1],
  ['refuses', () => refused(500000, 200), 1],
  ['has none either', () => success([]), 0],
])('registers anew without stored communities, and the back end %s', async (_, list, moves) => {
  storeCommunityList([])
  store.setComInfo()
  const { to } = playBackEnd({ GetUserCommunityList: list })
  const registration = registerAfresh('new push id')
  // Polling keeps the fake clock going while the registration runs, which a plain await wouldn't
  // do.
  await vi.waitFor(() => expect(to(paths.register)).toHaveLength(1))
  await registration
  expect(to(paths.move)).toHaveLength(moves)
})

it('leaves no spinner behind when nobody can be asked', async () => {
  playBackEnd({ ...refusing, [paths.test]: () => refused(500000, 500) })
  await registerPhone('new push id')
  await vi.waitFor(() => expect($loadingHide).toHaveBeenCalled())
  // Every spinner shown must be hidden again, also when the request for a test push fails.
  expect(vi.mocked($loadingHide).mock.calls).toHaveLength(vi.mocked($loadingShow).mock.calls.length)
  expect([store.renewDeviceStatus, checkLog()]).toEqual([false, undefined])
})
