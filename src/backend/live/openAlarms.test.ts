/*
 * Tests the list of open alarms from outside, by what it shows after answers, failures, pushes and
 * changes of member. `start` plays a restart of the app: it loads the modules afresh while local
 * storage stays. Whatever shares state with the alarms, such as the store, therefore has to be
 * imported after it, since an instance from before would be another one. `push` builds an alarm
 * from a notification, `open` and `down` are answers of the host, and `holdAnswers` lets a test
 * answer requests in an order of its own.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { fakeBackEnd, refused, success } from '../fakeBackEnd'
import { pushedAlarm } from './alarmRecords'

const path = '/HomePage/Event/HotUnfinished'
const home = { id: '1', community: '晴川苑', default_community: true }
/**
 * With a `TabletId` in its details the push concerns one household, without one the whole
 * community.
 */
const push = (Id: number, Details: object) =>
  pushedAlarm({
    title: '晴川苑',
    message: '瓦斯濃度過高',
    additionalData: { foreground: true, FeatureName: 'BA-alert', Id, Details: { ComId: '1', ...Details } },
  }) ?? undefined
const fire = { Id: 7, CommunityId: '1', TagMean: '火警', AssetPosition: 'B2' }
type Answer = { status?: number; body: unknown }
const open = (Event: object | null): Answer => success({ PrivateBAAlert: null, PublicBAAlert: { Event } })
const down: Answer = refused(500000, 503)

/** The app after a restart: storage outlives it. */
async function start() {
  // This has to come before the imports, which would otherwise return the modules of the last
  // start, with their state.
  vi.resetModules()
  const { useAppStore } = await import('../store/appStore')
  useAppStore().comInfo = [home]
  return (await import('./openAlarms')).useOpenAlarms()
}
/** Each request waits until the test answers it. */
function holdAnswers() {
  // The resolvers stand in the order of the requests, so `answers[0]` belongs to the oldest.
  const answers: ((answer: Answer) => void)[] = []
  vi.stubGlobal('fetch', async () => {
    const { body, status = 200 } = await new Promise<Answer>((resolve) => answers.push(resolve))
    return new Response(JSON.stringify(body), { status })
  })
  return answers
}

type Alarms = Awaited<ReturnType<typeof start>>
const namesOf = ({ list }: Alarms) => list.map(({ what }) => what)

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
})

it('asks again after 3, 10 and 30 s, and calls nothing calm before there is an answer', async () => {
  let answer = down
  const { sent } = fakeBackEnd({ [path]: () => answer })
  const alarms = await start()
  await alarms.read()
  // The steps add up: 2.9 seconds is just before the first repetition, 3.1 just after it, and 13.1
  // just after the second, which comes 10 seconds later.
  for (const [seconds, requests] of [
    [2.9, 1],
    [0.2, 2],
    [10, 3],
  ] as const) {
    await vi.advanceTimersByTimeAsync(seconds * 1000)
    expect([sent.length, alarms.isCalm]).toEqual([requests, false])
  }
  // An event without any fields stands for no alarm.
  answer = success({ PrivateBAAlert: { Event: {} }, PublicBAAlert: { Event: {} } })
  await vi.advanceTimersByTimeAsync(30_000)
  expect([sent.length, alarms.isCalm]).toEqual([4, true])
  answer = down
  // The expectation alone ends the calm, before the host has said anything.
  void alarms.expectAlarm()
  expect(alarms.isCalm).toBe(false)
})

it('keeps an open alarm when a request fails, the session ends or the app restarts, and says since when', async () => {
  let answer = open(fire)
  fakeBackEnd({ [path]: () => answer })
  await (await start()).read()
  const readAt = Date.now()
  answer = down
  // The host is down from here on, so the list after this restart can come only from storage.
  const alarms = await start()
  expect(namesOf(alarms)).toEqual(['火警'])
  await alarms.read()
  expect(alarms.outdatedSince).toBeUndefined() // a single failure moves nothing on the screen
  // The repetition after 3 seconds fails too. Only this second failure marks the list as outdated,
  // and the mark gives the time of the last good answer, not that of the failure.
  await vi.advanceTimersByTimeAsync(3000)
  ;(await import('../store/state')).clearMemberState()
  expect([namesOf(alarms), alarms.outdatedSince]).toEqual([['火警'], readAt])
  answer = open(null)
  await alarms.read()
  expect([namesOf(alarms), alarms.isCalm]).toEqual([[], true])
})

