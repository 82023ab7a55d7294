/*
 * Starts the push set-up against a mocked plugin and plays the plugin's failures by hand. The fake
 * instance keeps the app's error handler in fail, so handleNotification has to run before a test
 * can call it. What was asked or told before is remembered in localStorage, which is emptied
 * before each test but not between two starts within one.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { $firebaseLogEvent } from '@/base/analytics'
import { $setLocalStorageControl } from '@/base/deviceRecord'
import { useAppStore } from '@/backend/store/appStore'
import { getDeviceInfo } from '@/device/deviceInfo'
import { hasPushPermission, initPush, requestPushPermission, type PushInstance } from '@/device/push/push'
import { $confirm } from '@/shell/dialogs/dialogs'
import { registerPhone } from './registration'
import { handleNotification } from './setUp'

// On other platforms the request for permission returns at once, and there would be nothing to
// count.
vi.mock('@/device/platform', async (original) => ({ ...(await original<object>()), platform: 'android' }))
vi.mock('@/device/push/push')
vi.mock('@/device/deviceInfo')
vi.mock('@/base/analytics')
vi.mock('@/shell/dialogs/dialogs')
vi.mock('@/shell/router/views')
vi.mock('./receipt')
vi.mock('./registration')

const store = useAppStore()
let fail: (error: { message: string }) => void

beforeEach(() => {
  vi.clearAllMocks()
  localStorage.clear()
  store.onLineType = 1
  const instance: PushInstance = {
    addEventListener(name, handler) {
      if (name === 'error') fail = handler as typeof fail
      // Returns itself because the listeners are added in one chain.
      return instance
    },
  }
  vi.mocked(initPush).mockReturnValue(instance)
  vi.mocked(hasPushPermission).mockResolvedValue(false)
  vi.mocked(requestPushPermission).mockResolvedValue(true)
})

const phone = (osVersion: string) =>
  vi.mocked(getDeviceInfo).mockResolvedValue({ uuid: 'this phone', model: '', osVersion, platform: 'Android' })

// On 13 the granted request is remembered, so the second start doesn't ask again. Version 12 is
// below the limit and isn't asked at all.
it.each([
  ['13', 1],
  ['12', 0],
])('asks for the permission that Android %s needs, %i times in all', async (osVersion, times) => {
  phone(osVersion)
  handleNotification()
  await flushPromises()
  handleNotification()
  await flushPromises()
  expect(requestPushPermission).toHaveBeenCalledTimes(times)
})

it('says which help a failed registration needs, but nothing without a network', async () => {
  phone('12')
  handleNotification()
  // A failure while offline must not count as told either, or the D01 help expected below would be
  // missing.
  store.onLineType = 0
  fail({ message: 'SERVICE_NOT_AVAILABLE' })
  await flushPromises()
  expect($confirm).not.toHaveBeenCalled()

  store.onLineType = 1
  fail({ message: 'SERVICE_NOT_AVAILABLE' })
  expect($firebaseLogEvent).not.toHaveBeenCalled()
  fail({ message: 'AUTHENTICATION_FAILED' })
  // Needs no flush, as the event is sent before the wait for a quiet moment.
  expect($firebaseLogEvent).toHaveBeenCalledWith('Push_Error', 'AUTHENTICATION_FAILED')
  await flushPromises()
  const titles = vi.mocked($confirm).mock.calls.map(([question]) => question)
  expect(titles).toMatchObject([{ confirmTitle: '錯誤代碼 D01' }, { confirmTitle: '錯誤代碼 D02' }])
})

it.each([
  ['a new phone', '', ['this phone']],
  ['one that has never had a push token', 'this phone', ['this phone']],
  ['one whose pushes worked before', 'push id', []],
])("without Google's services, %s can sign in, and the help shows once", async (_, token, registered) => {
  phone('12')
  $setLocalStorageControl('token', token)
  for (let start = 0; start < 2; start++) {
    handleNotification()
    fail({ message: 'SERVICE_NOT_AVAILABLE' })
    await flushPromises()
  }
  // The phone registers at both starts, or at neither if another token is stored, whereas the help
  // is remembered after the first.
  expect(vi.mocked(registerPhone).mock.calls.flat()).toEqual([...registered, ...registered])
  expect($confirm).toHaveBeenCalledOnce()
})
