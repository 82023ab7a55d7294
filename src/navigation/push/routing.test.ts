/*
 * Sends made-up pushes through pushAction and checks what they lead to. The router, browser,
 * dialogs and screens are mocked and the back end is faked, while the routing in between is real.
 * beforeEach restores the starting state: a signed-in member with two communities. A test then
 * changes what it needs, awaits pushAction and reads the mocks' calls, mostly through opened(),
 * which joins them into one string. That string is grouped by kind of outcome, not by time, so it
 * doesn't show in which order things opened.
 */
import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, it, vi } from 'vitest'
import { updateDeviceRecord } from '@/base/deviceRecord'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { memberRecord, storeMembership } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import { storeCommunityList } from '@/backend/store/communities'
import { openInSystem } from '@/device/openAddress'
import { $alert, $appUpdateConfirm, $confirm, $errorAlert, $showToast } from '@/shell/dialogs/dialogs'
import { loginScreenOpen, openInFront, openInMainView, signInFor } from '@/shell/router/screens'
import { Browser } from '../browser/browser'
import { servePageRequests } from '../browser/pageRequests'
import { pushAction } from './routing'

/**
 * Vitest moves vi.mock above the imports, so the factory for framework7-vue may run before
 * ordinary constants of this module exist. vi.hoisted creates the router early enough for it, and
 * the tests share that same object.
 */
const { router } = vi.hoisted(() => ({
  router: {
    allowPageChange: true,
    currentRoute: { name: 'communityMain', params: {} },
    history: ['/', '/communityMain'],
    navigate: vi.fn<(page: { name: string; params: object; query: object }) => void>(),
    back: vi.fn(),
  },
}))
// Any search among the routes succeeds, so the pages needn't be registered here. A wrong page name
// shows up in the expected string instead.
vi.mock('framework7-vue', () => ({ f7: { routes: { some: () => true }, views: { get: () => ({ router }) } } }))
vi.mock('@/shell/dialogs/dialogs')
vi.mock('@/shell/router/screens')
vi.mock('../browser/browser')
// The rest of the module stays real. openInSystem reports success, and its calls appear in
// opened() with "outside" before the address.
vi.mock('@/device/openAddress', async (original) => ({
  ...(await original<object>()),
  openInSystem: vi.fn(() => true),
}))

const store = useAppStore()
/**
 * Takes the place of the e-wallet's page: servePageRequests hands it over as plusPay, and the
 * wallet test reads the calls that arrive here.
 */
const wallet = {
  loginStatus: vi.fn(),
  goToPaymentConfirm: vi.fn(),
  urlSchemeHandle: vi.fn(),
  closeForAlarm: vi.fn(),
  wasDismissed: vi.fn(() => false),
  entrance: vi.fn(() => Promise.resolve()),
  notificationActionHandle: vi.fn(),
}

/**
 * The user belongs to "first" and "second" but not to "foreign". In "several" the order differs
 * from the user's own list: an announcement takes the first id in this answer that is the user's,
 * "second", whereas a vote without a usable ComId goes to "first". With "one", the announcement
 * keeps "foreign", as there is nothing better.
 */
const comIds: Record<string, string[]> = { one: ['foreign'], several: ['foreign', 'second', 'first'], none: [] }
/**
 * The request's address may be relative, which URL accepts only with a base. An id without an
 * entry, such as "lost", gives undefined, so the answer then has no list of communities at all.
 */
const askedFor = (name: string, address: string) => comIds[new URL(address, location.href).searchParams.get(name) ?? '']

/**
 * Stores a member or a visitor. The member's tokens expire 60 and 90 minutes from now, so they
 * stay valid however long the tests take. The login status is set last, once the record it belongs
 * to is stored.
 */
function signIn(isMember = true) {
  const at = (minutes: number) => new Date(Date.now() + minutes * 60_000).toISOString()
  const dates = { CreateDate: at(0), AccessTokenExpireDate: at(60), RefreshTokenExpireDate: at(90) }
  const record = memberRecord({ AccessToken: 'a', RefreshToken: 'r', ...dates }, { loginType: 3, version: '1' })
  storeMembership(isMember ? { ...record, clientCreateDate: 1 } : { loginType: 0 })
  store.setLoginStatus()
}

