/*
 * Sends links of many kinds through the link code and compares what a person would see with the
 * expected outcome. Mocks of the router, the browser, the dialogs and other apps append short
 * texts to one shared list, in the order of the calls, so the joined list describes the visible
 * effect of a link. Back end answers are faked per path. Before each test a member with the
 * communities 11 and 22 stands on the index page with an empty list; a test then changes login,
 * network or front page as needed and follows its link.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { $firebaseLogEvent } from '@/base/analytics'
import { EnvConfig } from '@/base/env'
import { updateDeviceRecord } from '@/base/deviceRecord'
import { pagePaths } from '@/base/pagePaths'
import { $setLocalStorage } from '@/base/storage'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { storeMembership } from '@/backend/session/membership'
import { useAppStore } from '@/backend/store/appStore'
import { useMemberUpgradeStore } from '@/backend/store/memberUpgrade'
import { launchApp } from '@/device/otherApps/otherApps'
import { $confirm } from '@/shell/dialogs/dialogs'
import { servePageRequests } from '../browser/pageRequests'
import { inAppLinkRedirect } from './inAppLinks'
import { linkRule } from './linkRules'
import { featureSwitch, openPath, pushDefaultSwitch } from './pageCodes'
import type { Values } from './targets'
import { applicationShortcutTouch } from './shortcuts'
import { openByUrlScheme } from './urlScheme'
import { getLinkRuleGaType } from './usageLabels'

/**
 * Widened to a plain record so that a page name can be looked up as text. The hoisted mocks read
 * it inside functions and a getter, because it does not exist yet when they are created.
 */
const paths: Record<string, string> = { ...pagePaths }

/** Records what the user would see: app pages, web pages and messages. Every confirmation is accepted. */
const seen = vi.hoisted((): string[] => [])
/**
 * Hoisted together with the list, since the mock factories below call it before the module's
 * ordinary constants exist. The void keeps the new list length, which push returns, from reaching
 * the caller as a result.
 */
const see = vi.hoisted(() => (text: string) => vi.fn(() => void seen.push(text)))

/**
 * Stands in for the router of the main view. The tests change its current route and history in
 * place, because the mock of framework7-vue keeps handing out this same object.
 */
const router = vi.hoisted(() => ({
  allowPageChange: true,
  currentRoute: { name: 'index', params: {} },
  history: ['/'],
  // Going back without a path leaves the text "back " with a trailing space, which the
  // expectations have to contain.
  back: (path = '') => seen.push(`back ${path}`),
  navigate(to: { name: string; params: Values; query: Record<string, string> }, options: { reloadCurrent?: boolean }) {
    // Fills the placeholders of a path pattern: "/:id" with the value 5 becomes "/5", and an empty
    // optional one disappears together with its slash. Values are inserted as they come, so an
    // escape such as %2F in an expectation was made by the link code, not here.
    const path = (paths[to.name] ?? '').replace(/\/:(\w+)(\??)/g, (_, key: string, isOptional: string) => {
      const value = to.params[key] ?? ''
      // A required placeholder without a value throws instead of recording a path with a gap in
      // it.
      if (!value && !isOptional) throw new Error(`${to.name} needs ${key}`)
      return value && `/${value}`
    })
    // Gives an empty text when the target has no query, and then the question mark is left out
    // too.
    const query = new URLSearchParams(to.query).toString()
    seen.push(`${options.reloadCurrent ? 'replace' : 'page'} ${path}${query && `?${query}`}`)
  },
}))
vi.mock('framework7-vue', () => ({
  f7: {
    views: { get: () => ({ router }) },
    // A getter, because the page paths are not initialized yet when the mock factory runs; reading
    // them there directly would throw.
    get routes() {
      return Object.keys(paths).map((name) => ({ name }))
    },
  },
}))

/**
 * Cuts the local host prefix, so a page at /hosts/quiz/quiz/detail/4 of the test origin is
 * recorded as "quiz/quiz/detail/4". Other addresses stay complete, which keeps the two kinds apart
 * in the expectations.
 */
const short = vi.hoisted(() => (address: string) => address.replace(`${location.origin}/hosts/`, ''))
vi.mock('../browser/browser', () => ({
  Browser: vi.fn((address: string, { title, entryPoint }: { title?: string; entryPoint?: string } = {}) => {
    // A missing title or entry point is dropped along with its label, so a page opened with
    // neither reads just "web" and the address.
    seen.push(
      ['web', short(address), title && `"${title}"`, entryPoint && `from ${entryPoint}`].filter(Boolean).join(' '),
    )
  }),
}))
vi.mock('../browser/referrerToast')
// Keeps the real module and replaces the one function that would leave the app.
vi.mock('@/device/openAddress', async (load) => ({
  ...(await load<object>()),
  openInSystem: vi.fn((address: string) => seen.push(`outside ${address}`)),
}))
// Mocked without a factory, so its functions return undefined until beforeEach gives launchApp an
// implementation.
vi.mock('@/device/otherApps/otherApps')
vi.mock('@/base/analytics')
vi.mock('@/base/crashLog')
vi.mock('@/shell/dialogs/invitations', () => ({
  membershipConfirm: see('sign in?'),
  $noCommunityConfirm: see('activate?'),
}))
vi.mock('@/shell/dialogs/dialogs', () => ({
  $appUpdateConfirm: see('update?'),
  $disconnectionShowToast: see('offline'),
  $errorAlert: see('error'),
  $loadingShow: vi.fn(),
  $loadingHide: vi.fn(),
  $showToast: vi.fn((text: string) => seen.push(text)),
  $alert: vi.fn((content: string | { alertText: string }, onClose?: () => unknown) => {
    // Messages come either as plain text or as an object with the text in it; both are recorded
    // alike.
    seen.push(typeof content === 'string' ? content : content.alertText)
    // Closes the message at once, so whatever a caller does after closing is recorded behind the
    // text.
    onClose?.()
  }),
  $confirm: vi.fn((content: string | { confirmText: string }) => {
    // Agrees right after recording the question. A test that wants a refusal has to override this
    // for a single call.
    seen.push(typeof content === 'string' ? content : content.confirmText)
    return Promise.resolve(true)
  }),
}))

