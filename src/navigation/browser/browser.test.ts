/*
 * Exercises the in-app browser, from building and opening an address to the messages, redirects
 * and sign-ins of the pages it shows. Device modules and the router are mocked, while FakeWindow
 * plays the opened window: it runs the app's scripts in a happy-dom page and raises the events
 * that the app listens to. The tests share one app store, the local storage and FakeWindow.opened,
 * which beforeEach puts back to a signed-out device with no windows. Many cases come in pairs:
 * what a site of the maker receives, and that a foreign page receives nothing. The clock is faked,
 * so delays pass only when a test advances it or vi.waitFor does.
 */
import { flushPromises } from '@vue/test-utils'
import { Window } from 'happy-dom'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { $setLocalStorageControl } from '@/base/deviceRecord'
import { EnvConfig } from '@/base/env'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { memberRecord, readMembership, storeMembership } from '@/backend/session/membership'
import { $logout } from '@/backend/session/signOut'
import { useAppStore } from '@/backend/store/appStore'
import { openInAppBrowser, type BrowserInstance } from '@/device/inAppBrowser/inAppBrowser'
import { openInSystem } from '@/device/openAddress'
import { shareContent } from '@/device/sharing/share'
import { deviceConfirm } from '@/device/dialogs/dialogs'
import { showToast } from '@/device/dialogs/toast'
import { pressBackKey } from '@/device/lifeCycle'
import { askForCard } from '@/device/vendors/cardSheet'
import { loginScreenOpen } from '@/shell/router/screens'
import { inAppLinkRedirect } from '../links/inAppLinks'
import { linkRule } from '../links/linkRules'
import { featureSwitch, openPath } from '../links/pageCodes'
import { openByUrlScheme } from '../links/urlScheme'
import { pushAction } from '../push/routing'
import { Browser } from './browser'
import { openBrowserByAuth } from './memberAuth'
import { servePageRequests } from './pageRequests'

// Without a factory, Vitest takes the module's neighbour in __mocks__ if there is one, and mocks
// it automatically otherwise. The vi.mock calls are hoisted above the imports, so their position
// here does not matter.
vi.mock('@/backend/cache/memberCards')
vi.mock('@/device/inAppBrowser/inAppBrowser')
vi.mock('@/device/sharing/share')
vi.mock('@/device/vendors/cardSheet')
vi.mock('@/device/dialogs/dialogs', () => ({ deviceConfirm: vi.fn(), deviceAlert: vi.fn(() => Promise.resolve()) }))
// Only pressBackKey is replaced; the rest of the module stays real. The mock counts the calls and
// goes nowhere, so a test has to play the way back itself.
vi.mock('@/device/lifeCycle', async (original) => ({ ...(await original<object>()), pressBackKey: vi.fn() }))
vi.mock('@/device/dialogs/toast', () => ({ showToast: vi.fn(() => Promise.resolve()) }))
vi.mock('@/device/openAddress', async (original) => ({ ...(await original<object>()), openInSystem: vi.fn() }))
vi.mock('@/shell/router/views', () => ({
  activePage: () => 'index',
  linkTo: vi.fn(),
  routerOf: vi.fn(),
  transitionEnded: vi.fn(),
}))
vi.mock('@/shell/router/screens', () => ({
  loginScreenOpen: vi.fn(),
  // Runs open at once and resolves to true whatever it returned, because the array around the
  // result has length 1 in any case.
  openInMainView: async (open: () => unknown) => [await open()].length > 0,
}))

const here = location.origin
/**
 * The maker's sites lie under the origin of the test itself, in /hosts, so both the origin and the
 * path tell them from a foreign page.
 */
const sites = `${here}/hosts`
const foreign = 'https://evil.example'
const deviceCode = 'DEVICECODE000001'

const store = useAppStore()
/**
 * Counts from the faked clock at the moment of the call, so tokens made after the clock has moved
 * get later dates.
 */
const at = (minutes: number) => new Date(Date.now() + minutes * 60_000).toISOString()
/**
 * The name ends up in the token values, so an assertion can tell whose token arrived:
 * 'member-refresh' comes from signIn, 'web-refresh' from a storefront message.
 */
const tokens = (name: string) => ({
  AccessToken: `${name}-access`,
  RefreshToken: `${name}-refresh`,
  CreateDate: at(0),
  AccessTokenExpireDate: at(60),
  RefreshTokenExpireDate: at(600),
})

/**
 * setLoginStatus takes no argument, so the membership has to be in storage before it runs.
 */
function signIn() {
  storeMembership({ ...memberRecord(tokens('member'), { loginType: 3, version: '1' }), clientCreateDate: 1 })
  store.setLoginStatus()
}

/** A fake window that runs scripts, and can navigate without notifying the app. */
class FakeWindow {
  static opened: FakeWindow[] = []
  /**
   * Throws when there is no window, so a test fails with this message and not later on an
   * undefined value.
   */
  static get last() {
    const last = FakeWindow.opened.at(-1)
    if (!last) throw new Error('No window was opened')
    return last
  }
  #events = new EventTarget()
  /**
   * This initialiser runs before heard exists. That works because the listeners set up by #newPage
   * read heard only when an event arrives.
   */
  page = this.#newPage('about:blank')
  heard: unknown[] = []
  load = vi.fn<BrowserInstance['load']>()
  /**
   * Closing raises exit at once. makeRoom is the same spy, so making room also counts as a close.
   */
  close = vi.fn(() => this.raise('exit', {}))
  readonly instance: BrowserInstance