beforeEach(() => {
  // This forgets the calls but not the implementations. Calls left over from the previous test
  // would turn up in opened(), and an implementation that a test has replaced must be set again,
  // as happens below.
  vi.clearAllMocks()
  // Runs the callback that pushAction passes and waits for it. A mock that ignored its callback
  // would open nothing, and the checks would come too early if it didn't wait.
  vi.mocked(openInFront).mockImplementation(async (open) => {
    await open()
  })
  vi.mocked(openInMainView).mockImplementation(async (open) => {
    await open()
    return true
  })
  vi.mocked(signInFor).mockImplementation(async (ask) => {
    await ask()
  })
  signIn()
  // The code turns up again in the test of forgeable links, where it replaces "device:code" in the
  // address.
  updateDeviceRecord({ code: 'DEVICECODE000001', AuthorizationToken: 'token', time: '2099-01-01' })
  // "first" is the default community, which explains why it appears in rows that name no community
  // or a foreign one.
  storeCommunityList([
    { id: 'first', community: '', default_community: true },
    { id: 'second', community: '', default_community: false },
  ])
  store.setComInfo()
  store.constructionMainId = 7
  servePageRequests({ plusPay: wallet })
  // The ids choose the answers: "lost" makes the back end refuse, and "stranger" gets null instead
  // of an address, both of which end in the error dialog. The address for the others already has a
  // query, so the row for it expects the Redirect value to be joined with "&" and encoded.
  fakeBackEnd({
    '/Announcement/ComIds': ({ url }) => success({ ComIds: askedFor('AnnouncementId', url) }),
    '/Voting/VotingCommunities': ({ url }) => success({ ComIds: askedFor('VotingId', url) }),
    '/User/GetFirstComByDeviceCode': ({ url }) => (url.includes('=lost') ? refused(500000, 500) : success('first')),
    '/Authorization/Redirect': ({ url }) => success(url.includes('=stranger') ? null : 'https://builder.example/?t=1'),
  })
})

/**
 * An empty object gives no sign either, so a page without values is just its name. For { id: 4,
 * comId: 'first' } and a blank the result is " id=4&comId=first". Since join writes null as
 * nothing, "comId=null" in the table means that the page got the text "null".
 */
const text = (fields: object, sign: string) =>
  Object.entries(fields).length
    ? sign +
      Object.entries(fields)
        .map((pair) => pair.join('='))
        .join('&')
    : ''

/** The pages, web pages and messages shown, as one string. */
const opened = () =>
  [
    ...router.navigate.mock.calls.map(([page]) => page.name + text(page.params, ' ') + text(page.query, '?')),
    ...vi.mocked(Browser).mock.calls.map(([address]) => address.replace(`${location.origin}/hosts/`, 'web ')),
    ...vi.mocked(openInSystem).mock.calls.map(([address]) => `outside ${address}`),
    ...[$alert, $showToast].flatMap((show) =>
      vi
        .mocked(show)
        .mock.calls.map(([content]) => `says ${typeof content === 'string' ? content : content.alertText}`),
    ),
    ...(router.back.mock.calls.length ? ['home'] : []),
    ...(vi.mocked($appUpdateConfirm).mock.calls.length ? ['update'] : []),
    ...(vi.mocked($errorAlert).mock.calls.length ? ['error'] : []),
  ].join(', ')

/**
 * The data lies beside FeatureName, and Details is a level of its own, as some features read one
 * and some the other. The message is what "says hello" in the table refers to.
 */
const push = (FeatureName: string | undefined, data: object = {}, Details?: unknown) => ({
  message: 'hello',
  additionalData: { foreground: false, FeatureName, ...data, Details },
})

/**
 * Full of characters that have a meaning in addresses. Put in as it is, it would change the path,
 * add a query and cut off the rest. The next constant is the same text percent-encoded, in which
 * the dots stay as they are.
 */
const evil = '../x?a=1&b#c'
const encoded = '..%2Fx%3Fa%3D1%26b%23c'
/**
 * The slashes and the colon show that these values are encoded too: 09:30 becomes 09%3A30.
 */
const dates = { ReleaseTabletDate: '2025/01/02', DayOfTheWeek: 4, AppPushTime: '09:30' }

