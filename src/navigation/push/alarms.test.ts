/*
 * Runs the alarm notices from a push or the host's list through to what is on the screen. `start`
 * loads the app anew over the same local storage and links the list of open alarms to the notices;
 * tests then feed it with `receiveAlarm` (a push) and `read` (the host's answer), and look at the
 * result with `shown`. Page opening is mocked, so a page that works is one that acknowledges its
 * alarms and a page that fails is one that doesn't. Time is faked, so waits and ages are set by
 * the tests.
 */
import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { formatDate } from '@/base/dates'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { storeMembership } from '@/backend/session/membership'

const path = '/HomePage/Event/HotUnfinished'
const homes = ['first', 'second'].map((id) => ({ id, community: id, default_community: id === 'first' }))
const event = { CommunityId: 'first', CommunityName: '晴川苑', TagLevel: 4, CreatedTime: new Date().toISOString() }
const fire = { ...event, Id: 7, TagMean: '火警', AssetPosition: 'B2' }
const gas = { ...event, TabletId: 3, TagName: '瓦斯', TabletNote: 'A棟3樓' }
/**
 * Spread over an event, this replaces its creation time.
 */
const age = (minutes: number) => ({ CreatedTime: new Date(Date.now() - minutes * 60_000).toISOString() })
/**
 * What the host lists as open: a community's alarm, a household's, or null for none.
 */
const open = (community: object | null, household: object | null = null) =>
  success({ PrivateBAAlert: { Event: household }, PublicBAAlert: { Event: community } })

/**
 * `foreground: false` stands for a notification that the user has tapped. Further details are
 * spread last, so they can replace the level 4.
 */
const push = (Id: number, { foreground = true, ComId = 'first', ...details } = {}) => ({
  title: '晴川苑',
  message: `alarm ${Id}`,
  additionalData: { FeatureName: 'BA-alert', foreground, Id, Details: { ComId, TagLevel: 4, ...details } },
})

vi.mock('./routing')
vi.mock('@/shell/router/screens')

let stop = () => {}

/** The app after a restart: storage outlives it. */
async function start() {
  // The old watcher must stop first, or it would go on drawing notices beside those of the new
  // app.
  stop()
  vi.resetModules()
  document.body.replaceChildren()
  // Imported after the reset, so that these modules share one fresh state. Static imports would
  // still hold the instances from before it.
  const [{ watch }, { useAppStore }, { useOpenAlarms }, { pushAction }, { showNewAlarms }, { pushInfo }] =
    await Promise.all([
      import('vue'),
      import('@/backend/store/appStore'),
      import('@/backend/live/openAlarms'),
      import('./routing'),
      import('./alarms'),
      import('./receipt'),
    ])
  const store = useAppStore()
  store.comInfo = homes
  const alarms = useOpenAlarms()
  // With a synchronous watcher the notices are up to date as soon as a push or an acknowledgement
  // returns, so tests can check them without waiting.
  stop = watch(() => alarms.news, showNewAlarms, { flush: 'sync' })
  /** The page that a tap opens. */
  vi.mocked(pushAction).mockImplementation(({ additionalData: { Id, Details } }) => {
    const { TabletId } = Details as { TabletId?: number }
    // A page settles alarms of its own place: those of one tablet, or those without a tablet.
    // Without an id it is the list and settles them all there.
    alarms.acknowledge((alarm) => alarm.tabletId === TabletId && (!Id || alarm.id === Id))
    return Promise.resolve()
  })
  return { store, pushAction: vi.mocked(pushAction), receiveAlarm: pushInfo, ...alarms }
}

/**
 * Notices marked inert are left out.
 */
const notices = () => [...document.querySelectorAll('.device-notice:not([inert])')]
const shown = () =>
  notices().map((notice) => Array.from(notice.querySelectorAll('strong, span'), (text) => text.textContent).join(''))
/**
 * Acts on the topmost notice, by default on its first button.
 */
const tap = async (button = 'button') => {
  await vi.advanceTimersByTimeAsync(600) // to read it
  notices()[0]?.querySelector<HTMLElement>(button)?.click()
  await flushPromises()
}

let answer: { status?: number; body: unknown }
beforeEach(() => {
  vi.clearAllMocks()
  // Just these are faked. `setImmediate` stays real, so `flushPromises` can still finish.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] })
  localStorage.clear()
  storeMembership({ loginType: 0 })
  // `answer` is read at each request, so a test can change what the host says halfway.
  fakeBackEnd({ [path]: () => answer })
  answer = open(fire)
})
afterEach(async () => {
  stop()
  await vi.advanceTimersByTimeAsync(0) // the last answers would be stored in the next test
  vi.useRealTimers()
})

