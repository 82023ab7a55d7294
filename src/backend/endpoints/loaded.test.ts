/*
 * Runs loaders and writes against a fake back end and checks what they leave in the stores when
 * answers are empty, null, malformed or late. Both stores are created once for the whole file, so
 * their state carries over from test to test, while local storage is cleared and a member signed
 * in before each one.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { $setLocalStorageControl } from '@/base/deviceRecord'
import { fakeBackEnd, success } from '../fakeBackEnd'
import { LostWrite } from '../http'
import { storeChatAuth } from '../live/chatAuth'
import { fetchChatUnread } from '../live/chatUnread'
import { refreshNotificationUnreadCount } from '../live/messageUnread'
import { storeMembership } from '../session/membership'
import { $logout } from '../session/signOut'
import { useAdvertisingStore } from '../store/advertising'
import { adSwitchState } from '../store/adSwitches'
import { useAppStore } from '../store/appStore'
import { accountPersonalInfo } from './account'
import { appUserGetAd } from './ads'
import { loadAdSwitchSetting, openHideUserInterface } from './adSettings'
import { cityAreaGetCityAreaData, regionsGetAreaList, regionsGetCityList } from './cities'
import { notificationBoxReadAllNews, notificationBoxRemoveAllNews } from './notificationBox'

const store = useAppStore()
const advertising = useAdvertisingStore()

beforeEach(() => {
  localStorage.clear()
  const dates = { accessTokenCheckVersion: '1', clientCreateDate: 1, clientExpireDate: Date.now() + 60_000 }
  storeMembership({ loginType: 3, AccessToken: 'token', ...dates })
  $setLocalStorageControl('time', new Date(Date.now() + 60_000).toISOString())
  store.setLoginStatus()
})

const city = { region_id: 1, region_name: '臺北市' }
const setting = { HideOfficialActivity: true, HideUserInterface: true }

// Each row holds a title, the answer's body, the loader, and a reader for the state that must
// survive. `Status` 1 with an empty list counts as bringing nothing, just like `Status` 0.
it.each([
  ['unread counts', '', refreshNotificationUnreadCount, () => store.CountUnread],
  ['unread counts of a gateway', { message: 'busy' }, refreshNotificationUnreadCount, () => store.CountUnread],
  ['unread chats', { message: 'busy' }, fetchChatUnread, () => store.chatUnreadCount],
  ['cities', { Status: 1, Data: [] }, cityAreaGetCityAreaData, () => store.cityAreaData],
  ['service cities', { Status: 0, Data: [] }, regionsGetCityList, () => store.serviceCityAreaData.city],
  ['ads', { Status: 0, Data: {} }, appUserGetAd, () => advertising.adStorage],
  ['ad settings', { Status: 0, Data: {} }, loadAdSwitchSetting, () => store.isHideUserInterfaceOpen],
])('%s stay as they were when the answer brings none', async (_, body, load, read) => {
  // Seeds every state with something other than its empty form, so that an overwrite shows up in
  // the comparison.
  store.CountUnread = { Notice: 2, News: 0, Sharing: 0 }
  store.chatUnreadCount = 3
  storeChatAuth({ Token: 'chat', ChatUserId: 1, ExpiredAt: '2999-01-01' })
  store.cityAreaData = [{ city: '臺北市', area: [] }]
  store.serviceCityAreaData.city = [city]
  store.setAdSwitchSetting(setting)
  advertising.adStorage = { ad_card: [] }
  // Without a device code the unread counts would send no request, and the check for one request
  // would fail.
  $setLocalStorageControl('code', 'DEVICECODE000001')
  // A string snapshot also reveals changes made in place, which comparing the same object with
  // itself would miss.
  const before = JSON.stringify(read())
  const { sent } = fakeBackEnd({ '': () => ({ body }) })
  // Whether a loader rejects or resolves is left open here; only the state counts.
  await Promise.resolve(load()).catch(() => undefined)
  // Proves that the loader did ask, so the state isn't unchanged merely because nothing was sent.
  expect(sent).toHaveLength(1)
  expect(JSON.stringify(read())).toBe(before)
})

it('a saved ad setting holds even if the settings then fail to load', async () => {
  // Clears the settings that earlier tests left in the shared store.
  store.setAdSwitchSetting(null)
  fakeBackEnd({ '/HideUserInterface/Open': () => success(null) })
  await openHideUserInterface()
  expect([store.isHideUserInterfaceOpen, store.isHideOfficialActivityOpen]).toEqual([true, false])
})

it.each([
  ['service cities', regionsGetCityList],
  ['service areas', () => regionsGetAreaList({ region_id: 1 })],
])('%s that come as null are an empty list', async (_, load) => {
  fakeBackEnd({ '': () => success(null) })
  expect(await load()).toEqual([])
})

// `beforeEach` has emptied local storage, so there is no `code`, and the refresh ends before
// sending anything.
it('a phone that was never registered has no message box to ask for', async () => {
  const { sent } = fakeBackEnd({})
  await refreshNotificationUnreadCount()
  expect(sent).toEqual([])
})

// An empty body counts as success for both writes, an HTML page for neither. Only the removal then
// rejects with `LostWrite`, since its outcome is unknown and matters; marking as read can simply
// be repeated.
it("takes a gateway's page for no answer: messages may have been removed, and can be marked as read again", async () => {
  fakeBackEnd({ AllNews: () => ({ body: '' }) })
  await Promise.all([notificationBoxRemoveAllNews(), notificationBoxReadAllNews()])
  fakeBackEnd({ AllNews: () => ({ body: '<html>busy</html>' }) })
  await expect(notificationBoxRemoveAllNews()).rejects.toBeInstanceOf(LostWrite)
  await expect(notificationBoxReadAllNews()).rejects.not.toBeInstanceOf(LostWrite)
})

it('what a member has switched off stays off after a restart, until they sign out', () => {
  // Builds the switch state afresh, which stands in for a restart: the value has to come from what
  // was saved.
  const startAgain = () => adSwitchState().isHideOfficialActivityOpen.value
  store.setAdSwitchSetting(setting)
  expect(startAgain()).toBe(true)
  $logout()
  expect([store.isHideOfficialActivityOpen, startAgain()]).toEqual([false, false])
})

// Starts from the settings that the sign-out in the test above cleared, so only the switch opened
// here may turn true.
it('shows an ad switch as changed although the settings could not be read again', async () => {
  fakeBackEnd({ '/Open': () => success(null) })
  await openHideUserInterface()
  expect([store.isHideOfficialActivityOpen, store.isHideUserInterfaceOpen]).toEqual([false, true])
})

it('keeps the newer personal info when an older response comes late', async () => {
  const answers: ((answer: Response) => void)[] = []
  // Holds every request open and collects its resolver, so the test decides the order of the
  // answers.
  vi.stubGlobal('fetch', () => new Promise((resolve) => answers.push(resolve)))
  const requests = [accountPersonalInfo(), accountPersonalInfo()]
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  // Answers the second request first and waits for it to settle, then the first; the late '林怡君'
  // must not replace '小怡'.
  for (const [index, Name] of [
    [1, '小怡'],
    [0, '林怡君'],
  ] as const) {
    answers[index]?.(new Response(JSON.stringify({ Status: 1, Data: { Name } })))
    await requests[index]
  }
  expect(store.personalInfo).toEqual({ Name: '小怡' })
})

// The inner brackets matter: `[[]]` passes an empty array as `Data`, whereas `[]` would pass no
// argument.
it.each([['OK'], [[]]])('keeps the personal info when a success holds %j in its place', async (Data) => {
  fakeBackEnd({ PersonalInfo: () => success({ Name: '陳怡君' }) })
  await accountPersonalInfo()
  fakeBackEnd({ PersonalInfo: () => success(Data) })
  expect(await accountPersonalInfo()).toEqual({ Name: '陳怡君' })
})