// An empty last column means that nothing opens and nothing is said. Some rows settle which of two
// values counts: an orderId in Details wins unless it is null, but StatuteId, and the Id of a
// bill, come from the push itself. Tab letters become numbers in either case: "B" and "b" give 1,
// "C" gives 2, none gives 0. Near the end stand names and values that could trip a lookup:
// "constructor" is inherited by plain objects, and a ComId whose toString is no function throws
// when converted to text. Both must end in the plain message.
it.each<[feature: string, data: object, details: unknown, leadsTo: string]>([
  ['index', {}, undefined, 'home'],
  ['disasterAlert', {}, undefined, 'home'],
  ['LS_G_List', {}, undefined, ''],
  ['LS_G_Commodity', {}, undefined, ''],
  ['Msg', {}, { ComId: 'first' }, 'myMsg?comId=first'],
  ['CommunityPushNotification', {}, undefined, 'myMsg'],
  ['Ann', { Id: 'one' }, undefined, 'announcementDetail id=one&comId=foreign'],
  ['Ann', { Id: 'several' }, undefined, 'announcementDetail id=several&comId=second'],
  ['Ann', { Id: 'none' }, undefined, 'announcementList'],
  ['Ann', {}, undefined, 'announcementList'],
  ['postal', {}, { ComId: 'first', tab: 'C' }, 'postal comId=first&tab=2'],
  ['postal', {}, undefined, 'postal comId=null&tab=0'],
  ['Col', {}, { ComId: 'first', tab: 'B' }, 'collectionPayment tab=1?comId=first'],
  ['Res', {}, { ComId: 'first' }, 'facilityRecord comId=first'],
  ['vote', {}, { voteId: 'several' }, 'voteList?voteId=several&comId=first'],
  ['vote', {}, { voteId: 'several', ComId: 'second' }, 'voteList?voteId=several&comId=second'],
  ['vote', {}, { voteId: 'several', ComId: 'foreign' }, 'voteList?voteId=several&comId=first'],
  ['vote', {}, { voteId: 'lost' }, 'voteList?voteId=lost'],
  ['vote', {}, { voteId: 'lost', ComId: 'second' }, 'voteList?voteId=lost&comId=second'],
  ['vote', {}, { voteId: 'lost', ComId: 'foreign' }, 'voteList?voteId=lost'],
  ['vote', {}, { ComId: 'second' }, 'voteList?comId=second'],
  ['Comm', {}, { link: 'newsDetail/5' }, 'web content/#/v3newsDetail/5'],
  ['Comm', {}, undefined, 'informationStation tab=0'],
  ['payment', {}, { ComId: 'first' }, 'paymentList comId=first'],
  ['feedback', { Id: 4 }, { ComId: 'first' }, 'feedbackDetail id=4&comId=first'],
  ['feedback', {}, undefined, 'feedbackList'],
  ['Bill', { Id: 9 }, { ComId: 'first' }, 'billDetail billId=9?comId=first'],
  ['Bill', { Id: 77 }, { Id: 5, Data: { Id: 6, ComId: 'second' } }, 'billDetail billId=77'],
  ['Bill', { Id: 77 }, { Id: null }, 'billDetail billId=77'],
  ['Bill', { Id: '' }, undefined, 'billList'],
  ['serviceOrderDetail', { orderId: 'from the push' }, undefined, 'web storefront/member/order/from%20the%20push'],
  ['serviceOrderDetail', { orderId: 1 }, { orderId: evil }, `web storefront/member/order/${encoded}`],
  ['serviceOrderDetail', { orderId: 1 }, { orderId: null }, 'web storefront/member/order/1'],
  ['serviceOrderDetail', {}, {}, ''],
  ['oauthNotification', {}, { link: 'https://partner.example/' }, 'https://partner.example/'],
  ['zimTaxi', {}, { link: 'https://taxi.example/', external: 1 }, 'outside https://taxi.example/'],
  ['communityPoint', {}, { TabletId: 3 }, 'communityPoint tabId=3&type=total'],
  ['communityPoint', {}, undefined, 'says hello'],
  ['profilePoint', {}, undefined, 'says hello'],
  ['tabletRegisterNotice', {}, undefined, 'says hello'],
  ['rulesDetail', { StatuteId: 6 }, { StatuteId: 7 }, 'rulesDetail id=6'],
  ['rulesDetail', {}, undefined, 'rulesList'],
  ['Gas', { Id: 2 }, { ComId: 'first' }, 'communityGas comId=first&id=2'],
  ['Gas', { Id: 2 }, undefined, 'communityGas comId=null&id=2'],
  ['myTickets', {}, undefined, 'myTickets'],
  ['myBonus', {}, { tab: 2 }, 'myBonus tab=2'],
  ['myBonus', {}, undefined, 'myBonus tab=0'],
  ['redeemCoupons', {}, { couponId: 8 }, 'redeemCoupons couponId=8'],
  ['redeemCoupons', {}, undefined, 'myBonus'],
  ['ChatRoom', {}, { roomId: evil, Service: 'EcConsultation' }, `chatDetail roomId=${encoded}&type=EcConsultation`],
  ['ChatRoom', {}, { roomId: 1, Service: 'Hologram' }, 'update'],
  ['ConstructionAnn', { Id: 5 }, undefined, 'constructionAnnouncementDetail id=5&com_id=first'],
  ['ConstructionAnn', { Id: 'lost' }, undefined, 'error'],
  [
    'PelmarConstruction',
    { Redirect: 'a&b', UId: 'u' },
    { Redirect: 'c' },
    'https://builder.example/?t=1&Redirect=a%26b',
  ],
  ['PelmarConstruction', { Redirect: 'Home', UId: 'stranger' }, undefined, 'error'],
  ['PelmarConstruction', { Redirect: 'Home' }, undefined, 'error'],
  ['Guest', {}, { CommunityId: 'first' }, 'visitorRecord comId=first'],
  [
    'UnitOwnerAssembly',
    { Type: 'Route' },
    { Type: 'Topic', Path: 'topicDetail', Data: { Assembly: 1, TopicId: 2, tab: 'b' } },
    'topicDetail id=1&tab=1&topicId=2',
  ],
  ['UnitOwnerAssembly', { Type: 'Route' }, { Path: 'accountDelete', Data: { Assembly: 1 } }, 'says hello'],
  ['UnitOwnerAssembly', {}, { Path: 'topicDetail', Data: { Assembly: 1 } }, 'says hello'],
  ['BA-alert', { Id: 1 }, { ComId: 'first' }, 'BAalertDetail id=1&comId=first'],
  ['BA-alert', { Id: 1 }, { ComId: 'first', TabletId: 3 }, 'cloudMachineAlarmList?tabletId=3'],
  ['BA-alert', {}, undefined, 'BAalertList'],
  ['Discussion', { Type: 'Route' }, { Type: 'Quiz', QuizId: 1, FloorTag: 'B2' }, 'web quiz/quiz/detail/1?floorTag=B2'],
  ['Discussion', {}, { Type: 'BrickDetail', BrickDetailId: 1, FloorTag: 'B2' }, 'adDetail BdId=1?floorTag=B2'],
  ['Discussion', {}, undefined, ''],
  ['game', {}, { GameId: 1, GameType: 1 }, 'web games/scratchcard/1'],
  ['game', {}, { GameId: 1 }, 'gameCenter'],
  ['EVCharging', {}, { Type: 'AvailableNotification', ComId: 'first' }, 'chargingStation?comId=first'],
  ['EVCharging', {}, { Type: 'ScheduleStartFailed', ScheduleId: 4 }, 'chargingScheduleHistory scheduleId=4'],
  ['EVCharging', {}, { OrderId: 5 }, 'chargingRecordInfo id=5'],
  ['EVCharging', {}, undefined, 'chargingStation'],
  ['awakeUserRight', {}, dates, 'awakeUserRight releaseTabletDate=2025%2F01%2F02&dayOfTheWeek=4&pushTime=09%3A30'],
  [
    'disableAccess',
    {},
    dates,
    'disableAccess disableReleaseTabletDate=2025%2F01%2F02&disableDayOfTheWeek=4&disablePushTime=09%3A30',
  ],
  [
    'awakeUserRight',
    {},
    { ...dates, DayOfTheWeek: null },
    'awakeUserRight releaseTabletDate=2025%2F01%2F02&dayOfTheWeek=-&pushTime=09%3A30',
  ],
  ['disableAccess', {}, { DayOfTheWeek: 4 }, 'says hello'],
  [
    'ConstructionRepair',
    {},
    { RepairId: evil, ConstructionId: 2, ComId: 'first', ActionModelId: 3 },
    `web construction-web/construction-report/detail?id=${encoded}&CompanyId=2&ComId=first&ActionModelId=3`,
  ],
  ['communityTableFoodForm', {}, { ComId: 'first' }, 'orderFoodMyOrders comId=first'],
  ['communityTableFoodForm', {}, { ComId: { toString: 'evil' } }, 'says hello'],
  ['Default', {}, { FeatureName: 'bill', id: 9 }, 'billDetail billId=9'],
  ['Default', {}, undefined, 'says hello'],
  ['of a later version', {}, undefined, 'says hello'],
  ['constructor', {}, undefined, 'says hello'],
])('%s with %o and %o', async (feature, data, details, leadsTo) => {
  // With "tipClick" pushAction skips the 300 ms that it waits after "enter", which would add up
  // over this many rows.
  await pushAction(push(feature, data, details), 'tipClick')
  // Compares the whole string, so a row also fails if something opens besides the expected page.
  expect(opened()).toBe(leadsTo)
})