it('takes a slow answer although a later request has failed, but not after a newer answer', async () => {
  const answers = holdAnswers()
  const alarms = await start()
  const reads = [alarms.read(), alarms.read(), alarms.read()]
  await vi.waitFor(() => expect(answers).toHaveLength(3))
  // The newest request fails, then the second brings a fire, and at last the oldest says that
  // nothing is open. The second counts, as the failure told nothing newer, but the oldest would
  // undo what a later request has found.
  answers[2]?.(down)
  await reads[2]
  answers[1]?.(open(fire))
  await reads[1]
  expect(namesOf(alarms)).toEqual(['火警'])
  answers[0]?.(open(null))
  await reads[0]
  expect(namesOf(alarms)).toEqual(['火警'])
})

it('goes on asking if the last request fails after an earlier one was answered, and heeds no older failure', async () => {
  const answers = holdAnswers()
  const alarms = await start()
  const reads = [alarms.read(), alarms.read()]
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  answers[0]?.(open(null))
  await reads[0]
  // The failed request is the newer one, so the earlier success doesn't stop the repetition, which
  // is the third request.
  answers[1]?.(down)
  await vi.advanceTimersByTimeAsync(3100)
  expect(answers).toHaveLength(3)
  // The third request stays without an answer meanwhile. Once the fourth has succeeded, the
  // failure of the third is out of date and must not mark the list.
  await vi.advanceTimersByTimeAsync(10_000)
  answers[3]?.(open(null))
  await vi.advanceTimersByTimeAsync(10)
  answers[2]?.(down)
  await vi.advanceTimersByTimeAsync(10)
  expect(alarms.outdatedSince).toBeUndefined()
})

it('asks at once when the network returns', async () => {
  const { sent } = fakeBackEnd({ [path]: () => open(null) })
  ;(await start()).follow()
  await vi.advanceTimersByTimeAsync(100)
  // Counted after the requests that `follow` itself causes, so that only the one for the returning
  // network makes the difference.
  const before = sent.length
  ;(await import('@/ui/status/retryOnReconnect')).reconnections.value++
  await vi.advanceTimersByTimeAsync(100)
  expect(sent).toHaveLength(before + 1)
})

it('asks every minute while an alarm is open, as somebody else may close it', async () => {
  let answer = open(fire)
  const { sent } = fakeBackEnd({ [path]: () => answer })
  const alarms = await start()
  await alarms.read()
  await vi.advanceTimersByTimeAsync(61_000)
  expect(sent).toHaveLength(2)
  // While the document is hidden, the request of each minute is left out, even with an alarm open.
  const isHidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  await vi.advanceTimersByTimeAsync(10 * 60_000)
  expect(sent).toHaveLength(2)
  isHidden.mockRestore()
  answer = open(null)
  await alarms.read() // on the return
  // With no alarm open, the requests of each minute end as well, so the third stays the last.
  await vi.advanceTimersByTimeAsync(10 * 60_000)
  expect([sent.length, alarms.isCalm]).toEqual([3, true])
})

it('asks again when an answer takes long', async () => {
  const fetch = vi.fn(() => new Promise(() => {}))
  vi.stubGlobal('fetch', fetch)
  const alarms = await start()
  void alarms.read()
  // The request neither fails nor succeeds, so the 3 seconds have to run from its start and not
  // from its end.
  await vi.advanceTimersByTimeAsync(2900)
  expect(fetch).toHaveBeenCalledTimes(1)
  await vi.advanceTimersByTimeAsync(200)
  expect(fetch).toHaveBeenCalledTimes(2)
})

it('keeps what a push said while the host does not answer, also over a restart', async () => {
  fakeBackEnd({ [path]: () => down })
  const alarms = await start()
  const answers = [
    alarms.expectAlarm(push(8, { TabletId: 3, TagLevel: 4 })),
    alarms.expectAlarm(push(9, { TagLevel: 1 })),
  ]
  // This is checked before the host has failed to answer, so the push itself fills the list. Only
  // the one with level 4 gets in, and the one with level 1 doesn't.
  expect(namesOf(alarms)).toEqual(['瓦斯濃度過高'])
  await Promise.all(answers)
  const restarted = await start()
  await restarted.read()
  expect(namesOf(restarted)).toEqual(['瓦斯濃度過高'])
})

