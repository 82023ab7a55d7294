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
const age = (minutes: number) => ({ CreatedTime: new Date(Date.now() - minutes * 60_000).toISOString() })
const open = (community: object | null, household: object | null = null) =>
  success({ PrivateBAAlert: { Event: household }, PublicBAAlert: { Event: community } })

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
  stop()
  vi.resetModules()
  document.body.replaceChildren()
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
  stop = watch(() => alarms.news, showNewAlarms, { flush: 'sync' })
  return { store, pushAction: vi.mocked(pushAction), receiveAlarm: pushInfo, ...alarms }
}

const notices = () => [...document.querySelectorAll('.device-notice:not([inert])')]
const shown = () =>
  notices().map((notice) => Array.from(notice.querySelectorAll('strong, span'), (text) => text.textContent).join(''))
const tap = async (button = 'button') => {
  notices()[0]?.querySelector<HTMLElement>(button)?.click()
  await flushPromises()
}

let answer: { status?: number; body: unknown }
/** The host's lists of alarms, also of those that are over. Only there, a household's have the id of their push. */
let events: object[]
let communityEvents: object[]
beforeEach(() => {
  vi.clearAllMocks()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] })
  localStorage.clear()
  storeMembership({ loginType: 0 })
  fakeBackEnd({
    [path]: () => answer,
    '/PrivateBAAlert/Event': () => success({ EventList: events }),
    '/Community/first/Event': () => success({ EventList: communityEvents }),
  })
  answer = open(fire)
  events = communityEvents = []
})
afterEach(async () => {
  stop()
  await vi.advanceTimersByTimeAsync(0) // the last answers would be stored in the next test
  vi.useRealTimers()
})

it('shows an alarm during maintenance, and opens a tapped one only afterwards', async () => {
  const app = await start()
  const maintain = (open: boolean) => (app.store.systemMaintenance = { open, info: null })
  answer = refused(500000, 503)
  maintain(true)
  app.receiveAlarm(push(7))
  app.receiveAlarm(push(8, { foreground: false, ...{ TagLevel: 3 } }))
  const times = notices().map((notice) => notice.querySelector('small')?.textContent)
  expect(times).toEqual([formatDate(Date.now(), 'HH:mm'), undefined]) // a tapped notification may be old
  await vi.advanceTimersByTimeAsync(60_000)
  expect(shown()).toEqual(['晴川苑alarm 7', '晴川苑alarm 8'])
  await tap()
  expect([shown().length, app.pushAction.mock.calls.length]).toEqual([2, 0])
  maintain(false)
  await tap()
  expect(app.pushAction.mock.calls.map(([push]) => push.additionalData.Id)).toEqual([7])
})

it('keeps the notice of a tapped alarm until its page has loaded', async () => {
  const app = await start()
  app.receiveAlarm(push(7, { foreground: false }))
  await tap()
  expect([shown().length, app.pushAction.mock.calls.length]).toEqual([1, 2])
  app.acknowledge(({ key }) => key === '7')
  expect(shown()).toEqual([])
})

it('counts the alarms of a home that are equally bad in one notice, which leads to their list, the latest words first', async () => {
  const { receiveAlarm, pushAction } = await start()
  const targets = () => pushAction.mock.calls.map(([{ additionalData }]) => [additionalData.Id, additionalData.Details])
  for (const [id, details] of [[7], [7], [8], [9, { TagLevel: 3 }], [3, { TabletId: 3 }]] as [number, object?][]) {
    receiveAlarm(push(id, details))
    await vi.advanceTimersByTimeAsync(1000)
  }
  expect(shown()).toEqual(['晴川苑alarm 3', '晴川苑共 2 則告警alarm 8\nalarm 7', '晴川苑alarm 9'])
  await tap('.close')
  expect(shown()).toEqual(['晴川苑共 2 則告警alarm 8\nalarm 7', '晴川苑alarm 9'])
  await tap()
  expect(targets()).toEqual([[undefined, { ComId: 'first', TagLevel: 4 }]])
  await tap('.close')
  expect(shown()).toEqual(['晴川苑alarm 9'])
})

it.each<[string, typeof answer, object]>([
  ['that the host lists', open(fire), {}],
  ['that the host has listed for days', open({ ...fire, ...age(48 * 60) }), {}],
  ["that the host doesn't list", refused(500000, 503), {}],
  ['of a household', open(null, gas), { TabletId: 3 }],
])(
  'tells of an alarm %s whenever a push does, and is silent in between, also after a restart',
  async (_, next, place) => {
    answer = next
    events = [{ ...gas, Id: 7 }]
    let app = await start()
    for (const message of ['火警受信總機動作', '已確認起火，請立即疏散', '已確認起火，請立即疏散']) {
      app.receiveAlarm({ ...push(7, place), message })
      await vi.advanceTimersByTimeAsync(5000)
      expect(shown()).toEqual([`晴川苑${message}`])
      await tap('.close')
      app = await start()
      await app.read()
      expect(shown()).toEqual([])
    }
  },
)