/**
 * One store serves the whole run. Tests that set maintenance, the upgrade flag or shown browsers
 * therefore undo that themselves, while beforeEach resets the communities, the login, the network
 * state and the referral.
 */
const store = useAppStore()

/** The default community is 11, the selected one 22. */
function join(...ids: string[]) {
  // The default and the selected community differ on purpose: an expectation with 11 or 22 shows
  // which of the two a link went by.
  const entry = (id: string) => ({
    id,
    community: id,
    default_community: id === '11',
    isSelectedCommunity: id === '22',
  })
  // The list has to be in storage first, since setComInfo is given no argument. Without ids an
  // empty list is stored, which makes a person without a community.
  $setLocalStorage('comInfo', JSON.stringify(ids.map(entry)))
  store.setComInfo()
}

/**
 * In these tests 3 is a member and 0 a visitor who is asked to sign in. The membership runs out
 * ten minutes ahead, far beyond the length of a test.
 */
function signIn(loginType: 0 | 3) {
  storeMembership({
    loginType,
    AccessToken: 'a.b.c',
    accessTokenCheckVersion: '1',
    clientCreateDate: 1,
    clientExpireDate: Date.now() + 600_000,
    personalInfo: { Phone: '0912345678' },
  })
  store.setLoginStatus()
}

/**
 * Puts a page in front. The history starts with "/" and ends with an empty entry for the page
 * itself, so show('redeemCoupons', { couponId: '1' }, '/myBonus') gives "/", "/myBonus" and "",
 * with the bonus page directly beneath.
 */
const show = (name: string, params = {}, ...history: string[]) =>
  Object.assign(router, { currentRoute: { name, params }, history: ['/', ...history, ''] })

beforeEach(() => {
  // Forgets recorded calls but keeps the implementations from the mock factories, which the tests
  // depend on.
  vi.clearAllMocks()
  // Empties the array in place, because the hoisted mocks hold on to this very array.
  seen.length = 0
  // Has to come before join, which writes its communities into this storage.
  localStorage.clear()
  // The code reappears in the intercom addresses and wherever a link rule fills in the device
  // code.
  updateDeviceRecord({ code: 'device-code', time: new Date(Date.now() + 600_000).toISOString() })
  show('index')
  join('11', '22')
  signIn(3)
  store.onLineType = 1
  // A link can leave a referrer or channel in the store, and a leftover would be appended to the
  // storefront addresses of later tests.
  store.serviceReferral.referrer = ''
  store.serviceReferral.channel = ''
  // The last digit of the address picks the communities of an announcement. Number 2 belongs to 33
  // and 22 and opens in 22, which the member has joined; 1 opens in 33, its sole community; 3 has
  // two foreign ones and opens without any; 4 is refused and leads to the list. The consultation
  // answer works alike: an address ending in "=8" permits a new consultation, whereas service 9
  // still has an open one and leads to the question about its room.
  fakeBackEnd({
    '/Announcement/ComIds': ({ url }) =>
      ({ 1: success({ ComIds: ['33'] }), 2: success({ ComIds: ['33', '22'] }), 3: success({ ComIds: ['33', '44'] }) })[
        url.slice(-1)
      ] ?? refused(500000, 500),
    '/Voting/VotingCommunities': () => success({ ComIds: ['33', '22', '11'] }),
    '/Community/Service/16': () =>
      success({
        CommunityServices: [
          { comId: '22', isCheck: false },
          { comId: '11', isCheck: true },
        ],
      }),
    '/GetServiceIdByProcessMode': () => success([{ ServiceMainProcessModeServiceId: 77 }]),
    '/GetUserServicePlatformConsultation': ({ url }) =>
      success({ CanSetNewPlatformConsultation: url.endsWith('=8'), ChatRoomId: 'room' }),
    '/Service/8/ChatRoom': () => success([{ ChatRoomId: 'service-room' }]),
    '/SetConsultationOrderByVendor': () => success({ orders: { order_id: 12 } }),
    '/InfoExists/12': () => success({ ChatRoomId: 'new-room' }),
    '/InfoExists': () => success({ ChatRoomId: 'new-room' }),
    '/SetPlatformConsultation': () => success({ PlatformConsultationId: 5 }),
    '/Gift/GetOfficialGiftByGUID': () => success([]),
  })
  // The cast lets a partial wallet pass for the full one. Its entrance receives the screen as
  // text, "0" when the link names none, and its handler receives a complete wallet address.
  servePageRequests({
    plusPay: {
      loginStatus: () => Promise.resolve(true),
      entrance: (screen: string) => Promise.resolve(seen.push(`wallet ${screen}`)),
      urlSchemeHandle: (link: string) => Promise.resolve(seen.push(`wallet ${link}`)),
    } as never,
    checkSerialNum: (serial: string) => seen.push(`serial ${serial}`),
  })
  // Reports the launch as successful, so callers do not go on to handle an app that failed to
  // open.
  vi.mocked(launchApp).mockImplementation(({ address }) => {
    seen.push(`app ${address}`)
    return Promise.resolve({ outcome: 'launched' })
  })
})