// Each row gives the place in the title, the details that the push adds, the host's later answer
// and the name under which that answer lists the alarm.
it.each([
  ['a community', {}, { PublicBAAlert: { Event: fire } }, '火警'],
  [
    'a household',
    { TabletId: 3 },
    {
      PrivateBAAlert: {
        Event: { ...fire, TabletId: 3, TagLevel: 4, TagName: '瓦斯', CreatedTime: '2026-06-10 12:00' },
      },
    },
    '瓦斯',
  ],
])("keeps a push about %s's alarm for ten seconds while the host lists only others", async (_, place, listed, name) => {
  // Months count from zero, so this is 10 June at noon, local time, which is also when the
  // household's alarm was created.
  vi.setSystemTime(new Date(2026, 5, 10, 12))
  const door = { ...fire, Id: 1, TabletId: 4, TagLevel: 3, TagName: '大門', CreatedTime: '2026-06-10 11:59' }
  let answer: Answer = success({ PrivateBAAlert: { Event: door } })
  const { to } = fakeBackEnd({ [path]: () => answer })
  const alarms = await start()
  await alarms.expectAlarm(push(7, { ...place, TagLevel: 4 }))
  // The host knows only the door so far, so the pushed alarm stands beside it, under the text of
  // the notification.
  expect([namesOf(alarms), alarms.isCalm]).toEqual([['大門', '瓦斯濃度過高'], false])
  answer = success(listed)
  await vi.advanceTimersByTimeAsync(3000)
  // The second answer contains the pushed alarm. It now goes by the host's name for it instead of
  // appearing twice, and the door, which this answer lacks, is gone.
  expect([namesOf(alarms), to(path).length]).toEqual([[name], 2])
  answer = open(null)
  await alarms.read()
  expect(alarms.isCalm).toBe(true)

  await alarms.expectAlarm(push(8, { ...place, TagLevel: 4 }))
  await vi.advanceTimersByTimeAsync(9000)
  // No answer ever lists alarm 8. It is still there after 9 seconds and gone by 19, and nothing is
  // outdated, as the host did answer.
  expect([namesOf(alarms), alarms.outdatedSince]).toEqual([['瓦斯濃度過高'], undefined])
  await vi.advanceTimersByTimeAsync(10_000)
  expect([namesOf(alarms), alarms.isCalm]).toEqual([[], true])
})

it("leaves out a household's alarms for another member, to whom the others are news", async () => {
  const door = { ...fire, Id: 1, TabletId: 3, TagLevel: 3, TagName: '大門', CreatedTime: new Date().toISOString() }
  const fireNow = { ...fire, CreatedTime: door.CreatedTime }
  fakeBackEnd({ [path]: () => success({ PrivateBAAlert: { Event: door }, PublicBAAlert: { Event: fireNow } }) })
  const alarms = await start()
  const { storeMembership } = await import('../session/membership')
  const store = (await import('../store/appStore')).useAppStore()
  const signIn = async (id?: string) => {
    const token = `.${btoa(JSON.stringify({ ServiceAccountAId: id }))}.`
    storeMembership(id ? { loginType: 3, AccessToken: token } : { loginType: 0 })
    // Flipped rather than set, so that each call is a change for those who watch it, whoever comes
    // or goes.
    store.loginStatus = !store.loginStatus
    await vi.advanceTimersByTimeAsync(0)
  }
  await signIn('first')
  alarms.follow()
  await alarms.read()
  // From here on nothing is news to the first member, so any news later on is due to the change of
  // member.
  alarms.acknowledge(() => true)
  fakeBackEnd({ [path]: () => down })
  await signIn()
  // Signing out alone takes away neither the alarms nor the mark that they have been seen.
  expect([namesOf(alarms).length, alarms.news.length]).toEqual([2, 0])
  await signIn('second')
  // The door belongs to the first member's household and disappears. The fire concerns the whole
  // community, so it stays, but the second member hasn't seen it yet.
  expect([namesOf(alarms), alarms.news.length]).toEqual([['火警'], 1])
})