// The features share one set of details, from which each takes what it needs, so that a missing
// value can't be the reason why nothing opens.
it.each([
  'serviceOrderDetail',
  'myTickets',
  'myBonus',
  'redeemCoupons',
  'ChatRoom',
  'PlusPay',
  'communityTableFoodForm',
])('asks a visitor to sign in for %s', async (feature) => {
  signIn(false)
  await pushAction(push(feature, {}, { orderId: 1, roomId: 1, Service: 'EcConsultation', ComId: 1 }), 'tipClick')
  // opened() leaves $confirm out, so the question is checked separately. The empty string then
  // shows that no page opened along with it.
  expect($confirm).toHaveBeenCalledOnce()
  expect(opened()).toBe('')
})

it('leaves the chat room alone that is in front, with what is being typed there', async () => {
  const before = router.currentRoute
  // The route holds the room as text and the push as a number, so the two must be compared as text
  // for the first tap to be ignored.
  router.currentRoute = { name: 'chatDetail', params: { roomId: '1' } }
  const tap = (roomId: number) => pushAction(push('ChatRoom', {}, { roomId, Service: 'EcConsultation' }), 'tipClick')
  await tap(1)
  expect(opened()).toBe('')
  await tap(2)
  expect(opened()).toContain('chatDetail roomId=2')
  // beforeEach doesn't reset the route, so the tests that follow would otherwise start in the chat
  // room.
  router.currentRoute = before
})