it.each([
  ['index', ''],
  ['profile', 'page /setting/profile'],
  ['Self', 'page /setting/profileEdit'],
  ['More', 'page /appInfo/'],
  ['login', 'page /barcode/'],
  ['inviteFamily', 'page /inviteFamily/inviteFamily'],
  ['adDetail?id=5', 'page /adDetail/5'],
  ['adDetail?id=', ''],
  ['adDetail?id=..%2F%3Fx', 'page /adDetail/..%2F%3Fx'],
  ['campaign-banner', 'page /campaign-banner'],
  ['campaign-banner?pageId=7', 'page /campaign-banner/7'],
  ['LS_A', ''],
  ['LS_A_Clist?region=3&type=7', 'web storefront/serviceList?regionId=3&category=7&mainTab= from card'],
  ['LS_A_Intro?s_id=8', 'web storefront/category/-1/8 from card'],
  ['LS_A_Intro?s_id=8%3Fa%3D1%26b%2F..', 'web storefront/category/-1/8%3Fa%3D1%26b%2F.. from card'],
  ['LS_A_Intro', ''],
  ['LS_A_Mode?s_mode=logistics', 'web storefront/category/-1/77/purchase?step=0 from card'],
  ['LS_A_Mode?s_mode=x', ''],
  ['LS_A_Option?s_id=8', 'web storefront/category/-1/8/purchase from card'],
  ['consultOption?s_id=8', 'web storefront/category/-1/8/purchase from card'],
  [
    'consultOption?s_id=9',
    '此服務尚有未結束諮詢單\n是否前往聊天室？, page /chat/chatDetail/room/EcPlatformConsultation',
  ],
  ['quickConsultation?s_id=8', 'page /chat/chatDetail/new-room/EcPlatformConsultation'],
  ['quickConsultation', ''],
  ['serviceOrderList?tab=2', 'web storefront/member/orderList/3 from card'],
  ['serviceOrderList?tab=x', 'web storefront/member/orderList/1 from card'],
  ['serviceOrderDetail?orderId=12', 'web storefront/member/order/12 from card'],
  ['LS_S', ''],
  ['LS_G_List', ''],
  ['communityMain', 'page /communityMain'],
  ['Ann', 'page /announcement/announcementList'],
  ['Ann?ann_id=1', 'page /announcement/announcementDetail/1/33'],
  ['Ann?ann_id=2', 'page /announcement/announcementDetail/2/22'],
  ['Ann?ann_id=3', 'page /announcement/announcementDetail/3'],
  ['Ann?ann_id=4', 'page /announcement/announcementList'],
  ['Cal', 'page /calendar/'],
  ['postal?tab=B', 'page /postal/null/1'],
  ['postal?tab=Z', 'page /postal/null/0'],
  ['Col?tab=C', 'page /collectionPayment/2'],
  ['Msg', 'page /myMsg/'],
  ['CommunityPushNotification', 'page /myMsg/'],
  ['Res', 'page /facility/facilityList'],
  ['vote?voteId=6', 'page /vote/voteList?voteId=6'],
  ['feedback', 'page /feedback/feedbackList'],
  ['rulesDetail', 'page /rules/rulesList'],
  ['Gas', 'page /communityGas'],
  ['Com_Store', 'page /communityStore/communityStoreList'],
  ['intercom', 'app zqtintercomapp://fromDovrin?deviceCode=device-code;comId=11'],
  ['bill', 'page /billList/'],
  ['bill?id=123', 'page /billDetail/123'],
  ['payment', ''],
  ['Comm', 'page /informationStation/0'],
  ['Comm?tab=1', 'page /informationStation/1'],
  ['Comm?link=newsDetail%2F5', 'web content/#/v3newsDetail/5 from card'],
  ['readingRoom', 'page /informationStation/1'],
  ['readingRoom?link=https%3A%2F%2Fevil.example%2F', 'web content/#/https://evil.example/ from card'],
  ['quiz', 'page /informationStation/0'],
  ['quiz?quizId=4', 'web quiz/quiz/detail/4 from card'],
  ['Ticket_GET?Guid=unknown', 'error'],
  ['Ticket_GET', ''],
  ['myTickets', 'page /myTickets/'],
  ['myBonus', 'page /myBonus'],
  ['myBonus?tab=2', 'page /myBonus/2'],
  ['redeemCoupons', 'page /myBonus'],
  ['redeemCoupons?couponId=9', 'page /myBonus/redeemCoupons/9'],
  ['profilePoint', ''],
  ['game', 'page /gameCenter/gameCenter'],
  ['game?gameId=42', 'page /gameCenter/gameCenter'],
  ['game?gameId=42&gameType=1', 'web games/scratchcard/42 from card'],
  ['game?gameId=42&gameType=..', 'web games/%252E%252E/42 from card'],
  ['officialStores', 'page /officialStore/officialStoreList'],
  ['appointedStore', 'page /appointedStore/appointedStoreList'],
  ['appointedStore?keyword=%E9%BA%B5', 'page /appointedStore/appointedStoreSearch/%E9%BA%B5'],
  ['PlusPay', 'wallet 0'],
  ['PlusPay?entrance=8', 'wallet 8'],
  ['easylife', 'page /zoduzavo/zoduzavoList/0/no/no'],
  ['zoduzavo?tab=2&id=15', 'page /zoduzavo/zoduzavoList/2/15/no'],
  ['mCard', 'page /zoduzavo/memberCards'],
  ['GSP_v2', 'page /zoduzavo/gasStationPrice'],
  ['invoice', 'page /zoduzavo/zoduzavoInvoice'],
  ['invoice_v2', 'page /zoduzavo/zoduzavoInvoiceV2'],
  ['invoice_v2_award', 'page /zoduzavo/zoduzavoInvoiceAward'],
  ['linkRule?linkType=0&link=5', 'page /adDetail/5'],
  [
    'linkRule?linkType=6&title=T&link=https%3A%2F%2Fa.example%2F%3Fb%3Dc%2526d',
    'web https://a.example/?b=c%26d "T" from card',
  ],
  ['linkRule?linkType=6&link=https%253A%252F%252Fa.example%252F', 'web https://a.example/ from card'],
  ['linkRule', ''],
  ['thirdPartyLink?link=https://a.example', 'update?'],
  ['ann', 'update?'],
  ['constructor', 'update?'],
  ['', 'update?'],
])('content link app://%s', async (link, expected) => {
  // The entry point shows up as "from card" behind web pages, and the trusted flag is why the
  // intercom opens here without a question. Escapes need care: reading the query decodes once, so
  // "c%2526d" arrives as "c%26d" and stays so, while "https%253A%252F%252F" is still encoded after
  // that and gets decoded again. The code "constructor" has to count as unknown although plain
  // objects inherit that name.
  await featureSwitch(link, { entryPoint: 'card', trusted: true })
  // An empty expectation means that the link had no visible effect at all, not even a message.
  expect(seen.join(', ')).toBe(expected)
})