  constructor(readonly address: string) {
    // push returns the new length, so the first window of a test has the id "1" and the second
    // "2"; emptying opened in beforeEach starts the count again.
    const instanceId = `${FakeWindow.opened.push(this)}`
    const raise = (name: string) => () => this.raise(name, { instanceId })
    this.instance = {
      instanceId,
      start: address,
      addEventListener: (name, handler) => {
        // The app's handler receives the bare detail, not the event around it.
        this.#events.addEventListener(name, (event) => handler((event as CustomEvent<never>).detail))
        return this.instance
      },
      // Reads this.page at the time of the call, so the script runs in the page that is loaded
      // then, even if the app still believes in another address.
      executeScript: ({ code }) => void this.page.eval(code),
      load: this.load,
      close: this.close,
      makeRoom: this.close,
      hide: raise('hide'),
      show: raise('show'),
    }
  }
  /**
   * Each navigation gets a new happy-dom window with its own cookies and session storage, so
   * nothing given to one page is found on the next. Evaluation has to be switched on, or the app's
   * scripts would not run.
   */
  #newPage(url: string) {
    const settings = { enableJavaScriptEvaluation: true, suppressInsecureJavaScriptEnvironmentWarning: true }
    const page = new Window({ url, settings })
    // An event with a detail is recorded by that detail, any other by its name: a plain storage
    // event adds 'storage', a payment answer adds an object such as { status: 'fail' }.
    for (const name of ['storage', 'inAppReceiveCode', 'AppMobilePayResult', 'AppTransactionPinResult'])
      page.addEventListener(name, (event) => this.heard.push('detail' in event ? event.detail : name))
    return page
  }
  raise(name: string, detail: object) {
    this.#events.dispatchEvent(new CustomEvent(name, { detail }))
  }
  /** Navigates to `url` and reports `told` to the app. */
  visit(url: string, told = url) {
    // The page changes before the events are raised, so a script run by a loadstart or loadstop
    // handler already meets the new page. heard is kept across visits.
    this.page = this.#newPage(url)
    this.raise('loadstart', { url: told })
    this.raise('loadstop', { url: told })
  }
  /**
   * The origin is that of the loaded page unless a test passes another, to play a frame or a page
   * that lies about itself.
   */
  post(data: unknown, origin = new URL(this.page.location.href).origin) {
    this.raise('message', { data, origin })
  }
  /**
   * Gathers what a page could have learnt: the cookie, the stored membership and the events it
   * heard. Empty entries are dropped, so a page that was told nothing yields [].
   */
  get loot() {
    const { document, sessionStorage } = this.page
    return [document.cookie, sessionStorage.getItem('Membership'), ...this.heard].filter(Boolean)
  }
}

// Only these three are faked. A promise that waits on no timer still settles by itself, without
// the clock being moved.
vi.useFakeTimers({ toFake: ['performance', 'setTimeout', 'Date'] })

beforeEach(async () => {
  // The clock moves on between tests; otherwise an address opened at the end of one test could
  // count as a second tap in the next.
  vi.advanceTimersByTime(1000)
  vi.clearAllMocks()
  vi.mocked(openInAppBrowser).mockImplementation((address) => new FakeWindow(address).instance)
  // 1 stands for "yes" in the device dialog; tests that need a "no" answer 2. It is set again here
  // because a test may have changed it.
  vi.mocked(deviceConfirm).mockResolvedValue(1)
  FakeWindow.opened = []
  localStorage.clear()
  $setLocalStorageControl('code', deviceCode)
  $setLocalStorageControl('AuthorizationToken', 'device/token')
  $setLocalStorageControl('time', at(600))
  // Runs after the storage was cleared, which takes the previous test's member out of the store.
  store.setLoginStatus()
  store.onLineType = 1
  // Serves the real link handlers again, in case the previous test put mocks in their place.
  servePageRequests({ inAppLinkRedirect, openByUrlScheme })
  await flushPromises()
})

/**
 * Gives the window, or false when Browser refused. The window still shows about:blank, since
 * nothing has been visited yet.
 */
const open = async (address: string) => {
  const browser = await Browser(address)
  return browser && FakeWindow.last
}

/**
 * Also loads the address, so the app's load handlers have run by the time the window is returned.
 */
async function openPage(address: string) {
  const window = await open(address)
  if (!window) throw new Error(`${address} did not open`)
  window.visit(window.address)
  return window
}