it('shows an alarm during maintenance, and opens a tapped one only afterwards', async () => {
  const app = await start()
  const maintain = (open: boolean) => (app.store.systemMaintenance = { open, info: null })
  // The host refuses, so the notices can come from the pushes alone.
  answer = refused(500000, 503)
  maintain(true)
  app.receiveAlarm(push(7))
  app.receiveAlarm(push(8, { foreground: false, ComId: 'second' }))
  const times = notices().map((notice) => notice.querySelector('small')?.textContent)
  expect(times).toEqual([undefined, formatDate(Date.now(), 'HH:mm')]) // a tapped notification may be old
  await tap()
  expect([shown(), app.pushAction.mock.calls.length]).toEqual([['晴川苑alarm 8', '晴川苑alarm 7'], 0])
  maintain(false)
  await tap()
  // A single call shows that the tap made during maintenance isn't repeated afterwards.
  expect(app.pushAction.mock.calls.map(([push]) => push.additionalData.Id)).toEqual([8])
  expect(shown()).toEqual(['晴川苑alarm 7'])
})

it('opens a tapped notification, which needs no notice unless its page fails', async () => {
  const { receiveAlarm, pushAction } = await start()
  receiveAlarm(push(7, { foreground: false }))
  await vi.advanceTimersByTimeAsync(1000)
  expect([shown(), pushAction.mock.calls.length]).toEqual([[], 1])
  // Two pages that fail: the one opened by the notification itself and the one opened by the first
  // tap on its notice.
  pushAction.mockResolvedValueOnce(undefined).mockResolvedValueOnce(undefined)
  receiveAlarm(push(8, { foreground: false }))
  await tap()
  expect(shown()).toEqual(['晴川苑alarm 8'])
  await tap()
  // One call for alarm 7 and three for alarm 8, of which the last acknowledges it.
  expect([shown(), pushAction.mock.calls.length]).toEqual([[], 4])
  receiveAlarm({ ...push(8, { foreground: false }), message: '請立即疏散' })
  expect(shown()).toEqual([]) // the notification has said it
  receiveAlarm({ ...push(0, { foreground: false }), message: '請立即疏散' })
  await vi.advanceTimersByTimeAsync(1000)
  expect(shown()).toEqual(['晴川苑請立即疏散']) // and no page does
  await tap('.close')
  pushAction.mockResolvedValueOnce(undefined)
  receiveAlarm({ ...push(9, { foreground: false }), title: '', message: '' })
  // With neither title nor text there is nothing to show, even though the page has failed.
  expect(shown()).toEqual([])
})

it('keeps the notice of an alarm that the host has listed, if its page fails after a tap on the notification', async () => {
  const { read, receiveAlarm, pushAction } = await start()
  await read()
  await vi.advanceTimersByTimeAsync(20_000)
  pushAction.mockResolvedValueOnce(undefined)
  receiveAlarm(push(7, { foreground: false }))
  // The words are the host's, made of the position and the meaning, not the message of the push.
  expect(shown()).toEqual(['晴川苑B2 · 火警'])
})

it('tells all that is new about a home in one notice, what people add and the worst first', async () => {
  answer = refused(500000, 503)
  vi.setSystemTime(new Date(2026, 5, 10, 12)) // all within a minute
  const { receiveAlarm, pushAction } = await start()
  const now = formatDate(Date.now(), 'HH:mm')
  for (const [id, message, details] of [
    [7, '1 樓偵煙器', {}],
    [7, '請立即疏散', {}],
    [8, '2 樓偵煙器', {}],
    [9, '1 樓偵煙器', {}],
    [10, '停車場淹水', { TagLevel: 3 }],
    [11, '瓦斯濃度過高', { TabletId: 3 }],
  ] as const) {
    // The second push repeats id 7 with other words, the fourth repeats the first one's words
    // under a new id, and the last belongs to a household.
    receiveAlarm({ ...push(id, { foreground: true, ...details }), message })
    await vi.advanceTimersByTimeAsync(1000)
  }
  // Added words come first, a text that two alarms share appears once, and the alarm of level 3
  // comes last. The gas alarm has a notice of its own.
  const fireNotice = ['請立即疏散', '1 樓偵煙器', '2 樓偵煙器', '停車場淹水'].map((text) => `${now} ${text}`).join('\n')
  expect(shown()).toEqual([`晴川苑${fireNotice}`, '晴川苑瓦斯濃度過高'])
  await tap()
  expect(shown()).toEqual(['晴川苑請立即疏散', '晴川苑瓦斯濃度過高']) // no page says it
  await tap('.close')
  await tap()
  const targets = pushAction.mock.calls.map(([{ additionalData }]) => [additionalData.Id, additionalData.Details])
  // A notice for several alarms names no id and carries their highest level; one for a single
  // alarm leads to that alarm.
  expect(targets).toEqual([
    [undefined, { ComId: 'first', TagLevel: 4 }], // the list of them all
    [11, { ComId: 'first', TabletId: 3, TagLevel: 4 }],
  ])
  expect(shown()).toEqual([])
})