/**
 * The shared start of the intercom address. Usually the community follows, and it is 11, the
 * default one whose service is checked, rather than the selected 22.
 */
const intercom = 'app zqtintercomapp://fromDovrin?deviceCode=device-code'
const intercomQuestion = '即將開啟對講機App，並提供您的手機識別碼，是否繼續？'
const newRoom = 'page /chat/chatDetail/new-room/EcPlatformConsultation'
const consultationQuestion = '即將以您的會員身分送出這筆諮詢，是否繼續？'

/** The ways of a link that anybody could have written. */
const strangersLinks: [string, (code: string, value?: string) => unknown][] = [
  ['another app', (code, value) => openByUrlScheme(`redezedavared://${code}?s_id=${value}`, 'deep_link')],
  ['a web page', (code, value) => inAppLinkRedirect(`https://a.example/?page=${code}&params1=${value}`)],
  ['a text in the app', (code, value) => featureSwitch(`${code}?s_id=${value}`)],
  ['a link rule', (code, value) => linkRule(code === 'intercom' ? '27' : '34', { params: value })],
]

// Runs the same two requests through each way in. The link rule knows no page codes, so there 27
// stands for the intercom and 34 for the consultation.
it.each(strangersLinks)('nothing is given away without a question: a link from %s', async (_, follow) => {
  // Without a value, the ways that build an address put the text "undefined" into it; the expected
  // intercom address shows that nothing of it is passed on.
  await follow('intercom')
  await follow('quickConsultation', '8')
  // The order matters: each question has to come before the launch or the new room that it guards.
  expect(seen).toEqual([intercomQuestion, `${intercom};comId=11`, consultationQuestion, newRoom])

  seen.length = 0
  // Replaces the recording mock for one call, so the declined question itself leaves no entry. The
  // empty list below therefore proves that the app was not launched.
  vi.mocked($confirm).mockResolvedValueOnce(false)
  await follow('intercom')
  expect(seen).toEqual([])
})

it('our own web pages start a consultation and the intercom without a question, but get no data into an address', async () => {
  // The third argument marks the link as coming from the app's own pages. The query may carry
  // further parameters, as in "quickConsultation&params1=8".
  const follow = (query: string) => inAppLinkRedirect(`${EnvConfig.InAppPagesUrl}?page=${query}`, {}, true)
  await follow('intercom')
  await follow('quickConsultation&params1=8')
  // For this code params1 is the rule type and params2 the address. The placeholder has to stay as
  // written, although a link rule of type 19 with the trusted flag gets the device code filled in.
  await follow('linkRule&params1=19&params2=https%3A%2F%2Fa.example%2F%3FZQTParam%3Dc%3Acode')
  expect(seen).toEqual([`${intercom};comId=11`, newRoom, 'web https://a.example/?ZQTParam=c:code from app_redirect'])
})

