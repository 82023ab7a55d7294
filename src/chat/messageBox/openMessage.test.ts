/*
 * Opens sample messages with `openMessage` and compares where they lead. The functions that show a
 * page, a browser or a dialog are mocked; `opened` turns their recorded calls into one string, and
 * `logged` does the same for the analytics labels. The push routing in between isn't mocked, so
 * the table covers it too. Each test starts with cleared mocks, an empty local storage and a
 * logged-in user.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { $firebaseLogEvent } from '@/base/analytics'
import type { NotificationBoxMessage } from '@/backend/endpoints/notificationBox'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { useAppStore } from '@/backend/store/appStore'
import { Browser } from '@/navigation/browser/browser'
import { openExternalLink } from '@/navigation/browser/outsideLinks'
import { openByUrlScheme } from '@/navigation/links/urlScheme'
import { $alert, $appUpdateConfirm, $confirm, $errorAlert } from '@/shell/dialogs/dialogs'
import { openPage } from '@/shell/router/views'
import { openMessage } from './openMessage'

vi.mock('@/base/analytics')
vi.mock('@/shell/dialogs/dialogs')
vi.mock('@/shell/router/views')
vi.mock('@/navigation/browser/browser')
vi.mock('@/navigation/links/urlScheme')
// The rest of this module stays real; only the function that would leave the app is replaced.
vi.mock('@/navigation/browser/outsideLinks', async (original) => ({
  ...(await original<object>()),
  openExternalLink: vi.fn(),
}))

const store = useAppStore()

beforeEach(() => {
  vi.clearAllMocks()
  localStorage.clear()
  store.loginStatus = true
  // An address containing `=lost` is refused, and any other gets `first`. The case of the lost
  // announcement needs the refusal.
  fakeBackEnd({
    '/User/GetFirstComByDeviceCode': ({ url }) => (url.includes('=lost') ? refused(500000, 500) : success('first')),
  })
})

/**
 * Only `Data` varies between the cases. The text `hello` turns up in a result when the message
 * itself is shown instead of a page.
 */
const message = (Data: NotificationBoxMessage['Message']['Data']): NotificationBoxMessage => ({
  Id: 12,
  HasRead: true,
  PushingTime: '2026-12-01T08:00:00Z',
  Message: { Title: '', Body: 'hello', Data },
})