describe('an address', () => {
  // The second column is appended to the address as it stands, even behind a '#'. An address with
  // a query is continued with '&' ('?floorTag=2' gets '&appAuthLogin=false'), one without gets
  // '?'. The stored 'device/token' arrives encoded as device%2Ftoken, and the content address that
  // redirects elsewhere gets no token at all.
  it.each([
    ['/content/#/v3news', `?token=device%2Ftoken&appAuthLogin=false`],
    ['/content/#/v3news?tab=1', `&?token=device%2Ftoken&appAuthLogin=false`],
    ['/content/redirect?to=https://evil.example/#', '&appAuthLogin=false'],
    ['/taxi/', `?appAuthLogin=false&appVersion=${store.version}`],
    ['/quiz/quiz/detail/5?floorTag=2', '&appAuthLogin=false'],
    ['/games/scratchcard', '?appAuthLogin=false'],
    ['/cashier/#/payment/EvChargingCashier/1', '?appAuthLogin=false'],
    ['/construction-web/', ''],
  ])("of the maker's site %s gets %s", async (path, added) => {
    expect(await open(sites + path)).toMatchObject({ address: sites + path + added })
  })

  // In the table above the same address, opened without trusted, gets '&?token='; here the '&' is
  // gone.
  it('of the information station gets the token after "?" when a server sent it, even with a query', async () => {
    await Browser(`${sites}/content/#/v3news?tab=1`, { trusted: true })
    expect(FakeWindow.last.address).toBe(`${sites}/content/#/v3news?tab=1?token=device%2Ftoken&appAuthLogin=false`)
  })

  it('of the storefront tells who comes, from where', async () => {
    const guest = await open(`${sites}/storefront/home/`)
    const { searchParams } = new URL(guest ? guest.address : '')
    expect([...searchParams.keys()].join(' ')).toBe('appAuth deviceCode entry_point handoff_id appVersion')

    signIn()
    // The plus sign has to arrive as %2B, because a bare plus in a query is read as a space and
    // would spoil the code.
    const code = { OneTimeCode: 'a+b', UserInfo: { ServiceAccountId: '7' } }
    fakeBackEnd({ DovrinGetECToken: () => success(code) })
    // Moves past the time in which a second opening could be taken for a double tap.
    vi.advanceTimersByTime(1000)
    // %41 is the letter A, so 'app%41uth' is appAuth once decoded. It must not survive beside the
    // app's own value, while the harmless a=1 stays in front.
    await Browser(`${sites}/storefront/home/?app%41uth=theirs&a=1#&appAuth=theirs`, {
      entryPoint: 'push',
      entryDetail: '中秋',
    })
    expect(FakeWindow.last.address).toContain(
      `/home/?a=1&appAuth=a%2Bb&isNewAuth=true&serviceAccountId=7&deviceCode=${deviceCode}` +
        `&entry_point=push&entry_detail=%E4%B8%AD%E7%A7%8B&handoff_id=`,
    )
  })

  // Each address has the text of a real site in the wrong place: as the start of a longer host
  // name, on another port, as user information before an '@', or in the query, the hash or the
  // path. A comparison of text alone would accept some of them.
  it.each([
    `https://${location.hostname}.evil.example/hosts/storefront/`,
    `${here.replace(/\d+$/, '4')}/hosts/storefront/`,
    `http://localhost%2Fhosts%2Fstorefront%2F@evil.example/`,
    `${here}@evil.example/hosts/storefront/`,
    `${foreign}/?next=${sites}/storefront/`,
    `${foreign}/#${sites}/content/`,
    `${foreign}/%2e%2e/${sites}/games/`,
  ])('that only looks like one of them stays as it is, and its page learns nothing: %s', async (address) => {
    // Signs in first, so that there is a membership the page could have received.
    signIn()
    const window = await openPage(address)
    expect([window.address, window.loot]).toEqual([address, []])
  })

  it.each(['', '這不是連結', 'javascript:alert(1)', 'file:///etc/hosts', 'intent://a#Intent;end'])(
    'that is none of the web is refused: %s',
    async (address) => {
      expect(await Browser(address)).toBe(false)
      expect(showToast).toHaveBeenCalledWith('無效連結')
    },
  )
})

