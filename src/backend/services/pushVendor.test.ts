/*
 * Exercises the push service against an in-memory vendor SDK that holds one user, counts the
 * personalize calls and keeps the listeners by name. The service is started once for all tests,
 * and a sign-out before each test brings the two sides back to an unlinked state. The tests then
 * sign in or hand a message to the captured listener, and flush promises because the linking runs
 * in a queue that nobody awaits.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { EnvConfig } from '@/base/env'
import { showNotice } from '@/device/dialogs/notice'
import type { VendorMessage, VendorUser } from '@/device/push/pushVendor'
import { fakeBackEnd } from '../fakeBackEnd'
import { storeMembership, type PersonalInfo } from '../session/membership'
import { pushVendor } from './pushVendor'
import { $logout } from '../session/signOut'
import { useAppStore } from '../store/appStore'

/** A fake of the vendor's SDK. */
const vendor = vi.hoisted(() => {
  const user: VendorUser = {}
  return { user, personalized: 0, handlers: new Map<string, (message: VendorMessage) => void>() }
})

vi.mock('@/device/push/pushVendor', () => ({
  vendorSdk: {
    init: () => Promise.resolve(),
    fetchInstallation: () => Promise.resolve({ pushRegistrationId: 'a/b' }),
    saveInstallation: () => Promise.resolve(),
    fetchUser: () => Promise.resolve(vendor.user),
    saveUser: (user: VendorUser) => Promise.resolve((vendor.user = user)),
    personalize(identity: VendorUser) {
      vendor.personalized++
      // A device that is still linked refuses a new identity, so the tests fail if the service
      // links before it has unlinked the former member.
      if (vendor.user.externalUserId) return Promise.reject(new Error('Linked to somebody else'))
      vendor.user = identity
      return Promise.resolve()
    },
    addListener: (name: string, handler: (message: VendorMessage) => void) =>
      Promise.resolve(vendor.handlers.set(name, handler)),
  },
}))

vi.mock('@/device/dialogs/notice', () => ({ showNotice: vi.fn(() => Promise.resolve(true)) }))

const store = useAppStore()
const open = { webPage: vi.fn(), deepLink: vi.fn() }
let unlinked: ReturnType<typeof fakeBackEnd>

const yijun = {
  Name: '怡君',
  CountryCode: '+886',
  PhoneAccount: '0912345678',
  Gender: 'female',
  Birthday: '1988-05-17 00:00:00',
  Email: 'yijun@example.com',
}

async function signIn(id: string, personalInfo: PersonalInfo) {
  const claims = btoa(JSON.stringify({ ServiceAccountAId: id }))
  // Only the middle part of the token is decoded, so the other two can be any text.
  storeMembership({ loginType: 3, AccessToken: `head.${claims}.signature`, personalInfo })
  // The service watches loginStatus, not the stored record. The record must be stored first, since
  // link() reads the member from it.
  store.setLoginStatus()
  await flushPromises()
}

beforeAll(async () => {
  vi.useFakeTimers()
  // Not awaited here: initialize sleeps on the fake clock, which stands still until it is advanced
  // below.
  const started = pushVendor.initialize(open)
  await signIn('1', yijun)
  // The watch on loginStatus is set up only after the wait, so this early sign-in links nothing.
  expect(vendor.user).toEqual({})
  await vi.advanceTimersByTimeAsync(2000)
  await started
  vi.useRealTimers()
})

beforeEach(async () => {
  // Unlinking goes through the back end and not through the SDK, so this route has to empty the
  // vendor's user.
  unlinked = fakeBackEnd({
    '/depersonalize'() {
      vendor.user = {}
      return { body: {} }
    },
  })
  $logout()
  await flushPromises()
  // Comes after the flush, because an unlinking that is still queued would work on the user of the
  // previous test.
  vendor.user = {}
  vendor.personalized = 0
})

it('links the phone to who signs in, and to nobody after the sign-out', async () => {
  await signIn('1', yijun)
  // The country code loses its plus and the number its first digit, so +886 and 0912345678 become
  // 886912345678.
  expect(vendor.user).toEqual({
    phones: ['886912345678'],
    externalUserId: '1',
    firstName: '怡君',
    gender: 'Female',
    birthday: '1988-05-17',
    emails: ['yijun@example.com'],
  })
  unlinked.sent.length = 0
  $logout()
  await flushPromises()
  expect(vendor.user).toEqual({})
  // The slash in the push id a/b arrives as %2F, so it doesn't split the path.
  expect(unlinked.sent).toMatchObject([
    {
      method: 'POST',
      url: '/push-vendor/people/2/contactInformation/push/a%2Fb/depersonalize',
      headers: { authorization: `App ${EnvConfig.InfobipKey}`, appcode: EnvConfig.InfobipApplicationCode },
    },
  ])
})

it('only tells the vendor what has changed about a member who is linked already', async () => {
  vendor.user = { phones: ['886912345678'], externalUserId: '1', customAttributes: { a: 'b' } }
  await signIn('1', { ...yijun, Gender: 'other', Birthday: '0001-01-01 00:00:00', Email: '' })
  expect(vendor.personalized).toBe(0)
  // Neither this gender nor the year 0001 nor an empty address yields a value, and toEqual treats
  // undefined keys as absent. The custom attribute survives because the fetched user is spread
  // into the saved one.
  expect(vendor.user).toEqual({
    phones: ['886912345678'],
    externalUserId: '1',
    customAttributes: { a: 'b' },
    firstName: '怡君',
  })
})

it('ends a link to a former member first, also to one without a phone number', async () => {
  // The id alone must count as a link, since the list of phones is empty.
  vendor.user = { phones: [], externalUserId: '2' }
  await signIn('1', yijun)
  expect(vendor.user).toMatchObject({ phones: ['886912345678'], externalUserId: '1' })
})

const message = { title: '週年慶', body: '只到週日', customPayload: { foreground: true } }
const links = { browserUrl: 'https://a.example/', webViewUrl: 'https://b.example/', deeplink: 'app://c' }

function receive(received: VendorMessage) {
  vendor.handlers.get('messageReceived')?.(received)
  return flushPromises()
}

it('shows messages in front, and a tap opens the first of their targets', async () => {
  const inSystem = vi.spyOn(window, 'open').mockReturnValue(null)
  await receive({ ...message, ...links })
  expect(showNotice).toHaveBeenLastCalledWith({ title: '週年慶', message: '只到週日' })
  // With all three links present only the browser link opens; the web page and then the deep link
  // get their turn as the earlier ones are left out.
  expect([inSystem.mock.lastCall?.[0], open.webPage.mock.calls]).toEqual([links.browserUrl, []])
  await receive({ ...message, ...links, browserUrl: undefined })
  await receive({ ...message, deeplink: links.deeplink })
  expect([open.webPage.mock.calls, open.deepLink.mock.calls]).toEqual([[[links.webViewUrl]], [[links.deeplink]]])
})

it('shows nothing that the phone shows itself, and nothing during maintenance', async () => {
  vi.mocked(showNotice).mockClear()
  await receive({ ...message, customPayload: undefined })
  // This message does ask to be shown in the foreground, so only the maintenance flag can hold it
  // back.
  store.systemMaintenance = { open: true, info: null }
  await receive(message)
  expect(showNotice).not.toHaveBeenCalled()
})