it.each([
  ['myTickets', 'sign in?'],
  ['serviceOrderList', 'sign in?'],
  ['quiz?quizId=4', 'sign in?'],
  ['quickConsultation?s_id=8', 'sign in?'],
  ['game?gameId=42&gameType=1', 'page /gameCenter/gameCenter, sign in?'],
  ['profile', 'page /setting/profile'],
  ['communityMain', 'page /communityEmpty'],
  ['intercom', 'activate?'],
  ['appointedStore', 'page /appointedStore/appointedStoreList'],
])('content link app://%s of a visitor without a community', async (link, expected) => {
  // Undoes the login and the communities that beforeEach has just set up.
  signIn(0)
  join()
  // Followed without the trusted flag, yet the intercom shows just the activation hint: the
  // missing community is noticed before the question about the device code. The game with an id
  // opens the game center first and then asks for the sign-in.
  await featureSwitch(link)
  expect(seen.join(', ')).toBe(expected)
})

it.each([
  [
    'has none',
    () => success({ CommunityServices: [{ comId: '22', isCheck: true }] }),
    'page /intercom/intercomNoService',
  ],
  ['is unknown', () => refused(500000, 500), 'error'],
  ['is unknown, with HTTP 200', () => refused(500000, 200), 'error'],
])('says so when the intercom of the community %s', async (_, answer, expected) => {
  // In the first case the service is checked for 22 alone. The intercom goes by the default
  // community 11, so this counts as no service. A refusal has to end in the error message instead,
  // also when the HTTP status is 200 and just the body tells of the failure.
  fakeBackEnd({ '/Community/Service/16': answer })
  await featureSwitch('intercom', { trusted: true })
  expect(seen).toEqual([expected])
})

it('says so when a link needs the network', async () => {
  // The value 0 means offline; beforeEach sets 1 again.
  store.onLineType = 0
  for (const link of ['LS_A_Option?s_id=8', 'consultOption?s_id=8', 'quickConsultation?s_id=8', 'intercom'])
    await featureSwitch(link)
  // One entry per link: the network is checked before a question is asked or anything opens, and
  // the message is not repeated.
  expect(seen).toEqual(['offline', 'offline', 'offline', 'offline'])
})

it('logs no analytics event for a link that is refused offline', async () => {
  store.onLineType = 0
  await openByUrlScheme('redezedavared://LS_A_Option?s_id=8')
  for (const FeatureName of ['LS_A_Option', 'LS_A_Mode']) {
    // Carries the values of both codes, so one object serves both pushes; each label reads just
    // the value it needs. Offline that label comes out empty, and the push then skips its event.
    const Details = { FeatureName, s_id: 8, s_mode: 'logistics' }
    await pushDefaultSwitch({ additionalData: { foreground: false, Details } })
  }
  expect($firebaseLogEvent).not.toHaveBeenCalled()
})

it('changes what is in front in place, and leaves alone what is shown already', async () => {
  // The fake router never moves by itself, so this page stays in front for both links below. The
  // reading room is tab 1, which is shown already; the quiz needs tab 0 and replaces the page.
  show('informationStation', { tab: '1' })
  await featureSwitch('readingRoom')
  await featureSwitch('quiz')
  show('myBonus')
  await featureSwitch('redeemCoupons')
  // With the bonus page directly beneath, the link without a coupon goes back to it instead of
  // opening it twice. Coupon 1 still counts as being in front afterwards, so coupon 2 takes its
  // place.
  show('redeemCoupons', { couponId: '1' }, '/myBonus')
  await featureSwitch('redeemCoupons')
  await featureSwitch('redeemCoupons?couponId=2')
  await featureSwitch('index')
  // Six links leave four entries, because the first and the third lead to the page that is already
  // in front.
  expect(seen).toEqual(['replace /informationStation/0', 'back ', 'replace /myBonus/redeemCoupons/2', 'back /'])
})

it.each([
  ['app://Cal', 'page /calendar/'],
  ['inner://a.example/?x=1', 'web https://a.example/?x=1 from card'],
  ['external://a.example/', '即將離開DovrinApp 開啟外部瀏覽器，是否繼續？, outside https://a.example/'],
  ['https://a.example/', '即將離開DovrinApp 開啟外部瀏覽器，是否繼續？, outside https://a.example/'],
  ['http://a.example/', 'update?'],
  ['tel:0912345678', 'update?'],
  ['javascript:alert(1)//://', 'update?'],
  ['Cal', 'update?'],
])('path of a reaction %s', async (path, expected) => {
  // The path is split at its first "://", and the part before it has to be a known kind. A
  // telephone link has no such separator and the script link ends with it, so neither yields a
  // known kind, and both offer the update like plain http.
  await openPath(path, { entryPoint: 'card' })
  expect(seen.join(', ')).toBe(expected)
})

/**
 * An address with a placeholder: the name of a parameter, a colon and the kind of data. Rules 14
 * and 19 turn it into "id=device-code" when the link is trusted, while rule 6 leaves it alone.
 */
const secret = 'https://a.example/?ZQTParam=id:code'