describe('the device code and personal data', () => {
  // Both addresses ask for the device code in their own query. Where it is granted, the opened
  // address contains '=' and the code; where it is withheld, the address must arrive exactly as
  // written.
  const form = 'https://docs.google.com/forms/d/e/1/viewform?deviceCode=entry.1'
  const asking = `${foreign}/?ZQTParam=c:code`
  const encode = encodeURIComponent
  const redirect = (query: string) => `${sites}/in-app-pages/app_redirect.html?${query}`
  const trusted = { trusted: true }

  /** Loads each window that opens, and returns every address that reached a window or the system browser. */
  async function followRedirects(start: () => unknown) {
    await start()
    // The loop also reaches windows that are added while it runs, so a chain of redirects is
    // followed to its end. The flush after each visit gives the app time to open the next window
    // before the loop looks for one.
    for (const window of FakeWindow.opened) {
      window.visit(window.address)
      await flushPromises()
    }
    // Windows come first and calls to the system browser after them, whatever their order in time.
    return [...FakeWindow.opened.map(({ address }) => address), ...vi.mocked(openInSystem).mock.calls.flat()]
  }

  const content = (rule: string, link: string) => `linkRule?linkType=${rule}&link=${encode(link)}`
  // A scheme link separates its parameters with ';' where a content link uses '&'.
  const scheme = (rule: string, link: string) => `redezedavared://linkRule?linkType=${rule};link=${encode(link)}`
  const push = (FeatureName: string, Details: object) =>
    pushAction({ additionalData: { foreground: false, FeatureName, Details } }, 'tipClick')

  const requests = [
    ['1', form],
    ['6', form],
    ['19', form],
    ['14', asking],
    ['19', asking],
  ] as const

  type Road = [name: string, follow: (rule: string, link: string) => unknown]
  const viaRedirect = (rule: string, link: string) => redirect(`page=linkRule&params1=${rule}&params2=${encode(link)}`)

  describe.each<Road>([
    ['a scheme link', (rule, link) => openByUrlScheme(scheme(rule, link))],
    ['a web page', (rule, link) => Browser(viaRedirect(rule, link))],
    ['a web page that a server linked to', (rule, link) => Browser(viaRedirect(rule, link), trusted)],
    ['a link rule of unstated origin', (rule, params) => linkRule(rule, { params })],
    ['a content link of unstated origin', (rule, link) => featureSwitch(content(rule, link))],
  ])('are withheld from %s', (_, follow) => {
    it.each(requests)('rule %s: %s', async (rule, link) => {
      const addresses = await followRedirects(() => follow(rule, link))
      // Only the last address counts, since a road through a web page opens the redirect page
      // first.
      expect(addresses.at(-1)).toBe(link)
    })
  })

  it.each([`page=thirdPartyLink&params1=${asking}`, `page=linkRule&params1=6&params2=${asking}`])(
    "are withheld from a link that goes through the maker's redirect page: %s",
    async (query) => {
      const addresses = await followRedirects(() => openByUrlScheme(scheme('19', redirect(query))))
      // The full list is compared: the redirect page opens first, and the address behind it
      // follows with its request for the code unanswered.
      expect(addresses).toEqual([redirect(query), asking])
    },
  )

  // These are the same rules and links as above. What differs is the origin: the caller passes
  // trusted, or the link comes in a push.
  describe.each<Road>([
    ['a link rule', (rule, params) => linkRule(rule, { params, ...trusted })],
    ['a content link', (rule, link) => openPath(`app://${content(rule, link)}`, trusted)],
    ['a push', (linkType, link) => push('Default', { FeatureName: 'linkRule', linkType, link })],
    ["the push vendor's scheme link", (rule, link) => openByUrlScheme(scheme(rule, link), 'push', trusted)],
  ])('are given to %s from a server', (_, follow) => {
    it.each(requests)('rule %s: %s', async (rule, link) => {
      expect(await followRedirects(() => follow(rule, link))).toEqual([expect.stringContaining(`=${deviceCode}`)])
    })
  })

  it.each([
    ['an inner:// link', () => openPath(form.replace('https', 'inner'), trusted)],
    ["a partner's push", () => push('oauthNotification', { link: asking })],
  ])('are given to %s from a server', async (_, follow) => {
    expect(await followRedirects(follow)).toEqual([expect.stringContaining(`=${deviceCode}`)])
  })

  it.each([
    ['content/#/v3news?ZQTMethod=share&title=hello', false],
    ['content/#/v3news?ZQTMethod=share&title=hello', true],
    ['content/#/v3news&ZQTMethod=share&title=hello', false],
    ['storefront/home&ZQTMethod=share&title=hello', false],
    ['storefront/home#&ZQTMethod=share&title=hello', true],
  ])('stay out of the share sheet: %s (trusted: %s)', async (path, trusted) => {
    signIn()
    fakeBackEnd({ DovrinGetECToken: () => success({ OneTimeCode: 'one-time' }) })
    await followRedirects(() => Browser(`${sites}/${path}`, { trusted }))
    // The shared address ends before the first '?', so 'content/#/v3news?ZQTMethod=share…' is
    // shared as 'content/#/v3news'. The rows without a '?' are shared whole. In no row may the
    // token, the sign-in code or the device code show up.
    const url = `${sites}/${path}`.split('?')[0]
    expect(vi.mocked(shareContent).mock.calls).toEqual([
      [{ text: '我在Dovrin看到【hello】分享給你!｜社區情報站', url }],
    ])
  })
})

it('opens no storefront for a member whose session ends while its sign-in code is fetched', async () => {
  signIn()
  fakeBackEnd({ DovrinGetECToken: () => success({ OneTimeCode: 'one-time' }) })
  // Not awaited yet, so that the sign-out happens while the code is still being fetched.
  const opening = Browser(`${sites}/storefront/home/`)
  $logout()
  expect(await opening).toBe(false)
})

it('names no host over our help pages, to which forms redirect', async () => {
  await open(EnvConfig.SuggestionFormUrl)
  // isForeign is the function that the app hands to the window; true marks a page over which the
  // host is to be named.
  const { isForeign } = vi.mocked(openInAppBrowser).mock.lastCall?.[1] ?? {}
  const pages = [`${sites}/help/dovrin/contact.html`, `${sites}/storefront/`, foreign]
  expect(pages.map((page) => isForeign?.(page))).toEqual([false, false, true])
})

it('opens one window for two taps, and none without a network', async () => {
  const isOpen = async (address: string) => Boolean(await open(address))
  // All three are started before any has finished. The second repeats the address of the first and
  // is refused; the third has another address and opens.
  expect(await Promise.all([foreign, foreign, `${foreign}/b`].map(isOpen))).toEqual([true, false, true])
  // After this pause a repeated tap no longer explains a refusal, so the false below is due to the
  // missing network.
  vi.advanceTimersByTime(600)
  store.onLineType = 0
  expect(await open(foreign)).toBe(false)
  expect(showToast).toHaveBeenCalledWith('網路狀態異常')
  expect(FakeWindow.opened).toHaveLength(2)
})

describe('a page', () => {
  it('of the maker knows the phone, and some of them the member', async () => {
    signIn()
    const window = await openPage(`${sites}/games/scratchcard`)
    expect(window.loot).toEqual([`code=${deviceCode}`, expect.stringContaining('member-refresh')])
    // The visit starts with empty storage, so the missing membership shows that the taxi pages are
    // not given it, though they do get the device code.
    window.visit(`${sites}/taxi/`)
    expect(window.loot).toEqual([`code=${deviceCode}`])
  })

  it('that has taken the place of one of them learns nothing, whatever it does to its scripts', async () => {
    signIn()
    const window = await openPage(foreign)
    window.page.eval('String.prototype.startsWith = () => true')
    // Only the event names the maker's site; the loaded page is still the foreign one. Trusting
    // the reported address would hand over the member, and a check inside the page cannot rely on
    // startsWith, which now says true to everything.
    window.raise('loadstop', { url: `${sites}/games/scratchcard` })
    expect(window.loot).toEqual([])
  })

  it('signs its own member out once the app has, except at partners who were let in since', async () => {
    const window = await openPage('https://flowers.example/')
    expect(window.heard).toEqual([])
    // The watch status has three states here: absent, which tells a page nothing, 'logout', which
    // raises a storage event on a page, and a list of the partners let in since, which spares
    // their sites.
    localStorage.setItem('oauthWatchStatus', 'logout')
    window.visit('https://flowers.example/')
    expect(window.heard).toEqual(['storage'])
    localStorage.setItem('oauthWatchStatus', JSON.stringify([{ clientId: 'a', uri: 'https://flowers.example' }]))
    window.visit('https://flowers.example/cart')
    expect(window.heard).toEqual(['storage'])
    // The partner's address in the query does not count, only the site itself, so this page is
    // signed out and the list of events grows to two.
    window.visit('https://other.example/?from=https://flowers.example')
    expect(window.heard).toEqual(['storage', 'storage'])
  })
})

