import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { PageName } from '@/base/pagePaths'
import { $setLocalStorage } from '@/base/storage'
import { fakeBackEnd, refused, success } from '@/backend/fakeBackEnd'
import { storeMembership } from '@/backend/session/membership'

const path = '/HomePage/Event/HotUnfinished'
const homes = ['first', 'second'].map((id) => ({ id, community: id, default_community: id === 'first' }))
const event = { CommunityId: 'first', CommunityName: '晴川苑', TagLevel: 4, CreatedTime: new Date().toISOString() }
const fire = { ...event, Id: 7, TagMean: '火警', AssetPosition: 'B2' }
const gas = { ...event, TabletId: 3, TagName: '瓦斯', TabletNote: 'A棟3樓' }
const open = (community: object | null, household: object | null = null) =>
  success({ PrivateBAAlert: { Event: household }, PublicBAAlert: { Event: community } })

const push = (Id: number, { foreground = true, ComId = 'first', ...details } = {}) => ({
  title: '晴川苑',
  message: `alarm ${Id}`,
  additionalData: { FeatureName: 'BA-alert', foreground, Id, Details: { ComId, TagLevel: 4, ...details } },
})

const page = vi.hoisted(() => ({ opens: true, route: { name: '', params: {}, query: {} } }))
const showPage = (name: PageName, params = {}, query = {}) => (page.route = { name, params, query })
vi.mock('./routing')
vi.mock('@/shell/router/screens')
vi.mock('@/shell/router/views', () => ({
  activePage: () => page.route.name,
  frontRouter: () => ({ currentRoute: page.route }),
  transitionEnded: () => Promise.resolve(),
}))

/** The app after a restart: storage outlives it. */
async function start(name: PageName = 'profile') {
  vi.resetModules()
  document.body.replaceChildren()
  const [{ useAppStore }, { useOpenAlarms }, { useMemberUpgradeStore }, { pushAction }, alarms] = await Promise.all([
    import('@/backend/store/appStore'),
    import('@/backend/live/openAlarms'),
    import('@/backend/store/memberUpgrade'),
    import('./routing'),
    import('./alarms'),
  ])
  const store = useAppStore()
  store.comInfo = homes
  showPage(name)
  vi.mocked(pushAction).mockImplementation(({ additionalData }) => {
    const { TabletId } = additionalData.Details as { TabletId?: number }
    if (page.opens && TabletId) showPage('cloudMachineAlarmList', {}, { tabletId: String(TabletId) })
    else if (page.opens) showPage('BAalertDetail', { id: String(additionalData.Id) })
    return Promise.resolve(true)
  })
  return { store, upgrade: useMemberUpgradeStore(), pushAction: vi.mocked(pushAction), ...useOpenAlarms(), ...alarms }
}

const shown = () =>
  [...document.querySelectorAll('.device-notice:not([inert]) button:first-child')].map((text) => text.textContent)
const tap = async () => {
  document.querySelector<HTMLElement>('.device-notice:not([inert]) button')?.click()
  await flushPromises()
}

let answer: { status?: number; body: unknown }
beforeEach(() => {
  vi.clearAllMocks()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'] })
  localStorage.clear()
  storeMembership({ loginType: 0 })
  fakeBackEnd({ [path]: () => answer })
  answer = open(fire)
  page.opens = true
})
afterEach(() => vi.useRealTimers())

it.each<[string, (app: Awaited<ReturnType<typeof start>>, begins: boolean) => void]>([
  ['maintenance', ({ store }, open) => store.setSystemMaintenance({ open, info: null })],
  ['a member upgrade', ({ upgrade }, begins) => upgrade.setIsMemberUpgradeProgress(begins)],
])('shows an alarm during %s, and keeps a tapped one until it can open', async (_, set) => {
  const app = await start()
  answer = refused(500000, 503)
  set(app, true)
  app.receiveAlarm(push(7))
  app.receiveAlarm(push(8, { foreground: false }))
  await vi.advanceTimersByTimeAsync(60_000)
  expect(shown()).toEqual(['晴川苑alarm 8', '晴川苑alarm 7'])
  await tap()
  expect([shown().length, app.pushAction.mock.calls.length]).toEqual([2, 0])
  set(app, false)
  await tap()
  expect([shown(), app.pushAction.mock.calls.length]).toEqual([['晴川苑alarm 7'], 1])
})

it('keeps the notice of an alarm whose page did not open', async () => {
  page.opens = false
  const app = await start('index')
  app.receiveAlarm(push(7, { foreground: false }))
  await flushPromises()
  expect(shown()).toHaveLength(1)
})

it('shows a push that comes twice once, and as many alarms as there are', async () => {
  const { receiveAlarm } = await start()
  for (const [id, details] of [[7], [7], [3, { TabletId: 3 }], [4, { TabletId: 3 }]] as [number, object?][])
    receiveAlarm(push(id, details))
  expect(shown()).toEqual(['晴川苑alarm 4', '晴川苑alarm 3', '晴川苑alarm 7'])
})