it('tells of each alarm whose push has no id until it is tapped or closed, and not only while the host may list it', async () => {
  for (const target of ['.close', 'button']) {
    const { receiveAlarm, pushAction } = await start()
    for (const message of ['瓦斯濃度過高', '火警'])
      receiveAlarm({ ...push(0), message, additionalData: { ...push(0).additionalData, Id: undefined } })
    await vi.advanceTimersByTimeAsync(10 * 60_000)
    expect(shown().slice(0, 2)).toEqual(['晴川苑火警', '晴川苑瓦斯濃度過高'])
    await tap(target)
    await tap(target)
    expect([shown().length, pushAction.mock.calls.length]).toEqual(target === 'button' ? [0, 2] : [1, 0])
    await tap('.close')
  }
})

it("keeps what people say about an alarm apart from the detectors' reports, also after a restart and once it is over", async () => {
  const words = { ...push(7), message: '已確認起火，請立即疏散' }
  const app = await start()
  for (const news of [push(7), words, push(8), push(9)]) app.receiveAlarm(news)
  expect(shown()).toEqual([`晴川苑${words.message}`, '晴川苑共 3 則告警alarm 9\nalarm 8\nalarm 7'])
  app.acknowledge(() => true) // the page with their list
  expect(shown()).toEqual([`晴川苑${words.message}`])

  communityEvents = [{ Id: 7, StageType: 2 }]
  answer = open(null)
  const { read, pushAction } = await start()
  await read()
  expect(shown()).toEqual([`晴川苑${words.message}`])
  await tap()
  expect([shown(), pushAction.mock.lastCall?.[0].additionalData.Id]).toEqual([[], 7])
})

it.each([
  ['a community', {}, open({ ...fire, ...age(5) })],
  ['a household', { TabletId: 3 }, open(null, { ...gas, ...age(5) })],
])("keeps what people say about %s's alarm although the app has missed its report", async (_, place, listed) => {
  answer = listed
  events = [{ ...gas, ...age(5), Id: 7 }]
  const { read, receiveAlarm, acknowledge } = await start()
  await read()
  expect(shown()).toHaveLength(1)
  receiveAlarm({ ...push(7, { foreground: true, ...place }), message: '請立即疏散' })
  await read()
  acknowledge(() => true)
  expect(shown()).toEqual(['晴川苑請立即疏散'])
})

it('has no notice left once a notification has led to its page, however old it was', async () => {
  answer = open({ ...fire, ...age(60) })
  communityEvents = [{ ...fire, ...age(60), StageType: 0 }]
  const { read, receiveAlarm, acknowledge } = await start()
  receiveAlarm(push(7, { foreground: false }))
  await read()
  acknowledge(({ key }) => key === '7')
  expect(shown()).toEqual([])
})

it('tells of an alarm without a home until somebody closes it', async () => {
  const { receiveAlarm, follow } = await start()
  receiveAlarm({ ...push(7), additionalData: { ...push(7).additionalData, Details: {} } })
  follow()
  await vi.advanceTimersByTimeAsync(1000)
  expect(shown()).toContain('晴川苑alarm 7')
})

it('shows alarms of several homes that have the same words or number, each until it is closed', async () => {
  const { receiveAlarm } = await start()
  const homes = [[7], [7, { TabletId: 3 }], [8, { TabletId: 4 }], [9, { ComId: 'second' }]] as [number, object?][]
  for (const [id, home] of homes) receiveAlarm({ ...push(id, home), message: '瓦斯濃度過高' })
  for (let open = homes.length; open; open--) {
    expect(shown()).toHaveLength(open)
    await tap('.close')
  }
})

it('shows the worst alarm first, each with its sign', async () => {
  const { receiveAlarm } = await start()
  for (const TagLevel of [4, 3, undefined]) receiveAlarm(push(TagLevel ?? 0, { TagLevel } as object))
  const signs = notices().map((notice) => notice.querySelector('img')?.getAttribute('src')?.split('_')[1])
  expect([shown(), signs]).toEqual([
    ['晴川苑alarm 0', '晴川苑alarm 4', '晴川苑alarm 3'],
    ['L1L2', 'L4', 'L3'],
  ])
  expect(notices()[0]?.textContent).toContain(formatDate(Date.now(), 'HH:mm'))
})