describe('a storefront page on which somebody signs in', () => {
  const message = { type: 'ecWebToken', ...tokens('web'), loginMethod: 'phone' }
  const answers = {
    PersonalInfo: () => success({ Name: '怡君' }),
    GetProfileInfo: () => success({ pinfo: { a_uid: 1 } }),
  }
  const memberName = () => [store.loginStatus, store.personalInfo?.Name]

  it('signs the app in when it closes, for as long as the tokens live from now on', async () => {
    fakeBackEnd(answers)
    const window = await openPage(`${sites}/storefront/home/`)
    const arrived = Date.now()
    window.post(message)
    // While the window is open the message changes nothing in the app. The twenty minutes also
    // separate its arrival from the closing, and clientCreateDate must be the arrival, or the
    // tokens would seem to live longer than they do.
    vi.advanceTimersByTime(20 * 60_000)
    expect([memberName(), window.heard]).toEqual([[false, undefined], []])
    window.close()
    await vi.waitFor(() => expect(memberName()).toEqual([true, '怡君']))
    expect(readMembership()).toMatchObject({ RefreshToken: 'web-refresh', loginType: 3, clientCreateDate: arrived })
  })

  it('signs nobody in again when a sign-out closes it', async () => {
    const { sent } = fakeBackEnd(answers)
    const window = await openPage(`${sites}/storefront/home/`)
    window.post(message)
    // The sign-out closes the window, and closing is what normally completes a sign-in from the
    // message. The empty list of requests shows that the message was dropped.
    $logout()
    expect(window.close).toHaveBeenCalled()
    await flushPromises()
    expect([sent, readMembership()]).toEqual([[], { loginType: 0 }])
  })
})

describe("the storefront, when somebody else's page leads there", () => {
  const shop = `${sites}/storefront/category/-1/9`
  // Carries somebody else's sign-in both in the query and after the '#'. Of all this only a=1 may
  // remain in the address that the app loads instead.
  const theirs = `${shop}?a=1&appAuth=theirs&isNewAuth=true&serviceAccountId=66#&appAuth=theirs`
  const own = `${shop}?a=1&appAuth=mine&isNewAuth=true&serviceAccountId=7&deviceCode=${deviceCode}`
  const code = { OneTimeCode: 'mine', UserInfo: { ServiceAccountId: '7' } }

  it.each([foreign, `${sites}/storefront/home/`])('learns from the app who comes, after %s', async (start) => {
    signIn()
    fakeBackEnd({ DovrinGetECToken: () => success(code) })
    const window = await openPage(start)
    window.visit(foreign)
    window.visit(theirs)
    // Until the page has been loaded again with the app's own sign-in, it may not pay: the request
    // is answered with a failure straight away.
    window.post({ type: 'mobilePayRequest', data: { amount: '5', hashCode: 'theirs' } })
    expect(window.heard).toEqual([{ status: 'fail' }])
    await vi.advanceTimersByTimeAsync(10)
    expect(window.load.mock.calls).toEqual([[`${own}&appVersion=${store.version}`, { replace: true }]])

    // Once the storefront has come back with the app's own code, moving on inside it must not load
    // it again, or the member would be thrown back on each step.
    window.visit(own)
    window.visit(`${sites}/storefront/member/order/1`)
    await vi.advanceTimersByTimeAsync(10)
    expect(window.load).toHaveBeenCalledOnce()
  })

  it('signs no visitor in to its account', async () => {
    fakeBackEnd({})
    const window = await openPage(foreign)
    window.visit(theirs)
    // The page came with a foreign appAuth, so its tokens may belong to somebody else's account.
    // Closing the window must not sign the app in with them.
    window.post({ type: 'ecWebToken', ...tokens('theirs'), loginMethod: 'phone' })
    window.close()
    await flushPromises()
    expect(store.loginStatus).toBe(false)
  })

  it('goes on after a payment at a bank', async () => {
    signIn()
    const { to } = fakeBackEnd({ DovrinGetECToken: () => success(code) })
    const window = await openPage(`${sites}/storefront/home/`)
    window.visit('https://bank.example/otp')
    // This address brings no appAuth, unlike the one above, so the page is left alone and keeps
    // its status=0. The one request for a code is from opening the storefront.
    window.visit(`${shop}?status=0`)
    await vi.advanceTimersByTimeAsync(10)
    expect([window.load.mock.calls, to('DovrinGetECToken').length]).toEqual([[], 1])
  })
})