it('keeps words that come while somebody taps or closes the notice, and can be tapped while more come in', async () => {
  const { receiveAlarm } = await start()
  for (const [id, target] of [
    [7, '.close'],
    [8, 'button'],
  ] as const) {
    receiveAlarm(push(id))
    const banner = notices()[0]
    await vi.advanceTimersByTimeAsync(600)
    receiveAlarm({ ...push(id), message: '請立即疏散' })
    expect(notices()).toEqual([banner])
    // The click follows right after the new words, so it settles just the text that was there
    // before. The banner is the same element throughout, so it stays clickable.
    banner?.querySelector<HTMLElement>(target)?.click()
    expect(shown()).toEqual(['晴川苑請立即疏散'])
    await tap('.close')
    expect(shown()).toEqual([])
  }
})

it.each([
  ['a community', {}, open(fire)],
  ['a household', { TabletId: 3 }, open(null, gas)],
])("ends the report of %s's alarm with its page or the alarm, but keeps what people add", async (_, place, listed) => {
  const report = push(7, { foreground: true, ...place })
  const words = { ...report, message: '請立即疏散' }
  // The place is optional because the household's notice may name it once the host has listed the
  // alarm.
  const isOnly = (text: string) =>
    expect(shown()).toEqual([expect.stringMatching(new RegExp(`^晴川苑(A棟3樓)?${text}$`))])
  answer = listed
  const { receiveAlarm, acknowledge, read } = await start()
  receiveAlarm(report)
  await vi.advanceTimersByTimeAsync(1000)
  acknowledge(() => true) // the page of the alarm
  expect(shown()).toEqual([])

  receiveAlarm(words)
  await vi.advanceTimersByTimeAsync(1000)
  acknowledge(() => true)
  await tap()
  // Neither the acknowledgement, the tap nor an empty list from the host ends the added words.
  answer = open(null)
  await read()
  isOnly('請立即疏散')
  const restarted = await start()
  await restarted.read()
  // The new app knows these words from storage alone. They end when somebody closes them.
  expect(shown()).toEqual(['晴川苑請立即疏散'])
  await tap('.close')
  expect(shown()).toEqual([])

  answer = listed
  restarted.receiveAlarm({ ...report, additionalData: { ...report.additionalData, Id: 8 } })
  // The listed gas alarm has no id, so it stands for the new report as it is. The community's
  // alarm has to carry id 8 to match.
  answer = 'TabletId' in place ? listed : open({ ...fire, Id: 8 })
  await restarted.read()
  expect(shown()).toHaveLength(1)
  answer = open(null)
  await restarted.read()
  expect(shown()).toEqual([])
})

it('tells of an alarm that the host never lists, or that has no home, until somebody closes it', async () => {
  answer = open(null)
  // Neither report has an id, and the second one has no home either.
  for (const Details of [{ ComId: 'first' }, {}]) {
    const { receiveAlarm, follow } = await start()
    receiveAlarm({
      ...push(0),
      message: '請立即疏散',
      additionalData: { FeatureName: 'BA-alert', foreground: true, Details },
    })
    follow()
    // Ten minutes pass in which the host has nothing to list, and the notice stays.
    await vi.advanceTimersByTimeAsync(10 * 60_000)
    expect(shown()).toEqual(['晴川苑請立即疏散'])
    await tap('.close')
    expect(shown()).toEqual([])
  }
})

it('shows the worst home first, each with its sign', async () => {
  const { receiveAlarm } = await start()
  receiveAlarm(push(3, { TagLevel: 3 } as object))
  receiveAlarm(push(4, { ComId: 'second' }))
  // The level is the second part of the image's name, between underscores.
  const signs = notices().map((notice) => notice.querySelector('img')?.getAttribute('src')?.split('_')[1])
  expect([shown(), signs]).toEqual([
    ['晴川苑alarm 4', '晴川苑alarm 3'],
    ['L4', 'L3'],
  ])
})

it('forgets what was said about a home that leaves the phone', async () => {
  const { store, receiveAlarm, follow } = await start()
  follow()
  receiveAlarm(push(9, { ComId: 'second' }))
  receiveAlarm(push(7))
  // Taking the home out of the store is what removes alarm 9; nothing acknowledges it.
  store.comInfo = homes.slice(0, 1)
  await vi.advanceTimersByTimeAsync(1000)
  expect(shown()).toEqual(['晴川苑alarm 7'])
})