it('ends a notice once the alarm is over, and when its home leaves the phone', async () => {
  const { store, read, receiveAlarm, follow } = await start()
  follow()
  answer = open({ ...fire, Id: 8 })
  receiveAlarm(push(8))
  await vi.advanceTimersByTimeAsync(60_000)
  expect(shown()).toHaveLength(1)
  communityEvents = [{ Id: 8, StageType: 2 }]
  answer = open(null)
  await read()
  expect(shown()).toEqual([])

  receiveAlarm(push(9, { ComId: 'second' }))
  receiveAlarm(push(10))
  store.comInfo = homes.slice(0, 1)
  await vi.advanceTimersByTimeAsync(1000)
  expect(shown()).toEqual(['晴川苑alarm 10'])
})

it('stays silent about an earlier alarm of a detector once a later one was closed', async () => {
  const { read } = await start()
  answer = open({ ...fire, Id: 8 })
  await read()
  await tap('.close')
  answer = open({ ...fire, ...age(5) })
  await read()
  expect(shown()).toEqual([])
})

it('tells of a new alarm on a phone whose clock is days ahead', async () => {
  const day = 24 * 3600_000
  const CreateDate = new Date(Date.now() - 3 * day).toISOString()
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
    vi.setSystemTime(Date.now() + hours * 3600_000)
    await read()
  }
  expect(shown()).toEqual([])
})

it('shows what the host lists until it is closed, and not again by another name', async () => {
  const { read, receiveAlarm } = await start()
  answer = open(fire, gas)
  await read()
  expect(shown()).toEqual(['晴川苑A棟3樓 · 瓦斯', '晴川苑B2 · 火警'])
  for (let open = 2; open; open--) await tap('.close')
  await read()
  expect(shown()).toEqual([])

  const closed = { ...gas, TabletId: 5 }
  receiveAlarm(push(6, { TabletId: 5 } as object))
  await tap('.close')
  answer = open(null, closed)
  events = [{ ...closed, Id: 6, CreatedTime: closed.CreatedTime.replace(/\.\d+/, '') }] // without milliseconds
  await read()
  expect(shown()).toEqual([])

  const other = { ...gas, TabletId: 4, ...age(-2) } // the phone's clock is slow
  receiveAlarm(push(5, { TabletId: 4 } as object))
  answer = open(null, other)
  events = [{ ...other, Id: 5 }]
  await vi.advanceTimersByTimeAsync(3 * 60_000)
  expect(shown()).toEqual(['晴川苑alarm 5'])
})

it.each([3, 4])(
  'tells of a gas alarm that comes in the background, 20 s after one of level %s at the same home',
  async (TagLevel) => {
    answer = refused(500000, 503)
    const { read, receiveAlarm, pushAction } = await start()
    receiveAlarm(push(5, { TabletId: 3, TagLevel } as object))
    await tap('.close')
    answer = open(null, { ...gas, ...age(-1 / 3) })
    vi.setSystemTime(Date.now() + 60_000)
    await read()
    expect(shown()).toEqual(['晴川苑A棟3樓 · 瓦斯'])
    await tap()
    expect(pushAction.mock.lastCall?.[0].additionalData.Details).toMatchObject({ ComId: 'first', TabletId: 3 })
  },
)

it('has one notice for a detector that goes off again and again', async () => {
  answer = refused(500000, 503)
  const { receiveAlarm, read } = await start()
  const again = (Id: number) => receiveAlarm({ ...push(Id, { TabletId: 3 } as object), message: '瓦斯濃度過高' })
  for (const id of [1, 2, 3]) {
    again(id)
    answer = open(null, { ...gas, ...age(0) })
    events = [{ ...gas, ...age(0), Id: id }]
    await vi.advanceTimersByTimeAsync(5000)
    answer = refused(500000, 503)
  }
  again(4) // the host lists only the third so far
  expect(shown()).toEqual(['晴川苑瓦斯濃度過高'])
  await tap('.close')
  expect(shown()).toEqual([])
  await read()
  again(5)
  expect(shown()).toEqual(['晴川苑瓦斯濃度過高'])
})

it('announces what was stored only once the host has answered or failed to, and nothing that is old or was seen', async () => {
  answer = open(fire, { ...gas, ...age(25 * 60) })
  const first = await start()
  first.receiveAlarm(push(7))
  await vi.advanceTimersByTimeAsync(1000)
  communityEvents = [{ Id: 7, StageType: 2 }]
  const stored = Object.fromEntries(Object.entries(localStorage))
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
  expect(shown()).toEqual([])
})