it.each([
  ['0', '5', 'page /adDetail/5'],
  ['0', '', '無效連結'],
  ['1', 'https://a.example/', 'web https://a.example/ "T" from ad'],
  ['2', '5', '噢不！ 已不支援此功能'],
  ['11', '', '噢不！ 已不支援此功能'],
  ['4', '', 'page /informationStation/1'],
  ['6', secret, `web ${secret} "T" from ad`],
  ['7', 'https://a.example/', '即將離開DovrinApp 開啟外部瀏覽器，是否繼續？, outside https://a.example/'],
  ['7', '', '無效連結'],
  ['12', '3/7', 'web storefront/serviceList?regionId=3&category=7&mainTab= from ad'],
  ['12', '5', '無效連結'],
  ['12', '1/2/3', '無效連結'],
  ['13', '8', 'web storefront/category/-1/8 from ad'],
  ['13', '', '無效連結'],
  ['14', secret, '即將離開DovrinApp 開啟外部瀏覽器，是否繼續？, outside https://a.example/?id=device-code'],
  ['15', '', 'page /zoduzavo/gasStationPrice'],
  ['16', '', 'page /zoduzavo/zoduzavoInvoice'],
  ['17', '', 'page /zoduzavo/gasStationList'],
  ['18', '', 'page /zoduzavo/memberCards'],
  ['19', secret, 'web https://a.example/?id=device-code "T" from ad'],
  ['20', 'news', 'web content/#/v3news from ad'],
  ['20', '', 'page /informationStation/1'],
  ['21', '2', 'page /zoduzavo/zoduzavoList/2/no/no'],
  ['21', '2/15', 'page /zoduzavo/zoduzavoList/2/15/no'],
  ['22', '', 'page /myBonus/0'],
  ['23', '9', 'page /myBonus/redeemCoupons/9'],
  ['24', '8', 'web storefront/category/-1/8/purchase from ad'],
  ['25', 'a/b', 'page /appointedStore/appointedStoreSearch/a%2Fb'],
  ['26', '', 'wallet 0'],
  ['27', '', 'app zqtintercomapp://fromDovrin?deviceCode=device-code;comId=11'],
  ['28', 'unknown', 'error'],
  ['29', '4', 'web quiz/quiz/detail/4 from ad'],
  ['30', '8', 'web storefront/category/-1/8/purchase from ad'],
  ['31', '', 'page /zoduzavo/zoduzavoInvoiceV2'],
  ['32', '', 'page /zoduzavo/zoduzavoInvoiceAward'],
  ['33', '2', 'page /announcement/announcementDetail/2/22'],
  ['34', '', '無效連結'],
  ['35', '', 'page /inviteFamily/inviteFamily'],
  ['36', '1/42', 'web games/scratchcard/42 from ad'],
  ['36', '', 'page /gameCenter/gameCenter'],
  ['37', '6', 'page /vote/voteList?voteId=6'],
  ['38', 'logistics', 'web storefront/category/-1/77/purchase?step=0 from ad'],
  ['38', 'x', ''],
  ['39', '7', 'page /campaign-banner/7'],
  ['40', '', 'page /setting/profile'],
  ['41', '', 'update?'],
  ['00', '', 'update?'],
])('link rule %s with %s', async (code, params, expected) => {
  // Some rules pack several values into one text: "3/7" is region 3 and category 7 for rule 12,
  // which rejects one or three parts, and "1/42" is type 1 and game 42 for rule 36. Codes are
  // compared as text, so "00" is not rule 0.
  await linkRule(code, { params, title: 'T', entryPoint: 'ad', trusted: true })
  expect(seen.join(', ')).toBe(expected)
})

/**
 * Values in these links are separated by semicolons. "id=5;x=1" gives the id 5, whereas in
 * "id=5&x=1" the rest belongs to the id, which becomes "5%26x%3D1" in the path. The shortcut
 * marker is still recognized after an ampersand.
 */
const scheme = 'redezedavared://'