// Unlike the features above, a discussion leads a visitor to the login screen itself, hence the
// check of loginScreenOpen.
it('opens the login screen for visitors who want to join a discussion', async () => {
  signIn(false)
  await pushAction(push('Discussion', {}, { Type: 'Quiz', QuizId: 1 }), 'tipClick')
  expect(loginScreenOpen).toHaveBeenCalledOnce()
  expect(opened()).toBe('')
})

it('gives a link from a push that may be forged none of the data that it asks for', async () => {
  // ZQTParam asks for a value of the device: "device:code" becomes "device=" and the code stored
  // in beforeEach.
  const link = 'https://partner.example/?ZQTParam=device:code'
  const genuine = push('oauthNotification', {}, { link })
  await pushAction(genuine, 'enter')
  // isForgeable becomes trusted: false on the source of the link. The address must then reach the
  // browser unchanged, with its request still in it. The first push lacks the field and so counts
  // as trusted.
  await pushAction({ ...genuine, isForgeable: true }, 'enter')
  expect(vi.mocked(Browser).mock.calls).toEqual([
    ['https://partner.example/?device=DEVICECODE000001', expect.objectContaining({ trusted: true })],
    [link, expect.objectContaining({ trusted: false })],
  ])
})

it('opens an alarm in the moment when its screen does, so that no step back can come between', async () => {
  let atOnce = ''
  // Starts the callback without waiting and reads the result in the same step. Only what opens
  // before the callback's first real pause is seen, so an await placed ahead of the navigation
  // would leave atOnce empty. The 300 ms after "enter" don't matter, for they pass before
  // openInFront is called.
  vi.mocked(openInFront).mockImplementation((open) => {
    void open()
    atOnce = opened()
    return Promise.resolve()
  })
  await pushAction(push('BA-alert', { Id: 7 }, { ComId: 'first' }), 'enter')
  expect(atOnce).toBe('BAalertDetail id=7&comId=first')
})

it('leads into the e-wallet as its pushes ask', async () => {
  await pushAction(push('PlusPay', {}, { entrance: 3 }), 'tipClick')
  await pushAction(push('PlusPay'), 'tipClick')
  await pushAction(push('PlusPay', {}, { PushType: 1, ActionID: 'a' }), 'tipClick')
  // The entrance arrives as text, with "0" if the push names none. The third push, of PushType 1,
  // adds neither an entrance nor an action, which has to be checked before the fourth push
  // triggers one.
  expect(wallet.entrance.mock.calls).toEqual([['3'], ['0']])
  expect(wallet.notificationActionHandle).not.toHaveBeenCalled()
  await pushAction(push('PlusPay', {}, { PushType: 2, ActionID: 'a', ActionParam: 'b' }), 'tipClick')
  expect(wallet.notificationActionHandle).toHaveBeenCalledWith({ functionId: 'a', param: 'b' })
})

it('marks the message read without waiting for it', async () => {
  // The back end refuses the request, yet the page must open and no error may show, as markRead
  // swallows its failure.
  const { to } = fakeBackEnd({ '/NotificationBox/': () => refused(500000, 500) })
  await pushAction(push('payment', { NotificationId: 12 }), 'enter')
  expect(opened()).toBe('paymentList')
  await flushPromises()
  // The id must be sent as the number it came as: 12 without quotes.
  expect(to('ReadNotification')[0]?.body).toContain('"NotificationId":12')
})
