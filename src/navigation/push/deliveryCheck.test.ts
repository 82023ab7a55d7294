/*
 * Runs the background push check against a fake back end, with dialogs, routing and the push
 * permission mocked. The store and local storage are real and shared, so the setup before each
 * test clears the log and restores a signed-in user with one community, without which the check
 * returns early. Timers stand still until a test advances them, which lets it end the wait for a
 * push or step in before.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { updateDeviceRecord } from '@/base/deviceRecord'
import { storePlain } from '@/base/storage'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { storeMembership } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import { hasPushPermission } from '@/device/push/push'
import { $confirm } from '@/shell/dialogs/dialogs'
import { openInMainView } from '@/shell/router/screens'
import { activePage } from '@/shell/router/views'
import { indexBackgroundPushCheck, receiveTestPush } from './deliveryCheck'

vi.mock('@/shell/dialogs/dialogs')
vi.mock('@/shell/router/screens')
vi.mock('@/shell/router/views')
vi.mock('@/device/push/push')

const store = useAppStore()
const asked = '/Device/NotificationCheck'

beforeEach(() => {
  vi.clearAllMocks()
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  vi.mocked(hasPushPermission).mockResolvedValue(true)
  localStorage.clear()
  updateDeviceRecord({ code: 'DEVICECODE000001', AuthorizationToken: 'token', time: '2099-01-01' })
  storeMembership({ loginType: 0 })
  store.setLoginStatus()
  store.comInfo = [{ id: 'home', community: '', default_community: true }]
})

/**
 * Both calls share one run, so a single request or dialog also shows that they did not start two.
 */
const checkWithin = async (seconds: number) => {
  const checks = [indexBackgroundPushCheck(), indexBackgroundPushCheck()] // the start and a closing screen both ask
  await vi.advanceTimersByTimeAsync(seconds * 1000)
  await Promise.all(checks)
}

it('tests once in each version whether pushes come, and offers help when they do not', async () => {
  const { to } = fakeBackEnd({ [asked]: () => success('asked') })
  vi.mocked($confirm).mockResolvedValueOnce(true)
  await checkWithin(14)
  expect($confirm).toHaveBeenCalledOnce()
  expect(openInMainView).toHaveBeenCalledOnce() // a booking would cover the page
  await checkWithin(14)
  expect(to(asked)).toHaveLength(1)

  // A log from an older version makes the check due again, although it has just run.
  storePlain('pushCheckLog', { checkVersion: '1.0.0', status: false })
  const check = indexBackgroundPushCheck()
  // The wait lasts 14,000 ms, so this push comes 100 ms before it would count as lost.
  await vi.advanceTimersByTimeAsync(13_900)
  receiveTestPush('came')
  await check
  expect(to(asked)).toHaveLength(2)
  expect($confirm).toHaveBeenCalledOnce()
})

it.each([
  ['there is no community', () => (store.comInfo = [])],
  ['nobody has entered yet', () => (store.loginType = null)],
  ['the phone is being registered anew', () => (store.renewDeviceStatus = true)],
])('asks nothing while %s', async (_, begin) => {
  begin()
  const { sent } = fakeBackEnd({})
  await checkWithin(0)
  expect(sent).toEqual([])
  // The setup does not reset this flag, and the store outlives the test.
  store.renewDeviceStatus = false
})

it('leaves somebody alone who is testing pushes by hand', async () => {
  fakeBackEnd({ [asked]: () => success('asked') })
  vi.mocked(activePage).mockReturnValueOnce('notificationCheck')
  await checkWithin(14)
  expect($confirm).not.toHaveBeenCalled()
})

it('blames no phone for a back end that can not be reached', async () => {
  fakeBackEnd({ [asked]: () => refused(500000, 500) })
  await checkWithin(14)
  expect($confirm).not.toHaveBeenCalled()
  // The failed request skips `concludeTest`, so no version is logged and the check stays due.
  expect(localStorage.getItem('pushCheckLog')).toBeNull()
})

it('asks people who have switched notifications off only until they say no', async () => {
  vi.mocked(hasPushPermission).mockResolvedValue(false)
  // The mocked dialog resolves to undefined here, which is no refusal: nothing is stored and the
  // next check asks again. Only false is logged.
  await checkWithin(0)
  vi.mocked($confirm).mockResolvedValueOnce(false)
  await checkWithin(0)
  await checkWithin(0)
  expect($confirm).toHaveBeenCalledTimes(2)
})