it.each(['mobilePayRequest', 'plusPayRequest'])(
  'pays an order once for two taps, and answers once: %s',
  async (type) => {
    const goToPaymentConfirm = vi.fn(() => Promise.resolve({ callbackStateStatus: 'SUCCESS' }))
    servePageRequests({ plusPay: { loginStatus: () => Promise.resolve(true), goToPaymentConfirm } as never })
    vi.mocked(askForCard).mockClear().mockResolvedValue({ outcome: 'token', prime: 'card' })
    fakeBackEnd({ AppPayment: () => success({}), CreateBankQrcode: () => success({ QRCode: 'QR' }) })
    const window = await openPage(`${sites}/storefront/home/`)
    const request = { type, data: { amount: '5', hashCode: `${type} 1` } }
    window.post(request)
    window.post(request)
    await vi.waitFor(() => expect(window.heard).toEqual([{ status: 'success' }]))
    // Each type has its own way to pay, a card sheet or goToPaymentConfirm. Adding up the calls of
    // both lets one assertion serve either row.
    expect([...vi.mocked(askForCard).mock.calls, ...goToPaymentConfirm.mock.calls]).toHaveLength(1)

    // A different hashCode is a new order, so it has to be answered although the same type was
    // just served.
    window.post({ type, data: { amount: '5', hashCode: `${type} 2` } })
    await vi.waitFor(() => expect(window.heard).toHaveLength(2))
  },
)

it('serves a request only for the sites that may make it', async () => {
  signIn()
  const startTransactionPinBridge = vi.fn()
  servePageRequests({ startTransactionPinBridge })
  const client = { RedirectUri: `${sites}/taxi/`, Code: 'secret' }
  const { sent } = fakeBackEnd({ OAuthClient: () => success(client) })
  const requests = [
    { type: 'inAppAuthRequest', clientId: 'taxi' },
    { type: 'transactionPinRequest', data: { memberId: 7 } },
    { type: 'mobilePayRequest', data: { amount: '1', hashCode: 'a' } },
    { type: 'ecWebToken', ...tokens('web') },
  ]
  // The taxi address stands only in the query, so it gives the page no rights.
  const window = await openPage(`${foreign}/?${sites}/taxi/`)
  const ask = async (origin?: string) => {
    // Each round asks twice, and the plain string after it shows that a message without a type
    // does no harm.
    for (const request of [...requests, ...requests]) window.post(request, origin)
    window.post('inAppAuthRequest', origin)
    await flushPromises()
  }
  await ask()
  const refusals = [{ resultType: 'cancel' }, { status: 'fail' }]
  // Of the eight requests four are answered, one cancel and one failure for each pass; the others
  // are met with silence.
  expect(window.heard).toEqual([...refusals, ...refusals])
  // a page that spoofs its address, and a frame inside one of our own pages
  await ask(here)
  window.visit(`${sites}/taxi/`)
  // Emptied after the visit, so the comparison below covers only what the taxi page hears from
  // messages of a foreign origin.
  window.heard = []
  await ask(foreign)
  expect([sent, window.heard, startTransactionPinBridge.mock.calls]).toEqual([[], [], []])

  window.post(requests[0])
  window.post(requests[1])
  await vi.waitFor(() => expect(window.heard).toEqual([{ code: 'secret', clientId: 'taxi' }]))
  // The number 7 arrives as the string '7', and the site is filled in by the app, not taken from
  // the request.
  expect(startTransactionPinBridge).toHaveBeenCalledWith(window.instance.instanceId, { memberId: '7', site: 'taxi' })
})