it.each([
  ['bill', 'page /billList/', '4 payment'],
  ['bill?', 'page /billList/', '4 payment'],
  ['bill?id=123;x=1&fromShortcut=true', 'page /billDetail/123', '4 payment'],
  ['bill?fromShortcut=true', 'page /billList/', 'Quick_Action 繳交管理費'],
  ['zoduzavo?fromShortcut=true;tab=2', 'page /zoduzavo/zoduzavoList/2/no/no', '4 zoduzavo'],
  ['adDetail?id=5&x=1', 'page /adDetail/5%26x%3D1', '4 Addetail_externalLink_Addetail_5&x=1'],
  ['adDetail?id=5;x=1', 'page /adDetail/5', '4 Addetail_externalLink_Addetail_5'],
  ['adDetail?id=', '', ''],
  ['postal?tab=B', 'page /postal/null/1', '4 postal'],
  [
    'LS_A_Intro?s_id=8;referrer=%E5%B0%8F',
    'web storefront/category/-1/8?referrer=%E5%B0%8F from deep_link',
    '4 service_externalLink_商品頁_8',
  ],
  ['serviceOrderDetail?orderId=12', 'web storefront/member/order/12 from deep_link', ''],
  ['mCard?id=999;memberCode=A/B', 'page /zoduzavo/memberCardDetail/999/A%2FB', '4 memberCards'],
  ['mCard?id=999', 'page /zoduzavo/memberCards', '4 memberCards'],
  ['mCard?id=12;x=1&fromShortcut=true', 'page /zoduzavo/memberCardDetail/12', 'Quick_Action 使用會員卡'],
  ['mCard?id=12', 'page /zoduzavo/memberCardDetail/12', '4 memberCards'],
  ['game?gameId=42;gameType=2;serialNum=S1', 'web games/2/42/S1 from deep_link', ''],
  ['PlusPay?entrance=1', 'wallet 1', '4 widget_全盈+PAY_付款條碼'],
  [
    'linkRule?linkType=6;link=https%3A%2F%2Fa.example%2F%3Fb%3D1',
    'web https://a.example/?b=1 from deep_link',
    '4 linkRule_6_https://a.example/?b=1',
  ],
  [`linkRule?linkType=19;link=${secret}`, `web ${secret} from deep_link`, `4 linkRule_19_${secret}`],
  ['billKGI?id=3', 'page /billKGIDetail/3', '4 payment'],
  ['billKGI', '', ''],
  ['consultOrderList', 'page /chat/consultOrderList', '4 consultOrderList'],
  ['consultOrderDetail?orderId=7', 'page /chat/consultOrderDetail/7', '4 consultOrderDetail'],
  ['consultOrderDetail', '', '4 consultOrderDetail'],
  ['intercomOpen', `${intercomQuestion}, page /intercom/intercomOpen`, '4 intercomOpen'],
  [
    'intercomSync',
    `您已成功開啟Dovrin以維持與對講機App的帳號連動\n${intercomQuestion}, app zqtintercomapp://fromDovrin?deviceCode=device-code;handleSync=true`,
    '',
  ],
  ['acceptInvite?serialNum=AB12', 'serial AB12', ''],
  ['acceptInvite', '', ''],
  ['EVCharging?connectorSn=C1', 'page /chargingStation?connectorSn=C1', ''],
  ['orderFood?comId=11;tableNo=5', 'page /orderFood/11/5', ''],
  ['orderFood', '', ''],
  ['transferConsultorder?serviceId=1;fields={}', 'update?', ''],
  ['profilePoint', 'update?', ''],
  ['CommunityPushNotification', 'update?', ''],
  ['unknownCode', 'update?', ''],
])('scheme link %s', async (link, expected, report) => {
  // The second argument comes back as the entry point of web pages. Card 999 opens its details
  // only together with a member code, which is encoded for the path: "A/B" becomes "A%2FB".
  // Without one the card list opens.
  await openByUrlScheme(scheme + link, 'deep_link')
  expect(seen.join(', ')).toBe(expected)
  // Joining turns a single call with 4 and "payment" into "4,payment", and replacing the first
  // comma gives "4 payment". No call gives an empty text, and a second call would show up as extra
  // text.
  expect(vi.mocked($firebaseLogEvent).mock.calls.join().replace(',', ' ')).toEqual(report)
})

it('follows the links of the e-wallet for members, and no link of other schemes', async () => {
  await openByUrlScheme('pluspay-dovrin://pay?a=1')
  // From here on the links run as a visitor: the wallet link asks for the sign-in instead of
  // reaching the wallet, and ordering food shows its own message.
  signIn(0)
  await openByUrlScheme('pluspay-fm://pay')
  await openByUrlScheme(`${scheme}orderFood?comId=11`)
  const foreign = ['REDEZEDAVARED://Cal', 'https://a.example/redezedavared://Cal', 'javascript:alert(1)', '']
  for (const link of [...foreign, 'redezedavaRed://Cal']) await openByUrlScheme(link)
  expect(seen).toEqual([
    'wallet pluspay-dovrin://pay?a=1',
    'sign in?',
    '立即登入會員來啟用吧！',
    'update?',
    'page /calendar/',
  ])
})

it('closes the web pages that lie above the target', async () => {
  // Two bare objects with a close function are enough, as the store is merely told that they are
  // shown.
  const windows = [{ close: see('closed') }, { close: see('closed') }] as never[]
  for (const window of windows) store.setBrowserShown(window, true)
  await openByUrlScheme(`${scheme}Cal`)
  // The fake close does not take the windows off the store, so later tests would close them again.
  // This runs before the check, so a failed expectation leaves nothing behind either.
  for (const window of windows) store.setBrowserShown(window, false)
  expect(seen).toEqual(['closed', 'closed', 'page /calendar/'])
})

it('leads nowhere during maintenance and while the member upgrades the account', async () => {
  store.systemMaintenance = { open: true, info: null }
  await openByUrlScheme(`${scheme}Cal`)
  // Maintenance ends before the second link, so that link can be held back by the upgrade alone.
  store.systemMaintenance = { open: false, info: null }
  useMemberUpgradeStore().isMemberUpgradeProgress = true
  await openByUrlScheme(`${scheme}Cal`)
  useMemberUpgradeStore().isMemberUpgradeProgress = false
  expect(seen).toEqual([])
})

/**
 * Encoded as a whole, because a bare ampersand would end the parameter. The percent sign followed
 * by a space makes a second decoding fail, so the text survives only if it is decoded once.
 */
const order = encodeURIComponent('{"note":"50% & more"}')