it('calls nothing calm after an answer that was asked for before the pushes, and asks once more for them all', async () => {
  const answers: (() => void)[] = []
  vi.stubGlobal('fetch', async () => {
    await new Promise<void>((resolve) => answers.push(resolve))
    return new Response(JSON.stringify(open(null).body))
  })
  const alarms = await start()
  const isRead = alarms.read()
  await vi.waitFor(() => expect(answers).toHaveLength(1))
  // All fifty pushes come while the first request is under way. Its answer may be older than they
  // are, so it can't prove calm, and a single further request has to serve them all.
  for (let pushes = 0; pushes < 50; pushes++) void alarms.expectAlarm()
  answers[0]?.()
  await isRead
  expect(alarms.isCalm).toBe(false)
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  answers[1]?.()
  await vi.waitFor(() => expect(alarms.isCalm).toBe(true))
  expect(answers).toHaveLength(2)
})

it('lists the latest alarms of other sources and another disaster, and keeps them when their request fails', async () => {
  const alarm = (Id: number, TagMean: string, TagLevel: number) => {
    // The id is also the minute, so a higher one means a later alarm.
    return { Id, TagMean, TagLevel, CreatedTime: `2026-06-10 12:0${Id}:00` }
  }
  const others = [
    alarm(1, '求救', 4),
    alarm(2, '水位', 3),
    alarm(3, '電梯', 3),
    alarm(4, '大門', 3),
    alarm(5, '大門', 3),
  ]
  let list: Answer = success({ EventList: [fire, ...others] })
  fakeBackEnd({
    // This mark says that there are more alarms than the one given, which leads to the request for
    // the community's list.
    [path]: () => success({ PublicBAAlert: { Event: { ...fire, TagLevel: 4 }, HasMoreThanOneEvent: true } }),
    '/Community/1/Event': () => list,
  })
  const alarms = await start()
  // The last refusal comes with status 200, so it can be known only by its body.
  for (const answer of [list, down, refused(400000, 200)]) {
    list = answer
    await alarms.read()
    // Level 4 comes before level 3, and within a level the later alarm comes first. The two doors
    // share one entry, and the water level, the oldest alarm of level 3, is left out.
    expect(namesOf(alarms)).toEqual(['火警', '求救', '大門', '電梯'])
  }
})

it("lists a household's other alarms that are urgent and open, also while its host refuses", async () => {
  const alarm = (TagName: string, TagLevel: number, IsNormal = false) => {
    return { TabletId: 3, CommunityId: '1', TagName, TagLevel, IsNormal, CreatedTime: '2026-06-10 12:00:00' }
  }
  // The battery has only level 1, and the window is back to normal, so neither belongs in the
  // list.
  const events = [alarm('瓦斯', 4), alarm('大門', 3), alarm('電池', 1), alarm('窗戶', 3, true)]
  let list: Answer = success({ EventList: events })
  fakeBackEnd({
    [path]: () => success({ PrivateBAAlert: { Event: events[0], HasMoreThanOneEvent: true } }),
    // The home's `TabletId` is text here, while the alarms carry the number 3, and still they
    // belong together.
    GetCommunityInfo: () => success([{ Id: '1', TabletId: '3', TabletNote: 'its former name' }]),
    '/PrivateBAAlert/Event': () => list,
  })
  const alarms = await start()
  for (const answer of [list, refused(400000, 200)]) {
    list = answer
    await alarms.read()
    expect(namesOf(alarms)).toEqual(['瓦斯', '大門'])
  }
})

it('forgets a slow list of further alarms after a newer answer', async () => {
  let answer: Answer = success({ PublicBAAlert: { Event: fire, HasMoreThanOneEvent: true } })
  let listAll = () => {}
  const isListed = new Promise<void>((resolve) => (listAll = resolve))
  fakeBackEnd({ [path]: () => answer, '/Community/1/Event': () => success({ EventList: [fire] }) })
  // Taken before the stub replaces it, so that the stub can hold back the community's list alone
  // and pass the other requests on.
  const send = fetch
  vi.stubGlobal('fetch', async (address: string, options: RequestInit) => {
    if (address.includes('/Community/1/Event')) await isListed
    return send(address, options)
  })
  const alarms = await start()
  const first = alarms.read()
  // The first alarm shows up before the further ones have come, so a slow list doesn't delay it.
  await vi.waitFor(() => expect(namesOf(alarms)).toEqual(['火警']))
  answer = open(null)
  await alarms.read()
  // The list still names the fire, but a newer answer has said that nothing is open, so it must
  // not bring the fire back.
  listAll()
  await first
  expect(namesOf(alarms)).toEqual([])
})