describe('a page that asks for the member in the name of a partner', () => {
  const request = 'client=a%2Fb&targeturl=https%3A%2F%2Fflowers.example%2F%3Fa%3D1&browsertitle=%E8%8A%B1%E5%BA%97'
  // The redirect address already has a query, so the code has to be joined with '&', and the '&'
  // inside 'c&d' must be encoded as %26 to stay part of the value.
  const answers = { OAuthClient: () => success({ RedirectUri: 'https://flowers.example/in?x=1', Code: 'c&d' }) }
  const address = 'https://flowers.example/in?x=1&code=c%26d&targeturl=https%3A%2F%2Fflowers.example%2F%3Fa%3D1'

  const authPage = `${sites}/in-app-pages/auth.html?${request}`
  const questions = () => vi.mocked(deviceConfirm).mock.calls.map(([{ message }]) => message)
  const question = '即將以您的Dovrin會員身分登入 flowers.example，是否繼續？'

  /** The page that a partner's or our own site leads to. */
  async function comeFrom(page: string) {
    const window = await openPage(page)
    window.visit(authPage)
    // The partner's address is loaded only after a delay; two seconds are enough for it and for
    // the question before it.
    await vi.advanceTimersByTimeAsync(2000)
    return window
  }

  it('makes way for its site, which knows the member from then on', async () => {
    signIn()
    const { to } = fakeBackEnd(answers)
    const window = await openPage('https://flowers.example/')
    window.visit(authPage)
    await vi.waitFor(() => expect(localStorage.getItem('oauthWatchStatus')).toContain('"https://flowers.example"'))
    expect(to('OAuthClient')[0]?.url).toContain('ClientId=a%2Fb')
    // The partner is on the watch list before its page is loaded, so the new page is not told to
    // sign its member out on arrival.
    expect(window.load).not.toHaveBeenCalled()
    await vi.advanceTimersByTimeAsync(2000)
    expect(window.load.mock.calls).toEqual([[address, { replace: true }]])
  })

  it('asks the member first, unless the partner, one of our own pages or the app led there', async () => {
    signIn()
    fakeBackEnd(answers)
    for (const page of ['https://flowers.example/', `${sites}/storefront/home/`])
      expect((await comeFrom(page)).load).toHaveBeenCalledOnce()
    // trusted means that the app itself led there, so no question is due. The same address opened
    // below without it does get one.
    await Browser(authPage, { trusted: true })
    FakeWindow.last.visit(authPage)
    await vi.advanceTimersByTimeAsync(2000)
    expect([questions(), FakeWindow.last.load.mock.calls]).toEqual([[], [[address, { replace: true }]]])

    await comeFrom(foreign)
    await openPage(authPage) // from another app
    await vi.advanceTimersByTimeAsync(2000)
    expect([questions(), FakeWindow.last.load.mock.calls]).toEqual([
      [question, question],
      [[address, { replace: true }]],
    ])
  })

  it('asks although the page that led there never finishes loading, or hides behind one of ours', async () => {
    signIn()
    fakeBackEnd(answers)
    const window = await openPage(`${sites}/storefront/home/`)
    // Neither page reports loadstop, and the second is one of the maker's. The foreign page must
    // be remembered from its loadstart alone.
    for (const url of [foreign, `${sites}/storefront/`]) window.raise('loadstart', { url })
    window.visit(authPage)
    await vi.advanceTimersByTimeAsync(2000)
    expect(questions()).toEqual([question])
  })

  it.each([
    ['after a "yes" and the way back', 'https://flowers.example/in'],
    ['through one of our own pages', `${sites}/storefront/?next=sign-in`],
  ])("asks when somebody else's page leads there %s", async (_, between) => {
    signIn()
    fakeBackEnd(answers)
    const window = await comeFrom(foreign)
    window.visit(between)
    window.visit(authPage)
    await vi.advanceTimersByTimeAsync(2000)
    // The second question shows that neither an earlier "yes" nor a page of the partner or the
    // maker in between wipes out the foreign page that came first.
    expect(questions()).toEqual([question, question])
  })

  it('goes back after a "no", and closes if that leads to the same question', async () => {
    signIn()
    fakeBackEnd(answers)
    vi.mocked(deviceConfirm).mockResolvedValue(2)
    const window = await comeFrom(foreign)
    expect([vi.mocked(pressBackKey).mock.calls.length, window.close.mock.calls.length]).toEqual([1, 0])
    // pressBackKey is a mock, so the test plays the way back: it lands on the page that leads to
    // the same question again. Going back once more would repeat that without end, so this time
    // the window closes.
    window.visit(foreign)
    window.visit(authPage)
    await vi.advanceTimersByTimeAsync(2000)
    expect([vi.mocked(pressBackKey).mock.calls.length, window.close.mock.calls.length]).toEqual([1, 1])
    // After a "no" neither a page is loaded nor a partner put on the watch list.
    expect([window.load.mock.calls, localStorage.getItem('oauthWatchStatus')]).toEqual([[], null])
  })

  // A path is passed on encoded, '/cart?a=1' as '%2Fcart%3Fa%3D1'. '//evil.example' also begins
  // with a slash, but a browser reads it as another host, so it is emptied like the full foreign
  // address.
  it.each([
    ['/cart?a=1', '%2Fcart%3Fa%3D1'],
    ['https://evil.example/', ''],
    ['//evil.example', ''],
    ['javascript:alert(1)', ''],
  ])("lets somebody else's page choose only a page of the partner: %s", async (target, passed) => {
    signIn()
    fakeBackEnd(answers)
    const window = await openPage(foreign)
    window.visit(`${sites}/in-app-pages/auth.html?client=a&targeturl=${encodeURIComponent(target)}`)
    await vi.advanceTimersByTimeAsync(2000)
    // The partner still gets its code in each row; only the target is left empty.
    expect(window.load.mock.calls).toEqual([[expect.stringMatching(/code=c%26d&targeturl=/), { replace: true }]])
    expect(window.load.mock.lastCall?.[0].split('targeturl=')[1]).toBe(passed)
  })

  it('waits for a sign-in, once', async () => {
    fakeBackEnd(answers)
    const window = await openPage(authPage)
    await vi.advanceTimersByTimeAsync(2000)
    expect(window.close).toHaveBeenCalledOnce()
    expect(loginScreenOpen).toHaveBeenCalledOnce()
    signIn()
    // The first call uses up the waiting request, so the second opens nothing. slice(1) below
    // leaves out the window of the page that asked.
    await openBrowserByAuth()
    await openBrowserByAuth()
    expect(questions()).toEqual([question])
    expect(FakeWindow.opened.map((window) => window.address).slice(1)).toEqual([address])
  })

  // The request names the same title in each row. Only the page that led there decides whether the
  // title is used, and this has to be remembered until after the sign-in.
  it.each([
    ['https://flowers.example/', '花店'],
    [`${sites}/storefront/home/`, '花店'],
    [foreign, undefined],
  ])('names the window of the partner only if it has a right to: after a sign-in from %s, %s', async (from, title) => {
    fakeBackEnd(answers)
    await comeFrom(from)
    signIn()
    await openBrowserByAuth()
    expect(vi.mocked(openInAppBrowser).mock.lastCall).toEqual([address, expect.objectContaining({ title })])
  })

  it('says so when the host gives no code, also after a sign-in', async () => {
    fakeBackEnd({ OAuthClient: () => refused(500000, 500) })
    vi.mocked(deviceConfirm).mockClear().mockResolvedValue(2)
    await comeFrom('https://flowers.example/')
    signIn()
    await openBrowserByAuth()
    // Coming from the partner's own site raises no question, so the dialogs counted here are the
    // ones about the missing code.
    expect(deviceConfirm).toHaveBeenCalledOnce()
    await comeFrom('https://flowers.example/')
    expect(deviceConfirm).toHaveBeenCalledTimes(2)
  })

  it('asks nobody who has closed it, and nothing without naming the partner', async () => {
    const window = await openPage(authPage)
    // Closed before the delay has passed, so the sign-in screen must not appear afterwards over
    // whatever the member is doing.
    window.close()
    vi.advanceTimersByTime(1000)
    await openPage(`${sites}/in-app-pages/news.html`)
    await vi.advanceTimersByTimeAsync(2000)
    expect(loginScreenOpen).not.toHaveBeenCalled()
  })
})

