import { Badge } from '@capawesome/capacitor-badge'
import { beforeEach, expect, it, vi } from 'vitest'
import { pushPhone } from './push.phone'

type Handler = (event: object) => void

const phone = vi.hoisted(() => ({ platform: 'android', events: new Map<string, Handler>(), notifications: [{}] }))
vi.mock('../platform', async (load) => ({
  ...(await load<object>()),
  get platform() {
    return phone.platform
  },
}))
vi.mock('@capawesome/capacitor-badge', () => ({ Badge: { set: vi.fn() } }))
vi.mock('@capacitor/core', async (load) => {
  const core = await load<typeof import('@capacitor/core')>()
  const messaging = {
    getToken: () => Promise.resolve({ token: 'push-token' }),
    addListener: (name: string, handler: Handler) => Promise.resolve(phone.events.set(name, handler)),
    requestPermissions: () => Promise.resolve({ receive: 'granted' }),
    getDeliveredNotifications: () => Promise.resolve({ notifications: phone.notifications }),
  }
  return {
    ...core,
    Capacitor: { ...core.Capacitor, isPluginAvailable: () => true },
    registerPlugin: (name: string) => (name === 'FirebaseMessaging' ? messaging : core.registerPlugin(name)),
  }
})

const opened = vi.fn()
const emit = (event: string, notification: object) => phone.events.get(event)?.({ notification })
const push = (id: string) => ({ id, data: { title: 'Parcel', FeatureName: 'postal' } })

beforeEach(async () => {
  vi.restoreAllMocks()
  opened.mockClear()
  phone.platform = 'android'
  await pushPhone.removeAllListeners()
  await pushPhone.init()
  await pushPhone.addListener('notification', opened)
})

it('shows a push once, though iOS reports it as a notice and as data', async () => {
  emit('notificationReceived', { id: 'a', title: 'Parcel', data: { 'gcm.message_id': '1' } })
  emit('notificationReceived', { data: { 'gcm.message_id': '1' } })
  emit('notificationReceived', { data: {} })
  emit('notificationReceived', { data: 'nonsense' })
  await vi.waitFor(() => expect(opened).toHaveBeenCalledTimes(3))
  expect(opened.mock.calls[0]).toMatchObject([{ title: 'Parcel', additionalData: { foreground: true } }])
})

it('opens a tapped push alone, when it had arrived while the app was away', async () => {
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  emit('notificationReceived', push('2'))
  emit('notificationReceived', push('3'))
  hidden.mockReturnValue(false)
  document.dispatchEvent(new Event('visibilitychange'))
  emit('notificationActionPerformed', push('2'))
  await vi.waitFor(() => expect(opened).toHaveBeenCalledTimes(2), 3000)
  const foreground = opened.mock.calls.map(([{ additionalData }]) => additionalData.foreground as boolean)
  expect(foreground).toEqual([false, true])
})

it.each([
  ['shows an alarm that came in the background on Android, which has not told of it', 'android', 1],
  ['leaves an alarm that came in the background to the notification of iOS', 'ios', 0],
])('%s', async (_, platform, times) => {
  phone.platform = platform
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  emit('notificationReceived', { data: { 'gcm.message_id': platform, title: '請立即疏散', FeatureName: 'BA-alert' } })
  await new Promise((resolve) => setTimeout(resolve))
  hidden.mockReturnValue(false)
  document.dispatchEvent(new Event('visibilitychange'))
  await new Promise((resolve) => setTimeout(resolve, 1100))
  expect(opened).toHaveBeenCalledTimes(times)
})

it('keeps the notifications of alarms on iOS, which clears all of them with the badge', async () => {
  phone.platform = 'ios'
  await pushPhone.init()
  for (const FeatureName of ['BA-alert', 'postal']) {
    phone.notifications = [{ data: { FeatureName } }, {}]
    await pushPhone.setBadge({ count: 0 })
  }
  phone.platform = 'android'
  expect(vi.mocked(Badge).set.mock.calls).toEqual([[{ count: 1 }], [{ count: 0 }]])
})

it('takes a tap once, and trusts it only on iOS', () => {
  emit('notificationActionPerformed', push('4'))
  emit('notificationActionPerformed', push('4'))
  phone.platform = 'ios'
  emit('notificationActionPerformed', push('5'))
  expect(opened.mock.calls).toMatchObject([[{ isForgeable: true }], [{ isForgeable: false }]])
})

it('opens a tapped push although the storage is full', () => {
  const setItem = () => {
    throw new DOMException('full', 'QuotaExceededError')
  }
  vi.stubGlobal('localStorage', { getItem: () => null, setItem })
  emit('notificationActionPerformed', push('6'))
  vi.unstubAllGlobals()
  expect(opened).toHaveBeenCalledOnce()
})