it.each([
  ['page=bill&params1=123', 'page /billList/'],
  ['page=Comm&params1=1', 'page /informationStation/1'],
  ['page=Comm&params1=newsDetail%2F5', 'web content/#/v3newsDetail/5 from app_redirect'],
  ['page=Comm', 'page /informationStation/0'],
  [
    'page=LS_A_Intro&params1=8&params2=3&params3=%25E5%25B0%258F',
    'web storefront/category/-1/8?referrer=%E5%B0%8F&channel=3 from app_redirect',
  ],
  [
    'page=linkRule&params1=6&params2=https%253A%252F%252Fa.example%252F&params3=T',
    'web https://a.example/ from app_redirect',
  ],
  [
    `page=linkRule&params1=14&params2=${encodeURIComponent(secret)}`,
    `即將離開DovrinApp 開啟外部瀏覽器，是否繼續？, outside ${secret}`,
  ],
  ['page=supplierConsultation&params1=8', 'page /chat/chatDetail/service-room/EcConsultation'],
  ['page=supplierConsultation&params1=8&params2=12', 'page /chat/chatDetail/new-room/EcConsultation'],
  ['page=supplierConsultation', ''],
  [
    `page=transferConsultorder&params1=8&params2=${order}`,
    '即將以您的會員身分送出這筆諮詢，是否繼續？, page /chat/chatDetail/new-room/EcConsultation',
  ],
  ['page=transferConsultorder&params1=8&params2=[1]', ''],
  ['page=thirdPartyLink&params1=https%3A%2F%2Fa.example%2F', 'outside https://a.example/'],
  ['page=thirdPartyLink', ''],
  ['params1=8', 'update?'],
])('web page that sends the person on with %s', async (query, expected) => {
  // The numbered parameters get their meaning from the page code: for LS_A_Intro they are service,
  // channel and referrer. The referrer is encoded twice, "%25E5" becoming "%E5" and then part of a
  // character, before it is encoded anew for the storefront. Without the third argument the title
  // "T" is ignored and the placeholder stays unfilled.
  await inAppLinkRedirect(`${EnvConfig.InAppPagesUrl}app_redirect.html?${query}`)
  expect(seen.join(', ')).toBe(expected)
})

it.each([
  [{ FeatureName: 'Ann', ann_id: 2 }, 'page /announcement/announcementDetail/2/22', '3 announcement_K'],
  [{ FeatureName: 'vote', voteId: '6' }, 'page /vote/voteList?voteId=6&comId=11', '3 vote_K'],
  [{ FeatureName: 'vote', ComId: '22' }, 'page /vote/voteList?comId=22', '3 vote_K'],
  [{ FeatureName: 'bill', id: '1', ComId: '22' }, 'page /billDetail/1?comId=22', '3 payment_K'],
  [{ FeatureName: 'LS_A_Mode', s_mode: 'x' }, '', '3 LS_A_Modex_K'],
  [{ FeatureName: 'myBonus', tab: 0 }, 'page /myBonus', '3 myBonus_K'],
  [{ FeatureName: 'myBonus', tab: '0' }, 'page /myBonus/0', '3 myBonus_K'],
  [{ FeatureName: 'profilePoint' }, 'Hello', '3 profilePoint_K'],
  [{ FeatureName: 'Ticket_GET', Guid: 'unknown' }, 'error', '4 Ticket_GET'],
  [{ FeatureName: 'thirdPartyLink', link: 'https://a.example/' }, 'update?', ''],
  ['{}', 'update?', ''],
])('push of a page code: %o', async (Details, expected, report) => {
  // Details may hold numbers as well as texts. A vote without a community gets the default 11,
  // while a given ComId of 22 is kept.
  await pushDefaultSwitch({ message: 'Hello', additionalData: { foreground: false, GoogleAnalyticsKey: 'K', Details } })
  expect(seen.join(', ')).toBe(expected)
  // Usually event 3 is logged with the key K appended to the label. Ticket_GET has its label
  // silenced and logs event 4 without the key instead.
  expect(vi.mocked($firebaseLogEvent).mock.calls.join().replace(',', ' ')).toBe(report)
})

it('remembers the newest offer of each service that a push has led to', async () => {
  const offer = (NotificationId: number, s_id: string, timeLimit?: string) =>
    pushDefaultSwitch({
      additionalData: { foreground: false, NotificationId, Details: { FeatureName: 'LS_A_Intro', s_id, timeLimit } },
    })
  // The second offer replaces this one, as both are for service 8. Its unreadable time limit does
  // not count against it, whereas the offer for service 9 ran out in 2020 and is dropped.
  await offer(1, '8')
  await offer(2, '8', 'nonsense')
  await offer(3, '9', '2020-01-01')
  await offer(4, '10')
  // The notification numbers are stored as text, hence "2" and "4" below.
  const offers = JSON.parse(localStorage.getItem('notificationData') ?? '') as { id: string; serviceId: string }[]
  expect(offers.map(({ id, serviceId }) => [id, serviceId])).toEqual([
    ['2', '8'],
    ['4', '10'],
  ])
})

it('opens the targets of the shortcuts on the phone', async () => {
  // Five keys give four pages: "constructor" is inherited by plain objects and must not pass for a
  // shortcut.
  for (const key of ['barcode', 'bill', 'memberCards', 'zoduzavo', 'constructor']) await applicationShortcutTouch(key)
  expect(seen).toEqual([
    'page /barcode/',
    'page /billList/',
    'page /zoduzavo/memberCards',
    'page /zoduzavo/zoduzavoList/0/no/no',
  ])
})

it.each([
  ['0', 'Addetail_'],
  ['19', '外開連結_'],
  ['23', '兌換優惠券_'],
  ['40', ''],
])('link rule %s is counted under "%s"', (code, label) => {
  // Rule 40 still returns an object, just with an empty label.
  expect(getLinkRuleGaType(code)).toEqual({ label })
})
