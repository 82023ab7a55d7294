/*
 * Runs registerDevice against a fake back end and checks what ends up in the device record, what
 * is sent and in which order. Each test starts from an unregistered phone that still holds an old
 * code, push id and token, so leftovers show. Work that registerDevice starts without awaiting it,
 * such as opening the message box, has to be waited for separately.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { $getLocalStorageControl, updateDeviceRecord } from '@/base/deviceRecord'
import { readStored } from '@/base/storage'
import { registerDevice } from './deviceRegistration'
import { fakeBackEnd, refused, success } from '../fakeBackEnd'
import { updateLoginDate } from './loginDate'

const newCode = 'NEWCODE123456789'
const old = { register: 'no', code: 'OLDCODE123456789', token: 'old push id', AuthorizationToken: 'old token' }
const registration = '/Valid/ValidDevice'
const deviceToken = '/Valid/CommunityUserAccessToken'

/**
 * Puts the device code into the token, so that a test can tell for which code a token was issued.
 */
const tokenOf = ({ body }: { body: string }) =>
  success({ Token: `token of ${(JSON.parse(body) as { DeviceCode: string }).DeviceCode}`, ExpiredAt: '2099-01-01' })

beforeEach(() => {
  localStorage.clear()
  updateDeviceRecord({ ...old, time: '2099-01-01' })
})

it('a registered phone keeps its code, whatever push id it gets', async () => {
  updateDeviceRecord({ register: 'yes' })
  // No routes are set up, as a registered phone returns before it sends anything.
  const { sent } = fakeBackEnd({})
  expect(await registerDevice('another push id')).toBe(true)
  expect([sent.length, $getLocalStorageControl('token')]).toEqual([0, 'old push id'])
})

// Null and an empty string both count as no code, and the record is written only once there is
// one.
it.each([
  ['a refusal', () => refused(500000, 500)],
  ['an answer without a code', () => success({ DeviceSn: null })],
  ['an answer with an empty code', () => success({ DeviceSn: '' })],
])('after %s everything is as before, and the caller knows it', async (_, answer) => {
  fakeBackEnd({ [registration]: answer })
  const before = readStored('control')
  expect(await registerDevice('push id')).toBe(false)
  expect(readStored('control')).toEqual(before)
})

it('a code that the phone can not keep counts as none', async () => {
  fakeBackEnd({ [registration]: () => success({ DeviceSn: newCode }) })
  // The answer does bring a code, but the record can't be written. Reading the code back then
  // doesn't give the new one, which is how registerDevice notices.
  const full = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new DOMException('', 'QuotaExceededError')
  })
  const isRegistered = await registerDevice('push id')
  // Restored before the assertion, so that a failure here doesn't leave storage broken for the
  // next tests.
  full.mockRestore()
  expect(isRegistered).toBe(false)
})

it('forgets the builder of the old homes', async () => {
  localStorage.setItem('residenceBuilder', '{}')
  fakeBackEnd({
    [registration]: () => success({ DeviceSn: newCode }),
    [deviceToken]: tokenOf,
    '/GetUserCommunityList': () => success([]),
  })
  await registerDevice('push id')
  // The removal may come after registerDevice has resolved, hence the polling.
  await vi.waitFor(() => expect(localStorage.getItem('residenceBuilder')).toBeNull())
})

it('a new code comes with its own token, and is made known to the message box before anything unread is asked for', async () => {
  const { to } = fakeBackEnd({
    [registration]: () => success({ DeviceSn: newCode }),
    [deviceToken]: tokenOf,
    '/NotificationBox/RegisterCache': () => ({ body: {} }),
  })
  expect(await registerDevice('push id')).toBe(true)
  expect(JSON.parse(to(registration)[0]?.body ?? '')).toMatchObject({ fcmPushSn: 'push id', device: 'Android' })
  expect(readStored('control')).toMatchObject({
    register: 'yes',
    code: newCode,
    token: 'push id',
    fcmToken: 'yes',
    AuthorizationToken: `token of ${newCode}`,
  })
  // The message box is opened without being awaited, so its calls may still be under way.
  await flushPromises()
  // The order counts: CountUnread may only follow once RegisterCache has made the new code known.
  expect(to('/NotificationBox/').map(({ url, body }) => [url.split('/').at(-1), JSON.parse(body)])).toEqual([
    ['RegisterCache', { DeviceCode: newCode }],
    ['CountUnread', { DeviceCode: newCode }],
  ])
})

it('the token of the old code is never used for the new one', async () => {
  let isUp = false
  const { sent, to } = fakeBackEnd({
    [registration]: () => success({ DeviceSn: newCode }),
    // At first the new code gets no token. The old one must be gone from the record by then, or
    // later requests would carry it.
    [deviceToken]: (call) => (isUp ? tokenOf(call) : refused(500000, 500)),
  })
  await registerDevice('push id')
  await flushPromises()
  expect(sent.filter(({ headers }) => headers.harvoauth?.includes(old.AuthorizationToken))).toEqual([])
  isUp = true
  // Forced, because the registration has already stored today's date and a plain call would return
  // early.
  await updateLoginDate({ forced: true })
  // Takes the last report, since the registration made one of its own before.
  expect(to('/Device/UpdateUserLoginDate').at(-1)?.headers.harvoauth).toBe(`CommunityUser token of ${newCode}`)
})