it('asks nothing in the background, where the app is not seen', async () => {
  const { sent } = fakeBackEnd({ [path]: () => down })
  const alarms = await start()
  await alarms.read()
  const isHidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  // The failure would otherwise be followed by repetitions after 3, 10 and 30 seconds.
  await vi.advanceTimersByTimeAsync(10 * 60_000)
  expect(sent).toHaveLength(1)
  isHidden.mockRestore()
})

it('ignores an answer that was asked for before another member has come', async () => {
  const answers: (() => void)[] = []
  const Event = { ...fire, TabletId: 3, TagLevel: 4, TagName: '瓦斯', CreatedTime: '2026-06-10 12:00' }
  vi.stubGlobal('fetch', async () => {
    await new Promise<void>((resolve) => answers.push(resolve))
    return new Response(JSON.stringify(success({ PrivateBAAlert: { Event } }).body))
  })
  const alarms = await start()
  alarms.follow()
  await vi.waitFor(() => expect(answers).toHaveLength(1))
  const store = (await import('../store/appStore')).useAppStore()
  // The change of login comes while the first request is still waiting, and it leads to a second
  // one at once.
  store.loginStatus = !store.loginStatus
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  // This answer holds an alarm of the former member's household, so it must not reach the list.
  answers[0]?.()
  await vi.advanceTimersByTimeAsync(10)
  expect(alarms.list).toEqual([])
})

it('tells the pages once that it has read the alarms, also if others follow', async () => {
  fakeBackEnd({
    [path]: () => success({ PublicBAAlert: { Event: fire, HasMoreThanOneEvent: true } }),
    '/Community/1/Event': () => {
      // The clock moves while the further alarms are read. If `readAt` were set again after them,
      // it would get a new value and the spy a second call.
      vi.setSystemTime(Date.now() + 300)
      return success({ EventList: [fire] })
    },
  })
  const alarms = await start()
  const { watch } = await import('vue')
  const reload = vi.fn()
  // A synchronous watcher sees each change by itself, whereas the default one would merge several
  // of the same tick into one call.
  watch(() => alarms.readAt, reload, { flush: 'sync' })
  await alarms.read()
  expect(reload).toHaveBeenCalledOnce()
})

it('calls nothing calm, and tells of alarms, while nobody knows whether this phone has homes', async () => {
  let answer = down
  fakeBackEnd({ [path]: () => answer })
  const alarms = await start()
  const store = (await import('../store/appStore')).useAppStore()
  // An empty list in the store doesn't prove that there are no homes. The last test also puts an
  // empty `comInfo` into storage to say so.
  store.comInfo = []
  alarms.follow()
  await vi.advanceTimersByTimeAsync(1000)
  expect(alarms.isCalm).toBe(false)
  // The push is taken even though its home isn't in the store.
  await alarms.expectAlarm(push(8, { TagLevel: 4 }))
  await vi.advanceTimersByTimeAsync(3000)
  expect(namesOf(alarms)).toEqual(['瓦斯濃度過高'])
  answer = open(fire)
  await alarms.read()
  answer = down
  // Neither this change of login nor the arrival of the homes may drop the fire while the host is
  // down.
  store.loginStatus = !store.loginStatus
  await vi.advanceTimersByTimeAsync(1000)
  expect(namesOf(alarms)).toContain('火警')
  store.comInfo = [home]
  await vi.advanceTimersByTimeAsync(1000)
  expect(namesOf(alarms)).toContain('火警')
})

it('forgets the alarms of homes that have left the phone, and stores none in the clear', async () => {
  let answer = open(fire)
  const { sent } = fakeBackEnd({ [path]: () => answer })
  const alarms = await start()
  alarms.follow()
  await vi.waitFor(() => expect(namesOf(alarms)).toEqual(['火警']))
  const asked = sent.length
  // Only Base64 characters pass here. Plain JSON would fail by its brackets and quotation marks.
  expect(localStorage.getItem('openAlarms')).toMatch(/^[\w+/]+=*$/)
  // The host fails from here on, so it can't be an answer that empties the list.
  answer = down
  const store = (await import('../store/appStore')).useAppStore()
  localStorage.setItem('comInfo', '[]') // the host has said so
  // First the home leaves, then the same one returns. The fire must not come back with it.
  for (const homes of [[], [home]]) {
    store.comInfo = homes
    await vi.advanceTimersByTimeAsync(1000)
    expect(alarms.list).toEqual([])
    // Without homes there is nothing to ask about, so the list is calm and no request goes out.
    if (!homes.length) expect([alarms.isCalm, sent.length]).toEqual([true, asked])
  }
})