describe('an address that a page loads', () => {
  // An unknown method such as 'dance' leaves the window open. unbindMember also leads to the
  // sign-in screen, as nobody is signed in here.
  it.each([
    ['close', 0],
    ['error', 0],
    ['unbindMember', 1],
    ['dance', 0],
  ])('closes its own window once: %s', async (method, signIns) => {
    const window = await openPage(`${foreign}/?a=1&ZQTMethod=${method}`)
    expect(window.close).toHaveBeenCalledTimes(method === 'dance' ? 0 : 1)
    expect(loginScreenOpen).toHaveBeenCalledTimes(signIns)
  })

  it.each([
    ['is still valid', () => success({ Name: '怡君' }), 0],
    ['has ended', () => refused(401000, 401), 1],
    ['is unknown', () => refused(500000, 500), 0],
  ])('asks a member to sign in only if the host has ended the session: it %s', async (_, PersonalInfo, signIns) => {
    signIn()
    const { sent } = fakeBackEnd({ PersonalInfo })
    await openPage(`${foreign}/?ZQTMethod=unbindMember`)
    // Waits until the host has been asked and its answer handled; otherwise a count of 0 would be
    // right before anything could happen.
    await vi.waitFor(() => expect(sent).not.toHaveLength(0))
    await flushPromises()
    await vi.waitFor(() => expect(loginScreenOpen).toHaveBeenCalledTimes(signIns))
  })

  it('is followed alone, however many a page opens at once', async () => {
    // The promise never settles, so the first link stays in progress and the other two must be
    // dropped, not queued.
    const openByUrlScheme = vi.fn(() => new Promise(() => {}))
    servePageRequests({ openByUrlScheme })
    const window = await openPage(foreign)
    for (const id of [1, 2, 3]) window.raise('customscheme', { url: `redezedavared://bill?id=${id}` })
    expect(openByUrlScheme.mock.calls).toEqual([['redezedavared://bill?id=1']])
  })

  // An intent address is turned back into one with the scheme that it names: 'ti/p/1' with
  // scheme=line gets the line scheme. The app's own scheme goes to openByUrlScheme and the others
  // to the system, where a dovrinfile address becomes https.
  it.each([
    ['redezedavared://bill?id=1', 'app', 'redezedavared://bill?id=1'],
    ['intent://bill?id=1#Intent;scheme=redezedavared;package=a;end', 'app', 'redezedavared://bill?id=1'],
    ['intent://ti/p/1#Intent;scheme=line;component=a/b;end', 'phone', 'line://ti/p/1'],
    ['tel:0912345678', 'phone', 'tel:0912345678'],
    ['dovrinfile://files.example/a.pdf', 'phone', 'https://files.example/a.pdf'],
  ])('leads out of the web: %s to the %s', async (url, place, named) => {
    const openByUrlScheme = vi.fn()
    servePageRequests({ openByUrlScheme })
    const window = await openPage(foreign)
    window.raise('customscheme', { url })
    expect([openByUrlScheme.mock.calls, vi.mocked(openInSystem).mock.calls]).toEqual(
      place === 'app' ? [[[named]], []] : [[], [[named]]],
    )
  })

  it('sends the person into the app, and says whether a stranger may have led there', async () => {
    const inAppLinkRedirect = vi.fn()
    servePageRequests({ inAppLinkRedirect })
    const address = `${sites}/in-app-pages/app_redirect.html?page=bill`
    for (const start of [address, foreign, `${sites}/storefront/home/`]) {
      const window = await openPage(start)
      // openPage has already visited the first start, which is the redirect address itself; a
      // second visit would add a call.
      if (start !== address) window.visit(address)
      await flushPromises()
    }
    const entry = { entryPoint: 'index' }
    // The last argument is true only when a page of the maker led there. An address opened
    // directly, without trusted, counts as a stranger's, just like one reached from the foreign
    // page.
    expect(inAppLinkRedirect.mock.calls).toEqual([false, false, true].map((isOurs) => [address, entry, isOurs]))
  })

  it('leads nobody away from the page that lies above it', async () => {
    const servers = { inAppLinkRedirect: vi.fn(), openByUrlScheme: vi.fn() }
    servePageRequests(servers)
    const window = await openPage(foreign)
    // This window now lies on top. Everything below is raised by the lower one, which may neither
    // open anything nor close the window above it.
    await openPage(`${sites}/storefront/home/`)
    window.raise('customscheme', { url: 'redezedavared://bill' })
    window.raise('customscheme', { url: 'tel:0912345678' })
    for (const path of ['app_redirect.html?page=bill', 'auth.html?client=a', '?ZQTMethod=unbindMember'])
      window.visit(`${sites}/in-app-pages/${path}`)
    await vi.advanceTimersByTimeAsync(2000)
    for (const leave of [...Object.values(servers), openInSystem, loginScreenOpen, FakeWindow.last.close])
      expect(leave).not.toHaveBeenCalled()
  })
})