/** The page, web page or message shown, as one string. */
function opened() {
  // Only the first page opened is taken, and its parameter values are joined without their names:
  // `billDetail` with the id 9 becomes `billDetail 9`.
  const [page]: [name: string, params?: object, ...more: unknown[]][] = vi.mocked(openPage).mock.calls
  return [
    ...(page ? [[page[0], ...Object.values(page[1] ?? {})].join(' ')] : []),
    ...vi.mocked(Browser).mock.calls.map(([address]) => address.replace(/.*hosts\//, 'web ')),
    ...vi.mocked(openExternalLink).mock.calls.map(([address]) => `outside ${address}`),
    ...vi.mocked(openByUrlScheme).mock.calls.map(([address]) => `link ${address}`),
    ...vi.mocked($alert).mock.calls.map(([content]) => `says ${JSON.stringify(content)}`),
    ...(vi.mocked($confirm).mock.calls.length ? ['members only'] : []),
    ...(vi.mocked($appUpdateConfirm).mock.calls.length ? ['update'] : []),
    ...(vi.mocked($errorAlert).mock.calls.length ? ['error'] : []),
  ].join(', ')
}
/**
 * Other analytics events are left out, so a page or a target that logs something else doesn't
 * disturb the comparison.
 */
const logged = () =>
  vi
    .mocked($firebaseLogEvent)
    .mock.calls.filter(([event]) => event === 'notification_box')
    .map(([, label]) => label)
    .join(', ')

/**
 * The room type must come out as it went in, whatever it is.
 */
const room = { roomId: 7, Service: 'Hologram' }
// Each row holds a name, the data of the message, what should open and the expected analytics
// label. An empty third column means that not even the text is shown, as for `Guest` without
// details, whereas an unknown feature falls back to `hello`.
it.each([
  ['nothing', null, 'says "hello"', ''],
  ['a feature', { FeatureName: 'Msg' }, 'myMsg', 'mymsg'],
  ['a bill', { FeatureName: 'Bill', Id: 9 }, 'billDetail 9', 'payment'],
  ['an unknown feature', { FeatureName: 'later' }, 'says "hello"', 'later'],
  ['a feature of pushes', { FeatureName: 'PlusPay', Id: 1 }, 'says "hello"', 'PlusPay'],
  ['an alarm', { FeatureName: 'BA-alert', Id: 1, Details: { ComId: 'first' } }, 'BAalertDetail 1 first', 'BA-alert'],
  ['a feature without details', { FeatureName: 'Guest' }, '', 'Guest'],
  ['a room of any type', { FeatureName: 'ChatRoom', Details: room }, 'chatDetail 7 Hologram', 'ChatRoom'],
  ['no room', { FeatureName: 'ChatRoom', Details: {} }, '', 'ChatRoom'],
  ['a lost announcement', { FeatureName: 'ConstructionAnn', Id: 'lost' }, '', 'ConstructionAnn'],
  ['a page code', { FeatureName: 'Default', Details: { FeatureName: 'bill', id: 5 } }, 'billDetail 5', 'payment'],
  [
    'a page code with a key',
    { FeatureName: 'Default', GoogleAnalyticsKey: 'K', Details: { FeatureName: 'officialStores' } },
    'officialStoreList',
    'officialStoreList_K',
  ],
  ['the coupons', { FeatureName: 'Default', Details: { FeatureName: 'myBonus' } }, 'myBonus 0', 'myBonus'],
  [
    'an encoded link',
    { FeatureName: 'Default', Details: { FeatureName: 'linkRule', linkType: 6, link: 'https%3A%2F%2Fa.example' } },
    'https://a.example',
    'linkRule_6_https://a.example',
  ],
  ['an unknown page code', { FeatureName: 'Default', Details: { FeatureName: 'later' } }, 'update', ''],
  ['no page code', { FeatureName: 'Default', Details: { FeatureName: '' } }, 'says "hello"', ''],
])('opens %s', async (_, data, leadsTo, log) => {
  await openMessage(message(data))
  expect([opened(), logged()]).toEqual([leadsTo, log])
})

// `BrowserUrl` goes before `WebViewUrl`, and that before `Deeplink`. Without a link nothing opens,
// and the text isn't shown either.
it.each([
  [{ BrowserUrl: 'https://a.example', WebViewUrl: 'https://b.example' }, 'outside https://a.example'],
  [{ WebViewUrl: 'https://b.example', Deeplink: 'redezedavared://bill' }, 'https://b.example'],
  [{ Deeplink: 'redezedavared://bill' }, 'link redezedavared://bill'],
  [{}, ''],
])('follows the first link of %o', async (Details, leadsTo) => {
  await openMessage(message({ FeatureName: 'infobip', Details }))
  expect(opened()).toBe(leadsTo)
})

it('shows the title of a message without a text', async () => {
  const { Message, ...more } = message(null)
  await openMessage({ ...more, Message: { ...Message, Title: 'news', Body: null } })
  expect(opened()).toBe('says "news"')
})

it('opens an order for everybody, but rooms for members only', async () => {
  store.loginStatus = false
  await openMessage(message({ FeatureName: 'serviceOrderDetail', orderId: 3 }))
  expect(opened()).toBe('web storefront/member/order/3')
  await openMessage(message({ FeatureName: 'ChatRoom', Details: room }))
  // The mocks still hold the call for the order from above, so the string begins with its address
  // and can only be searched, not compared whole.
  expect(opened()).toContain('members only')
})

it('remembers an offer for 30 days from its message', async () => {
  // The clock stands nine days after the message. Thirty days from the message end on December 31,
  // while thirty days from now would end on January 9, so the expected limit shows which date was
  // used.
  vi.useFakeTimers({ now: Date.parse('2026-12-10T08:00:00Z') })
  await openMessage(message({ FeatureName: 'Default', Details: { FeatureName: 'LS_A_Intro', s_id: 101 } }))
  vi.useRealTimers()
  // The ids 12 and 101 went in as numbers and are stored as strings.
  expect(JSON.parse(localStorage.getItem('notificationData') ?? '')).toEqual([
    { id: '12', serviceId: '101', enterTimes: 0, timeLimit: '2026-12-31T08:00:00.000Z', isOrder: false },
  ])
})