it('ends a notice once the alarm is over or has been seen for 5 s, and when its home leaves the phone', async () => {
  const { store, read, receiveAlarm } = await start()
  receiveAlarm(push(7))
  await vi.advanceTimersByTimeAsync(60_000)
  showPage('index')
  await vi.advanceTimersByTimeAsync(4000)
  expect(shown()).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(1000)
  expect(shown()).toEqual([])

  showPage('profile')
  answer = open({ ...fire, Id: 8 }, gas)
  receiveAlarm(push(8))
  await vi.advanceTimersByTimeAsync(60_000)
  expect(shown()).toHaveLength(1)
  answer = open(null, gas)
  await read()
  await vi.advanceTimersByTimeAsync(1000)
  expect(shown()).toEqual([])

  receiveAlarm(push(9)) // of which the host hasn't heard yet
  await vi.advanceTimersByTimeAsync(60_000)
  expect(shown()).toHaveLength(1)
  await vi.advanceTimersByTimeAsync(2 * 60_000)
  expect(shown()).toEqual([])

  showPage('profile')

  answer = open(fire)
  receiveAlarm(push(9, { ComId: 'second' }))
  receiveAlarm(push(10))
  await vi.advanceTimersByTimeAsync(1000)
  store.comInfo = homes.slice(0, 1)
  await vi.advanceTimersByTimeAsync(1000)
  expect(shown()).toEqual(['晴川苑alarm 10'])
})

it.each<[PageName, params: object, query: object, own: object, others: object]>([
  ['BAalertDetail', { id: '7' }, {}, {}, { TabletId: 3 }],
  ['BAalertList', { comId: 'first' }, { tagLevel: '4' }, {}, { TabletId: 3 }],
  ['BAalertList', { comId: 'first' }, { tagLevel: '3' }, { TagLevel: 3 }, {}],
  ['cloudMachineAlarmList', {}, { tabletId: '3' }, { TabletId: 3 }, { TabletId: 4 }],
])('keeps the notice of an alarm on the page of another one: %s', async (name, params, query, own, others) => {
  answer = refused(500000, 503)
  const { receiveAlarm } = await start()
  showPage(name, params, query)
  receiveAlarm(push(7, own))
  receiveAlarm(push(8, others))
  await vi.advanceTimersByTimeAsync(60_000)
  expect(shown()).toEqual(['晴川苑alarm 8'])
})

it('keeps the notice of an urgent alarm while the login screen opens, whose route is still empty', async () => {
  answer = refused(500000, 503)
  const { receiveAlarm } = await start()
  Object.assign(page, { route: {} })
  receiveAlarm(push(7))
  await vi.advanceTimersByTimeAsync(10_000)
  expect(shown()).toEqual(['晴川苑alarm 7'])
})

it('shows the notice again when the page of a tapped alarm could not be loaded', async () => {
  const { receiveAlarm, returnToNotice } = await start()
  receiveAlarm(push(7))
  await tap()
  expect(shown()).toEqual([])
  returnToNotice('8')
  returnToNotice('7')
  expect(shown()).toEqual(['晴川苑alarm 7'])
})

it('shows what it has read once, unless its push or the home page has told it', async () => {
  const { read, receiveAlarm, showUntoldAlarms, showAlarmsAgain } = await start()
  answer = open(fire, gas)
  await read()
  showUntoldAlarms()
  showUntoldAlarms()
  const found = ['晴川苑B2 · 火警', '晴川苑A棟3樓 · 瓦斯']
  expect(shown()).toEqual(found)
  await tap()

  showPage('index')
  answer = open({ ...fire, Id: 8 }, gas)
  await read()
  showUntoldAlarms()
  showPage('profile')
  receiveAlarm(push(9))
  receiveAlarm(push(5, { TabletId: 4 } as object))
  answer = open({ ...fire, Id: 9 }, { ...gas, TabletId: 4 })
  await read()
  showUntoldAlarms()
  const notices = ['晴川苑alarm 5', '晴川苑alarm 9', found[1]]
  expect(shown()).toEqual(notices)
  vi.setSystemTime(Date.now() + 60_000)
  showAlarmsAgain()
  expect(shown()).toEqual(notices)
  await tap()
  showAlarmsAgain()
  expect(shown()).toEqual([found[1], ...notices.slice(1)])
})

it.each<[string, number, PageName, object, string[]]>([
  ['stays open', 2000, 'index', {}, []],
  ['makes room for another page at once', 500, 'profile', {}, ['晴川苑B2 · 火警']],
  ["makes room for the alarm's page", 500, 'BAalertDetail', { id: '7' }, []],
])(
  'shows a notice unless the home page has had time to tell of the alarm: it %s',
  async (_, time, next, params, notices) => {
    const { read, showUntoldAlarms } = await start('index')
    await read()
    showUntoldAlarms()
    await vi.advanceTimersByTimeAsync(time)
    showPage(next, params)
    await vi.advanceTimersByTimeAsync(1000)
    showPage('profile')
    await vi.advanceTimersByTimeAsync(1000)
    expect(shown()).toEqual(notices)
  },
)

it('shows a notice again after a restart, unless all alarms are over', async () => {
  const first = await start()
  answer = refused(500000, 503)
  first.receiveAlarm(push(7))
  first.receiveAlarm(push(8, { ComId: 'former home' }))
  const stored = Object.fromEntries(Object.entries(localStorage))
  const second = await start()
  second.follow()
  await second.read()
  second.showUntoldAlarms()
  expect(shown()).toEqual(['晴川苑alarm 7'])

  Object.assign(localStorage, stored)
  $setLocalStorage('openAlarms', '')
  answer = open(null)
  const third = await start()
  await third.read()
  third.showUntoldAlarms()
  expect(shown()).toEqual([])
})