it.each([
  ['ends a report that comes after', 2, []],
  ['keeps what people add long after', 20, ['晴川苑alarm 7']],
])('%s the host has listed its alarm, with the page of that', async (_, seconds, kept) => {
  const { read, receiveAlarm, acknowledge } = await start()
  await read()
  // Two seconds after the listing, the push counts as a report of the same alarm and ends with it.
  // After twenty it counts as added words, which an acknowledgement leaves alone.
  await vi.advanceTimersByTimeAsync(seconds * 1000)
  receiveAlarm(push(7))
  acknowledge(() => true)
  expect(shown()).toEqual(kept)
})

it('tells of what the host lists and no push has told of, once', async () => {
  const { read, receiveAlarm } = await start()
  answer = open(fire, gas)
  await read()
  expect(shown()).toEqual(['晴川苑A棟3樓瓦斯', '晴川苑B2 · 火警'])
  // The counter hides the helper `open` inside this loop. It closes the two notices one after the
  // other.
  for (let open = 2; open; open--) await tap('.close')
  await read()
  expect(shown()).toEqual([])

  receiveAlarm(push(8))
  await tap('.close')
  // The host lists the alarm whose push was closed just before, so there is nothing new to tell.
  answer = open({ ...fire, Id: 8 })
  await read()
  expect(shown()).toEqual([])

  answer = open({ ...fire, Id: 9 })
  await read()
  receiveAlarm(push(9))
  expect(shown()).toEqual(['晴川苑alarm 9']) // in the words of the push
  receiveAlarm(push(10))
  await tap('.close')
  answer = open({ ...fire, Id: 11 })
  await read()
  expect(shown()).toEqual(['晴川苑B2 · 火警']) // another one, at the same time
})

it('tells of a gas alarm that comes in the background soon after another one at the same home', async () => {
  answer = refused(500000, 503)
  const { read, receiveAlarm, pushAction } = await start()
  receiveAlarm(push(5, { TabletId: 3 } as object))
  await tap('.close')
  answer = open(null, gas)
  // Moves the clock without running timers. The listed alarm has no id, so it is the minute in
  // between that sets it apart from the one just closed.
  vi.setSystemTime(Date.now() + 60_000)
  await read()
  expect(shown()).toEqual(['晴川苑A棟3樓瓦斯'])
  await tap()
  expect(pushAction.mock.lastCall?.[0].additionalData.Details).toMatchObject({ ComId: 'first', TabletId: 3 })
})

it('tells of a new alarm on a phone whose clock is days ahead', async () => {
  const day = 24 * 3600_000
  const CreateDate = new Date(Date.now() - 3 * day).toISOString()
  // The server's date and the phone's date for the same moment show that the clock is three days
  // ahead. Without that correction the alarm would look three days old and be left out.
  storeMembership({ loginType: 0, CreateDate, clientCreateDate: Date.now() })
  answer = open({ ...fire, CreatedTime: CreateDate })
  const app = await start()
  await app.read()
  expect(shown()).toHaveLength(1)
})

it('ends the notice of an alarm that nobody closes after a day, also if the app runs on', async () => {
  const { read, receiveAlarm } = await start()
  receiveAlarm(push(7))
  await read()
  for (const hours of [23, 2]) {
    expect(shown()).toHaveLength(1)
    // The notice is there at the start and after 23 hours, and gone after 25. The host still lists
    // the alarm, so its age alone ends it.
    vi.setSystemTime(Date.now() + hours * 3600_000)
    await read()
  }
  expect(shown()).toEqual([])
})

it('announces what was stored only once the host has answered or failed to, and nothing that is old or was answered', async () => {
  // The gas alarm is 25 hours old, over the limit of a day, so it is missing from the results
  // below.
  answer = open(fire, { ...gas, ...age(25 * 60) })
  const first = await start()
  first.receiveAlarm(push(7))
  await vi.advanceTimersByTimeAsync(1000)
  // Both rounds must begin with the same storage, which reading and showing alarms may change.
  const stored = Object.fromEntries(Object.entries(localStorage))
  // An answer that lists nothing ends the stored alarm; a failed request leaves it open, so it is
  // shown.
  for (const [next, notices] of [
    [open(null), []],
    [refused(500000, 503), ['晴川苑alarm 7']],
  ] as const) {
    Object.assign(localStorage, stored)
    answer = next
    const { read } = await start()
    const isRead = read()
    expect(shown()).toEqual([])
    await isRead
    expect(shown()).toEqual(notices)
  }
  await tap('.close')
  answer = open(fire)
  const last = await start()
  await last.read()
  // The closing is stored as well, so the alarm stays quiet after a restart although the host
  // still lists it.
  expect(shown()).toEqual([])
})
